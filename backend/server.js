// Starts one node of the backend. Several nodes can share one database, because they store nothing themselves.
import { readFileSync } from 'node:fs';
import { Server } from 'node:net';
import { promisify } from 'node:util';
import express from 'express';
import { ParseServer } from 'parse-server';
import { describe, log } from './answers.js';
import { classes, indexes } from './classes.js';
import { inTurn, sql, unless } from './database.js';
import { openDoor } from './door.js';
import { openKept } from './restores.js';
import { rules } from './usage.js';

const { env } = process;  // tools/backend sets the variables

// Reads a file of the game's content, so that the server uses the same leaderboards, codes and products as the game.
const read = name => JSON.parse(readFileSync(`${env.CONTENT}/data/${name}.json`));
globalThis.boards = read('cloud/boards');
globalThis.promoCodes = read('cloud/codes').promoCodes;
globalThis.products = read('store/products').products;

const server = new ParseServer({
  appId: 'hexwatch',
  databaseURI: env.DATABASE,
  masterKey: env.MASTER_KEY,
  masterKeyIps: ['0.0.0.0/0', '::/0'],  // the proxy removes the key from requests of other machines
  serverURL: 'http://127.0.0.1/parse',  // isn't used
  cloud: () => import('./functions.js'),
  schema: { definitions: classes, lockSchemas: true },
  allowCustomObjectId: true,
  revokeSessionOnPasswordReset: false,
  enableInsecureAuthAdapters: false,
  // Future defaults. Without them, the server logs a warning at each start.
  encodeParseObjectInCloudFunction: true,
  databaseOptions: { allowPublicExplain: false },
  // Refused requests aren't errors of the server. They are logged by door.js in one line without the request, which may contain secrets.
  enableExpressErrorHandler: true,
  loggerAdapter: { log: (level, said) => log(`${level}: ${describe(said)}`) },
  logLevel: env.LOG_LEVEL ?? 'error',
  logsFolder: null,
});
// Lets requests fail instead of waiting forever if the machine of the database has lost its power.
for (const options of [sql().$cn, sql().$pool.options]) Object.assign(options, { keepAlive: true, keepAliveInitialDelayMillis: 5000 });
await server.start();
await inTurn('start', async database => {
  // Outside of the transaction, because it would lock all of these tables until its end. 42710: the rule already exists.
  for (const statement of [...indexes, ...rules]) await sql().none(statement).catch(unless('42710'));
  await openKept();
  // Creates the row that changeSettings updates.
  await database.none(`INSERT INTO "_GlobalConfig" ("objectId", params, "masterKeyOnly") VALUES ('1', '{}', '{}') ON CONFLICT DO NOTHING`);
});

// The proxy reports the players' addresses. Without PROXY, it is on the same machine and connects through the file node.sock. tools/backend also uses this
// file to check whether the node answers.
const app = express().set('trust proxy', env.PROXY ?? 1);
openDoor(app, server.app, env.MASTER_KEY);
const places = [{ path: 'node.sock', writableAll: true }, ...(env.PROXY ? [{ port: env.PORT, host: env.HOST }] : [])];
const listeners = places.map(place => app.listen({ backlog: 4096, ...place }));
// Only the proxy closes unused connections. If the node did it, a request that the proxy sends at this moment would fail.
for (const listener of listeners) listener.keepAliveTimeout = 0;
// Completes the running requests before the process ends. The next response on each connection is the last one. The close function of the HTTP server isn't
// used, because it would close unused connections.
const finish = () => {
  for (const listener of listeners) listener.maxRequestsPerSocket = 1;
  Promise.all(listeners.map(listener => promisify(Server.prototype.close).call(listener))).then(() => process.exit(0));
  setTimeout(process.exit, 20_000, 0);
};
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, finish);
