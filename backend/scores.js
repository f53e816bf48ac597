// Leaderboards. Weeks begin on Mondays, and longer cycles with the seasons.
import { Code, refuse } from './answers.js';
import { change, count, create, find } from './database.js';

const day = 24 * 3600 * 1000;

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
