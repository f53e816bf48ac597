// Limits how often something can be requested. Further attempts have to wait, each time longer. Most limits apply to an address, so that
// nobody can lock another player out.
import { createHash } from 'node:crypto';
import { inTurn, remove, sql } from './database.js';

const hash = text => createHash('sha256').update(text).digest('hex');

// Counts an attempt. Returns the seconds to wait before it is allowed, or 0 if it is. `free` attempts need no wait. After that the wait doubles each
// time, up to `longest`. The count decreases by one every `forgiven` seconds. Simultaneous attempts are counted one after the other.
const take = ({ id, free, longest, forgiven }, amount = 1) => inTurn(id, async connection => {
  const known = await connection.oneOrNone('SELECT count, extract(epoch FROM clock_timestamp() - "updatedAt") AS since FROM "Guesses" WHERE "objectId" = $1', [id]);
  const since = Math.max(known?.since ?? 0, 0);
  const count = Math.max((known?.count ?? 0) - since / forgiven, 0);
  const wait = count > free ? Math.ceil(Math.min(2 ** Math.ceil(count - free), longest) - since) : 0;
  if (wait > 0 || !amount) return wait;
  await connection.none(`INSERT INTO "Guesses" ("objectId", count, "createdAt", "updatedAt") VALUES ($1, $2, clock_timestamp(), clock_timestamp())
    ON CONFLICT ("objectId") DO UPDATE SET count = excluded.count, "updatedAt" = excluded."updatedAt"`, [id, count + amount]);
  return 0;
});

const refuse = seconds => {
  if (seconds > 0) throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, `Try again in ${seconds} seconds`);
};

// Returns whether the password is correct. Attempts with this name from this address are limited, or attempts of this device from any address. The
// attempt is counted before `isRight` checks the password, and the count is reset if it is correct.
export const guess = async (address, { name = '', device = address }, isRight) => {
  const limit = { id: hash(`${device} ${name}`), free: 5, longest: 900, forgiven: 600 };
  refuse(await take(limit));
  // Also limits a /48, because one customer of a provider can have its 65,536 networks. Their addresses share the first three parts.
  refuse(await take({ ...limit, id: hash(`site ${device.split(':', 3)} ${name}`), free: 50 }));
  if (!await isRight()) return false;
  await remove('Guesses', { objectId: limit.id });
  return true;
};

// A condition for players who have played on several days: they have saved something again, `days` after the first time.
export const hasPlayed = (player, days = '2') =>
  `EXISTS (SELECT FROM "Item" WHERE "Item".player = ${player} AND "updatedAt" > "createdAt" + ${days} * interval '1 day')`;
const isKnown = async user => (await sql().one(`SELECT ${hasPlayed('$1')} AS answer`, [user.id])).answer;
const isNew = user => Date.now() - user.createdAt < 24 * 3600 * 1000;

// Limits attempts with unknown codes, so that codes can't be guessed. While players have to wait, known ones are refused as well. Players of one address
// who have hardly played are counted together, because an attacker could invent many of them.
export const tryCode = async (user, address, isRight) => {
  const own = { id: hash(`codes ${user.id}`), free: 10, longest: 900, forgiven: 600 };
  const shared = { id: hash(`codes ${address}`), free: 100, longest: 60, forgiven: 60 };
  refuse(await take(await isKnown(user) ? own : shared, isRight ? 0 : 1));
};
// Limits how many of these players can redeem codes that only a limited number of players can redeem: 20 at one address, and one more each hour.
export const tryRareCode = async (user, address) => {
  if (!await isKnown(user)) refuse(await take({ id: hash(`rare codes ${address}`), free: 20, longest: 3600, forgiven: 3600 }));
};

// Limits how much can be stored by players who have hardly played. All of them at one address together can store 500 MB, and the same amount again each
// day. That is enough for thousands of players, but an attacker can't fill the disk with invented ones. The first save of a player reserves `own` bytes,
// which the player can use even if others have used up the rest. `store` receives the part of the usual space that the player may use, and returns the
// number of added bytes, which can be negative. On the first day this part is a tenth, which is enough for a save of several months.
const space = 500_000_000, forgiven = space / (24 * 3600);  // bytes, and bytes per second
export const storeFor = async (user, address, store, own = 100_000) => {
  const room = isNew(user) ? 0.1 : 1;
  if (await isKnown(user)) return void await store(room);
  const id = hash(`space ${address}`);
  const { used, before } = await sql().one(`SELECT
    (SELECT count - $3 * greatest(extract(epoch FROM now() - "updatedAt"), 0) FROM "Guesses" WHERE "objectId" = $2) AS used,
    (SELECT coalesce(sum(octet_length(text)), 0)::int FROM (SELECT text FROM "Item" WHERE player = $1 UNION ALL SELECT text FROM "Grant" WHERE player = $1) AS each)
      AS before`, [user.id, id, forgiven]);
  if (!before || before > own) refuse(Math.ceil((used - space) / forgiven));
  const reserved = bytes => (bytes > 0 ? Math.max(bytes, own) : 0);
  const bytes = reserved(before + await store(room)) - reserved(before);
  if (bytes) await sql().none(`INSERT INTO "Guesses" AS known ("objectId", count, "updatedAt") VALUES ($1, $2, now()) ON CONFLICT ("objectId")
    DO UPDATE SET count = greatest(known.count - $3 * greatest(extract(epoch FROM now() - known."updatedAt"), 0), 0) + $2, "updatedAt" = now()`, [id, bytes, forgiven]);
};

// Limits how many analytics events a player can send: 5 MB, and the same amount again each day.
export const beginLesson = async (player, letters, room) =>
  refuse(await take({ id: hash(`lessons ${player}`), free: 50 * room, longest: 3600, forgiven: 1728 }, letters / 100_000));

// Also deletes counters from the future, which exist if the clock was wrong.
export const forgetLimits = () =>
  sql().none(`DELETE FROM "Guesses" WHERE "updatedAt" NOT BETWEEN now() - interval '1 day' AND now() + interval '1 minute'`);
