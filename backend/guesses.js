// Who tries passwords has to wait after some wrong ones. That holds for the address that they come from, so nobody locks another player out.
import { createHash } from 'node:crypto';
import { change, create, find, remove } from './database.js';

const hash = text => createHash('sha256').update(text).digest('hex');
// For one name each further one takes twice as long. Behind one address there may be many players, so for all names together it is only a brake.
// With time they are forgiven, one by one.
const limitsOf = ({ address, name }) => [
  { objectId: hash(`${address} ${name}`), free: 5, longest: 900, forgiven: 600 },
  { objectId: hash(address), free: 100, longest: 10, forgiven: 10 },
];

const take = async ({ objectId, free, longest, forgiven }) => {
  const [known] = await find('Guesses', { objectId });
  const since = known ? (Date.now() - Date.parse(known.updatedAt)) / 1000 : 0;
  const count = known ? Math.max(known.count - since / forgiven, 0) : 0;
  const wait = count > free ? Math.min(2 ** Math.ceil(count - free), longest) - since : 0;
  if (wait > 0) return Math.ceil(wait);
  const isTaken = known ? await change('Guesses', { objectId, count: known.count }, { count: count + 1 }) : await create('Guesses', { objectId, count: 1 });
  return isTaken ? 0 : take({ objectId, free, longest, forgiven });
};

// Counted before the password is looked at, and one after the other, however many come at once. Answers with the seconds to wait, or 0.
export const beginGuess = async who => {
  for (const limit of limitsOf(who)) {
    const wait = await take(limit);
    if (wait) return wait;
  }
  return 0;
};

// It was right.
export const endGuess = async who => {
  const [own, all] = limitsOf(who);
  await remove('Guesses', { objectId: own.objectId });
  await change('Guesses', { objectId: all.objectId }, { count: { __op: 'Increment', amount: -1 } });
};

export const forgetGuesses = () => remove('Guesses', { updatedAt: { $lt: new Date(Date.now() - 24 * 3600 * 1000).toISOString() } });
