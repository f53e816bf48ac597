// The functions that players can call. services/cloud/backend/DeviceFunctions.cpp implements the same functions for games
// that run without a server.
import './codes.js';
import './grants.js';
import './items.js';
import './scores.js';
import './settings.js';
import './upkeep.js';
import { sql } from './database.js';
import { attempt } from './limits.js';
import { anyObject, define, list, requests, text } from './requests.js';

const mostADay = 50_000_000;  // bytes of events from one address

// Returns events as JSON that the database accepts, without NUL and unpaired surrogates. Numbers such as 1e307 become strings, because the database would
// write all of their digits into each backup.
const write = events => JSON.stringify(events, (name, value) => (typeof value === 'number' && `${value}`.includes('e') ? `${value}` : value))
  .replace(/(\\\\)|\\u(0000|d[89a-f]..)/g, (found, backslash) => backslash ?? '\ufffd');

// Stores analytics events. They don't identify the player. A batch that arrives twice is only stored once.
define('learn', { batch: text(100, 1), events: list(anyObject, 200) }, async ({ ip, params: { batch, events } }) => {
  const json = write(events);
  const { bytes } = await sql().one('SELECT pg_column_size($1::jsonb) + 500 AS bytes', [json]);
  await attempt({ id: `events ${ip}`, free: 144, longest: 3600 }, bytes / mostADay * 144);
  await sql().none('INSERT INTO "Events" ("objectId", events, "createdAt", "updatedAt") VALUES ($1, $2::jsonb, now(), now()) ON CONFLICT DO NOTHING',
    [batch, json]);
});

// Returns the names of the fields of each request. Tests use them to send wrong values.
Parse.Cloud.define('requests', () => Object.fromEntries([...requests].map(([name, { fields }]) => [name, Object.keys(fields)])), { requireMaster: true });
