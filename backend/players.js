// Accounts: name, password, notifications, and the deletion of a player with all data.
import { Code, refuse } from './answers.js';
import { find, inTurn, remove, sql } from './database.js';
import { addPlayer, adoptOldDevices, confirmPassword, endDevice, formOf, renewSecret, setPassword, signOut, startSession, tryPassword } from './devices.js';
import { load } from './items.js';
import { wordsFor } from './notifications.js';
import { define, flag, list, loginName, optional, password, secret, text } from './requests.js';
import { isKept, keepAccount } from './restores.js';
import { forgetPlayers } from './usage.js';

const asMaster = { useMasterKey: true };

// Deletes expired sessions, and the oldest ones if a player has too many. Their devices sign in again.
export const forgetSessions = async () => {
  await sql().none('DELETE FROM "_Session" WHERE "expiresAt" < now()');
  // Only checks players with a session that began or was renewed in the last hour. It ends almost 30 days later.
  await sql().none(`DELETE FROM "_Session" WHERE "objectId" IN (
    SELECT "objectId" FROM (SELECT "objectId", row_number() OVER (PARTITION BY "user" ORDER BY "updatedAt" DESC) AS place FROM "_Session"
      WHERE "user" IN (SELECT "user" FROM "_Session" WHERE "expiresAt" > now() + interval '30 days' - interval '1 hour')) AS session WHERE place > 20)`);
};

// Deletes the data of a deleted player. Requests that began before the deletion may still store something, so this runs again later.
const finishDeletion = async ({ player, createdAt }) => {
  for (const className of ['Item', 'Grant', 'Score', 'Notification', 'Claim', 'CustomId', 'FormerPassword']) await remove(className, { player });
  await signOut(sql(), player, 'deleted');
  await keepAccount(player);
  // Deleted accounts delay the first answer after a restore. So they count as larger than they are, and one address can only leave a limited number.
  await sql().none('UPDATE "Usage" SET bytes = greatest(bytes, 10000) WHERE "objectId" = $1', [player]);
  if (createdAt < Date.now() - 60_000) await remove('Deletion', { objectId: player });
};
// Continues interrupted deletions, of one player or of all. Skips accounts that still exist, because their deletion is still running or has failed.
export const finishDeletions = async (player = null) => {
  const gone = await sql().any(`SELECT "objectId" AS player, "createdAt" FROM "Deletion" AS gone WHERE ($1 IS NULL OR "objectId" = $1)
    AND NOT EXISTS (SELECT FROM "_User" WHERE "objectId" = gone."objectId")`, [player]);
  for (const deletion of gone) await finishDeletion(deletion);
};
Parse.Cloud.beforeDelete(Parse.User, async ({ object }) => {
  await sql().none(`INSERT INTO "Deletion" ("objectId", "createdAt", "updatedAt") VALUES ($1, now(), now())
    ON CONFLICT ("objectId") DO UPDATE SET "createdAt" = now()`, [object.id]);
  await sql().none('DELETE FROM "_Session" WHERE "user" = $1', [object.id]);
});
Parse.Cloud.afterDelete(Parse.User, ({ object }) => finishDeletions(object.id).catch(() => {}));  // is repeated if it fails
Parse.Cloud.define('finishDeletions', () => finishDeletions(), { requireMaster: true });

define('player', {}, async ({ user }) => {
  // Reads the name from the database, because `user` is cached and may contain an older one for some seconds.
  const { name } = await sql().one('SELECT "loginName" AS name FROM "_User" WHERE "objectId" = $1', [user.id]);
  return { id: user.id, createdAt: user.createdAt.toISOString(), identities: name ? { name } : {} };
});

const currentPassword = optional(text(1000));  // required if the account has a name
define('deletePlayer', { password: currentPassword }, async ({ user, ip, params }) => {
  await confirmPassword(user, ip, params.password);
  const hasSaved = await sql().oneOrNone('SELECT player FROM "Item" WHERE player = $1 LIMIT 1', [user.id]);
  if (hasSaved || await isKept(user.id)) await user.destroy(asMaster);
  else await forgetPlayers([user.id]);  // no other device and no backup has to be told about an account that never had a name or a save
});

const requirePassword = provider => provider === 'name' || refuse(Code.invalidProvider, "The server doesn't know that platform");
const asParameter = error => { throw error.code === Parse.Error.OBJECT_NOT_FOUND ? new Parse.Error(Code.invalidParameters, error.message) : error; };

// Sets the account's name and password, or changes them. If another account had the name, its devices stay signed in, and show a message at their next
// start.
const linkFields = { provider: text(), userId: loginName, secret: password, force: optional(flag), password: currentPassword };
define('link', linkFields, async ({ user, ip, params: { provider, userId, secret, force, ...params } }) => {
  requirePassword(provider);
  // Support finds players by their IDs, so nobody may have another player's ID as a name.
  if (await sql().oneOrNone('SELECT 1 AS found FROM "_User" WHERE "objectId" IN ($1, $2)', [userId, formOf(userId)])) refuse(Code.invalidParameters, 'This name is taken');
  const known = await confirmPassword(user, ip, params.password, { name: userId, password: secret });
  const owner = formOf(userId) !== formOf(known.name ?? '') && await tryPassword(ip, userId, secret, true).catch(asParameter);
  const isAnothers = owner && owner.player !== user.id;
  if (isAnothers && !force) refuse(Code.accountAlreadyLinked, 'That account belongs to another player');
  await setPassword(user, known, userId, secret, isAnothers && owner).catch(asParameter);
  const message = 'Your name and password lead to another account now. Choose new ones.';
  if (isAnothers) await new Parse.Object('Notification').save({ player: owner.player, type: 'nameTaken', message }, asMaster);
});

// Returns private items of the account with this name and password, so that the player can compare it with the current one before switching to it.
const ownerFields = { provider: text(), userId: loginName, secret: password, keys: list(text()) };
define('itemsOf', ownerFields, async ({ ip, params: { provider, userId, secret, keys } }) => {
  requirePassword(provider);
  const { player } = await tryPassword(ip, userId, secret).catch(asParameter);
  return load(player, 'private', keys);
});

define('unlink', { provider: text(), password: currentPassword }, async ({ user, ip, params }) => {
  requirePassword(params.provider);
  await setPassword(user, await confirmPassword(user, ip, params.password));
});

// Signs out a device that was lost or stolen. Support calls this with the master key.
Parse.Cloud.define('endDevice', ({ params: { device } }) => endDevice(device), { requireMaster: true });

// Converts accounts of older versions. This runs automatically when a node starts. Call it again if nodes of an older version were still running at
// that time, because they may have created accounts in the old format.
Parse.Cloud.define('adoptOldDevices', adoptOldDevices, { requireMaster: true });
define('renewSecret', { secret }, ({ user, params }) => renewSecret(user, params.secret));

// Removes invisible letters and uses the same letter for each space, so that no name looks like that of another player with the same number.
const showName = name => name.normalize('NFC').replace(/[\p{C}\p{Default_Ignorable_Code_Point}]/gu, '').replace(/\p{Z}+/gu, ' ').trim();
// Returns whether other players may see this name. It needs a visible character, and must not contain control characters or change the direction of
// text. "#" is reserved for the number that is added.
const isName = name => Buffer.byteLength(name) <= 50 && showName(name) && !/[#\p{Cc}\p{Bidi_Control}]/u.test(name);

// Changes the player's public name, and adds a number that distinguishes players of the same name. A player who already has this name keeps the number.
define('rename', { name: text() }, ({ user, params }) => {
  if (!isName(params.name)) refuse(Code.invalidParameters, 'A name has 1 to 50 letters, and no #');
  const name = showName(params.name);
  return inTurn(`name ${name}`, async connection => {
    const { name: known } = await connection.one('SELECT name FROM "_User" WHERE "objectId" = $1', [user.id]);
    if (known?.startsWith(`${name}#`)) return known;
    let fullName, digits = 4;
    do fullName = `${name}#${Math.random().toFixed(digits++).slice(2)}`;
    while (await connection.oneOrNone('SELECT 1 AS found FROM "_User" WHERE name = $1 LIMIT 1', [fullName]));
    await connection.none('UPDATE "_User" SET name = $2, "updatedAt" = now() WHERE "objectId" = $1', [user.id, fullName]);
    await connection.none('UPDATE "Score" SET "playerName" = $2 WHERE player = $1', [user.id, fullName]);
    return fullName;
  });
});

// Support can set a new password with the master key.
Parse.Cloud.afterSave(Parse.User, ({ object }) => keepAccount(object.id));

Parse.Cloud.beforeSave('Notification', async ({ object }) => {
  if (!(await find('_User', { objectId: object.get('player') })).length) refuse(Code.notFound, 'There is no player with that ID');
});
Parse.Cloud.afterSave('Notification', async ({ object }) => {
  await sql().none('UPDATE "_User" SET "lastNotification" = $2 WHERE "objectId" = $1', [object.get('player'), String(object.createdAt.getTime())]);
  await enforceBans();
});
Parse.Cloud.afterDelete('Notification', ({ object }) => keepAccount(object.get('player')));
// Signs out banned players, removes their scores, and records new bans for restores. Requests that began before the ban may still add a score, so this
// runs again later.
export const enforceBans = async () => {
  await sql().none(`DELETE FROM "_Session" WHERE "user" IN (SELECT player FROM "Notification" WHERE type = 'ban')`);
  await sql().none(`DELETE FROM "Score" USING "Notification" AS ban WHERE type = 'ban' AND ban.player = "Score".player`);
  const recent = await sql().any(`SELECT DISTINCT player FROM "Notification" WHERE type = 'ban' AND "updatedAt" > now() - interval '1 day'`);
  for (const { player } of recent) await keepAccount(player);
};

define('notifications', {}, ({ user }) => wordsFor(user.id));

// Signs in a player for an external server or tool, which needs the master key. `externalId` is the player's ID on that server. If no player has this
// ID, it is assigned to the player of the session `accessToken`. Without an access token a new player is created, or the call fails if `signInOnly`
// is set.
Parse.Cloud.define('signInWithCustomID', async ({ params: { externalId, signInOnly, accessToken } }) => {
  const player = await inTurn(`custom ${externalId}`, async connection => {
    const known = await connection.oneOrNone('SELECT player FROM "CustomId" WHERE "objectId" = $1', [externalId]);
    if (known) return known.player;
    if (signInOnly) refuse(Code.notFound, 'There is no player with that ID');
    const session = accessToken && await connection.oneOrNone('SELECT "user" FROM "_Session" WHERE "sessionToken" = $1 AND "expiresAt" > now()', [accessToken]);
    if (accessToken && !session) refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The session has expired');
    const added = session ? session.user : await addPlayer(connection);
    await connection.none('INSERT INTO "CustomId" ("objectId", player, "createdAt", "updatedAt") VALUES ($1, $2, now(), now())', [externalId, added]);
    return added;
  });
  const sessionToken = await startSession(player);
  return { userId: player, idToken: sessionToken, sessionToken };
}, { requireMaster: true });
