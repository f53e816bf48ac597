// Maintenance tasks, which run every ten minutes. Any node can run them at any time.
import { log } from './answers.js';
import { sql } from './database.js';
import { forgetDevices } from './devices.js';
import { forgetLimits } from './limits.js';
import { forgetKept } from './restores.js';
import { enforceBans } from './players.js';
import { forgetScores, rankNewcomers } from './scores.js';
import { forgetPlayers, knowPlayers, knownAfter } from './usage.js';

const forgetEvents = () => sql().none(`DELETE FROM "Events" WHERE "createdAt" < now() - interval '90 days'`);

// Deletes players who have played on a few days and then stayed away: for a year if they have a name, for 90 days if they have a save, and for a day if they
// have neither. Players with a signed receipt are known, so they are kept.
const forgetVisitors = async () => {
  const visitors = await sql().map(`
    SELECT visitor."objectId" AS id FROM "_User" AS visitor,
      LATERAL (SELECT now() - CASE WHEN "loginName" IS NOT NULL THEN interval '1 year' WHEN days > 0 THEN interval '90 days' ELSE interval '1 day' END AS latest) AS visit
    WHERE coalesce(days, 0) < $1 AND "knownSince" IS NULL AND greatest("createdAt", "lastSave") < latest
      AND NOT EXISTS (SELECT FROM "Device" WHERE player = visitor."objectId" AND "updatedAt" >= latest)
      AND NOT EXISTS (SELECT FROM "CustomId" WHERE player = visitor."objectId")`, [knownAfter], ({ id }) => id);
  await forgetPlayers(visitors);
  if (visitors.length) log(`Inactive players that were deleted: ${visitors.length}`);
};

const tasks = { enforceBans, forgetDevices, forgetLimits, forgetEvents, forgetVisitors, forgetKept, forgetScores, knowPlayers, rankNewcomers };
const run = async () => {
  for (const [name, task] of Object.entries(tasks)) await task().catch(error => console.error(`${name} has failed: ${error.message}`));
};
setInterval(run, 600_000).unref();
Parse.Cloud.define('upkeep', run, { requireMaster: true });
