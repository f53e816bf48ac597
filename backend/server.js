// One node of the backend. Run as many as are needed in front of one database; they keep nothing of their own.
import http from 'node:http';
import { readFileSync } from 'node:fs';
import { format } from 'node:util';
import express from 'express';
import { ParseServer } from 'parse-server';
import { classes } from './classes.js';
import { adoptOldDevices } from './devices.js';
import { openDoor } from './door.js';

const setting = name => process.env[name] ?? (() => { throw new Error(`${name} isn't set`); })();
const port = Number(setting('PORT'));
const host = process.env.HOST ?? '127.0.0.1';

const masterKey = setting('MASTER_KEY');

// The functions know the leaderboards and the codes from the same files as the game.
const read = name => JSON.parse(readFileSync(`${setting('CONTENT')}/data/cloud/${name}.json`));
globalThis.boards = read('boards');
globalThis.promoCodes = read('codes').promoCodes;

// Indexes once had the same names in several classes, which the database has only for one of them.
const forgetOldIndexes = async () => {
  const database = Parse.Server.database.adapter._client;
  await database.none(`UPDATE "_SCHEMA" SET schema = schema #- '{indexes,byPlayer}' #- '{indexes,byScore}'`);
  await database.none('DROP INDEX IF EXISTS "byPlayer", "byScore"');
};

const server = new ParseServer({
  appId: 'hexwatch',
  databaseURI: setting('DATABASE'),
  masterKey,
  masterKeyIps: ['127.0.0.1', '::1'],
  serverURL: `http://127.0.0.1:${port}/parse`,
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
  // A refusal is no error of the server's, and what players send holds their secrets: the door tells of it in one line.
  enableExpressErrorHandler: true,
  loggerAdapter: { log: (level, ...said) => console.error(`${level}: ${format(...said).slice(0, 2000)}`) },
  logLevels: { triggerBeforeError: 'silent', triggerBeforeSuccess: 'silent', triggerAfter: 'silent', cloudFunctionError: 'silent', cloudFunctionSuccess: 'silent' },
  logLevel: process.env.LOG_LEVEL ?? 'error',
  logsFolder: null,
});
await server.start();
await adoptOldDevices();

const app = express();
app.disable('x-powered-by');
app.set('trust proxy', Number(process.env.PROXIES ?? 0));

openDoor(app, server.app, masterKey);
http.createServer(app).listen(port, host, () => console.log(`The backend answers at http://${host}:${port}/parse`));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(0));
