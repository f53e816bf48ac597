// One node of the backend. Run as many as are needed in front of one database; they keep nothing of their own.
import http from 'node:http';
import { readFileSync } from 'node:fs';
import express from 'express';
import { ParseServer } from 'parse-server';
import { classes } from './classes.js';

const setting = name => process.env[name] ?? (() => { throw new Error(`${name} isn't set`); })();
const port = Number(setting('PORT'));
const host = process.env.HOST ?? '127.0.0.1';

// The functions know the leaderboards and the codes from the same files as the game.
const read = name => JSON.parse(readFileSync(`${setting('CONTENT')}/data/cloud/${name}.json`));
globalThis.boardDays = read('boards').days;
globalThis.promoCodes = read('codes').promoCodes;

const server = new ParseServer({
  appId: 'hexwatch',
  databaseURI: setting('DATABASE'),
  masterKey: setting('MASTER_KEY'),
  masterKeyIps: ['127.0.0.1', '::1'],
  serverURL: `http://127.0.0.1:${port}/parse`,
  cloud: new URL('./functions.js', import.meta.url).pathname,
  schema: { definitions: classes, strict: false, lockSchemas: true, deleteExtraFields: false, recreateModifiedFields: false },
  directAccess: false,
  allowClientClassCreation: false,
  allowCustomObjectId: true,
  enforcePrivateUsers: true,
  revokeSessionOnPasswordReset: false,
  sessionLength: 30 * 24 * 3600,
  extendSessionOnUse: true,
  maxUploadSize: '2mb',
  enableInsecureAuthAdapters: false,
  // What players send holds their secrets, and a refusal is no error of the server's.
  logLevels: { triggerBeforeError: 'silent', triggerBeforeSuccess: 'silent', triggerAfter: 'silent', cloudFunctionError: 'silent', cloudFunctionSuccess: 'silent' },
  logLevel: process.env.LOG_LEVEL ?? 'error',
  logsFolder: null,
});
await server.start();

const app = express();
app.disable('x-powered-by');
app.use('/parse', server.app);
http.createServer(app).listen(port, host, () => console.log(`The backend answers at http://${host}:${port}/parse`));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit(0));
