// Maintenance tasks, which run every ten minutes. Any node can run them at any time.
import { sql } from './database.js';
import { forgetDevices } from './devices.js';
import { forgetLimits } from './limits.js';
import { forgetKept } from './restores.js';
import { enforceBans } from './players.js';
import { forgetScores, rankNewcomers } from './scores.js';
import { forgetPlayers, knowPlayers, makeRoom } from './usage.js';

const forgetEvents = () => sql().none(`DELETE FROM "Events" WHERE "createdAt" < now() - interval '90 days'`);

// Deletes players without a name who have saved nothing on their first day, or only on one day and then nothing for 90 days. Also deletes the traces of
// deleted players when their devices have been forgotten.
const forgetVisitors = async () => forgetPlayers(await sql().map(`
  SELECT "Usage"."objectId" AS id FROM "Usage" LEFT JOIN "_User" AS player ON player."objectId" = "Usage"."objectId"
  WHERE CASE WHEN player."objectId" IS NULL THEN NOT EXISTS (SELECT FROM "Device" WHERE player = "Usage"."objectId")
    ELSE days < 2 AND "Usage"."updatedAt" < now() - (1 + 89 * days) * interval '1 day' AND "loginName" IS NULL
      AND NOT EXISTS (SELECT FROM "CustomId" WHERE player = "Usage"."objectId") END`, [], ({ id }) => id));

const tasks = { enforceBans, forgetDevices, forgetLimits, forgetEvents, forgetVisitors, forgetKept, forgetScores, makeRoom, knowPlayers, rankNewcomers };
const run = async () => {
  for (const [name, task] of Object.entries(tasks)) await task().catch(error => console.error(`${name} has failed: ${error.message}`));
};
setInterval(run, 600_000).unref();
Parse.Cloud.define('upkeep', run, { requireMaster: true });
