// Gems are sold for money. A save has no more of them than a player can earn, and has received by the receipts in the ledger.
import { Code, refuse } from './answers.js';

// An eager player earns 40 a day. After a restore a new account may get the save of several years.
const mostEarned = 50_000;
// Several of the largest pack. The store's own signature isn't checked here, since that of a computer has none: so a receipt is only worth so much.
const mostReceived = 5000;

const read = (text, look) => { try { return JSON.parse(text, look); } catch { return null; } };  // the game can't read it either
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
  if (!(gems <= mostEarned + received)) refuse(Code.invalidArgument, 'Nobody has sold the player so many gems');
};
