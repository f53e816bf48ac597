// Limits the number of gems in a save, because gems are sold for real money. A player can't have more than can be earned, plus those in the
// receipts of the ledger.
import { createPublicKey, verify } from 'node:crypto';
import { Code, parse, refuse } from './answers.js';
import { hash } from './limits.js';

// The most gems that a player can have earned without paying. An eager player earns 40 gems a day. A new account may receive a save of several years, for
// example after a restore. The limit increases each day, so that invented players can't have as many.
const earned = { atFirst: 10_000, aDay: 500, most: 50_000 };
const mostEarned = async (connection, player) => (await connection.one(`SELECT least($2 + $3 * extract(epoch FROM now() - "createdAt") / 86400, $4)::int AS gems
  FROM "_User" WHERE "objectId" = $1`, [player, earned.atFirst, earned.aDay, earned.most])).gems;
// The most gems that one purchase can add without a signed receipt. This is the content of several of the largest packs.
const mostReceived = 5000;

// Returns the sum of a number that `of` returns for each object in `value`.
const sum = (value, of) => (Object(value) === value ? Object.values(value).reduce((all, each) => all + sum(each, of), of(value)) : 0);

// Returns how many gems the product in a receipt contains, or 0 if no store has signed the receipt or another purchase was recorded with it. Used receipts stay
// known if the player is deleted. Without the key of a store, returns null: all purchases are believed, because the simulated stores don't sign.
const keys = (process.env.STORE_KEYS ?? '').split(',').filter(Boolean).map(key => createPublicKey({ key: Buffer.from(key, 'base64'), format: 'der', type: 'spki' }));
export const gemsPaid = async (connection, player, receipt) => {
  if (!keys.length) return null;
  const { json, signature } = parse(receipt);
  if (!keys.some(key => verify('sha1', Buffer.from(`${json}`), key, Buffer.from(`${signature}`, 'base64')))) return 0;
  const { orderId = json, productId, quantity = 1 } = parse(json);
  const isNew = await connection.oneOrNone(`INSERT INTO "Claims" ("objectId", count, "createdAt", "updatedAt") VALUES ($1, 1, now(), now())
    ON CONFLICT DO NOTHING RETURNING count`, [`receipt ${hash(`${orderId}`)}`]);
  if (!isNew) return 0;
  await connection.none('UPDATE "Usage" SET "knownSince" = now() WHERE "objectId" = $1 AND "knownSince" IS NULL', [player]);
  const product = products.find(({ ID, storeIDOverrides = {} }) => [ID, ...Object.values(storeIDOverrides)].includes(productId));
  return (product?.gems ?? 0) * quantity;
};

// Returns the gems in the ledger. Their number is stored with each grant when it is needed for the first time.
const gemsOf = ({ UID: currency, V: amount }) => (currency === 'gems' && amount > 0 ? Number(amount) : 0);
const received = async (connection, player) => {
  const uncounted = await connection.any('SELECT "objectId" AS id, text FROM "Grant" WHERE player = $1 AND gems IS NULL', [player]);
  await connection.none('UPDATE "Grant" SET gems = counted.gems FROM unnest($1::text[], $2::float8[]) AS counted (id, gems) WHERE "objectId" = id',
    [uncounted.map(({ id }) => id), uncounted.map(({ text }) => Math.min(sum(parse(text), gemsOf), mostReceived))]);
  return (await connection.one('SELECT coalesce(sum(gems), 0) AS gems FROM "Grant" WHERE player = $1', [player])).gems;
};

// Parses a text that the game has written. Throws if an object has several members with the same name, because the game reads all of them, but
// JSON.parse only returns the last one.
const read = text => {
  const value = JSON.parse(text);
  const colons = text.replace(/"[^"\\]*(?:\\.[^"\\]*)*"|[^":]+/g, '');  // each member has one outside of strings
  const members = sum(value, each => (Array.isArray(each) ? 0 : Object.keys(each).length));
  return members === colons.length ? value : refuse(Code.invalidArgument, 'A member occurs twice');
};
export const checkPurchases = async (connection, player, save) => {
  let gems = Infinity;
  try {
    const wallets = read(save)?.values?.wallets;
    const { w } = Object(typeof wallets === 'string' ? read(wallets) : wallets);
    gems = Math.max(0, ...Object.values(Object(w)).map(wallet => Number(wallet?.a?.gems ?? 0)));
  } catch { /* refuses a save that can't be read */ }
  if (!(gems <= earned.atFirst) && !(gems <= await mostEarned(connection, player) + await received(connection, player))) {
    refuse(Code.invalidArgument, 'The save has more gems than the player can have');
  }
};
