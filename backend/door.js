// Checks the requests of players. Only those in requests.js are allowed, with exactly these fields. Everything else needs the master key.
import { promisify } from 'node:util';
import { gunzip } from 'node:zlib';
import { Code, describe, log, refuse } from './answers.js';
import { sql } from './database.js';
import { logIn, signIn } from './devices.js';
import { anyObject, checkFields, loginName, object, optional, password, requests, secret } from './requests.js';
import { noticeRestore } from './restores.js';
import { takeTurn } from './turns.js';

const parse = text => { try { return Object(JSON.parse(text)); } catch { return {}; } };

const device = object({ anonymous: object({ id: secret }) });
requests.set('GET /parse/config', {});
requests.set('POST /parse/users', { authData: device });
requests.set('POST /parse/login', { username: loginName, password, previous: optional(password), authData: optional(device) });
requests.set('POST /parse/logout', {});
// The requests that Parse.Server doesn't answer.
const answers = {
  'POST /parse/users': ({ ip, body }, { createAccount }) => signIn({ ip, secret: body.authData.anonymous.id, createAccount }),
  'POST /parse/login': ({ ip, body: { authData, ...fields } }) => logIn({ ip, ...fields, secret: authData?.anonymous.id }),
};

const isDeeper = (value, most) => Object(value) === value && (most === 0 || Object.values(value).some(each => isDeeper(each, most - 1)));

// Receives the body of a request. It must arrive with 5 KB per second, so that nobody can use up the connections of an address with slow requests.
const receive = async request => {
  const signal = AbortSignal.timeout(3000 + Math.ceil((request.get('Content-Length') ?? 0) / 5));
  try { return Buffer.concat(await request.toArray({ signal })); } catch { refuse(Code.invalidArgument, 'The request has arrived too slowly'); }
};

// Unpacks and parses the body of a request. A compressed body can contain millions of values, which would take seconds. So the brackets and commas are
// counted first, also those in texts, because saves are texts that are parsed later.
const readBody = async (packed, request, maxOutputLength) => {
  const isPacked = request.get('Content-Encoding') === 'gzip' && packed.length;
  const body = isPacked ? await promisify(gunzip)(packed, { maxOutputLength }).catch(() => refuse(Code.tooMuch, 'The data is too large or damaged')) : packed;
  if (body.length > maxOutputLength) refuse(Code.tooMuch, 'The data is too large');
  let values = 0;
  for (let i = 0; i < body.length; ++i) if (body[i] === 0x2c || body[i] === 0x5b || body[i] === 0x7b) ++values;
  if (values > 100_000) refuse(Code.tooMuch, 'The data is too large');
  try { request.body = JSON.parse(body.length ? body : '{}'); } catch { refuse(Code.invalidArgument, 'The request is no valid JSON'); }
  if (anyObject(request.body)) refuse(Code.invalidArgument, 'The request is no object');
  if (isDeeper(request.body, 50)) refuse(Code.invalidArgument, 'The request is nested too deeply');
};

// Returns the player of the request's session, or undefined if it has none. Sessions that are used don't end.
const playerOf = async request => {
  const sessionToken = request.get('X-Parse-Session-Token');
  if (!sessionToken) return undefined;
  const found = await sql().oneOrNone(`WITH renewed AS (
      UPDATE "_Session" SET "expiresAt" = now() + interval '30 days', "updatedAt" = now()
      WHERE "sessionToken" = $1 AND "expiresAt" BETWEEN now() AND now() + interval '29 days')
    SELECT player."objectId", player."createdAt", "knownSince" IS NOT NULL AS "isKnown" FROM "_Session" JOIN "_User" AS player ON player."objectId" = "user"
      LEFT JOIN "Usage" ON "Usage"."objectId" = "user"
    WHERE "sessionToken" = $1 AND "expiresAt" > now()`, [sessionToken]);
  if (!found) refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The session has ended');
  const player = Parse.User.fromJSON({ className: '_User', objectId: found.objectId, createdAt: found.createdAt.toISOString(), sessionToken });
  return Object.assign(player, { isKnown: found.isKnown });
};

// Handles a request. Large bodies are only read when it is the request's turn.
const admit = masterKey => async (request, response, next) => {
  await noticeRestore();
  const key = request.get('X-Parse-Master-Key'), player = await playerOf(request);
  request.userFromJWT = player;  // Parse.Server uses this player instead of looking up the session again
  const small = request.get('Content-Length') < 100_000 && await receive(request);  // nginx has already received larger ones
  if (player) await takeTurn(`player ${player.id}`, { atOnce: 1, rest: 0 }, response);
  // Somebody with invented players must not delay those who have played at the same address for long.
  await takeTurn(`${player ? `isKnown ${player.isKnown}` : 'guest'} ${request.ip}`, { atOnce: 1, rest: 2 }, response);
  await readBody(small || await receive(request), request, player || key === masterKey ? 5_000_000 : 20_000);
  if ((key ?? request.body._MasterKey) === masterKey) {
    if (request.method === 'PUT' && request.path === '/parse/config') Object.assign(request, { method: 'POST', url: '/parse/functions/changeSettings' });
    return next();
  }
  [request.url] = request.url.split('?');
  const name = `${request.method} ${request.url}`;
  if (key || !requests.has(name)) refuse(Parse.Error.OPERATION_FORBIDDEN, 'This request needs the master key');
  checkFields(requests.get(name), request.body);
  if (!answers[name]) return next();
  response.json(await answers[name](request, parse(request.get('X-Parse-Cloud-Context'))));
};

// Converts errors to the responses that devices receive. Each error is also logged in one line, with the cause of an unexpected error. The request
// itself is never logged, because it may contain a player's secrets.
const statuses = () => ({ [Parse.Error.INTERNAL_SERVER_ERROR]: 500, [Parse.Error.OBJECT_NOT_FOUND]: 404, [Parse.Error.REQUEST_LIMIT_EXCEEDED]: 429 });
const answerTo = error => {
  const { code, message, reason } = error;
  if (error instanceof Parse.Error && code !== Parse.Error.SCRIPT_FAILED) return { status: statuses()[code] ?? 400, code, message, reason };
  const status = error.status ?? 500;
  return { status, code: status < 500 ? status : Parse.Error.INTERNAL_SERVER_ERROR, message: error.type ?? 'The server has failed' };
};
const tell = (error, request, response, next) => {
  const { status, code, message, reason } = answerTo(error);
  log(`${request.method} ${request.originalUrl.split('?')[0].slice(0, 100)} ${status}: ${status < 500 ? message : describe(error)}`);
  if (!response.headersSent) response.status(status).json({ code, error: message, reason });
};

export const openDoor = (app, server, masterKey) => {
  app.get('/alive', (request, response) => response.end());  // needs no database, so it only fails if the node hangs
  app.get('/parse/health', (request, response) => sql().any('SELECT 1').then(() => response.json({ status: 'ok' })));
  app.use(admit(masterKey));
  app.use('/parse', server);
  app.use(tell);
};
