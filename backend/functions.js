// The functions that players can call. services/cloud/backend/DeviceFunctions.cpp implements the same functions for games
// that run without a server.
import './codes.js';
import './grants.js';
import './items.js';
import './scores.js';
import './settings.js';
import './upkeep.js';
import { create } from './database.js';
import { attempt } from './limits.js';
import { anyObject, define, list, requests, text } from './requests.js';
import { senderOf } from './usage.js';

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
define('learn', { batch: text(100, 1), events: list(anyObject, 200) }, async ({ user, params: { batch, events } }) => {
  const sender = await senderOf(user), megabytes = sender === user.id ? 5 : 100;  // can be stored at once, and again each day
  await attempt({ id: `events ${sender}`, free: megabytes, longest: 3600, forgiven: 86400 / megabytes }, JSON.stringify(events).length / 1e6);
  await create('Events', { objectId: batch, events: storable(events) });
});

// Returns the names of the fields of each request. Tests use them to send wrong values.
Parse.Cloud.define('requests', () => Object.fromEntries([...requests].map(([path, fields]) => [path, Object.keys(fields)])), { requireMaster: true });
