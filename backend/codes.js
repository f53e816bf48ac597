// Codes that players can redeem.
import { inTurn, sql } from './database.js';
import { addGrants } from './grants.js';
import { tryCode, tryRareCode } from './limits.js';
import { define, optional, text } from './requests.js';

const CodeAnswer = { empty: 0, success: 1, invalid: -100, alreadyClaimed: -101, claimLimitReached: -102, expired: -104 };

// Returns the ID under which a code's reward is recorded in the player's ledger (grants.js).
const grantOf = code => `code:${code}`;

const judge = async (connection, player, text) => {
  if (!text) return { answer: CodeAnswer.empty };
  const code = promoCodes.find(each => each.code === text);
  if (!code) return { answer: CodeAnswer.invalid };
  // A code can be in the ledger alone: if an account was deleted, its device records the received rewards again for the player's next account.
  const [hasClaimed] = await connection.any('SELECT FROM "Claim" WHERE "objectId" = $1 UNION ALL SELECT FROM "Grant" WHERE "objectId" = $2',
    [`${player}-${text}`, `${player}-${grantOf(text)}`]);
  if (hasClaimed) return { answer: CodeAnswer.alreadyClaimed };
  const isValid = Date.parse(code.startDate) <= Date.now() && Date.now() < Date.parse(code.expirationDate);
  if (!isValid) return { answer: CodeAnswer.expired };
  const isUsedUp = code.claimLimit && await connection.oneOrNone('SELECT 1 AS found FROM "Claims" WHERE "objectId" = $1 AND count >= $2', [text, code.claimLimit]);
  return isUsedUp ? { answer: CodeAnswer.claimLimitReached } : { answer: CodeAnswer.success, code };
};

const limitGuesses = (user, ip, text) => tryCode(user, ip, !text || promoCodes.some(({ code }) => code === text));

define('PromoCodes_ValidatePromoCode', { promoCode: text() }, async ({ user, ip, params: { promoCode } }) => {
  await limitGuesses(user, ip, promoCode);
  const { answer, code } = await judge(sql(), user.id, promoCode);
  return { ReturnCode: answer, Value: code ? JSON.stringify({ code: code.code, actions: code.actions }) : '' };
});

// Counts one use of a code whose number of uses by all players is limited. Returns a falsy value if the limit was already reached.
const count = (connection, { code, claimLimit }) => !claimLimit || connection.oneOrNone(`INSERT INTO "Claims" AS known ("objectId", count, "createdAt", "updatedAt")
  VALUES ($1, 1, now(), now()) ON CONFLICT ("objectId") DO UPDATE SET count = known.count + 1 WHERE known.count < $2 RETURNING count`, [code, claimLimit]);

// Redeems a code, and records its reward in the same transaction. A request that arrives several times gets the same answer each time.
const claim = async (connection, player, { promoCode, request = '', brings }) => {
  const id = `${player}-${promoCode}`;
  if (request && await connection.oneOrNone('SELECT 1 AS found FROM "Claim" WHERE "objectId" = $1 AND request = $2', [id, request])) return CodeAnswer.success;
  const { answer, code } = await judge(connection, player, promoCode);
  if (!code) return answer;
  if (!await count(connection, code)) return CodeAnswer.claimLimitReached;
  await connection.none(`INSERT INTO "Claim" ("objectId", player, code, request, "createdAt", "updatedAt") VALUES ($1, $2, $3, $4, now(), now())`,
    [id, player, promoCode, request]);
  if (brings !== undefined) await addGrants(connection, player, [{ id: grantOf(promoCode), text: brings }]);
  return CodeAnswer.success;
};
const claimFields = { promoCode: text(), request: optional(text()), brings: optional(text(100_000)) };
define('PromoCodes_ClaimPromoCode', claimFields, async ({ user, ip, params }) => {
  await limitGuesses(user, ip, params.promoCode);
  if (promoCodes.some(({ code, claimLimit }) => claimLimit && code === params.promoCode)) await tryRareCode(user, ip);
  return inTurn(user.id, connection => claim(connection, user.id, params));
});
