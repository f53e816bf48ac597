// Changes the game's settings with the master key. Parse.Server's own function can't be used, because it interprets "$type" as an operator.
import { sql } from './database.js';

Parse.Cloud.define('changeSettings', async ({ params: { params = {}, masterKeyOnly = {} } }) => {
  const names = Object.keys(params);
  const those = value => JSON.stringify(Object.fromEntries(names.filter(name => params[name]?.__op !== 'Delete').map(name => [name, value(name)])));
  await sql().none(`UPDATE "_GlobalConfig" SET params = (params - $1::text[]) || $2::jsonb, "masterKeyOnly" = ("masterKeyOnly" - $1::text[]) || $3::jsonb`,
    [names, those(name => params[name]), those(name => masterKeyOnly[name] ?? false)]);
  return true;
}, { requireMaster: true });
