// The players' data, such as their saves.
import { Code, refuse } from './answers.js';
import { inTurn, sql } from './database.js';
import { checkPurchases } from './receipts.js';
import { define, list, object, optional, text } from './requests.js';
import { historyOf } from './restores.js';

// Writes either all items or none.
const write = async (connection, user, area, items) => {
  const known = await connection.any('SELECT key, revision FROM "Item" WHERE player = $1 AND area = $2', [user.id, area]);
  const history = items.some(item => item.history !== undefined) && await historyOf(connection);
  // Refuses the request if another device has replaced one of these items since this device read it, or if a backup was restored since then. The
  // device has to compare its save with the server's again. If a request arrives twice, the item already has the new revision.
  const isNext = ({ key, base, revision }) => base === undefined || [base, revision || base].includes(known.find(item => item.key === key)?.revision ?? '');
  const isFirst = items.every(item => isNext(item) && (item.history === undefined || item.history === history));
  if (!isFirst) refuse(Code.conflict, 'Another device has changed the data');

  const save = items.find(({ key }) => key === 'save');
  if (save) await checkPurchases(connection, user, save.text);

  await connection.none(`INSERT INTO "Item" ("objectId", player, area, key, text, revision, "createdAt", "updatedAt")
    SELECT $1 || '-' || $2 || '-' || key, $1, $2, key, text, revision, now(), now() FROM unnest($3::text[], $4::text[], $5::text[]) AS item (key, text, revision)
    ON CONFLICT ("objectId") DO UPDATE SET text = excluded.text, revision = excluded.revision, "updatedAt" = excluded."updatedAt"`,
  [user.id, area, items.map(({ key }) => key), items.map(({ text }) => text), items.map(({ revision }) => revision ?? '')]);
};
// Stores the revision of an item separately as well, so that devices can detect a change without loading the whole item. The last item with a key counts.
const withRevisions = items => {
  const revisions = items.filter(({ revision }) => revision).map(({ key, revision }) => ({ key: `${key}Revision`, text: revision }));
  return [...new Map([...items, ...revisions].map(item => [item.key, item])).values()];
};
const item = object({ key: text(200, 1), text: text(3_000_000), revision: optional(text()), base: optional(text()), history: optional(text()) });
define('save', { area: optional(text()), items: list(item) }, ({ user, params: { area, items } }) =>
  inTurn(user.id, connection => write(connection, user, area === 'public' ? area : 'private', withRevisions(items))));

export const load = async (player, area, keys) => {
  const found = await sql().any('SELECT key, text, "updatedAt" FROM "Item" WHERE player = $1 AND area = $2 AND ($3::text[] IS NULL OR key = ANY($3))', [player, area, keys]);
  if (keys?.includes('saveHistory')) found.push({ key: 'saveHistory', text: await historyOf(), updatedAt: new Date() });
  return found.map(({ key, text, updatedAt }) => ({ key, text, modified: updatedAt.toISOString() }));
};
define('items', { area: text(), player: optional(text()), keys: optional(list(text())) }, ({ user, params: { area, player = user.id, keys } }) =>
  (area === 'public' || player === user.id ? load(player, area, keys) : []));

define('deleteItem', { key: text() }, async ({ user, params: { key } }) => {
  const { rowCount } = await sql().result('DELETE FROM "Item" WHERE "objectId" = $1', [`${user.id}-private-${key}`]);
  if (!rowCount) refuse(Code.notFound, `There is no item ${key}`);
});
