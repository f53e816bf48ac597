// Records the rewards from purchases, codes, video ads and gifts, because they must not get lost with a save. If the player continues with a save
// that lacks some of them, the game adds them again from this list.
import { inTurn, sql } from './database.js';
import { storeFor } from './limits.js';
import { isPaid } from './receipts.js';
import { define, list, number, object, optional, text } from './requests.js';

const most = { bytes: 4_000_000, page: 1000 };

// Records grants. Existing ones aren't changed. Revisions are based on the clock, so that devices also find new grants after the database was
// restored from a backup. If the player's grants need too much space, the oldest are deleted: by then every save contains them. `room` is the part of
// the usual space that the player may use, from 0 to 1. Returns by how many bytes the player's grants have grown.
export const addGrants = async (connection, player, grants, room = 1) => {
  const gems = [];  // null: counted later
  for (const { receipt } of grants) gems.push(await isPaid(connection, player, receipt) ? null : 0);
  const added = await connection.any(`INSERT INTO "Grant" ("objectId", player, key, text, gems, revision, "createdAt", "updatedAt")
    SELECT $1 || '-' || added.key, $1, added.key, added.text, added.gems,
      (SELECT greatest(max(revision), floor(extract(epoch FROM now()) * 1000)) FROM "Grant" WHERE player = $1) + row_number() OVER (ORDER BY place), now(), now()
    FROM unnest($2::text[], $3::text[], $4::float8[]) WITH ORDINALITY AS added (key, text, gems, place)
    WHERE NOT EXISTS (SELECT FROM "Grant" WHERE "objectId" = $1 || '-' || added.key)
    ON CONFLICT DO NOTHING RETURNING octet_length(text) AS bytes`, [player, grants.map(({ id }) => id), grants.map(({ text }) => text), gems]);
  const gone = await connection.any(`DELETE FROM "Grant" WHERE "objectId" IN (
    SELECT "objectId" FROM (SELECT "objectId", sum(octet_length(text) + 200) OVER (ORDER BY revision DESC) AS bytes FROM "Grant" WHERE player = $1) AS newest
    WHERE bytes > $2) RETURNING -octet_length(text) AS bytes`, [player, most.bytes * room]);
  return [...added, ...gone].reduce((sum, { bytes }) => sum + bytes, 0);
};

const grant = object({ id: text(100, 1), text: text(100_000), receipt: optional(text(100_000)) });
define('grants', { after: optional(number), add: optional(list(grant)) }, async ({ user, ip, params: { after = 0, add = [] } }) => {
  if (add.length) await storeFor(user, ip, room => inTurn(user.id, connection => addGrants(connection, user.id, add, room)));
  const found = await sql().any('SELECT key AS id, text, revision, "createdAt" AS time FROM "Grant" WHERE player = $1 AND revision > $2 ORDER BY revision LIMIT $3',
    [user.id, after, most.page]);
  return { revision: found.at(-1)?.revision ?? after, isAll: found.length < most.page, grants: found.map(each => ({ ...each, time: each.time.toISOString() })) };
});
