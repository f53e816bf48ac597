// Limits how often something can be requested. Further attempts have to wait, each time longer. Most limits apply to an address, so that
// nobody can lock another player out.
import { createHash } from 'node:crypto';
import { setTimeout } from 'node:timers/promises';
import { inTurn, remove, sql } from './database.js';

const hash = text => createHash('sha256').update(text).digest('hex');

// Returns the part of an address that identifies a network. An IPv4 address may belong to a household or a whole town. An IPv6 network has
// many addresses, which share their first half.
export const senderOf = (address = '') => {
  const known = address.replace(/^::ffff:(?=\d+\.)/i, '');
  if (!known.includes(':')) return known;
  const [front, back] = known.split('::').map(part => (part ? part.split(':') : []));
  const groups = back ? [...front, ...Array(Math.max(8 - front.length - back.length, 0)).fill('0'), ...back] : front;
  return groups.slice(0, 4).map(group => parseInt(group, 16).toString(16)).join(':');
};

// Returns the current count, and the seconds to wait before the next attempt. `free` attempts need no wait. After that the wait doubles
// each time, up to `longest`. The count decreases by one every `forgiven` seconds.
const look = async (connection, { id, free, longest, forgiven }) => {
  const known = await connection.oneOrNone('SELECT count, extract(epoch FROM clock_timestamp() - "updatedAt") AS since FROM "Guesses" WHERE "objectId" = $1', [id]);
  const since = Number(known?.since ?? 0);
  const count = Math.max((known?.count ?? 0) - since / forgiven, 0);
  return { count, wait: count > free ? Math.max(Math.ceil(Math.min(2 ** Math.ceil(count - free), longest) - since), 0) : 0 };
};
// Counts an attempt. Returns the seconds to wait, or 0 if it is allowed. Simultaneous attempts are counted one after the other.
const take = (limit, amount = 1) => inTurn(limit.id, async connection => {
  const { count, wait } = await look(connection, limit);
  if (wait) return wait;
  await connection.none(`INSERT INTO "Guesses" ("objectId", count, "createdAt", "updatedAt") VALUES ($1, $2, clock_timestamp(), clock_timestamp())
    ON CONFLICT ("objectId") DO UPDATE SET count = excluded.count, "updatedAt" = excluded."updatedAt"`, [limit.id, count + amount]);
  return 0;
});

const refuse = seconds => {
  if (seconds > 0) throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, `Try again in ${seconds} seconds`);
};

// Returns two limits for attempts with passwords. The first one counts attempts with this name from this address, or attempts of this device from any
// address. The second one counts all attempts from the address. It only slows them down, because many players may share an address.
const guessesOf = (address, name, device = senderOf(address)) => [
  { id: hash(`${device} ${name}`), free: 5, longest: 900, forgiven: 600 },
  { id: hash(senderOf(address)), free: 100, longest: 10, forgiven: 10 },
];
// Returns whether the password is correct. Counts the attempt before `isRight` checks the password, and resets the count if it is correct.
export const guess = async (address, { name = '', device }, isRight) => {
  const [own, all] = guessesOf(address, name, device);
  refuse((await look(sql(), own)).wait || await take(all) || await take(own));
  if (!await isRight()) return false;
  await remove('Guesses', { objectId: own.id });
  await sql().none('UPDATE "Guesses" SET count = count - 1 WHERE "objectId" = $1', [all.id]);
  return true;
};

// Creates new players one after the other for each address. So an attacker only delays other new players at the same address by some
// seconds.
const pause = 1000 / Number(process.env.NEW_PLAYERS ?? 10);
const longestQueue = 12_000;  // milliseconds; requests that would have to wait longer are refused, because the game would stop waiting for the answer
const queues = new Map();
export const beginPlayer = async address => {
  const now = Date.now();
  const turn = Math.max(now, (queues.get(senderOf(address)) ?? 0) + pause);
  if (turn > now + longestQueue) refuse(longestQueue / 1000);
  queues.set(senderOf(address), turn);
  await setTimeout(turn - now);
};

// Limits how much new players can store. `store` receives the part of the usual space that the player may use, and returns the number of added
// characters. On the first day this part is a tenth, which is enough for a save of several months. Larger saves, for example after the loss of the
// whole database, are accepted a day later. All new players of one address together can store 500 MB a day. That is enough for thousands of players,
// but an attacker can't fill the disk with invented ones.
const day = 24 * 3600 * 1000;
const mostADay = 500_000_000;
const stored = new Map();
export const storeFor = async (user, address, store) => {
  if (Date.now() - user.createdAt > day) return store(1);
  const sender = senderOf(address);
  if (stored.get(sender) > mostADay) refuse(3600);
  const letters = await store(0.1);
  stored.set(sender, (stored.get(sender) ?? 0) + Math.max(letters, 0));
};

// Limits how many analytics events a player can send: 5 MB, and the same amount again each day.
export const beginLesson = async (player, letters, room) =>
  refuse(await take({ id: hash(`lessons ${player}`), free: 50 * room, longest: 3600, forgiven: 1728 }, letters / 100_000));

export const forgetLimits = () => {
  for (const [address, turn] of queues) if (turn + pause < Date.now()) queues.delete(address);
  for (const [address, letters] of stored) {  // allows a part of the daily amount again; this function runs 144 times a day, every ten minutes
    if (letters > mostADay / 144) stored.set(address, letters - mostADay / 144);
    else stored.delete(address);
  }
  return remove('Guesses', { updatedAt: { $lt: new Date(Date.now() - 24 * 3600 * 1000).toISOString() } });
};
