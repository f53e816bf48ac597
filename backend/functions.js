// What players may ask the server to do, and what it allows them. The device's own backend does the same: services/cloud/backend/DeviceFunctions.cpp.
import './codes.js';
import './grants.js';
import './items.js';
import './scores.js';
import './settings.js';
import './upkeep.js';
import { Code, isText, refuse } from './answers.js';
import { create } from './database.js';
import { beginLesson, storeFor } from './limits.js';

// What the database doesn't take costs nobody his other events.
const storable = value => {
  const clean = text => text.replace(/[\0\ud800-\udfff]/gu, '\ufffd');  // NUL, and halves of letters
  if (typeof value === 'string') return clean(value);
  if (Array.isArray(value)) return value.map(storable);
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, each]) => [clean(name).replace(/[$.]/g, '_'), storable(each)]));
};

// Nothing says who did it. One batch may come twice.
Parse.Cloud.define('learn', async ({ user, ip, params: { batch, events } }) => {
  const letters = JSON.stringify(events).length;
  if (events.length > 200 || letters > 500_000 || !isText(batch, 1, 100)) refuse(Code.tooMuch, 'That is too much');
  await storeFor(user, ip, async room => {
    await beginLesson(user.id, letters, room);
    return await create('Events', { objectId: batch, events: storable(events) }) ? letters : 0;
  });
}, { requireUser: true, fields: { batch: { type: String, required: true }, events: { type: Array, required: true } } });
