// Filters the requests of players. Only the requests listed here are allowed, each in exactly one form. Everything else needs the master
// key.
import express from 'express';
import { Code, refuse } from './answers.js';
import { findSignedIn, sql } from './database.js';
import { logIn, signIn } from './devices.js';
import { senderOf } from './limits.js';
import { noticeRestore } from './restores.js';
import { takeTurns } from './turns.js';

const read = text => { try { return Object(JSON.parse(text)); } catch { return {}; } };
const secretIn = body => body.authData?.anonymous?.id;

const paths = {
  'GET /parse/config': () => {},
  'POST /parse/users': (request, pass) => signIn({ ...read(request.get('X-Parse-Cloud-Context')), ip: request.ip, secret: secretIn(request.body), pass }),
  'POST /parse/login': ({ ip, body }) => logIn({ ip, username: body.username, password: body.password, previous: body.previous, secret: secretIn(body) }),
  'POST /parse/logout': request => { request.body = {}; },
};
// Removes parameters that start with "_", because Parse.Server could interpret them as options.
const callFunction = request => { request.body = Object.fromEntries(Object.entries(request.body).filter(([name]) => !name.startsWith('_'))); };

const isDeeper = (value, most) => Object(value) === value && (most === 0 || Object.values(value).some(each => isDeeper(each, most - 1)));

// Returns an ID that identifies the player for the limits in turns.js: the player's ID, or else the session token, the device's secret or the
// address.
const playerOf = async request => {
  const token = request.get('X-Parse-Session-Token');
  if (token) return (await findSignedIn(token))?.objectId ?? token;
  return (!request.body.username && secretIn(request.body)) || request.ip;
};

const leadOwner = request => {
  if (request.method === 'PUT' && request.path === '/parse/config') Object.assign(request, { method: 'POST', url: '/parse/functions/changeSettings' });
};

// Handles a request of a player. If its function in `paths` returns an answer, sends this answer. Otherwise passes the request on to Parse.Server.
const admit = masterKey => async (request, response, next) => {
  if ((request.get('X-Parse-Master-Key') ?? request.body?._MasterKey) === masterKey) return leadOwner(request), next();
  const [path] = request.url.split('?');
  const enter = paths[`${request.method} ${path}`] ?? (request.method === 'POST' && /^\/parse\/functions\/\w+$/.test(path) && callFunction);
  if (!enter) refuse(Parse.Error.OPERATION_FORBIDDEN, 'This request needs the master key');
  if (isDeeper(request.body, 50)) refuse(Code.invalidArgument, 'The request is nested too deeply');
  request.url = path;
  request.body = Object(request.body);
  const pass = await takeTurns(await playerOf(request), senderOf(request.ip), response);
  await noticeRestore();
  const answer = await enter(request, pass);
  if (answer) response.json(answer);
  else next();
};

// Converts errors to the responses that devices receive. Each error is also logged in one line. The request itself is never logged, because it may
// contain a player's secrets.
const statuses = () => ({ [Parse.Error.INTERNAL_SERVER_ERROR]: 500, [Parse.Error.OBJECT_NOT_FOUND]: 404, [Parse.Error.REQUEST_LIMIT_EXCEEDED]: 429 });
const answerTo = error => {
  if (error instanceof Parse.Error) return { status: statuses()[error.code] ?? 400, code: error.code, message: error.message, reason: error.reason };
  const status = error.status ?? 500;
  return { status, code: status < 500 ? status : Parse.Error.INTERNAL_SERVER_ERROR, message: error.type ?? 'The server has failed' };
};
const tell = (error, request, response, next) => {
  const { status, code, message, reason } = answerTo(error);
  console.error(`${request.method} ${request.originalUrl.split('?')[0]} ${status}: ${message}`.replace(/\p{C}/gu, ' ').slice(0, 200));
  if (!response.headersSent) response.status(status).json({ code, error: message, reason });
};

// Checks that the database answers.
const tellHealth = async (request, response) => {
  const isLate = new Promise((_, fail) => setTimeout(fail, 5000, new Error('The database is too slow')).unref());
  await Promise.race([sql().any('SELECT 1'), isLate]);
  response.json({ status: 'ok' });
};

export const openDoor = (app, server, masterKey) => {
  app.get('/parse/health', tellHealth);
  app.use(express.json({ type: '*/*', limit: '5mb' }), admit(masterKey));
  app.use('/parse', server);
  app.use(tell);
};
