// Counts what each player stores, and limits what the players of one address can use up. Rules of the database count the bytes of each row, and delete
// the rows of deleted players, so that no function can forget it.
//
// One player can have an address, or thousands, and somebody there can invent any number of them. So the players who joined at one address are counted
// together until they have saved on several days. If they need too much space, those who have played least are deleted. This doesn't harm a player: the
// device still has the save, and gets a new account.
import { classes } from './classes.js';
import { inTurn, sql } from './database.js';
import { hash } from './limits.js';
import { forgetAccounts } from './restores.js';

const mostOfAddress = 300_000_000;  // bytes of all its players who aren't known yet
const knownAfter = 7;  // days with a save
const mostKnown = 20;  // players of one address who become known in a day

// The bytes that a player can store. Each day with a save adds some, because an honest save grows slowly.
export const space = 'least(1100000 + 20000 * days, 5000000)';
// These tables have limits of their own. A player without any space left can still sign in, and be banned.
const limited = ['_User', '_Session', 'CustomId', 'Device', 'FormerPassword', 'Notification'];

// Deletes the rows of deleted players, and refuses new ones. Only their devices are kept, so that they can show the reason.
const own = ([table, column]) => `DO $$ BEGIN
  IF NOT EXISTS (SELECT FROM pg_constraint WHERE conname = 'playerOf${table}') THEN
    DELETE FROM "${table}" WHERE NOT EXISTS (SELECT FROM "_User" WHERE "objectId" = "${column}");
    ALTER TABLE "${table}" ADD CONSTRAINT "playerOf${table}" FOREIGN KEY ("${column}") REFERENCES "_User" ON DELETE CASCADE;
  END IF; END $$`;

// Deleted accounts delay the first answer after a restore. So they count as larger than they are, and one address can only leave a limited number.
const bytesOf = row => `(octet_length(${row}::text) + 350)`;  // a row also needs space in the indexes, and in this table
const newDay = `, days = known.days + (known.days = 0 OR known."updatedAt" < current_date)::int, "updatedAt" = now()`;
const count = ([table, column]) => `
  CREATE OR REPLACE FUNCTION "count${table}"() RETURNS trigger LANGUAGE plpgsql AS $$
  DECLARE "isFull" boolean;
  BEGIN
    IF TG_OP = 'DELETE' THEN
      UPDATE "Usage" SET bytes = ${table === '_User' ? 20000 : `bytes - ${bytesOf('old')}`} WHERE "objectId" = old."${column}";
    END IF;
    -- Parse.Server creates a session without a player at each start.
    IF TG_OP = 'DELETE' OR new."${column}" IS NULL THEN RETURN NULL; END IF;
    INSERT INTO "Usage" AS known ("objectId", bytes, days, "createdAt", "updatedAt")
      VALUES (new."${column}", ${bytesOf('new')} - coalesce(${bytesOf('old')}, 0), ${table === 'Item' ? 1 : 0}, now(), now())
      ON CONFLICT ("objectId") DO UPDATE SET bytes = known.bytes + excluded.bytes ${table === 'Item' ? newDay : ''}
      RETURNING bytes > ${space} INTO "isFull";
    IF "isFull" AND ${!limited.includes(table)} AND octet_length(new::text) > coalesce(octet_length(old::text), 0) THEN
      RAISE 'The player has no storage left' USING ERRCODE = 'SPACE';
    END IF;
    RETURN NULL;
  END $$;
  -- If a player is deleted, the deletion of the other rows doesn't have to be counted, which would take longer than everything else.
  CREATE OR REPLACE TRIGGER "countBytes" AFTER INSERT OR UPDATE OR DELETE ON "${table}"
    FOR EACH ROW WHEN (pg_trigger_depth() = 0) EXECUTE FUNCTION "count${table}"()`;

// Counts the players of older versions.
const countAll = `INSERT INTO "Usage" ("objectId", bytes, days, "createdAt", "updatedAt")
  SELECT player."objectId", coalesce(sum(octet_length(text) + 450), 0) + 2000,
    coalesce(ceil(extract(epoch FROM max(item."updatedAt") - min(item."createdAt")) / 86400 + 0.001), 0),
    player."createdAt", coalesce(max(item."updatedAt"), player."createdAt")
  FROM "_User" AS player LEFT JOIN "Item" AS item ON item.player = player."objectId" WHERE NOT EXISTS (SELECT FROM "Usage") GROUP BY player."objectId"`;

// The tables with players' data, and the column with the player's ID.
const owned = [['_Session', 'user'], ...classes.filter(({ fields }) => fields?.player).map(({ className }) => [className, 'player'])];
export const rules = [countAll, ...owned.filter(([table]) => table !== 'Device').map(own), ...[['_User', 'objectId'], ...owned].map(count)];

// Deletes players without a trace, in small portions, so that other requests don't have to wait for long.
export const forgetPlayers = async players => {
  for (let i = 0; i < players.length; i += 100) {
    const some = players.slice(i, i + 100);
    await inTurn('forgetPlayers', async connection => {
      for (const [table, column] of [['Usage', 'objectId'], ['_User', 'objectId'], ['Device', 'player']]) {
        await connection.none('DELETE FROM $1:name WHERE $2:name = ANY($3)', [table, column, some]);
      }
    });
    await forgetAccounts(some);
  }
};

// Deletes players of addresses that need too much space. Players who have saved on more days are kept longest, then those with a name, and then those
// with little data. MATERIALIZED prevents that the database adds up all addresses several times at once, which takes seconds with a million players.
export const makeRoom = async () => forgetPlayers(await sql().map(`WITH crowded AS MATERIALIZED (
    SELECT address FROM "Usage" WHERE "knownSince" IS NULL GROUP BY address HAVING sum(bytes) > $1)
  SELECT id FROM (
    SELECT "Usage"."objectId" AS id, sum(bytes) OVER (PARTITION BY address ORDER BY days DESC, "loginName" IS NULL, bytes > 100000, "Usage"."updatedAt" DESC) AS used
    FROM "Usage" LEFT JOIN "_User" AS player ON player."objectId" = "Usage"."objectId" WHERE "knownSince" IS NULL AND address IN (TABLE crowded)) AS player
  WHERE used > 0.9 * $1 ORDER BY used DESC LIMIT 10000`, [mostOfAddress], ({ id }) => id));
setInterval(() => makeRoom().catch(error => console.error(`makeRoom has failed: ${error.message}`)), 10_000).unref();

export const knowPlayers = () => sql().none(`UPDATE "Usage" SET "knownSince" = now() WHERE "objectId" IN (
  SELECT "objectId" FROM (
    SELECT "objectId", "knownSince", row_number() OVER (PARTITION BY coalesce(address, "objectId") ORDER BY "knownSince" IS NULL, days DESC) AS place
    FROM "Usage" WHERE "knownSince" BETWEEN now() - interval '1 day' AND now() OR ("knownSince" IS NULL AND days >= $1)) AS player
  WHERE "knownSince" IS NULL AND place <= $2)`, [knownAfter, mostKnown]);

// Records the address at which a player has joined.
export const setAddress = (player, ip) => sql().none('UPDATE "Usage" SET address = $2 WHERE "objectId" = $1 AND address IS NULL', [player, hash(ip)]);
