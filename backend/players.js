// Accounts: name, password, notifications, and the deletion of a player with all data.
import { Code, refuse } from './answers.js';
import { inTurn, sql } from './database.js';
import { addPlayer, confirmPassword, formOf, limitChanges, setPassword, startSession, tryPassword } from './devices.js';
import { load } from './items.js';
import { notify, wordsFor } from './notifications.js';
import { define, flag, list, loginName, optional, password, text } from './requests.js';
import { isKept, keepAccount } from './restores.js';
import { forgetPlayers, leaveTrace } from './usage.js';

define('player', {}, async ({ user }) => {
  const { name } = await sql().one('SELECT "loginName" AS name FROM "_User" WHERE "objectId" = $1', [user.id]);
  return { id: user.id, createdAt: user.createdAt.toISOString(), identities: name ? { name } : {} };
});

const currentPassword = optional(text(1000));  // required if the account has a name
define('deletePlayer', { password: currentPassword }, async ({ user, ip, params }) => {
  await confirmPassword(user, ip, params.password);
  // No other device and no backup has to be told about an account that never had a name or a save.
  if (!user.days && !await isKept(user.id)) return forgetPlayers([user.id]);
  await leaveTrace(user);
  await keepAccount(user.id, connection => connection.none('DELETE FROM "_User" WHERE "objectId" = $1', [user.id]));
});
Parse.Cloud.afterDelete(Parse.User, ({ object }) => keepAccount(object.id));

const provider = value => value !== 'name' && Code.invalidProvider;  // the server knows no other platform
const asParameter = error => { throw error.code === Parse.Error.OBJECT_NOT_FOUND ? new Parse.Error(Code.invalidParameters, error.message) : error; };

// Sets the account's name and password, or changes them. If another account had the name, its devices stay signed in, and show a message at their next
// start.
const linkFields = { provider, userId: loginName, secret: password, force: optional(flag), password: currentPassword };
define('link', linkFields, async ({ user, ip, params: { userId, secret, force, ...params } }) => {
  // Support finds players by their IDs, so nobody may have another player's ID as a name.
  if (await sql().oneOrNone('SELECT 1 AS found FROM "_User" WHERE "objectId" IN ($1, $2)', [userId, formOf(userId)])) refuse(Code.invalidParameters, 'This name is taken');
  const known = await confirmPassword(user, ip, params.password, { name: userId, password: secret });
  await (known.name ? limitChanges(user.id) : leaveTrace(user, 0));  // before the new name is looked up, because the answer shows whether it exists
  const owner = formOf(userId) !== formOf(known.name ?? '') && await tryPassword(ip, userId, secret, true).catch(asParameter);
  const isAnothers = owner && owner.player !== user.id;
  if (isAnothers && !force) refuse(Code.accountAlreadyLinked, 'That account belongs to another player');
  if (!known.name) await leaveTrace(user);
  await setPassword(user, known, userId, secret, isAnothers && owner).catch(asParameter);
  if (isAnothers) await notify(owner.player, 'nameTaken', 'Your name and password lead to another account now. Choose new ones.');
});

// Returns private items of the account with this name and password, so that the player can compare it with the current one before switching to it.
const ownerFields = { provider, userId: loginName, secret: password, keys: list(text()) };
define('itemsOf', ownerFields, async ({ ip, params: { userId, secret, keys } }) => {
  const { player } = await tryPassword(ip, userId, secret).catch(asParameter);
  return load(player, 'private', keys);
});

define('unlink', { provider, password: currentPassword }, async ({ user, ip, params }) =>
  setPassword(user, await confirmPassword(user, ip, params.password)));

// Other players can see this name. It needs a visible letter, and must not contain control characters or change the direction of text. "#" is reserved for
// the number that is added.
const hasVisible = value => /[^\p{Z}\p{C}\p{Default_Ignorable_Code_Point}]/u.test(value);
const publicName = value => (text()(value) || Buffer.byteLength(value) > 50 || !hasVisible(value) || /[#\p{Cc}\p{Bidi_Control}]/u.test(value.normalize('NFKC'))) && Code.invalidParameters;

// Changes the player's public name, and adds the player's number. Nobody else has this number, so names that look the same can be distinguished.
define('rename', { name: publicName }, ({ user, params }) => inTurn('rename', async connection => {
  const { name: known } = await connection.one('SELECT name FROM "_User" WHERE "objectId" = $1', [user.id]);
  let number = known?.split('#')[1];
  for (let digits = 4; !number; ++digits) {
    const random = Math.random().toFixed(digits).slice(2);
    if (!await connection.oneOrNone(`SELECT 1 AS found FROM "_User" WHERE split_part(name, '#', 2) = $1 LIMIT 1`, [random])) number = random;
  }
  const fullName = `${params.name}#${number}`;
  await connection.none('UPDATE "_User" SET name = $2, "updatedAt" = now() WHERE "objectId" = $1', [user.id, fullName]);
  await connection.none('UPDATE "Score" SET "playerName" = $2 WHERE player = $1', [user.id, fullName]);
  return fullName;
}));

// Support can set a new password with the master key.
Parse.Cloud.afterSave(Parse.User, ({ object }) => keepAccount(object.id));

Parse.Cloud.afterSave('Notification', () => enforceBans());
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
