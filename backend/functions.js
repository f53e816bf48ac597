// The functions that players can call, with their permissions. services/cloud/backend/DeviceFunctions.cpp implements the same functions for games
// that run without a server.
import './codes.js';
import './grants.js';
import './items.js';
import './scores.js';
import './settings.js';
import './upkeep.js';
import { Code, isText, refuse } from './answers.js';
import { create } from './database.js';
import { beginLesson, storeFor } from './limits.js';

// Replaces characters that the database doesn't accept, so that the other events of a batch aren't lost.
const storable = value => {
  const clean = text => text.replace(/[\0\ud800-\udfff]/gu, '\ufffd');  // replaces NUL and unpaired surrogates
  if (typeof value === 'string') return clean(value);
  if (Array.isArray(value)) return value.map(storable);
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, each]) => [clean(name).replace(/[$.]/g, '_'), storable(each)]));
};

// Stores analytics events. They don't identify the player. A batch that arrives twice is only stored once.
Parse.Cloud.define('learn', async ({ user, ip, params: { batch, events } }) => {
  const letters = JSON.stringify(events).length;
  if (events.length > 200 || letters > 500_000 || !isText(batch, 1, 100)) refuse(Code.tooMuch, 'The data is too large');
  await storeFor(user, ip, async room => {
    await beginLesson(user.id, letters, room);
    return await create('Events', { objectId: batch, events: storable(events) }) ? letters : 0;
  }, 0);
}, { requireUser: true, fields: { batch: { type: String, required: true }, events: { type: Array, required: true } } });
