// Error codes of the functions. The game uses the same numbers (BackendError).
export const Code = {
  invalidArgument: 400, notFound: 404, conflict: 409, tooMuch: 413,
  invalidParameters: 10002, accountAlreadyLinked: 10003, invalidSessionToken: 10007, invalidProvider: 10008, banned: 10009,
  signedOut: 10011, accountDeleted: 10012, endedBySupport: 10013, canUndo: 10014, passwordTooCommon: 10015,
};
export const refuse = (code, message) => { throw new Parse.Error(code, message); };
export const parse = text => { try { return Object(JSON.parse(text)); } catch { return {}; } };

// Returns the random text by which the game recognizes the answer to its request. Each answer repeats it. Texts of any other form aren't repeated.
export const echoOf = request => request.get('X-Echo')?.match(/^[0-9a-f]{1,64}$/)?.[0];

// Logs one line.
export const log = line => console.error(line.replace(/\p{C}/gu, ' ').slice(0, 1000));
// Returns the kind and the text of an unexpected error or message, and where it has happened. The text ends at the first value, because values may be
// secrets of players. Names in the database aren't.
const safe = /^(?:[^"'`{]|(?<=(?:relation|constraint|column|file) )"[^"]*")*/;
export const describe = said => {
  const { name, code, message = said, stack } = Object(said);
  return [name, code, ...String(message).match(safe), ...String(stack).match(/^ {4}at (?!.*node[:_]).*/gm) ?? []].filter(Boolean).join(' ');
};
