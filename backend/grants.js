// Records the rewards from purchases, codes, video ads and gifts, because they must not get lost with a save. If the player continues with a save
// that lacks some of them, the game adds them again from this list.
import { inTurn, sql } from './database.js';
import { gemsIn } from './receipts.js';
import { define, list, number, object, optional, text } from './requests.js';
import { bytesOf, space } from './usage.js';

const mostOnPage = 1000;

// Records grants. Existing ones aren't changed. Revisions are based on the clock, so that devices also find new grants after the database was
// restored from a backup. If the player's grants need almost half of the space, the oldest are deleted: by then every save contains them. Their gems
// still count, because the player may not have spent them.
export const addGrants = async (connection, player, grants) => {
  const gems = [];
  for (const grant of grants) gems.push(await gemsIn(connection, player, grant));
  await connection.none(`WITH recorded AS (INSERT INTO "Grant" ("objectId", player, key, text, gems, revision, "createdAt", "updatedAt")
    SELECT $1 || '-' || added.key, $1, added.key, added.text, added.gems,
      (SELECT greatest(max(revision), floor(extract(epoch FROM now()) * 1000)) FROM "Grant" WHERE player = $1) + row_number() OVER (ORDER BY place), now(), now()
    FROM unnest($2::text[], $3::text[], $4::float8[]) WITH ORDINALITY AS added (key, text, gems, place)
    ON CONFLICT DO NOTHING RETURNING gems)
    UPDATE "_User" SET gems = coalesce(gems, 0) + (SELECT coalesce(sum(gems), 0) FROM recorded) WHERE "objectId" = $1`,
  [player, grants.map(({ id }) => id), grants.map(({ text }) => text), gems]);
  await connection.none(`DELETE FROM "Grant" WHERE "objectId" IN (
    SELECT "objectId" FROM (SELECT "objectId", sum(${bytesOf('"Grant"')}) OVER (ORDER BY revision DESC) AS bytes FROM "Grant" WHERE player = $1) AS newest
    WHERE bytes > $2)`, [player, 0.4 * space]);
};

// The gems of a gift from support explain the player's balance, too. Negative ones don't count, because all saves of the player could be refused.
Parse.Cloud.afterSave('Grant', ({ object, original }) => !original && sql().none('UPDATE "_User" SET gems = coalesce(gems, 0) + $2 WHERE "objectId" = $1',
  [object.get('player'), Math.max(object.get('gems') ?? 0, 0)]));

const grant = object({ id: text(100, 1), text: text(100_000), receipt: optional(text(100_000)) });
define('grants', { after: optional(number), add: optional(list(grant)) }, async ({ user, params: { after = 0, add = [] } }) => {
  if (add.length) await inTurn(user.id, connection => addGrants(connection, user.id, add));
  const found = await sql().any('SELECT key AS id, text, revision, "createdAt" AS time FROM "Grant" WHERE player = $1 AND revision > $2 ORDER BY revision LIMIT $3',
    [user.id, after, mostOnPage]);
  return { revision: found.at(-1)?.revision ?? after, isAll: found.length < mostOnPage, grants: found.map(each => ({ ...each, time: each.time.toISOString() })) };
});
