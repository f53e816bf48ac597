// On which devices a player is known, in the order in which they came. Each has a secret of its own, and can put out only those that came after it: so the
// phone on which he began always gets back in, and whoever has learned his password is out with one touch there, and stays out.
import { createHash, randomBytes } from 'node:crypto';
import passwords from 'parse-server/lib/password.js';
import { Code, isText, refuse } from './answers.js';
import { find, inTurn, sql, unless } from './database.js';
import { beginGuess, beginPlayer, endGuess } from './limits.js';
import { wordsFor } from './notifications.js';

const asMaster = { useMasterKey: true };
const mostDevices = 100;
const month = 30 * 24 * 3600 * 1000;

export const newSecret = () => randomBytes(32).toString('hex');
const newId = () => randomBytes(8).toString('hex');
const idOf = secret => {
  if (!isText(secret, 32, 128)) refuse(Code.invalidParameters, 'A secret has 32 to 128 letters');
  return createHash('sha256').update(secret).digest('hex');
};
// With whose it is, as far as he is still there.
const findDevice = id => sql().oneOrNone(`SELECT device.*, player_."objectId" AS "isThere", name, "lastNotification",
    EXISTS (SELECT FROM "Notification" AS ban WHERE ban.player = device.player AND type = 'ban') AS "isBanned"
  FROM "Device" AS device LEFT JOIN "_User" AS player_ ON player_."objectId" = player WHERE device."objectId" = $1`, [id]);

const addDevice = async (connection, player, id) => {
  await connection.none('DELETE FROM "Device" WHERE player = $1 AND place >= $2', [player, mostDevices]);  // the last one makes room
  await connection.none(`INSERT INTO "Device" ("objectId", player, place, "createdAt", "updatedAt")
    SELECT $1, $2, coalesce(max(place), 0) + 1, now(), now() FROM "Device" WHERE player = $2 AND gone IS NULL
    ON CONFLICT ("objectId") DO UPDATE SET player = excluded.player, place = excluded.place, gone = NULL, "updatedAt" = now()`, [id, player]);
};

export const addPlayer = async (connection = sql()) => {
  const player = newId();
  await connection.none('INSERT INTO "_User" ("objectId", username, "createdAt", "updatedAt") VALUES ($1, $1, now(), now())', [player]);
  return player;
};
// The same request may come twice, and makes one player.
const makePlayer = id => inTurn(id, async connection => {
  if (await connection.oneOrNone('SELECT player FROM "Device" WHERE "objectId" = $1 AND gone IS NULL', [id])) return;
  await addDevice(connection, await addPlayer(connection), id);
});

const admit = async ({ objectId: device, player, isThere, isBanned, isShared, name, lastNotification }) => {
  if (!isThere) refuse(Code.invalidSessionToken, 'deleted');
  if (isBanned) refuse(Code.banned, JSON.stringify(await wordsFor(player, 'ban')));
  const sessionToken = `r:${newSecret()}`;
  const isIn = await sql().oneOrNone(`WITH seen AS (UPDATE "Device" SET "updatedAt" = now() WHERE "objectId" = $1 AND gone IS NULL RETURNING "objectId")
    INSERT INTO "_Session" ("objectId", "user", "installationId", "sessionToken", "expiresAt", "createdAt", "updatedAt")
    SELECT $2, $3, "objectId", $4, now() + interval '30 days', now(), now() FROM seen RETURNING "user"`, [device, newId(), player, sessionToken]);
  if (!isIn) refuse(Code.invalidSessionToken, 'signed out');  // right now
  return { objectId: player, name: name ?? undefined, lastNotification: lastNotification ?? undefined, sessionToken, isShared: Boolean(isShared) };
};

// By the secret that the device has made up.
export const signIn = async ({ ip, secret, createAccount }) => {
  const id = idOf(secret);
  const device = await findDevice(id);
  if (device && !device.gone) return admit(device);
  if (!createAccount) refuse(Code.invalidSessionToken, device?.gone ?? "The player isn't known");
  await beginPlayer(ip);
  await makePlayer(id);
  return admit(await findDevice(id));
};

const wrongPassword = () => refuse(Parse.Error.OBJECT_NOT_FOUND, 'The name is taken, or the password is wrong');

// Whose name that is. Also one that nobody has costs a try, or anybody could find out which there are.
export const tryPassword = async (ip, name, password, mayBeNew = false) => {
  await beginGuess(ip, name);
  const owner = await sql().oneOrNone('SELECT "objectId" AS player, "_hashed_password" AS hash FROM "_User" WHERE username = $1', [name]);
  const isRight = await passwords.compare(password, owner?.hash ?? passwords.dummyHash);
  if (!isRight && (owner || !mayBeNew)) wrongPassword();
  await endGuess(ip, name);
  return owner;
};

// By name and password. Unless the device is known as his already, it gets a secret by which it is from then on.
export const logIn = async ({ ip, username, password, secret: before }) => {
  if (!isText(username, 1, 100) || !isText(password, 1, 1000)) refuse(Code.invalidParameters, 'A name and a password are texts');
  const { player, hash } = await tryPassword(ip, username, password);
  const known = before && await findDevice(idOf(before));
  if (known && known.player === player && !known.gone) return admit(known);
  const secret = newSecret();
  await inTurn(player, async connection => {
    const isStillRight = await connection.oneOrNone('SELECT 1 AS found FROM "_User" WHERE "objectId" = $1 AND "_hashed_password" = $2', [player, hash]);
    if (!isStillRight) wrongPassword();
    await addDevice(connection, player, idOf(secret));
  });
  return { ...await admit(await findDevice(idOf(secret))), authData: { anonymous: { id: secret } } };
};

// Other servers act for him without one. Whoever is out may be known to this node for some seconds, and changes nothing any more.
const deviceOf = async user => {
  const session = await new Parse.Query(Parse.Session).equalTo('sessionToken', user.getSessionToken()).first(asMaster);
  return session ? findDevice(session.get('installationId') ?? '') : refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The session has ended');
};

export const endSessions = async (player, staying = []) => {
  const sessions = await new Parse.Query(Parse.Session).equalTo('user', Parse.User.createWithoutData(player)).limit(1000).find(asMaster);
  const ending = sessions.filter(session => !staying.includes(session.get('installationId')));
  await Promise.all(ending.map(session => session.destroy(asMaster).catch(unless(Parse.Error.OBJECT_NOT_FOUND))));
};

// A device that is gone is told why, for some months.
const markGone = (connection, player, after, why) => connection.none(
  'UPDATE "Device" SET gone = $3, "updatedAt" = now() WHERE player = $1 AND place > $2 AND gone IS NULL', [player, after, why]);
export const markDeleted = player => markGone(sql(), player, 0, 'deleted');
export const forgetDevices = () => sql().none(`DELETE FROM "Device" WHERE gone IS NOT NULL AND "updatedAt" < now() - interval '6 months'`);

// By what he signs in from elsewhere, or nothing. Only a device that is still his changes that, and all that came after it are out from the same moment. Who
// knows the password may also take the name along from its owner.
const nameless = 'UPDATE "_User" SET username = "objectId", "loginName" = NULL, "_hashed_password" = NULL WHERE "objectId" = $1';
export const setPassword = async (user, name, password, owner) => {
  const hash = name && await passwords.hash(password);
  const device = await deviceOf(user);
  await inTurn(user.id, async connection => {
    const isIn = !device || await connection.oneOrNone('SELECT 1 AS found FROM "Device" WHERE "objectId" = $1 AND gone IS NULL', [device.objectId]);
    if (!isIn) refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The session has ended');
    if (owner) await connection.none(`${nameless} AND "_hashed_password" = $2`, [owner.player, owner.hash]);
    if (name) await connection.none('UPDATE "_User" SET username = $2, "loginName" = $2, "_hashed_password" = $3 WHERE "objectId" = $1', [user.id, name, hash]);
    else await connection.none(nameless, [user.id]);
    if (device) await markGone(connection, user.id, device.place, 'signed out');
  }).catch(error => (error.code === '23505' ? wrongPassword() : Promise.reject(error)));
  const staying = await find('Device', { player: user.id, gone: null });
  if (device) await endSessions(user.id, staying.map(({ objectId }) => objectId));
};

// Whether he still plays on one that came before.
export const hasEarlierThan = async user => {
  const place = (await deviceOf(user))?.place ?? mostDevices;
  const lately = { $gt: new Date(Date.now() - month).toISOString() };
  return (await find('Device', { player: user.id, place: { $lt: place }, gone: null, updatedAt: lately })).length > 0;
};

// All devices of a player once had the same secret. The one that asks first takes its place, and the secret moves behind them, so that the next touch ends it.
export const renewSecret = async (user, secret) => {
  const id = idOf(secret), session = user.getSessionToken();
  const before = (await deviceOf(user))?.objectId;
  if (!before || before === id) return;
  await inTurn(user.id, async connection => {
    const device = await connection.oneOrNone('SELECT "isShared" FROM "Device" WHERE "objectId" = $1 AND gone IS NULL', [before]);
    if (!device) return;
    if (device.isShared) {
      await addDevice(connection, user.id, id);
      await connection.none(`UPDATE "Device" AS device SET place = other.place FROM "Device" AS other
        WHERE device."objectId" IN ($1, $2) AND other."objectId" IN ($1, $2) AND device."objectId" <> other."objectId"`, [before, id]);
    } else {
      await connection.none('UPDATE "Device" SET "objectId" = $1 WHERE "objectId" = $2', [id, before]);
    }
    await connection.none('UPDATE "_Session" SET "installationId" = $1 WHERE "sessionToken" = $2', [id, session]);
  });
};

// Those secrets lay here in the open, with the players.
export const adoptOldDevices = () => sql().none(`
  WITH old AS (SELECT "objectId" AS player, "loginName" IS NOT NULL AS "isShared", "authData"->'anonymous'->>'id' AS secret FROM "_User"
    WHERE "authData"->'anonymous'->>'id' IS NOT NULL),
  emptied AS (UPDATE "_User" SET "authData" = NULL WHERE "objectId" IN (SELECT player FROM old)),
  ended AS (DELETE FROM "_Session" WHERE "user" IN (SELECT player FROM old))
  INSERT INTO "Device" ("objectId", player, place, "isShared", "createdAt", "updatedAt")
    SELECT encode(sha256(convert_to(secret, 'UTF8')), 'hex'), player, 1, "isShared", now(), now() FROM old ON CONFLICT DO NOTHING`);
