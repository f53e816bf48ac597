// The functions that players can call. services/cloud/backend/DeviceFunctions.cpp implements the same functions for games
// that run without a server.
import './codes.js';
import './grants.js';
import './items.js';
import './scores.js';
import './settings.js';
import './upkeep.js';
import { create } from './database.js';
import { beginLesson, storeFor } from './limits.js';
import { anyObject, define, list, requests, text } from './requests.js';

// Replaces characters that the database doesn't accept, so that the other events of a batch aren't lost.
const storable = value => {
  const clean = text => text.replace(/[\0\ud800-\udfff]/gu, '\ufffd');  // replaces NUL and unpaired surrogates
  if (typeof value === 'string') return clean(value);
  // Numbers such as 1e307 are stored as text, because the database would write all of their digits into each backup.
  if (typeof value === 'number' && `${value}`.includes('e')) return `${value}`;
  if (Array.isArray(value)) return value.map(storable);
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, each]) => [clean(name).replace(/[$.]/g, '_'), storable(each)]));
};

// Stores analytics events. They don't identify the player. A batch that arrives twice is only stored once.
define('learn', { batch: text(100, 1), events: list(anyObject, 200) }, async ({ user, ip, params: { batch, events } }) => {
  const letters = JSON.stringify(events).length;
  await storeFor(user, ip, async room => {
    await beginLesson(user.id, letters, room);
    return await create('Events', { objectId: batch, events: storable(events) }) ? letters : 0;
  }, 0);
});

// Returns the names of the fields of each request. Tests use them to send wrong values.
Parse.Cloud.define('requests', () => Object.fromEntries([...requests].map(([path, fields]) => [path, Object.keys(fields)])), { requireMaster: true });
