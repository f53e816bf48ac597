// Limits how often something can be requested. Most limits apply to an address, so that nobody can lock another player out.
import { createHash } from 'node:crypto';
import { refuse } from './answers.js';
import { inTurn, sql } from './database.js';

export const hash = text => createHash('sha256').update(text).digest('hex');

// Counts an attempt, or `amount` of them, and refuses the request if the sender has to wait. `free` + 1 attempts need no wait. After that the wait
// doubles each time, up to `longest` seconds. The count decreases by one every ten minutes. Simultaneous attempts are counted one after the other.
export const attempt = ({ id, free, longest }, amount = 1) => inTurn(hash(id), async connection => {
  const known = await connection.oneOrNone('SELECT count, extract(epoch FROM clock_timestamp() - "updatedAt") AS since FROM "Guesses" WHERE "objectId" = $1 FOR UPDATE', [hash(id)]);
  const since = Math.max(known?.since ?? 0, 0);
  const count = Math.max((known?.count ?? 0) - since / 600, 0);
  const wait = count > free ? Math.ceil(Math.min(2 ** Math.ceil(count - free), longest) - since) : 0;
  if (wait > 0) refuse(Parse.Error.REQUEST_LIMIT_EXCEEDED, `Try again in ${wait} seconds`);
  if (amount) await connection.none(`INSERT INTO "Guesses" ("objectId", count, "createdAt", "updatedAt") VALUES ($1, $2, clock_timestamp(), clock_timestamp())
    ON CONFLICT ("objectId") DO UPDATE SET count = excluded.count, "updatedAt" = excluded."updatedAt"`, [hash(id), count + amount]);
});

// Returns whether the password is correct. Attempts with this name from this address are limited, or attempts of this device from any address. The
// attempt is counted before `isRight` checks the password, and the count is reset if it is correct.
export const guess = async (address, { name = '', device = address }, isRight) => {
  const id = `${device} ${name}`;
  await attempt({ id, free: 5, longest: 900 });
  if (!await isRight()) return false;
  await sql().none('DELETE FROM "Guesses" WHERE "objectId" = $1', [hash(id)]);
  return true;
};

// Deletes counters that have decreased to 0, and those from the future, which exist if the clock was wrong.
export const forgetLimits = () =>
  sql().none(`DELETE FROM "Guesses" WHERE "updatedAt" NOT BETWEEN now() - count * interval '10 minutes' AND now() + interval '1 minute'`);
