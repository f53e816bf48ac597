// The game's settings. Parse.Server's own functions can't be used, because they interpret "$type" as an operator.
import { sql } from './database.js';
import { answer } from './requests.js';

answer('GET /parse/health', {}, () => ({ status: 'ok' }));  // the door has already asked the database
answer('GET /parse/config', {}, () => sql().one(`SELECT params - ARRAY(SELECT key FROM jsonb_each("masterKeyOnly") WHERE value = 'true') AS params
  FROM "_GlobalConfig"`));

// Changes settings with the master key.
Parse.Cloud.define('changeSettings', async ({ params: { params = {}, masterKeyOnly = {} } }) => {
  const names = Object.keys(params);
  const those = value => JSON.stringify(Object.fromEntries(names.filter(name => params[name]?.__op !== 'Delete').map(name => [name, value(name)])));
  await sql().none(`UPDATE "_GlobalConfig" SET params = (params - $1::text[]) || $2::jsonb, "masterKeyOnly" = ("masterKeyOnly" - $1::text[]) || $3::jsonb`,
    [names, those(name => params[name]), those(name => masterKeyOnly[name] ?? false)]);
  return true;
}, { requireMaster: true });
