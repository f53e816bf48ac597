// Maintenance tasks, which run every ten minutes. Any node can run them at any time.
import { sql } from './database.js';
import { forgetDevices } from './devices.js';
import { forgetLimits } from './limits.js';
import { forgetKept } from './restores.js';
import { enforceBans, finishDeletions, forgetSessions } from './players.js';
import { rankNewcomers } from './scores.js';

const forgetEvents = () => sql().none(`DELETE FROM "Events" WHERE "createdAt" < now() - interval '90 days'`);

// Deletes players who did nothing after their first hour and have no name. If such a player returns, the device still has the save, and
// gets a new account.
const forgetVisitors = () => sql().none(`
  WITH visitor AS (
    DELETE FROM "_User" AS user_ WHERE "createdAt" BETWEEN now() - interval '180 days' AND now() - interval '90 days' AND "loginName" IS NULL
      AND NOT EXISTS (SELECT FROM "CustomId" WHERE player = user_."objectId")
      AND NOT EXISTS (SELECT FROM "Item" WHERE player = user_."objectId" AND "updatedAt" > user_."createdAt" + interval '1 hour')
      AND NOT EXISTS (SELECT FROM "Grant" WHERE player = user_."objectId" AND "createdAt" > user_."createdAt" + interval '1 hour')
    RETURNING "objectId" AS id),
  ${['Device', 'Item', 'Grant', 'Score', 'Notification', 'Claim'].map(name => `"gone${name}" AS (DELETE FROM "${name}" USING visitor WHERE player = id)`).join()}
  DELETE FROM "_Session" USING visitor WHERE "user" = id`);

const tasks = { finishDeletions, enforceBans, forgetSessions, forgetDevices, forgetLimits, forgetEvents, forgetVisitors, forgetKept, rankNewcomers };
const run = async () => {
  for (const [name, task] of Object.entries(tasks)) await task().catch(error => console.error(`${name} has failed: ${error.message}`));
};
setInterval(run, 600_000).unref();
Parse.Cloud.define('upkeep', run, { requireMaster: true });
