// Codes that players can redeem.
import { inTurn, sql } from './database.js';
import { addGrants } from './grants.js';
import { attempt } from './limits.js';
import { define, optional, text } from './requests.js';

const CodeAnswer = { empty: 0, success: 1, invalid: -100, alreadyClaimed: -101, claimLimitReached: -102, expired: -104 };

const judge = async (connection, player, text) => {
  if (!text) return { answer: CodeAnswer.empty };
  const code = promoCodes.find(each => each.code === text);
  if (!code) return { answer: CodeAnswer.invalid };
  // A code can be in the ledger alone: if an account was deleted, its device records the received rewards again for the player's next account.
  const [hasClaimed] = await connection.any('SELECT FROM "Claim" WHERE "objectId" = $1 UNION ALL SELECT FROM "Grant" WHERE "objectId" = $2',
    [`${player}-${text}`, `${player}-code:${text}`]);
  if (hasClaimed) return { answer: CodeAnswer.alreadyClaimed };
  const isValid = Date.parse(code.startDate) <= Date.now() && Date.now() < Date.parse(code.expirationDate);
  if (!isValid) return { answer: CodeAnswer.expired };
  const isUsedUp = code.claimLimit && await connection.oneOrNone('SELECT 1 AS found FROM "Claims" WHERE "objectId" = $1 AND count >= $2', [text, code.claimLimit]);
  return isUsedUp ? { answer: CodeAnswer.claimLimitReached } : { answer: CodeAnswer.success, code };
};

// Limits attempts with unknown codes, so that codes can't be guessed. While players have to wait, known ones are refused as well. New players of one
// address have ten times as many attempts together.
const limitGuesses = ({ id, sender }, text) => {
  const part = sender === id ? 1 : 0.1, isRight = !text || promoCodes.some(({ code }) => code === text);
  return attempt({ id: `codes ${sender}`, free: 10, longest: 900 * part }, isRight ? 0 : part);
};

define('PromoCodes_ValidatePromoCode', { promoCode: text() }, async ({ user, params: { promoCode } }) => {
  await limitGuesses(user, promoCode);
  const { answer, code } = await judge(sql(), user.id, promoCode);
  return { ReturnCode: answer, Value: code ? JSON.stringify({ code: code.code, actions: code.actions }) : '' };
});

// Counts one use of a code. Returns a falsy value if the limit `most` was already reached.
const count = (connection, id, most) => connection.oneOrNone(`INSERT INTO "Claims" AS known ("objectId", count, "createdAt", "updatedAt")
  VALUES ($1, 1, now(), now()) ON CONFLICT ("objectId") DO UPDATE SET count = known.count + 1 WHERE known.count < $2 RETURNING count`, [id, most]);
// If only a limited number of players can redeem a code, those of one address who aren't known yet can only use a tenth of it.
const countRare = async (connection, { code, claimLimit }, { id, sender }) =>
  (sender === id || await count(connection, `${code} ${sender}`, Math.max(claimLimit / 10, 2))) && count(connection, code, claimLimit);

// Redeems a code, and records its reward in the same transaction. A request that arrives several times gets the same answer each time.
const claim = async (connection, user, { promoCode, request = '', brings }) => {
  const player = user.id, id = `${player}-${promoCode}`;
  if (request && await connection.oneOrNone('SELECT 1 AS found FROM "Claim" WHERE "objectId" = $1 AND request = $2', [id, request])) return CodeAnswer.success;
  const { answer, code } = await judge(connection, player, promoCode);
  if (!code) return answer;
  if (code.claimLimit && !await countRare(connection, code, user)) return CodeAnswer.claimLimitReached;
  await connection.none(`INSERT INTO "Claim" ("objectId", player, code, request, "createdAt", "updatedAt") VALUES ($1, $2, $3, $4, now(), now())`,
    [id, player, promoCode, request]);
  if (brings !== undefined) await addGrants(connection, player, [{ id: `code:${promoCode}`, text: brings }]);
  return CodeAnswer.success;
};
const claimFields = { promoCode: text(), request: optional(text()), brings: optional(text(100_000)) };
define('PromoCodes_ClaimPromoCode', claimFields, async ({ user, params }) => {
  await limitGuesses(user, params.promoCode);
  return inTurn(user.id, connection => claim(connection, user, params));
});
