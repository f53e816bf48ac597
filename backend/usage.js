// Counts what each player stores, and limits it. Rules of the database do this for each row, and delete the rows of deleted players, so that no function
// can forget it.
//
// An address can belong to one player or to thousands, and an attacker can invent any number of players there. So the players who joined at one address
// are limited together until they are known: they have saved on several days, or a store has signed a receipt for them.
import { classes } from './classes.js';
import { inTurn, sql } from './database.js';
import { attempt, hash } from './limits.js';
import { forgetAccounts } from './restores.js';

export const space = 600_000;  // the bytes that a player can store
const mostADay = 100_000_000;  // the bytes that the new players of one address can add together
export const knownAfter = 7;  // days with a save
const mostKnown = 20;  // players of one address who become known in a day

// The space of an address is counted like its attempts (see limits.js), which decrease by 144 in a day.
const mostPoints = 144, spaceOf = address => `space ${address}`;
// These tables have limits of their own. A player without any space left can still sign in, and be banned.
const limited = ['_Session', 'CustomId', 'Device', 'FormerPassword', 'Notification'];

// Deletes the rows of deleted players, and refuses new ones. Only their devices are kept, so that they can show the reason.
const tieToPlayer = ([table, column]) =>
  `ALTER TABLE "${table}" ADD CONSTRAINT "playerOf${table}" FOREIGN KEY ("${column}") REFERENCES "_User" ON DELETE CASCADE`;

// Returns the packed size of a row, with its space in the indexes. A text that can be packed to almost nothing counts as a tenth, because somebody could
// request many of them at once.
export const bytesOf = row => `coalesce(greatest(pg_column_size(${row}), octet_length(${row}::text) / 10) + 350, 0)`;
const countBytes = `CREATE OR REPLACE FUNCTION "countBytes"() RETURNS trigger LANGUAGE plpgsql AS $$
  DECLARE
    added int := ${bytesOf('new')} - ${bytesOf('old')};
    owner "_User";
    "isSave" boolean := TG_TABLE_NAME = 'Item';
    "isFull" boolean;
  BEGIN
    UPDATE "_User" SET bytes = coalesce(bytes, 0) + added, days = coalesce(days, 0) + ("isSave" AND coalesce("lastSave" < current_date, true))::int,
      "lastSave" = CASE WHEN "isSave" THEN now() ELSE "lastSave" END WHERE "objectId" = coalesce(new.player, old.player) RETURNING * INTO owner;
    IF added <= 0 THEN RETURN NULL; END IF;
    IF owner.bytes > ${space} THEN RAISE 'The player has no storage left' USING ERRCODE = 'SPACE'; END IF;
    IF owner.address IS NULL OR owner."knownSince" IS NOT NULL THEN RETURN NULL; END IF;
    INSERT INTO "Guesses" AS known ("objectId", count, "createdAt", "updatedAt")
      VALUES (encode(sha256(convert_to('${spaceOf(`' || owner.address || '`)}', 'UTF8')), 'hex'), added * ${mostPoints / mostADay}, now(), now())
      ON CONFLICT ("objectId") DO UPDATE SET "updatedAt" = now(),
        count = greatest(known.count - extract(epoch FROM now() - known."updatedAt") / 600, 0) + excluded.count
      RETURNING count > ${mostPoints} INTO "isFull";
    IF "isFull" THEN RAISE 'New players at this address have stored too much today' USING ERRCODE = 'LATER'; END IF;
    RETURN NULL;
  END $$`;
// If a player is deleted, the deletion of the other rows doesn't have to be counted, which would take longer than everything else.
const countRows = ([table]) => `CREATE OR REPLACE TRIGGER "countBytes" AFTER INSERT OR UPDATE OR DELETE ON "${table}"
  FOR EACH ROW WHEN (pg_trigger_depth() = 0) EXECUTE FUNCTION "countBytes"()`;

// The tables with players' data, and the column with the player's ID.
const owned = [['_Session', 'user'], ...classes.filter(({ fields }) => fields?.player).map(({ className }) => [className, 'player'])];
export const rules = [countBytes, ...owned.filter(([table]) => table !== 'Device').map(tieToPlayer),
  ...owned.filter(([table]) => !limited.includes(table)).map(countRows)];

// Counts a name or a deletion. The second database stores them for a year, and has to apply them after each restore. So they count as larger than they are,
// and new players of one address can only leave 2,000 in a day. With 0 bytes, only checks whether there is room.
export const leaveTrace = ({ sender }, bytes = 50_000) =>
  attempt({ id: spaceOf(sender), free: mostPoints, longest: 3600 }, bytes / mostADay * mostPoints);

// Deletes players without a trace, in small portions, so that other requests don't have to wait for long.
export const forgetPlayers = async players => {
  for (let i = 0; i < players.length; i += 100) {
    const some = players.slice(i, i + 100);
    await inTurn('forgetPlayers', async connection => {
      await connection.none('DELETE FROM "_User" WHERE "objectId" = ANY($1)', [some]);
      await connection.none('DELETE FROM "Device" WHERE player = ANY($1)', [some]);
    });
    await forgetAccounts(some);
  }
};

export const knowPlayers = () => sql().none(`UPDATE "_User" SET "knownSince" = now() WHERE "objectId" IN (
  SELECT "objectId" FROM (
    SELECT "objectId", "knownSince", row_number() OVER (PARTITION BY coalesce(address, "objectId") ORDER BY "knownSince" IS NULL, days DESC) AS place
    FROM "_User" WHERE days >= $1 AND ("knownSince" IS NULL OR "knownSince" BETWEEN now() - interval '1 day' AND now())) AS player
  WHERE "knownSince" IS NULL AND place <= $2)`, [knownAfter, mostKnown]);

// Records the address at which a player has joined.
export const setAddress = (player, ip) => sql().none('UPDATE "_User" SET address = $2 WHERE "objectId" = $1 AND address IS NULL', [player, hash(ip)]);
