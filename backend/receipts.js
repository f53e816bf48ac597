// Limits the number of gems in a save, because gems are sold for real money. A player can't have more than can be earned, plus those in the
// receipts of the ledger.
import { Code, refuse } from './answers.js';

// The most gems that a player can earn without paying. An eager player earns 40 gems a day. After a restore, a new account may receive a save of
// several years.
const mostEarned = 50_000;
// The most gems that one receipt can add. This is the content of several of the largest packs. The value of a receipt is limited because its
// signature can't be checked: simulated stores don't sign.
const mostReceived = 5000;

// Parses JSON text. Returns null if the text is invalid, because the game can't read it either.
const read = (text, look) => { try { return JSON.parse(text, look); } catch { return null; } };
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
