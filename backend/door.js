// Checks the requests of players. Only those in requests.js are allowed, with exactly these fields. Everything else needs the master key, and is
// answered by Parse.Server.
import { promisify } from 'node:util';
import { gunzip, gzip } from 'node:zlib';
import { Code, describe, echoOf, log, parse, refuse } from './answers.js';
import { sql } from './database.js';
import { checkFields, requests } from './requests.js';
import { noticeRestore } from './restores.js';
import { takeTurn } from './turns.js';

// Receives the body of a request. It must arrive with 5 KB per second, so that nobody can use up the connections of an address with slow requests. After
// 15 seconds, the game has given up.
const receive = async request => {
  const signal = AbortSignal.timeout(Math.min(3000 + Math.ceil((request.get('Content-Length') ?? 0) / 5), 15_000));
  try { return Buffer.concat(await request.toArray({ signal })); } catch { refuse(Code.invalidArgument, 'The request has arrived too slowly'); }
};

// Limits the large bodies that a player or a group of players sends at the same time, because the node keeps them until they are answered. Small ones are
// always accepted, so that nobody can prevent others at the same address from playing: all connections of an address can only send 10 MB of them.
const largeBodies = new Map();
const admitBody = (group, request, response) => {
  const bytes = request.get('Transfer-Encoding') ? 300_000 : Number(request.get('Content-Length') ?? 0);
  if (bytes <= 20_000 || response.destroyed) return;
  const all = (largeBodies.get(group) ?? 0) + bytes;
  if (all > 10_000_000) refuse(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'Too many large requests are under way');
  largeBodies.set(group, all);
  response.once('close', () => {
    const left = largeBodies.get(group) - bytes;
    if (left) largeBodies.set(group, left);
    else largeBodies.delete(group);
  });
};

// Returns the size of a body after unpacking. A packed one ends with it, in four bytes. No more than that is unpacked, so a false size is refused.
const sizeOf = (body, isPacked) => (isPacked && body.length > 4 ? body.readUInt32LE(body.length - 4) : body.length);

// Unpacks and parses the body of a request. A compressed body can contain millions of values, which would take seconds. So the brackets and commas are
// counted first, also those in texts, because saves are texts that are parsed later.
const read = async (packed, isPacked, most) => {
  const tooMuch = () => refuse(Code.tooMuch, 'The data is too large or damaged');
  const body = isPacked && packed.length ? await promisify(gunzip)(packed, { maxOutputLength: most }).catch(tooMuch) : packed;
  let values = 0;
  for (let i = 0; i < body.length; ++i) if (body[i] === 0x2c || body[i] === 0x5b || body[i] === 0x7b) ++values;
  if (body.length > most || values > 250_000) tooMuch();
  try { return JSON.parse(body.length ? body : '{}'); } catch { refuse(Code.invalidArgument, 'The request is no valid JSON'); }
};

// Returns the player of the request's session, or undefined if it has none. Sessions that are used don't end. `sender` is the ID under which the player's
// attempts are counted: the player's own, or that of the address if the player isn't known yet (usage.js).
const playerOf = async token => {
  if (!token) return undefined;
  const player = await sql().oneOrNone(`WITH renewed AS (
      UPDATE "_Session" SET "expiresAt" = now() + interval '30 days', "updatedAt" = now()
      WHERE "sessionToken" = $1 AND "expiresAt" BETWEEN now() AND now() + interval '29 days')
    SELECT player."objectId" AS id, player."createdAt", "sessionToken" AS session, "installationId" AS device, days,
      coalesce(CASE WHEN "knownSince" IS NULL THEN address END, player."objectId") AS sender
    FROM "_Session" JOIN "_User" AS player ON player."objectId" = "user"
    WHERE "sessionToken" = $1 AND "expiresAt" > now()`, [token]);
  return player ?? refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The session has ended');
};

// Handles a request. Its body is unpacked when it is the request's turn. The path must be the same text for which nginx limits sign-ins, so
// "/parse\login#" is refused, although Express reads it as "/parse/login".
const admit = masterKey => async (request, response, next) => {
  const key = request.get('X-Parse-Master-Key'), name = `${request.method.replace('HEAD', 'GET')} ${request.url}`;
  const { fields, run } = (!key && requests.get(name)) || {};
  if (!run && key !== masterKey) refuse(Parse.Error.OPERATION_FORBIDDEN, 'This request needs the master key');
  await noticeRestore();
  const { ip } = request, user = await playerOf(request.get('X-Parse-Session-Token'));
  const group = !user ? 'stranger' : user.id === user.sender ? 'known' : 'new';
  admitBody(group === 'known' ? user.id : `${group} ${ip}`, request, response);
  const packed = await receive(request), isPacked = request.get('Content-Encoding') === 'gzip', size = sizeOf(packed, isPacked);
  // Somebody with invented players must neither delay those who have played at the same address for long, nor those who sign in. Requests of one kind first
  // wait for each other, so that they can't fill the line of the address, and so do all large ones, because each takes long. The game gives up after
  // 15 seconds, so late ones must not delay the others.
  const arrival = performance.now();
  if (user) await takeTurn(user.id, 0, response);
  await takeTurn(`${size > 100_000 ? 'large' : name} ${group} ${ip}`, 0, response);
  if (user) await takeTurn(`${group} ${ip}`, 2, response);
  if (performance.now() - arrival > 5000) refuse(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'The request has waited for too long');
  request.body = await read(packed, isPacked, Math.min(size, user || key ? 3_000_000 : 20_000));
  if (run) {
    checkFields(fields, request.body);
    const result = await run({ user, ip, params: request.body, context: parse(request.get('X-Parse-Cloud-Context')) });
    const answer = JSON.stringify({ ...result, echo: echoOf(request) });
    if (answer.length < 10_000) return void response.type('json').send(answer);
    // Large answers are always packed. Otherwise, somebody could use up the server's connection by loading long texts of the same letter.
    return void response.type('json').set('Content-Encoding', 'gzip').send(await promisify(gzip)(answer, { level: 1 }));
  }
  if (name === 'PUT /parse/config') Object.assign(request, { method: 'POST', url: '/parse/functions/changeSettings' });
  next();
};

// Converts errors to the responses that devices receive. Each error is also logged in one line, with the cause of an unexpected error. The request
// itself is never logged, because it may contain a player's secrets.
const tell = (error, request, response, next) => {
  const isExpected = error instanceof Parse.Error && error.code !== Parse.Error.SCRIPT_FAILED;
  const full = { SPACE: Code.tooMuch, LATER: Parse.Error.REQUEST_LIMIT_EXCEEDED }[error.code];  // see usage.js
  const code = isExpected ? error.code : full ?? Parse.Error.INTERNAL_SERVER_ERROR;
  const status = { [Parse.Error.INTERNAL_SERVER_ERROR]: 500, [Parse.Error.OBJECT_NOT_FOUND]: 404, [Parse.Error.REQUEST_LIMIT_EXCEEDED]: 429 }[code] ?? 400;
  log(`${request.method} ${request.originalUrl.split('?')[0].slice(0, 100)} ${status}: ${status < 500 ? error.message : describe(error)}`);
  if (!response.headersSent) response.status(status).json({ code, error: status < 500 ? error.message : 'The server has failed', echo: echoOf(request) });
};

export const openDoor = (app, server, masterKey) => {
  app.get('/alive', (request, response) => response.end());  // needs no database, so it only fails if the node hangs
  app.use(admit(masterKey));
  app.use('/parse', server);
  app.use(tell);
};
