// Error codes of the functions. The game uses the same numbers (BackendError).
export const Code = {
  invalidArgument: 400, forbidden: 403, notFound: 404, conflict: 409, tooMuch: 413,
  invalidParameters: 10002, accountAlreadyLinked: 10003, invalidSessionToken: 10007, invalidProvider: 10008, banned: 10009, endedBySupport: 10013, canUndo: 10014,
};
export const refuse = (code, message) => { throw new Parse.Error(code, message); };
export const isText = (value, least, most) => typeof value === 'string' && value.length >= least && value.length <= most && !value.includes('\0');
