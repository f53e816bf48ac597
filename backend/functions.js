// What players may ask the server to do, and what it allows them. The device's own backend does the same: services/cloud/backend/DeviceFunctions.cpp.
const Code = { notFound: 404, conflict: 409, tooMuch: 413, invalidParameters: 10002, invalidSessionToken: 10007 };
const refuse = (code, message) => { throw new Parse.Error(code, message); };
const asMaster = { useMasterKey: true };
const day = 24 * 3600 * 1000;

// Players

// A game that only looks for its player must not get a new one.
Parse.Cloud.beforeSave(Parse.User, ({ object, original, context, master }) => {
  if (!original && !context.createAccount) refuse(Code.invalidSessionToken, "The player isn't known");
  const isChanged = field => object.get(field) !== original?.get(field);
  if (!master && (isChanged('name') || isChanged('lastNotification'))) refuse(Code.invalidParameters, 'Only the functions change that');
});

Parse.Cloud.afterDelete(Parse.User, async ({ object }) => {
  for (const className of ['PrivateItem', 'PublicItem', 'Score', 'Notification']) {
    const his = await new Parse.Query(className).equalTo('player', object.id).limit(10000).find(asMaster);
    await Parse.Object.destroyAll(his, asMaster);
  }
});

// The number behind it tells apart who like the same name.
Parse.Cloud.define('rename', async ({ user, params }) => {
  const name = String(params.name ?? '');
  if (!name || Buffer.byteLength(name) > 50 || name.includes('#')) refuse(Code.invalidParameters, 'A name has 1 to 50 letters, and no #');
  const fullName = `${name}#${String(Math.floor(Math.random() * 10000)).padStart(4, '0')}`;
  await user.save({ name: fullName }, asMaster);
  const scores = await new Parse.Query('Score').equalTo('player', user.id).limit(1000).find(asMaster);
  for (const score of scores) score.set('playerName', fullName);
  await Parse.Object.saveAll(scores, asMaster);
  return fullName;
}, { requireUser: true });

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

// Their things

const ownItem = ({ object, original, user, master }) => {
  if (master) return;
  if (!original && object.id !== `${user.id}-${object.get('key')}`) refuse(Parse.Error.OPERATION_FORBIDDEN, "That is another player's");
  if ((object.get('text') ?? '').length > 1_000_000) refuse(Code.tooMuch, 'That is too much');
  // Two devices may have built on the same save; then one of them was first.
  if (object.get('revision') && (object.get('base') ?? '') !== (original?.get('revision') ?? '')) refuse(Code.conflict, 'Another device has changed the data');
  object.set('player', user.id);
  const rights = new Parse.ACL(user);
  if (object.className === 'PublicItem') rights.setPublicReadAccess(true);
  object.setACL(rights);
};
Parse.Cloud.beforeSave('PrivateItem', ownItem);
Parse.Cloud.beforeSave('PublicItem', ownItem);

// What players do

// Nothing says who did it. One batch may come twice.
Parse.Cloud.define('learn', async ({ params: { batch, events } }) => {
  if (events.length > 200 || JSON.stringify(events).length > 500_000) refuse(Code.tooMuch, 'That is too much');
  const known = await new Parse.Query('Events').equalTo('batch', batch).first(asMaster);
  if (!known) await new Parse.Object('Events', { batch, events }).save(null, asMaster);
}, { requireUser: true, fields: { batch: { type: String, required: true }, events: { type: Array, required: true } } });

// Leaderboards

// Weeks begin on Mondays.
const firstMonday = Date.UTC(1970, 0, 5);
const cycleAt = (days, time) => {
  if (!days) return { id: 'all', start: new Date(firstMonday).toISOString() };
  const length = days * day;
  const start = firstMonday + Math.floor((time - firstMonday) / length) * length;
  return { id: new Date(start).toISOString().slice(0, 10), start: new Date(start).toISOString(), end: new Date(start + length).toISOString() };
};
const daysOf = board => (Object.hasOwn(boardDays, board) ? boardDays[board] : refuse(Code.notFound, `There is no leaderboard ${board}`));
const within = (value, least, most, otherwise) => Math.min(Math.max(Number.isFinite(value) ? Math.trunc(value) : otherwise, least), most);

const scoresOf = (board, cycle) => new Parse.Query('Score').equalTo('board', board).equalTo('cycle', cycle);
const rankOf = async score => {
  const better = scoresOf(score.get('board'), score.get('cycle')).greaterThan('score', score.get('score'));
  const before = scoresOf(score.get('board'), score.get('cycle')).equalTo('score', score.get('score')).lessThan('since', score.get('since'));
  const [above, beside] = await Promise.all([better.count(asMaster), before.count(asMaster)]);
  return above + beside;
};
const row = (score, rank) => ({
  playerId: score.get('player'), playerName: score.get('playerName') ?? '', rank, score: score.get('score'),
  metadata: score.get('metadata') ?? '', updatedTime: score.get('since').toISOString(),
});

// A score only rises, and only that of the player who asks. Two of them may come at the same moment, so the database itself sees to it that there
// is one row, and that the higher one stays.
Parse.Cloud.define('addScore', async ({ user, params }) => {
  const cycle = cycleAt(daysOf(params.board), Date.now()).id;
  if ((params.cycle ?? cycle) !== cycle) refuse(Code.conflict, 'That cycle is over');
  const { database } = Parse.Server;
  const own = { board: params.board, cycle, player: user.id };
  const now = new Date().toISOString();
  const best = { score: params.score, since: { __type: 'Date', iso: now } };
  const findOwn = () => scoresOf(params.board, cycle).equalTo('player', user.id).first(asMaster);
  if (!await findOwn()) {
    const first = { objectId: `${user.id}-${params.board}-${cycle}`, createdAt: now, updatedAt: now, ...own, ...best };
    await database.create('Score', first).catch(error => { if (error.code !== Parse.Error.DUPLICATE_VALUE) throw error; });
  }
  await database.update('Score', { ...own, score: { $lt: params.score } }, best, { many: true });
  await database.update('Score', own, { playerName: user.get('name') ?? '', ...(params.metadata !== undefined && { metadata: params.metadata }) });
  const score = await findOwn();
  return row(score, await rankOf(score));
}, {
  requireUser: true,
  fields: { board: { type: String, required: true }, score: { type: Number, required: true }, cycle: { type: String }, metadata: { type: String } },
});

Parse.Cloud.define('scores', async ({ user, params }) => {
  const cycle = params.cycle ?? cycleAt(daysOf(params.board), Date.now()).id;
  const all = () => scoresOf(params.board, cycle);
  if (params.players) {
    const ids = params.players.slice(0, 100);
    const found = await all().containedIn('player', ids).find(asMaster);
    const results = await Promise.all(found.map(async score => row(score, await rankOf(score))));
    return { results, missing: ids.filter(id => !results.some(each => each.playerId === id)) };
  }
  let offset = within(params.offset, 0, 1e9, 0);
  let limit = within(params.limit, 0, 100, 10);
  if (params.around !== undefined) {
    const own = await all().equalTo('player', user.id).first(asMaster);
    if (!own) refuse(Code.notFound, 'The player has no score there');
    const range = within(params.around, 0, 50, 5);
    const rank = await rankOf(own);
    offset = Math.max(rank - range, 0);
    limit = rank + range + 1 - offset;
  }
  const [total, page] = await Promise.all([
    all().count(asMaster),
    limit ? all().descending('score').addAscending('since').skip(offset).limit(limit).find(asMaster) : [],
  ]);
  return { offset, limit, total, results: page.map((score, i) => row(score, offset + i)) };
}, { requireUser: true, fields: { board: { type: String, required: true } } });

// The server's clock says when one ends.
Parse.Cloud.define('cycles', ({ params }) => {
  const days = daysOf(params.board);
  const current = cycleAt(days, Date.now());
  const results = [];
  for (let i = 1; days && i <= within(params.limit, 0, 100, 10); ++i) results.push(cycleAt(days, Date.parse(current.start) - i * days * day));
  return { leaderboardId: params.board, results, versionId: current.id, start: current.start, nextReset: current.end };
}, { requireUser: true, fields: { board: { type: String, required: true } } });
