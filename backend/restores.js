// Handles the restore of a backup. It must not bring back deleted accounts, former names and passwords, or devices that were signed out. So the last
// state of each such account is also stored in a second database, which isn't part of this one's backups. The first node that detects a restore
// copies these states back.
import { inTurn, sql, unless } from './database.js';

// Returns the ID of the database's history. A restore changes it, because all tables are created again. Recovery from an archive changes
// the timeline. Devices compare the ID as well, so that an old save doesn't replace a newer one.
export const historyOf = async (connection = sql()) => (await connection.one(
  `SELECT concat_ws('-', system_identifier, left(pg_walfile_name(pg_current_wal_lsn()), 8), '"Item"'::regclass::oid) AS id FROM pg_control_system()`)).id;

let kept;
export const openKept = async () => {
  const name = `${sql().$cn.database}_accounts`;
  await sql().none('CREATE DATABASE $1:name', [name]).catch(unless('42P04'));  // 42P04: the database already exists
  kept = Parse.Server.database.adapter._pgp({ ...sql().$cn, database: name, max: 3 });
  await kept.none(`CREATE TABLE IF NOT EXISTS account (player text PRIMARY KEY, state jsonb, changed timestamptz);
    CREATE TABLE IF NOT EXISTS repeated (history text PRIMARY KEY)`);
};

// The tables that are stored in addition to the account, and a condition for their rows.
const tables = { Device: true, FormerPassword: true, Notification: `type = 'ban'` };
const stateOf = `SELECT jsonb_build_object('_User', (SELECT jsonb_agg(to_jsonb(each) - 'bytes') FROM "_User" AS each WHERE "objectId" = $1),
  ${Object.entries(tables).map(([name, condition]) => `'${name}', (SELECT jsonb_agg(each) FROM "${name}" AS each WHERE player = $1 AND ${condition})`).join()}) AS state`;

// Copies the current state of an account to the second database. Must be called after each change of the account's name, password or devices. `change`
// is a change that isn't made if this fails.
export const keepAccount = (player, change = () => {}) => inTurn(player, async connection => {
  await change(connection);
  const { state } = await connection.one(stateOf, [player]);
  await kept.none('INSERT INTO account VALUES ($1, $2, now()) ON CONFLICT (player) DO UPDATE SET state = excluded.state, changed = now()', [player, state]);
});
export const isKept = player => kept.oneOrNone('SELECT player FROM account WHERE player = $1', [player]);
export const forgetAccounts = players => kept.none('DELETE FROM account WHERE player = ANY($1)', [players]);
export const forgetKept = () => kept.none(`DELETE FROM account WHERE changed < now() - interval '1 year'`);

// Restores the stored states of these accounts. If an account breaks a rule of the database, for example because its name is taken, only this account
// is left out: the others are restored in smaller groups.
const restore = (connection, players) => connection.tx(async group => {
  await group.none(`INSERT INTO "_User" SELECT * FROM "kept_User" WHERE "objectId" = ANY($1) ON CONFLICT ("objectId") DO UPDATE
    SET username = excluded.username, "loginName" = excluded."loginName", "_hashed_password" = excluded."_hashed_password"`, [players]);
  for (const name of Object.keys(tables)) {
    await group.none(`DELETE FROM "${name}" AS old USING "kept${name}" AS each
      WHERE each.player = ANY($1) AND old."objectId" = each."objectId" AND old."updatedAt" < each."updatedAt"`, [players]);
    await group.none(`INSERT INTO "${name}" SELECT * FROM "kept${name}" WHERE player = ANY($1) ON CONFLICT DO NOTHING`, [players]);
  }
}).catch(async error => {
  if (!/^2[23]/.test(error.code)) throw error;  // these codes mean that the data is invalid
  const half = players.length >> 1;
  if (half) for (const part of [players.slice(0, half), players.slice(half)]) await restore(connection, part);
  else console.error(`The account ${players} can't be restored: ${error.message}`);
});

const repeat = async connection => {
  await connection.none('CREATE TEMP TABLE kept (player text PRIMARY KEY, state jsonb, changed timestamptz) ON COMMIT DROP');
  for (let last = ''; last !== undefined;) {
    const page = await kept.any('SELECT * FROM account WHERE player > $1 ORDER BY player LIMIT 1000', [last]);
    await connection.none('INSERT INTO kept SELECT * FROM jsonb_populate_recordset(null::kept, $1::jsonb)', [JSON.stringify(page)]);
    last = page.at(-1)?.player;
  }
  // A device may have belonged to several accounts. Only its newest row counts.
  for (const name of ['_User', ...Object.keys(tables)]) {
    await connection.none(`CREATE TEMP TABLE "kept${name}" ON COMMIT DROP AS SELECT DISTINCT ON ("objectId") each.*
      FROM kept, jsonb_populate_recordset(null::"${name}", nullif(state->'${name}', 'null')) AS each ORDER BY "objectId", "updatedAt" DESC`);
  }
  await connection.none(`DELETE FROM "_User" USING kept WHERE "objectId" = player AND state->'_User' = 'null'`);
  // Removes the names of all these accounts before their states are restored, because a name may have moved from one account to another.
  await connection.none(`UPDATE "_User" SET username = NULL, "loginName" = NULL, "_hashed_password" = NULL FROM kept
    WHERE username IS NOT NULL AND ("objectId" = player OR username = state->'_User'->0->>'username')`);
  // Lifts bans that were lifted after the copy.
  await connection.none(`DELETE FROM "Notification" AS ban USING kept WHERE type = 'ban' AND ban.player = kept.player`);
  await restore(connection, await connection.map('SELECT player FROM kept ORDER BY changed DESC', [], ({ player }) => player));
  await connection.none('DELETE FROM "_Session" USING kept WHERE "user" = player');
};

let known, asked;
const check = async () => {
  const history = await historyOf();
  if (history === known) return;
  // Keeps the lock until the restore is recorded. Otherwise, a second node would copy the states again, and end the first new sessions.
  await inTurn('restore', async () => {
    if (await kept.oneOrNone('SELECT history FROM repeated WHERE history = $1', [history])) return;
    await sql().tx(repeat);
    await kept.none('INSERT INTO repeated VALUES ($1)', [history]);
  });
  known = history;
};
export const noticeRestore = () => (asked ??= check().finally(() => { asked = undefined; }));  // simultaneous requests share one check
