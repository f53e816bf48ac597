// Limits how often something can be requested. Further attempts have to wait, each time longer. Most limits apply to an address, so that
// nobody can lock another player out.
import { createHash } from 'node:crypto';
import { inTurn, remove, sql } from './database.js';

export const hash = text => createHash('sha256').update(text).digest('hex');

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

// Counts an attempt, or `amount` of them. Refuses the request if the player has to wait.
export const attempt = async (limit, amount) => {
  const seconds = await take({ ...limit, id: hash(limit.id) }, amount);
  if (seconds > 0) throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, `Try again in ${seconds} seconds`);
};

// Returns whether the password is correct. Attempts with this name from this address are limited, or attempts of this device from any address. The
// attempt is counted before `isRight` checks the password, and the count is reset if it is correct.
export const guess = async (address, { name = '', device = address }, isRight) => {
  const limit = { id: `${device} ${name}`, free: 5, longest: 900, forgiven: 600 };
  await attempt(limit);
  // Also limits a /48, because one customer of a provider can have its 65,536 networks. Their addresses share the first three parts.
  await attempt({ ...limit, id: `site ${device.split(':', 3)} ${name}`, free: 50 });
  if (!await isRight()) return false;
  await remove('Guesses', { objectId: hash(limit.id) });
  return true;
};

// Also deletes counters from the future, which exist if the clock was wrong.
export const forgetLimits = () =>
  sql().none(`DELETE FROM "Guesses" WHERE "updatedAt" NOT BETWEEN now() - interval '1 day' AND now() + interval '1 minute'`);
