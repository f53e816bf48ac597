// What players may ask the server to do, and what it allows them. The device's own backend does the same: services/cloud/backend/DeviceFunctions.cpp.
import { randomBytes } from 'node:crypto';
import { change, count, create, find, remove } from './database.js';
import { beginGuess, endGuess, forgetGuesses } from './guesses.js';

const Code = { invalidArgument: 400, notFound: 404, conflict: 409, tooMuch: 413, invalidParameters: 10002, accountAlreadyLinked: 10003, invalidSessionToken: 10007, invalidProvider: 10008 };
const refuse = (code, message) => { throw new Parse.Error(code, message); };
const asMaster = { useMasterKey: true };
const day = 24 * 3600 * 1000;

// Players

// A game that only looks for its player must not get a new one.
Parse.Cloud.beforeSave(Parse.User, ({ object, original, context, master }) => {
  if (original || master) return;
  if (!context.createAccount) refuse(Code.invalidSessionToken, "The player isn't known");
  if (object.get('name') || object.get('lastNotification')) refuse(Code.invalidParameters, 'Only the functions set that');
});

// All that a player has goes with him, class by class.
const finishDeletion = async player => {
  for (const className of ['Item', 'Score', 'Notification', 'Claim', 'CustomId']) await remove(className, { player });
  await remove('Deletion', { objectId: player });
};
// Where it failed midway, this goes on with it. Any node may do that, at any time.
const finishDeletions = async () => {
  for (const { objectId } of await find('Deletion', {})) {
    const isStillThere = (await find('_User', { objectId })).length; // he goes right now, or couldn't
    if (!isStillThere) await finishDeletion(objectId);
  }
};
Parse.Cloud.beforeDelete(Parse.User, ({ object }) => create('Deletion', { objectId: object.id }));
Parse.Cloud.afterDelete(Parse.User, ({ object }) => finishDeletion(object.id).catch(() => {}));
Parse.Cloud.define('finishDeletions', finishDeletions, { requireMaster: true });
setInterval(() => {
  finishDeletions().catch(() => {});
  forgetGuesses().catch(() => {});
}, 600_000).unref();

Parse.Cloud.define('player', ({ user }) => ({
  id: user.id, createdAt: user.createdAt.toISOString(), identities: user.get('loginName') ? { name: user.get('loginName') } : {},
}), { requireUser: true });

Parse.Cloud.define('deletePlayer', async ({ user }) => { await user.destroy(asMaster); }, { requireUser: true });

// Nobody can log in by these.
const nameless = () => ({ username: randomBytes(32).toString('hex'), password: randomBytes(32).toString('hex'), loginName: null });
const wrongPassword = error => {
  if (![Parse.Error.OBJECT_NOT_FOUND, Parse.Error.USERNAME_TAKEN].includes(error.code)) throw error;
  refuse(Code.invalidParameters, 'The name is taken, or the password is wrong');
};

Parse.Cloud.define('link', async ({ user, ip, params: { provider, userId, secret, force } }) => {
  if (provider !== 'name') refuse(Code.invalidProvider, "The server doesn't know that platform");
  const owner = await new Parse.Query(Parse.User).equalTo('username', userId).first(asMaster);
  if (owner) {
    const who = { address: ip, name: userId };
    const wait = await beginGuess(who);
    if (wait) refuse(Parse.Error.REQUEST_LIMIT_EXCEEDED, `Try again in ${wait} seconds`);
    await Parse.User.verifyPassword(userId, secret, asMaster).catch(wrongPassword);
    await endGuess(who);
  }
  if (owner && owner.id !== user.id) {
    if (!force) refuse(Code.accountAlreadyLinked, 'That account belongs to another player');
    // Whoever knows the password may also give the name away.
    await owner.save(nameless(), asMaster);
  }
  await user.save({ username: userId, password: secret, loginName: userId }, asMaster).catch(wrongPassword);
}, { requireUser: true, fields: { userId: { type: String, required: true }, secret: { type: String, required: true } } });

Parse.Cloud.define('unlink', async ({ user }) => { await user.save(nameless(), asMaster); }, { requireUser: true });

// Others see it among theirs: nothing in it may turn their texts around, and there must be something to see.
const isName = name => Buffer.byteLength(name) <= 50 && /[^\p{C}\p{Z}]/u.test(name) && !/[#\p{Cc}\p{Bidi_Control}]/u.test(name);

// The number behind it tells apart who like the same name.
Parse.Cloud.define('rename', async ({ user, params: { name } }) => {
  if (!isName(name)) refuse(Code.invalidParameters, 'A name has 1 to 50 letters, and no #');
  const fullName = `${name}#${String(Math.floor(Math.random() * 10000)).padStart(4, '0')}`;
  await user.save({ name: fullName }, asMaster);
  await Parse.Server.database.update('Score', { player: user.id }, { playerName: fullName }, { many: true });
  return fullName;
}, { requireUser: true, fields: { name: { type: String, required: true } } });

Parse.Cloud.afterSave('Notification', async ({ object }) => {
  const user = await new Parse.Query(Parse.User).get(object.get('player'), asMaster);
  await user.save({ lastNotification: String(object.createdAt.getTime()) }, asMaster);
});

Parse.Cloud.define('notifications', async ({ user }) => {
  const all = await new Parse.Query('Notification').equalTo('player', user.id).ascending('createdAt').find(asMaster);
  return all.map(one => ({
    id: one.id, caseId: one.get('caseId') ?? '', message: one.get('message') ?? '', playerId: user.id, projectId: 'hexwatch',
    type: one.get('type') ?? '', createdAt: String(one.createdAt.getTime()),
  }));
}, { requireUser: true });

// For other servers and for tools, which have the master key: who goes by an ID of theirs, or a new player, and the token with which they act for him.
Parse.Cloud.define('signInWithCustomID', async ({ params: { externalId, signInOnly, accessToken } }) => {
  let [known] = await find('CustomId', { objectId: externalId });
  if (!known && signInOnly) refuse(Code.notFound, 'Nobody goes by that ID');
  if (!known) {
    const session = accessToken &&
      await new Parse.Query('_Session').equalTo('sessionToken', accessToken).greaterThan('expiresAt', new Date()).first(asMaster);
    if (accessToken && !session) refuse(Parse.Error.INVALID_SESSION_TOKEN, 'The session has expired');
    // A device that he links by a name goes on with this token.
    const authData = { anonymous: { id: randomBytes(32).toString('hex') } };
    const player = session ? session.get('user') : await new Parse.User({ ...nameless(), authData }).save(null, asMaster);
    known = { player: player.id };
    if (!await create('CustomId', { objectId: externalId, ...known })) {
      if (session) refuse(Code.conflict, 'Somebody else was first');
      await player.destroy(asMaster);
      [known] = await find('CustomId', { objectId: externalId });
    }
  }
  const user = await Parse.User.loginAs(known.player);
  return { userId: user.id, idToken: user.getSessionToken(), sessionToken: user.getSessionToken() };
}, { requireMaster: true, fields: { externalId: { type: String, required: true } } });

// Their things

const write = async (player, area, { key, text, revision = '', base }) => {
  if ([key, text, revision, base ?? ''].some(each => typeof each !== 'string')) refuse(Code.invalidArgument, 'An item consists of texts');
  if (text.length > 1_000_000) refuse(Code.tooMuch, 'That is too much');
  const objectId = `${player}-${area}-${key}`;
  const replace = where => change('Item', { objectId, ...where }, { text, revision });
  const add = () => create('Item', { objectId, player, area, key, text, revision });
  // Of two devices that have built on the same save one was first.
  const isWritten = base === undefined
    ? await replace({}) || await add() || await replace({})
    : await replace({ revision: base }) || (base === '' && await add());
  if (!isWritten) refuse(Code.conflict, 'Another device has changed the data');
};
Parse.Cloud.define('save', async ({ user, params: { area, items } }) => {
  for (const item of items) await write(user.id, area === 'public' ? area : 'private', item);
}, { requireUser: true, fields: { items: { type: Array, required: true } } });

Parse.Cloud.define('items', async ({ user, params: { area, player = user.id, keys } }) => {
  if (area !== 'public' && player !== user.id) return [];
  const found = await find('Item', { player, area, ...(keys && { key: { $in: keys.map(String) } }) });
  return found.map(({ key, text, updatedAt }) => ({ key, text, modified: updatedAt }));
}, { requireUser: true, fields: { area: { type: String, required: true }, player: { type: String }, keys: { type: Array } } });

Parse.Cloud.define('deleteItem', async ({ user, params: { key } }) => {
  if (!await remove('Item', { objectId: `${user.id}-private-${key}` })) refuse(Code.notFound, `There is no item ${key}`);
}, { requireUser: true, fields: { key: { type: String, required: true } } });

// Codes

const CodeAnswer = { empty: 0, success: 1, invalid: -100, alreadyClaimed: -101, claimLimitReached: -102, expired: -104 };

const judge = async (player, text) => {
  if (!text) return { answer: CodeAnswer.empty };
  const code = promoCodes.find(each => each.code === text);
  if (!code) return { answer: CodeAnswer.invalid };
  if ((await find('Claim', { objectId: `${player}-${text}` })).length) return { answer: CodeAnswer.alreadyClaimed };
  const isValid = Date.parse(code.startDate) <= Date.now() && Date.now() < Date.parse(code.expirationDate);
  if (!isValid) return { answer: CodeAnswer.expired };
  const isUsedUp = code.claimLimit && (await find('Claims', { objectId: text, count: { $gte: code.claimLimit } })).length;
  return isUsedUp ? { answer: CodeAnswer.claimLimitReached } : { answer: CodeAnswer.success, code };
};

Parse.Cloud.define('PromoCodes_ValidatePromoCode', async ({ user, params: { promoCode } }) => {
  const { answer, code } = await judge(user.id, promoCode);
  return { ReturnCode: answer, Value: code ? JSON.stringify({ code: code.code, actions: code.actions }) : '' };
}, { requireUser: true });

Parse.Cloud.define('PromoCodes_ClaimPromoCode', async ({ user, params: { promoCode } }) => {
  const { answer, code } = await judge(user.id, promoCode);
  if (!code) return answer;
  const objectId = `${user.id}-${promoCode}`;
  if (!await create('Claim', { objectId, player: user.id, code: promoCode })) return CodeAnswer.alreadyClaimed;
  if (!code.claimLimit) return CodeAnswer.success;
  await create('Claims', { objectId: promoCode, count: 0 });
  const isCounted = await change('Claims', { objectId: promoCode, count: { $lt: code.claimLimit } }, { count: { __op: 'Increment', amount: 1 } });
  if (isCounted) return CodeAnswer.success;
  await remove('Claim', { objectId });
  return CodeAnswer.claimLimitReached;
}, { requireUser: true });

// What players do

// What the database doesn't take costs nobody his other events.
const storable = value => {
  const clean = text => text.replace(/[\0\ud800-\udfff]/gu, '\ufffd');  // NUL, and halves of letters
  if (typeof value === 'string') return clean(value);
  if (Array.isArray(value)) return value.map(storable);
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([name, each]) => [clean(name).replace(/[$.]/g, '_'), storable(each)]));
};

// Nothing says who did it. One batch may come twice.
Parse.Cloud.define('learn', async ({ params: { batch, events } }) => {
  if (events.length > 200 || JSON.stringify(events).length > 500_000) refuse(Code.tooMuch, 'That is too much');
  await create('Events', { objectId: batch, events: storable(events) });
}, { requireUser: true, fields: { batch: { type: String, required: true }, events: { type: Array, required: true } } });

// Leaderboards

// Weeks begin on Mondays, and longer cycles with the seasons.
const firstMonday = Date.UTC(2025, 0, 6);
const cycleAt = (days, time) => {
  if (!days) return { id: 'all', start: new Date(firstMonday).toISOString() };
  const length = days * day;
  const start = firstMonday + Math.floor((time - firstMonday) / length) * length;
  return { id: new Date(start).toISOString().slice(0, 10), start: new Date(start).toISOString(), end: new Date(start + length).toISOString() };
};
const daysOf = board => (Object.hasOwn(boards.days, board) ? boards.days[board] : refuse(Code.notFound, `There is no leaderboard ${board}`));
const within = (value, least, most, otherwise) => Math.min(Math.max(Number.isFinite(value) ? Math.trunc(value) : otherwise, least), most);

const rankOf = async ({ board, cycle, score, since }) => {
  const [above, beside] = await Promise.all([
    count('Score', { board, cycle, score: { $gt: score } }),
    count('Score', { board, cycle, score, since: { $lt: since } }),
  ]);
  return above + beside;
};
const row = ({ player, playerName = '', score, metadata = '', since }, rank) => ({ playerId: player, playerName, rank, score, metadata, updatedTime: since.iso });

// More than the best could have made since the cycle began is no score.
const isPossible = (board, score, start) => {
  const days = Math.floor((Date.now() - Date.parse(start)) / day) + 1;
  return score >= 0 && score <= (boards.mostADay?.[board] ?? 1e15) * days;
};

// A score only rises, and only that of the player who asks.
Parse.Cloud.define('addScore', async ({ user, params }) => {
  const { id: cycle, start } = cycleAt(daysOf(params.board), Date.now());
  if ((params.cycle ?? cycle) !== cycle) refuse(Code.conflict, 'That cycle is over');
  if (!isPossible(params.board, params.score, start)) refuse(Code.invalidArgument, 'Nobody can have that score');
  if (params.metadata?.length > 10_000) refuse(Code.tooMuch, 'That is too much');  // everybody who looks at the board gets it
  const own = { board: params.board, cycle, player: user.id };
  const best = { score: params.score, since: { __type: 'Date', iso: new Date().toISOString() } };
  const details = { playerName: user.get('name') ?? '', ...(params.metadata !== undefined && { metadata: params.metadata }) };
  if (!await change('Score', own, details)) await create('Score', { objectId: `${user.id}-${params.board}-${cycle}`, ...own, ...details, ...best });
  await change('Score', { ...own, score: { $lt: params.score } }, best);
  const [score] = await find('Score', own);
  return row(score, await rankOf(score));
}, {
  requireUser: true,
  fields: { board: { type: String, required: true }, score: { type: Number, required: true }, cycle: { type: String }, metadata: { type: String } },
});

Parse.Cloud.define('scores', async ({ user, params }) => {
  const cycle = params.cycle ?? cycleAt(daysOf(params.board), Date.now()).id;
  const all = { board: params.board, cycle };
  if (params.players) {
    const ids = params.players.slice(0, 100).map(String);
    const found = await find('Score', { ...all, player: { $in: ids } });
    const results = await Promise.all(found.map(async score => row(score, await rankOf(score))));
    return { results, missing: ids.filter(id => !results.some(each => each.playerId === id)) };
  }
  let offset = within(params.offset, 0, 1e9, 0);
  let limit = within(params.limit, 0, 100, 10);
  if (params.around !== undefined) {
    const [own] = await find('Score', { ...all, player: user.id });
    if (!own) refuse(Code.notFound, 'The player has no score there');
    const range = within(params.around, 0, 50, 5);
    const rank = await rankOf(own);
    if (!range) return { offset: rank, limit: 1, results: [row(own, rank)] };  // by now somebody else may have that rank
    offset = Math.max(rank - range, 0);
    limit = rank + range + 1 - offset;
  }
  const [total, page] = await Promise.all([
    count('Score', all),
    limit ? find('Score', all, { skip: offset, limit, sort: { score: -1, since: 1 } }) : [],
  ]);
  return { offset, limit, total, results: page.map((score, i) => row(score, offset + i)) };
}, { requireUser: true, fields: { board: { type: String, required: true }, cycle: { type: String }, players: { type: Array } } });

// The server's clock says when one ends.
Parse.Cloud.define('cycles', ({ params }) => {
  const days = daysOf(params.board);
  const current = cycleAt(days, Date.now());
  const results = [];
  for (let i = 1; days && i <= within(params.limit, 0, 100, 10); ++i) results.push(cycleAt(days, Date.parse(current.start) - i * days * day));
  return { leaderboardId: params.board, results, versionId: current.id, start: current.start, nextReset: current.end };
}, { requireUser: true, fields: { board: { type: String, required: true } } });
