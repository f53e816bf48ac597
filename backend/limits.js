// Limits how often something can be requested. Further attempts have to wait, each time longer. Most limits apply to an address, so that
// nobody can lock another player out.
import { createHash } from 'node:crypto';
import { inTurn, remove } from './database.js';

const hash = text => createHash('sha256').update(text).digest('hex');

// Counts an attempt. Returns the seconds to wait before it is allowed, or 0 if it is. `free` attempts need no wait. After that the wait doubles each
// time, up to `longest`. The count decreases by one every `forgiven` seconds. Simultaneous attempts are counted one after the other.
const take = ({ id, free, longest, forgiven }, amount = 1) => inTurn(id, async connection => {
  const known = await connection.oneOrNone('SELECT count, extract(epoch FROM clock_timestamp() - "updatedAt") AS since FROM "Guesses" WHERE "objectId" = $1', [id]);
  const since = Number(known?.since ?? 0);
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
  if (!await isRight()) return false;
  await remove('Guesses', { objectId: limit.id });
  return true;
};

// Limits attempts with unknown codes, so that codes can't be guessed. While players have to wait, known ones are refused as well. New players of one
// address are counted together, because an attacker could invent many of them.
export const tryCode = async (user, address, isKnown) => {
  const own = { id: hash(`codes ${user.id}`), free: 10, longest: 900, forgiven: 600 };
  const shared = { id: hash(`codes ${address}`), free: 100, longest: 60, forgiven: 60 };
  refuse(await take(isNew(user) ? shared : own, isKnown ? 0 : 1));
};

// Limits how much new players can store. `store` receives the part of the usual space that the player may use, and returns the number of added
// characters. On the first day this part is a tenth, which is enough for a save of several months. Larger saves, for example after the loss of the
// whole database, are accepted a day later. All new players of one address together can store 500 MB a day. That is enough for thousands of players,
// but an attacker can't fill the disk with invented ones.
const day = 24 * 3600 * 1000;
const isNew = user => Date.now() - user.createdAt < day;
const mostADay = 500_000_000;
const stored = new Map();
export const storeFor = async (user, address, store) => {
  if (!isNew(user)) return store(1);
  if (stored.get(address) > mostADay) refuse(3600);
  const letters = await store(0.1);
  stored.set(address, (stored.get(address) ?? 0) + Math.max(letters, 0));
};

// Limits how many analytics events a player can send: 5 MB, and the same amount again each day.
export const beginLesson = async (player, letters, room) =>
  refuse(await take({ id: hash(`lessons ${player}`), free: 50 * room, longest: 3600, forgiven: 1728 }, letters / 100_000));

export const forgetLimits = () => {
  for (const [address, letters] of stored) {  // allows a part of the daily amount again; this function runs 144 times a day, every ten minutes
    if (letters > mostADay / 144) stored.set(address, letters - mostADay / 144);
    else stored.delete(address);
  }
  return remove('Guesses', { updatedAt: { $lt: new Date(Date.now() - 24 * 3600 * 1000).toISOString() } });
};
