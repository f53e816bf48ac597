// The players' devices. Each has its own secret. Changing the account requires the current password, and signs out all other devices.
import { createHash, randomBytes } from 'node:crypto';
import bcrypt from '@node-rs/bcrypt';
import { dictionary } from '@zxcvbn-ts/language-common';
import { Code, refuse } from './answers.js';
import { inTurn, sql } from './database.js';
import { guess, hash as idOf } from './limits.js';
import { wordsFor } from './notifications.js';
import { answer, loginName, object, optional, password, secret } from './requests.js';
import { keepAccount, noticeRestore } from './restores.js';
import { setAddress } from './usage.js';

const mostDevices = 100;
// The owner can undo a change of the name or password for 14 days. Further changes are refused, because otherwise an attacker could remove the owner's
// password from the former ones by changing it many times.
const mostChanges = 10;
const isRecent = `"createdAt" > now() - interval '14 days'`;

const newSecret = () => randomBytes(32).toString('hex');

// Returns the device with its player. `canUndo` is only true for the device on which the account was created. This device is recognized by its creation
// time, which equals that of the account.
const findDevice = id => sql().oneOrNone(`SELECT device.*, name, CASE WHEN player_."objectId" IS NULL THEN 'deleted' ELSE gone END AS gone,
    (SELECT max("createdAt") FROM "Notification" AS message WHERE message.player = device.player) AS "lastNotification",
    gone = 'signed out' AND player_."createdAt" = device."createdAt" AND
      EXISTS (SELECT FROM "FormerPassword" AS former WHERE former.player = device.player AND former.${isRecent}) AS "canUndo"
  FROM "Device" AS device LEFT JOIN "_User" AS player_ ON player_."objectId" = player WHERE device."objectId" = $1`, [id]);

const addDevice = async (connection, player, id) => {
  // If the player already has the maximum number of devices, deletes the newest of them to make room for this one.
  await connection.none(`DELETE FROM "Device" WHERE "objectId" IN (
    SELECT "objectId" FROM "Device" WHERE player = $1 AND gone IS NULL ORDER BY "createdAt" OFFSET $2)`, [player, mostDevices - 1]);
  await connection.none(`INSERT INTO "Device" ("objectId", player, "createdAt", "updatedAt") VALUES ($1, $2, now(), now())
    ON CONFLICT ("objectId") DO UPDATE SET player = excluded.player, gone = NULL, "updatedAt" = now(),
      "createdAt" = CASE WHEN "Device".player = excluded.player THEN "Device"."createdAt" ELSE excluded."createdAt" END`, [id, player]);
};

export const addPlayer = async connection => {
  const player = randomBytes(8).toString('hex');
  await connection.none('INSERT INTO "_User" ("objectId", "createdAt", "updatedAt") VALUES ($1, now(), now())', [player]);
  return player;
};
// Creates a player. If the same request arrives twice, only one player is created.
const makePlayer = id => inTurn(id, async connection => {
  const isThere = await connection.oneOrNone(`SELECT player FROM "Device" JOIN "_User" ON "_User"."objectId" = player
    WHERE "Device"."objectId" = $1 AND gone IS NULL`, [id]);
  if (!isThere) await addDevice(connection, await addPlayer(connection), id);
});

// Refuses the sign-in of a device that was signed out or whose player was deleted.
const reasons = { 'signed out': Code.signedOut, deleted: Code.accountDeleted, support: Code.endedBySupport };
const refuseDevice = (gone, canUndo) => refuse(canUndo ? Code.canUndo : reasons[gone], 'The device was signed out');
// Starts a session, which replaces the device's former one, and returns its token. Of the others, only those of the player's nine oldest devices remain, so
// that somebody who signs in many times can't end the owner's. `device` is null for other servers, which act for the player without a device.
export const startSession = async (player, device = null) => {
  const sessionToken = `r:${newSecret()}`;
  const isIn = await sql().oneOrNone(`WITH seen AS (UPDATE "Device" SET "updatedAt" = now() WHERE "objectId" = $1 AND gone IS NULL RETURNING "objectId"),
      former AS (DELETE FROM "_Session" WHERE "user" = $2 AND ("installationId" = $1 OR "objectId" IN (
        SELECT "objectId" FROM "_Session" WHERE "user" = $2 ORDER BY (SELECT "createdAt" FROM "Device" WHERE "objectId" = "installationId"), "updatedAt" DESC OFFSET 9)))
    INSERT INTO "_Session" ("objectId", "user", "installationId", "sessionToken", "expiresAt", "createdAt", "updatedAt")
    SELECT gen_random_uuid(), "objectId", $1, $3, now() + interval '30 days', now(), now() FROM "_User"
    WHERE "objectId" = $2 AND ($1 IS NULL OR EXISTS (SELECT FROM seen)) RETURNING "user"`, [device, player, sessionToken]);
  // Bans are checked after the session was created, because a ban at this moment only ends the sessions that already exist.
  const bans = await wordsFor(player, 'ban');
  if (bans.length) await sql().none('DELETE FROM "_Session" WHERE "sessionToken" = $1', [sessionToken]);
  if (bans.length) refuse(Code.banned, JSON.stringify(bans));
  return isIn ? sessionToken : refuseDevice('signed out');  // the device was signed out in the meantime
};
const admit = async ({ objectId: device, player, name, lastNotification }, ip) => {
  await setAddress(player, ip);
  const sessionToken = await startSession(player, device);
  return { objectId: player, name: name ?? undefined, lastNotification: lastNotification?.getTime().toString(), sessionToken };
};

// Signs in with the secret that the device has generated.
const ofDevice = object({ anonymous: object({ id: secret }) });
answer('POST /parse/users', { authData: ofDevice }, async ({ ip, params: { authData }, context: { createAccount } }) => {
  const id = idOf(authData.anonymous.id);
  const device = await findDevice(id);
  if (device && !device.gone) return admit(device, ip);
  if (!createAccount && device) refuseDevice(device.gone, device.canUndo);
  if (!createAccount) refuse(Code.invalidSessionToken, "The player isn't known");
  await makePlayer(id);
  return admit(await findDevice(id), ip);
});

// Returns the form of a name that is compared: "bob " leads to the account "Bob", and "é" can be one letter or two.
export const formOf = name => name.normalize('NFKC').toLowerCase().normalize('NFKC').trim();

// Only the first 72 bytes of a text count for its hash. So longer passwords are hashed twice.
const shorten = password => (Buffer.byteLength(password) > 72 ? createHash('sha256').update(password).digest('base64') : password);
// Hashes one password after the other. Each takes a thread for 0.1 s, and many from different addresses would delay all other requests.
let latest = Promise.resolve();
const inLine = work => (latest = latest.then(work, work));
// Fits no password. It is compared if there is no account with this name, because the answer must take equally long.
const noHash = await bcrypt.hash(newSecret(), 10);
const isFitting = (password, hash) => inLine(() => bcrypt.verify(shorten(password), hash ?? noHash));

// Refuses a new password that many people use, because somebody could try it with thousands of names.
const commonPasswords = new Set(dictionary['passwords-common']);
const refuseCommon = password => {
  if (commonPasswords.has(password.toLowerCase())) refuse(Code.passwordTooCommon, 'Too many people use this password');
};
const hashOf = async password => {
  refuseCommon(password);
  return inLine(() => bcrypt.hash(shorten(password), 10));  // the same cost as in Parse Server
};

const wrongPassword = () => refuse(Parse.Error.OBJECT_NOT_FOUND, 'The name is taken, or the password is wrong');

// Checks the password and returns the account with this name. Unknown names count as attempts as well, because otherwise anybody could find
// out which names exist. For the same reason, a common password is also refused if the name is taken.
export const tryPassword = async (ip, name, password, mayBeNew = false) => {
  const owner = await sql().oneOrNone('SELECT "objectId" AS player, "_hashed_password" AS hash FROM "_User" WHERE username = $1', [formOf(name)]);
  const isRight = await guess(ip, { name: formOf(name) }, async () => {
    if (await isFitting(password, owner?.hash)) return true;
    if (mayBeNew) refuseCommon(password);
    return mayBeNew && !owner;
  });
  return isRight ? owner : wrongPassword();
};

// Restores the account to its owner: sets a new name and password, and signs out all other devices. The replaced password isn't added to
// the former ones, so it can't be used to undo this. If another account has the name by now, refuses with a code of its own: the owner has proved to
// know a former password, and has to choose another name.
const undo = async ({ objectId: device, player }, { ip, username, password, previous }) => {
  const former = await sql().any(`SELECT hash FROM "FormerPassword" WHERE player = $1 AND ${isRecent}`, [player]);
  // An attempt also counts if the name is taken. It compares one password after the other, so that other players' passwords are checked in between.
  const isRestored = await guess(ip, { device }, async () => {
    let isFormer = false;
    for (const each of former) isFormer ||= await isFitting(previous, each.hash);
    if (!isFormer) return false;
    const hash = await hashOf(password);
    await inTurn(player, async connection => {
      const isBack = await connection.oneOrNone(`UPDATE "Device" SET gone = NULL, "updatedAt" = now() WHERE "objectId" = $1 AND gone = 'signed out' RETURNING player`, [device]);
      if (!isBack) refuseDevice('signed out');  // support has signed out the device for good in the meantime
      await connection.none('DELETE FROM "FormerPassword" WHERE player = $1', [player]);
      await setName(connection, player, username, hash);
      await signOutOthers(connection, player, device);
    }).catch(error => (isTaken(error) ? refuse(Code.accountAlreadyLinked, 'The name is taken') : Promise.reject(error)));
    return true;
  });
  if (!isRestored) wrongPassword();
  await keepAccount(player);
  return admit(await findDevice(device), ip);
};

// Signs in with a name and a password. A device that didn't belong to the player gets a new secret.
const logInFields = { username: loginName, password, previous: optional(password), authData: optional(ofDevice) };
answer('POST /parse/login', logInFields, async ({ ip, params: { username, password, previous, authData } }) => {
  const before = authData?.anonymous.id, known = before && await findDevice(idOf(before));
  if (previous && known?.canUndo) return undo(known, { ip, username, password, previous });
  const { player, hash } = await tryPassword(ip, username, password);
  const isOwn = known?.player === player;
  if (isOwn && !known.gone) return admit(known, ip);
  const secret = isOwn && known.gone === 'signed out' ? before : newSecret();
  await noticeRestore();  // restores the current password if a backup was restored since the check above; the password is compared again below
  await inTurn(player, async connection => {
    const isStillRight = await connection.oneOrNone('SELECT 1 AS found FROM "_User" WHERE "objectId" = $1 AND "_hashed_password" = $2', [player, hash]);
    if (!isStillRight) wrongPassword();
    await addDevice(connection, player, idOf(secret));
  });
  // Records that the device is signed in again, so that the restore of a backup doesn't sign it out.
  if (secret === before) await keepAccount(player);
  return { ...await admit(await findDevice(idOf(secret)), ip), authData: { anonymous: { id: secret } } };
});
answer('POST /parse/logout', {}, async ({ user }) => await sql().none('DELETE FROM "_Session" WHERE "sessionToken" = $1', [user?.session]) ?? {});

// Signs out all devices of the player except `staying`, and ends their sessions. If `staying` is null, keeps the sessions of other servers, which act
// for the player without a device.
const signOutOthers = async (connection, player, staying) => {
  await connection.none(`UPDATE "Device" SET gone = 'signed out', "updatedAt" = now() WHERE player = $1 AND gone IS NULL AND "objectId" IS DISTINCT FROM $2`,
    [player, staying]);
  await connection.none('DELETE FROM "_Session" WHERE "user" = $1 AND "installationId" IS DISTINCT FROM $2', [player, staying]);
};
// Deletes devices that were signed out, or whose player was deleted. Until then, they can show the reason.
export const forgetDevices = async () => {
  await sql().none('DELETE FROM "_Session" WHERE "expiresAt" < now()');
  await sql().none(`DELETE FROM "Device" WHERE "updatedAt" < now() - interval '6 months'
    AND (gone IS NOT NULL OR NOT EXISTS (SELECT FROM "_User" WHERE "objectId" = player))`);
  await sql().none(`DELETE FROM "FormerPassword" WHERE NOT ${isRecent}`);
};

// Signs out a device that was lost or stolen. After that it can't undo changes of the account's name or password either. Support calls this.
Parse.Cloud.define('endDevice', async ({ params: { device } }) => {
  const player = await inTurn(device, async connection => {
    const ended = await connection.oneOrNone(`UPDATE "Device" SET gone = 'support', "updatedAt" = now() WHERE "objectId" = $1 RETURNING player`, [device]);
    if (!ended) refuse(Code.notFound, 'There is no such device');
    await connection.none('DELETE FROM "_Session" WHERE "user" = $1 AND "installationId" = $2', [ended.player, device]);
    return ended.player;
  });
  await keepAccount(player);
}, { requireMaster: true });

// Checks the current password, and returns the account's name and hash. Attempts are counted per device, regardless of its address. `next` is the new
// name and password if they are being changed. They are accepted as well, because the account already has them if the request arrives twice.
export const confirmPassword = async (user, ip, password = '', next = {}) => {
  const known = await sql().one('SELECT "loginName" AS name, "_hashed_password" AS hash FROM "_User" WHERE "objectId" = $1', [user.id]);
  if (!known.name) return known;
  const isRight = await guess(ip, { device: user.device ?? user.id }, async () =>
    await isFitting(password, known.hash) || (next.name === known.name && await isFitting(next.password, known.hash)));
  return isRight ? known : refuse(Code.invalidParameters, 'The current password is wrong');
};

// Returns whether a change has failed because another account has the name. The database reports this as error 23505 (a unique value exists already).
const isTaken = error => error.code === '23505';
const setName = (connection, player, name = null, hash = null) => connection.none(
  'UPDATE "_User" SET username = $2, "loginName" = $3, "_hashed_password" = $4 WHERE "objectId" = $1', [player, name && formOf(name), name, hash]);

// Refuses a change of the name or password if there were too many.
export const limitChanges = async (player, connection = sql()) => {
  const { count } = await connection.one(`SELECT count(*)::int FROM "FormerPassword" WHERE player = $1 AND ${isRecent}`, [player]);
  if (count >= mostChanges) refuse(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'The name and password were changed too often');
};

// Removes the name and password, and stores the password so that the owner can undo this. Does nothing if the password isn't `hash` any more.
const removeName = async (connection, player, hash) => {
  await limitChanges(player, connection);
  const isRight = await connection.oneOrNone(`INSERT INTO "FormerPassword" ("objectId", player, hash, "createdAt", "updatedAt")
    SELECT gen_random_uuid(), "objectId", $2, now(), now() FROM "_User" WHERE "objectId" = $1 AND "_hashed_password" = $2 FOR UPDATE RETURNING player`, [player, hash]);
  if (isRight) await setName(connection, player);
};

// Sets the name and password with which the player signs in on other devices, or removes them if `name` is empty. Signs out all other devices in the
// same transaction. `owner` is another account that has this name. It loses the name, because the player has proved to know its password. This password
// isn't hashed again, because it may have been chosen before common ones were refused.
export const setPassword = async (user, known, name, password, owner) => {
  const hash = owner ? owner.hash : name && await hashOf(password);
  const changed = [{ player: user.id, hash: known.hash }, owner].filter(Boolean);
  await inTurn(user.id, async connection => {
    for (const each of changed) if (each.hash) await removeName(connection, each.player, each.hash);
    const isIn = await connection.oneOrNone(`SELECT "user" FROM "_Session" JOIN "_User" AS player ON player."objectId" = "user"
      WHERE "sessionToken" = $1 AND "_hashed_password" IS NULL`, [user.session]);
    if (!isIn) refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The session has ended');
    await setName(connection, user.id, name, hash);
    await signOutOthers(connection, user.id, user.device);
  }).catch(error => (isTaken(error) ? wrongPassword() : Promise.reject(error)));  // another account has just taken the name
  for (const { player } of changed) await keepAccount(player);
};
