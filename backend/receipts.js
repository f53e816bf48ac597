// Limits the number of gems in a save, because gems are sold for real money. A player can't have more than can be earned, plus those in the
// receipts of the ledger.
import { Code, refuse } from './answers.js';

// An eager player earns 40 gems a day. After a restore, a new account may receive a save of several years.
const mostEarned = 50_000;
// Equals several of the largest packs. The store's signature isn't checked here, because simulated stores don't sign. So the value of a
// receipt is limited.
const mostReceived = 5000;

const read = (text, look) => { try { return JSON.parse(text, look); } catch { return null; } };  // the game can't read such a text either
const gemsIn = save => Math.max(0, ...Object.values(Object(read(save)?.values?.wallets?.w)).map(wallet => Number(wallet?.a?.gems ?? 0)));
const gemsBy = receipt => {
  let sum = 0;
  read(receipt, (key, value) => { if (value?.UID === 'gems') sum += Number(value.V) || 0; return value; });
  return Math.min(sum, mostReceived);
};

export const checkPurchases = async (connection, player, saves) => {
  const gems = Math.max(0, ...saves.map(gemsIn));
  if (gems <= mostEarned) return;
  const receipts = await connection.any('SELECT text FROM "Grant" WHERE player = $1', [player]);
  const received = receipts.reduce((sum, { text }) => sum + gemsBy(text), 0);
  if (!(gems <= mostEarned + received)) refuse(Code.invalidArgument, 'The save has more gems than the player can have');
};
