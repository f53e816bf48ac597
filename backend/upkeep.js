// Maintenance tasks, which run every ten minutes. Any node can run them at any time.
import { sql } from './database.js';
import { forgetDevices } from './devices.js';
import { forgetLimits } from './limits.js';
import { forgetKept } from './restores.js';
import { enforceBans, finishDeletions, forgetSessions } from './players.js';
import { rankNewcomers } from './scores.js';
import { forgetPlayers, knowPlayers, makeRoom } from './usage.js';

const forgetEvents = () => sql().none(`DELETE FROM "Events" WHERE "createdAt" < now() - interval '90 days'`);

// Deletes players without a name who saved nothing on their first day, or did nothing after their first hour for 90 days. If such a player returns, the
// device still has the save, and gets a new account. Also deletes what late requests have stored for players who don't exist any more.
const forgetVisitors = async () => forgetPlayers(await sql().map(`
  SELECT "objectId" AS id FROM "_User" AS user_ WHERE "createdAt" BETWEEN now() - interval '180 days' AND now() - interval '1 day' AND "loginName" IS NULL
    AND NOT EXISTS (SELECT FROM "CustomId" WHERE player = user_."objectId")
    AND NOT EXISTS (SELECT FROM "Item" WHERE player = user_."objectId"
      AND (user_."createdAt" > now() - interval '90 days' OR "updatedAt" > user_."createdAt" + interval '1 hour'))
    AND NOT EXISTS (SELECT FROM "Grant" WHERE player = user_."objectId" AND "createdAt" > user_."createdAt" + interval '1 hour')
  UNION ALL SELECT "objectId" FROM "Usage" WHERE "updatedAt" < now() - interval '1 day'
    AND NOT EXISTS (SELECT FROM "_User" WHERE "objectId" = "Usage"."objectId") AND NOT EXISTS (SELECT FROM "Device" WHERE player = "Usage"."objectId")`,
[], ({ id }) => id));

const tasks = { finishDeletions, enforceBans, forgetSessions, forgetDevices, forgetLimits, forgetEvents, forgetVisitors, forgetKept, makeRoom, knowPlayers, rankNewcomers };
const run = async () => {
  for (const [name, task] of Object.entries(tasks)) await task().catch(error => console.error(`${name} has failed: ${error.message}`));
};
setInterval(run, 600_000).unref();
Parse.Cloud.define('upkeep', run, { requireMaster: true });
