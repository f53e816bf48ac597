// Who asks for something too often has to wait, and longer each time. That holds for the address that he comes from, so nobody locks another player out.
import { createHash } from 'node:crypto';
import { setTimeout } from 'node:timers/promises';
import { inTurn, remove, sql } from './database.js';

const hash = text => createHash('sha256').update(text).digest('hex');

// Behind an address there is a household or a whole town; of the newer kind each household has as many as it likes, which begin alike.
export const senderOf = (address = '') => {
  const known = address.replace(/^::ffff:(?=\d+\.)/i, '');
  if (!known.includes(':')) return known;
  const [front, back] = known.split('::').map(part => (part ? part.split(':') : []));
  const groups = back ? [...front, ...Array(Math.max(8 - front.length - back.length, 0)).fill('0'), ...back] : front;
  return groups.slice(0, 4).map(group => parseInt(group, 16).toString(16)).join(':');
};

// Some are free. Each further one takes twice as long, and at most the longest time. With time they are forgiven, one by one.
const look = async (connection, { id, free, longest, forgiven }) => {
  const known = await connection.oneOrNone('SELECT count, extract(epoch FROM clock_timestamp() - "updatedAt") AS since FROM "Guesses" WHERE "objectId" = $1', [id]);
  const since = Number(known?.since ?? 0);
  const count = Math.max((known?.count ?? 0) - since / forgiven, 0);
  return { count, wait: count > free ? Math.ceil(Math.min(2 ** Math.ceil(count - free), longest) - since) : 0 };
};
// Answers with the seconds to wait, or 0. However many come at once, they are counted one after the other.
const take = (limit, amount = 1) => inTurn(limit.id, async connection => {
  const { count, wait } = await look(connection, limit);
  if (wait > 0) return wait;
  await connection.none(`INSERT INTO "Guesses" ("objectId", count, "createdAt", "updatedAt") VALUES ($1, $2, clock_timestamp(), clock_timestamp())
    ON CONFLICT ("objectId") DO UPDATE SET count = excluded.count, "updatedAt" = excluded."updatedAt"`, [limit.id, count + amount]);
  return 0;
});

const refuse = seconds => {
  if (seconds > 0) throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, `Try again in ${seconds} seconds`);
};

// Passwords: for one name from one address, or from one device wherever it is. Behind one address there may be many players, so for all together it is only a
// brake.
const guessesOf = (address, name, device = senderOf(address)) => [
  { id: hash(`${device} ${name}`), free: 5, longest: 900, forgiven: 600 },
  { id: hash(senderOf(address)), free: 100, longest: 10, forgiven: 10 },
];
// Counted before the password is looked at.
export const beginGuess = async (...guess) => {
  const [own, all] = guessesOf(...guess);
  refuse((await look(sql(), own)).wait || await take(all) || await take(own));
};
// It was right.
export const endGuess = async (...guess) => {
  const [own, all] = guessesOf(...guess);
  await remove('Guesses', { objectId: own.id });
  await sql().none('UPDATE "Guesses" SET count = count - 1 WHERE "objectId" = $1', [all.id]);
};

// New players come in one after another from each address. Whoever makes up many makes his neighbours wait for some seconds, and doesn't lock them out.
const pause = 1000 / Number(process.env.NEW_PLAYERS ?? 10);
const longestQueue = 12_000;  // games don't wait much longer
const queues = new Map();
export const beginPlayer = async address => {
  const now = Date.now();
  const turn = Math.max(now, (queues.get(senderOf(address)) ?? 0) + pause);
  if (turn > now + longestQueue) refuse(longestQueue / 1000);
  queues.set(senderOf(address), turn);
  await setTimeout(turn - now);
};

// On the first day a player has a tenth of the usual room, which holds a save of several months. A larger one, as after the loss of the whole database, is taken a
// day later. From one address all new players together store 500 MB, and as much again each day: that is enough for thousands, and whoever makes players up
// can't fill the disk. `store` gets the part of the usual room, and answers with the letters that it has added.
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

// What one player's games tell: 5 MB, and as much again each day.
export const beginLesson = async (player, letters, room) =>
  refuse(await take({ id: hash(`lessons ${player}`), free: 50 * room, longest: 3600, forgiven: 1728 }, letters / 100_000));

export const forgetLimits = () => {
  for (const [address, turn] of queues) if (turn + pause < Date.now()) queues.delete(address);
  for (const [address, letters] of stored) {  // every ten minutes
    if (letters > mostADay / 144) stored.set(address, letters - mostADay / 144);
    else stored.delete(address);
  }
  return remove('Guesses', { updatedAt: { $lt: new Date(Date.now() - 24 * 3600 * 1000).toISOString() } });
};
