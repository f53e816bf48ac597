// The players' data, such as their saves.
import { Code, isText, refuse } from './answers.js';
import { find, inTurn, sql } from './database.js';
import { storeFor } from './limits.js';
import { checkPurchases } from './receipts.js';
import { historyOf } from './restores.js';

const most = { items: 100, letters: 4_000_000, bytes: 10_000_000 };

// Writes either all items or none. Returns by how many bytes the player's data has grown.
const write = async (connection, player, area, items, room) => {
  const known = await connection.any('SELECT area, key, revision, octet_length(text) AS bytes FROM "Item" WHERE player = $1', [player]);
  const replaced = new Map(known.filter(item => item.area === area).map(item => [item.key, item]));
  const history = items.some(item => item.history != null) && await historyOf(connection);
  // Refuses the request if another device has replaced one of these items since this device read it, or if a backup was restored since then. The
  // device has to compare its save with the server's again. If a request arrives twice, the item already has the new revision.
  const isNext = ({ key, base, revision }) => base == null || [base, revision || base].includes(replaced.get(key)?.revision ?? '');
  const isFirst = items.every(item => isNext(item) && (item.history == null || item.history === history));
  if (!isFirst) refuse(Code.conflict, 'Another device has changed the data');

  const kept = known.filter(item => !items.some(({ key }) => item === replaced.get(key)));
  const bytes = [...kept.map(item => item.bytes), ...items.map(({ text }) => Buffer.byteLength(text))].reduce((sum, each) => sum + each, 0);
  if (kept.length + items.length > most.items || bytes > most.bytes * room) refuse(Code.tooMuch, 'The player has no storage left');
  const save = items.find(({ key }) => key === 'save');
  if (save) await checkPurchases(connection, player, save.text);

  await connection.none(`INSERT INTO "Item" ("objectId", player, area, key, text, revision, "createdAt", "updatedAt")
    SELECT $1 || '-' || $2 || '-' || key, $1, $2, key, text, revision, now(), now() FROM unnest($3::text[], $4::text[], $5::text[]) AS item (key, text, revision)
    ON CONFLICT ("objectId") DO UPDATE SET text = excluded.text, revision = excluded.revision, "updatedAt" = excluded."updatedAt"`,
  [player, area, items.map(({ key }) => key), items.map(({ text }) => text), items.map(({ revision }) => revision ?? '')]);
  return bytes - known.reduce((sum, item) => sum + item.bytes, 0);
};
// Stores the revision of an item separately as well, so that devices can detect a change without loading the whole item.
const withRevisions = items => {
  const revisions = items.filter(({ revision }) => revision).map(({ key, revision }) => ({ key: `${key}Revision`, text: revision }));
  return [...items.filter(({ key }) => !revisions.some(revision => revision.key === key)), ...revisions];
};
Parse.Cloud.define('save', async ({ user, ip, params: { area, items } }) => {
  if (items.length > most.items) refuse(Code.tooMuch, 'The player has no storage left');
  const isWhole = item => isText(item?.key, 1, 200) && isText(item.text, 0, Infinity) && isText(item.revision ?? '', 0, 200) && isText(item.base ?? '', 0, 200);
  const isTwice = new Set(items.map(item => item?.key)).size < items.length;
  if (isTwice || !items.every(isWhole)) refuse(Code.invalidArgument, 'An item must consist of strings and have a unique key');
  if (items.some(({ text }) => text.length > most.letters)) refuse(Code.tooMuch, 'The data is too large');
  await storeFor(user, ip, room =>
    inTurn(user.id, connection => write(connection, user.id, area === 'public' ? area : 'private', withRevisions(items), room)));
}, { requireUser: true, fields: { items: { type: Array, required: true } } });

export const load = async (player, area, keys) => {
  const found = await find('Item', { player, area, ...(keys && { key: { $in: keys.map(String) } }) });
  const history = keys?.includes('saveHistory') ? [{ key: 'saveHistory', text: await historyOf(), updatedAt: new Date().toISOString() }] : [];
  return [...found, ...history].map(({ key, text, updatedAt }) => ({ key, text, modified: updatedAt }));
};
Parse.Cloud.define('items', ({ user, params: { area, player = user.id, keys } }) => (area === 'public' || player === user.id ? load(player, area, keys) : []),
  { requireUser: true, fields: { area: { type: String, required: true }, player: { type: String }, keys: { type: Array } } });

Parse.Cloud.define('deleteItem', ({ user, ip, params: { key } }) => storeFor(user, ip, async () => {
  const item = await sql().oneOrNone('DELETE FROM "Item" WHERE "objectId" = $1 RETURNING octet_length(text) AS bytes', [`${user.id}-private-${key}`]);
  return item ? -item.bytes : refuse(Code.notFound, `There is no item ${key}`);
}), { requireUser: true, fields: { key: { type: String, required: true } } });
