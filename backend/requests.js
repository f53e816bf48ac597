// Lists the requests that players can send, and their fields. If a request has any other field, type or length, door.js refuses it before its function
// runs.
import { Code, refuse } from './answers.js';

// The types of fields. Each is a function that returns an error code if it doesn't accept a value, and otherwise a falsy value.
export const text = (most = 200, least = 0) => value => {
  if (typeof value !== 'string' || value.length < least || value.includes('\0') || /\p{Surrogate}/u.test(value)) return Code.invalidArgument;
  return value.length > most && Code.tooMuch;
};
export const number = value => (typeof value !== 'number' || Math.abs(value) > 1e15) && Code.invalidArgument;
export const flag = value => typeof value !== 'boolean' && Code.invalidArgument;
export const list = (type, most = 100) => value => {
  if (!Array.isArray(value)) return Code.invalidArgument;
  return value.length > most ? Code.tooMuch : value.map(each => type(each)).find(Boolean);
};
export const anyObject = value => (Object(value) !== value || Array.isArray(value)) && Code.invalidArgument;
export const object = fields => value => anyObject(value) || findMistake(fields, value)?.code;
export const optional = type => value => value !== undefined && type(value);
// The game has a message of its own for wrong names and passwords.
const credential = type => value => type(value) && Code.invalidParameters;
export const loginName = credential(text(100, 1));
export const password = credential(text(1000, 1));
export const secret = credential(text(128, 32));

const findMistake = (fields, value) => {
  for (const name of new Set([...Object.keys(value), ...Object.keys(fields)])) {
    if (!Object.hasOwn(fields, name)) return { code: Code.invalidArgument, message: 'The request has an unknown field' };
    const code = fields[name](value[name]);
    if (code) return { code, message: `The field ${name} has a wrong type or length` };
  }
};
export const checkFields = (fields, body) => {
  const mistake = anyObject(body) ? { code: Code.invalidArgument, message: 'The request is no object' } : findMistake(fields, body);
  if (mistake) refuse(mistake.code, mistake.message);
};

// The fields of each request, and the function that returns its answer, by method and path.
export const requests = new Map();
export const answer = (name, fields, run) => requests.set(name, { fields, run });
// Defines a function that players can call when they are signed in.
export const define = (name, fields, run) => answer(`POST /parse/functions/${name}`, fields, async request =>
  ({ result: await run(request.user ? request : refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The player must sign in')) }));
