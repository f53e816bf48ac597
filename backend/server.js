// Starts one node of the backend. Several nodes can share one database, because they store nothing themselves.
import http from 'node:http';
import { Server, isIP } from 'node:net';
import { readFileSync } from 'node:fs';
import { format } from 'node:util';
import express from 'express';
import { ParseServer } from 'parse-server';
import { classes, indexes } from './classes.js';
import { inTurn } from './database.js';
import { adoptOldDevices } from './devices.js';
import { openDoor } from './door.js';
import { openKept } from './restores.js';

const setting = name => process.env[name] ?? (() => { throw new Error(`${name} isn't set`); })();
const port = Number(setting('PORT'));
const host = process.env.HOST ?? '127.0.0.1';

const masterKey = setting('MASTER_KEY');
// The addresses of this machine, from which requests with the master key are allowed. "0.0.0.0" and "::" are left out, because they would allow all
// addresses.
const ownAddresses = ['127.0.0.1', '::1', ...(isIP(host) && !/^[0.:]+$/.test(host) ? [host] : [])];

// Reads a file of the game's content, so that the server uses the same leaderboards and codes as the game.
const read = name => JSON.parse(readFileSync(`${setting('CONTENT')}/data/cloud/${name}.json`));
globalThis.boards = read('boards');
globalThis.promoCodes = read('codes').promoCodes;

// Deletes indexes of older versions that had the same name in several tables. The database allows each name only once, so some of these indexes were
// missing.
const forgetOldIndexes = async () => {
  const database = Parse.Server.database.adapter._client;
  await database.none(`UPDATE "_SCHEMA" SET schema = schema #- '{indexes,byPlayer}' #- '{indexes,byScore}'`);
  await database.none('DROP INDEX IF EXISTS "byPlayer", "byScore"');
};

const app = express();
app.disable('x-powered-by');
app.set('trust proxy', Number(process.env.PROXIES ?? 0));

// Port through which the server's own functions send requests to it. It stays open until the end of a shutdown.
const ownPort = await new Promise(opened => {
  const own = http.createServer(app).listen(0, '127.0.0.1', () => opened(own.address().port));
});

const server = new ParseServer({
  appId: 'hexwatch',
  databaseURI: setting('DATABASE'),
  masterKey,
  masterKeyIps: [...ownAddresses, ...(process.env.MASTER_KEY_IPS ?? '').split(',').filter(Boolean)],
  serverURL: `http://127.0.0.1:${ownPort}/parse`,
  cloud: new URL('./functions.js', import.meta.url).pathname,
  schema: {
    beforeMigration: forgetOldIndexes, definitions: classes, strict: false, lockSchemas: true, deleteExtraFields: false, recreateModifiedFields: false,
  },
  directAccess: false,
  fileUpload: { enableForAnonymousUser: false, enableForAuthenticatedUser: false, enableForPublic: false },
  allowClientClassCreation: false,
  allowCustomObjectId: true,
  enforcePrivateUsers: true,
  revokeSessionOnPasswordReset: false,
  sessionLength: 30 * 24 * 3600,
  extendSessionOnUse: true,
  maxUploadSize: '2mb',
  enableInsecureAuthAdapters: false,
  // Refused requests aren't errors of the server. They are logged by door.js in one line without the request, which may contain secrets.
  enableExpressErrorHandler: true,
  loggerAdapter: { log: (level, ...said) => console.error(`${level}: ${format(...said).slice(0, 2000)}`) },
  logLevels: { triggerBeforeError: 'silent', triggerBeforeSuccess: 'silent', triggerAfter: 'silent', cloudFunctionError: 'silent', cloudFunctionSuccess: 'silent' },
  logLevel: process.env.LOG_LEVEL ?? 'error',
  logsFolder: null,
});
await server.start();
await inTurn('start', async database => {
  for (const index of indexes) await database.none(index);
  await openKept();
  // Creates the row that changeSettings updates.
  await database.none(`INSERT INTO "_GlobalConfig" ("objectId", params, "masterKeyOnly") VALUES ('1', '{}', '{}') ON CONFLICT DO NOTHING`);
});
await adoptOldDevices();

// On shutdown, stops accepting connections. Requests that are running are completed, and their connections are closed afterwards.
const underWay = new Set();
let isEnding = false;
app.use((request, response, next) => {
  response.shouldKeepAlive &&= !isEnding;
  underWay.add(response);
  response.once('close', () => underWay.delete(response));
  next();
});
const finish = () => {
  isEnding = true;
  for (const response of underWay) response.shouldKeepAlive = false;
  Server.prototype.close.call(listener, () => process.exit(0));  // http.Server.close would also cut connections that are just about to send a request
  setTimeout(() => listener.closeIdleConnections(), 1000);
  setTimeout(() => process.exit(0), 20_000);
};
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, finish);

openDoor(app, server.app, masterKey);
const listener = http.createServer(app).listen(port, host, () => console.log(`The backend answers at http://${host}:${port}/parse`));
