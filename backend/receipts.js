// Limits the number of gems in a save, because gems are sold for real money. A player can't have more than can be earned, plus those in the
// receipts of the ledger.
import { createPublicKey, verify } from 'node:crypto';
import { Code, parse, refuse } from './answers.js';
import { hash } from './limits.js';

// The most gems that a player can have earned without paying. An eager player earns some 70 gems a day. A new account may receive a save of several years,
// for example after a restore. The limit increases each day, so that invented players can't have as many.
const mostEarned = ({ createdAt }) => Math.min(10_000 + 500 * (Date.now() - createdAt) / 86_400_000, 50_000);
// The most gems that one purchase can add without a signed receipt. This is the content of several of the largest packs.
const mostReceived = 5000;

// Returns the sum of a number that `of` returns for each object in `value`.
const sum = (value, of) => (Object(value) === value ? Object.values(value).reduce((all, each) => all + sum(each, of), of(value)) : 0);
const gemsOf = ({ UID: currency, V: amount }) => (currency === 'gems' && amount > 0 ? Number(amount) : 0);

// Returns how many gems an entry of the ledger explains. These are the gems of the product in its receipt, if a store has signed it and the order wasn't used
// before. Used orders stay known if the player is deleted. Without the key of a store, the text of the entry decides, because the simulated stores don't sign.
const keys = (process.env.STORE_KEYS ?? '').split(',').filter(Boolean).map(key => createPublicKey({ key: Buffer.from(key, 'base64'), format: 'der', type: 'spki' }));
export const gemsIn = async (connection, player, { text, receipt }) => {
  if (!keys.length) return Math.min(sum(parse(text), gemsOf), mostReceived);
  const { json, signature } = parse(receipt);
  if (!keys.some(key => verify('sha1', Buffer.from(`${json}`), key, Buffer.from(`${signature}`, 'base64')))) return 0;
  const { orderId = json, productId, quantity = 1, purchaseState = 0 } = parse(json);
  if (purchaseState !== 0) return 0;  // the order isn't paid yet, or was cancelled
  const isNew = await connection.oneOrNone(`INSERT INTO "Claims" ("objectId", count, "createdAt", "updatedAt") VALUES ($1, 1, now(), now())
    ON CONFLICT DO NOTHING RETURNING count`, [`receipt ${hash(`${orderId}`)}`]);
  if (!isNew) return 0;
  await connection.none('UPDATE "_User" SET "knownSince" = now() WHERE "objectId" = $1 AND "knownSince" IS NULL', [player]);
  const product = products.find(({ ID, storeIDOverrides = {} }) => [ID, ...Object.values(storeIDOverrides)].includes(productId));
  return (product?.gems ?? 0) * quantity;
};

// Parses a text that the game has written. Throws if an object has several members with the same name, because the game reads all of them, but
// JSON.parse only returns the last one.
const read = text => {
  const value = JSON.parse(text);
  const colons = text.replace(/"[^"\\]*(?:\\.[^"\\]*)*"|[^":]+/g, '');  // each member has one outside of strings
  const members = sum(value, each => (Array.isArray(each) ? 0 : Object.keys(each).length));
  return members === colons.length ? value : refuse(Code.invalidArgument, 'A member occurs twice');
};
export const checkPurchases = async (connection, user, save) => {
  let gems = Infinity;
  try {
    const wallets = read(save)?.values?.wallets;
    const { w } = Object(typeof wallets === 'string' ? read(wallets) : wallets);
    gems = Math.max(0, ...Object.values(Object(w)).map(wallet => Number(wallet?.a?.gems ?? 0)));
  } catch { /* refuses a save that can't be read */ }
  const { received } = await connection.one('SELECT coalesce(gems, 0) AS received FROM "_User" WHERE "objectId" = $1', [user.id]);
  if (!(gems <= mostEarned(user) + received)) refuse(Code.invalidArgument, 'The save has more gems than the player can have');
};
