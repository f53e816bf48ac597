// Leaderboards. Most boards start again without scores after a fixed number of days, which is called a cycle. Cycles are counted from a Monday, so
// that cycles of whole weeks begin on Mondays.
import { Code, refuse } from './answers.js';
import { sql } from './database.js';
import { countAll, findBetter, findOthers, findPage, rankOf } from './places.js';
import { define, list, number, optional, text } from './requests.js';

const day = 24 * 3600 * 1000;

const firstMonday = Date.UTC(2025, 0, 6);
const cycleAt = (days, time) => {
  if (!days) return { id: 'all', start: new Date(firstMonday).toISOString() };
  const length = days * day;
  const start = firstMonday + Math.floor((time - firstMonday) / length) * length;
  return { id: new Date(start).toISOString().slice(0, 10), start: new Date(start).toISOString(), end: new Date(start + length).toISOString() };
};
const daysOf = board => (Object.hasOwn(boards.days, board) ? boards.days[board] : refuse(Code.notFound, `There is no leaderboard ${board}`));
// Returns the ID of the current cycle if `id` is undefined. Refuses IDs that no cycle can have had.
const cycleOf = (board, id) => {
  const { id: current } = cycleAt(daysOf(board), Date.now());
  if (id === undefined || id === current) return current;
  return /^\d{4}-\d\d-\d\d$/.test(id) && id < current ? id : refuse(Code.notFound, 'There is no such cycle');
};
const within = (value, least, most) => Math.min(Math.max(Math.trunc(value), least), most);

// Scores of new players are hidden from others until they have played on several days, so that invented players can't push others down. Until then, new
// players only see their own score among the others. These scores are stored as a separate cycle. Of an address's players who aren't known yet, others only
// see a few.
const apart = ' new';
const mostShown = 10;
const isNewcomer = ({ id, sender }, board) => boards.rankedAfter?.[board] && sender !== id;
export const rankNewcomers = async () => {
  const cycles = await sql().any(`SELECT DISTINCT board, replace(cycle, $1, '') AS cycle FROM "Score" WHERE cycle LIKE '% new'`, [apart]);
  for (const { board, cycle } of cycles) {
    await sql().none(`UPDATE "Score" SET cycle = $2 WHERE "objectId" IN (
      SELECT id FROM (SELECT "Score"."objectId" AS id, cycle, "knownSince", row_number() OVER (PARTITION BY coalesce(address, player), "knownSince" ORDER BY cycle, score DESC) AS place
        FROM "Score" JOIN "_User" ON "_User"."objectId" = player WHERE board = $1 AND cycle IN ($2, $3) AND ("knownSince" IS NOT NULL OR days > $4)) AS score
      WHERE cycle = $3 AND ("knownSince" IS NOT NULL OR place <= $5))`, [board, cycle, cycle + apart, boards.rankedAfter?.[board] ?? 0, mostShown]);
  }
};

// Deletes the scores of cycles that began more than a year ago. There are few at a time, because the players' other requests have to wait meanwhile.
export const forgetScores = () => sql().none(`DELETE FROM "Score" WHERE "objectId" IN (SELECT "objectId" FROM "Score"
  WHERE board = ANY($1) AND cycle < to_char(now() - interval '1 year', 'YYYY-MM-DD') LIMIT 2000)`, [Object.keys(boards.days)]);

const row = ({ player, playerName, score, metadata, since }, rank) =>
  ({ playerId: player, playerName: playerName ?? '', rank, score, metadata: metadata ?? '', updatedTime: since.toISOString() });

// Returns whether a player can have reached this score. The board's maximum per day is multiplied by the number of days since the cycle has started,
// or since the account was created if that was later.
const isPossible = (board, score, start, player) => {
  const daysSince = time => Math.max(Date.now() - time, 0) / day;
  const days = Math.min(Math.floor(daysSince(Date.parse(start))) + 1, daysSince(player.createdAt) + 1 / 24);
  return score >= 0 && score <= (boards.mostADay?.[board] ?? 1e15) * days;
};

// Adds a score of the player who sends the request. The stored score never decreases.
const scoreFields = { board: text(), score: number, cycle: optional(text()), metadata: optional(text(2000)) };  // others load the metadata, too
define('addScore', scoreFields, async ({ user, params: { board, score, metadata, ...params } }) => {
  const { id: cycle, start } = cycleAt(daysOf(board), Date.now());
  if ((params.cycle ?? cycle) !== cycle) refuse(Code.conflict, 'That cycle is over');
  if (!isPossible(board, score, start, user)) refuse(Code.invalidArgument, 'The score is higher than possible');
  const own = await sql().one(`INSERT INTO "Score" AS known ("objectId", board, cycle, player, "playerName", score, since, metadata, "createdAt", "updatedAt")
    VALUES ($1, $2, $3, $4, (SELECT name FROM "_User" WHERE "objectId" = $4), $5, $6::timestamptz, $7, now(), now())
    ON CONFLICT ("objectId") DO UPDATE SET "playerName" = excluded."playerName", "updatedAt" = now(),
      metadata = coalesce(excluded.metadata, known.metadata),
      score = greatest(known.score, excluded.score), since = CASE WHEN excluded.score > known.score THEN excluded.since ELSE known.since END
    RETURNING *`, [`${user.id}-${board}-${cycle}`, board, isNewcomer(user, board) ? cycle + apart : cycle, user.id, score, new Date(), metadata]);
  return row(own, await rankOf({ ...own, cycle }));
});

// Returns the scores that this viewer may see.
const findScores = async (viewer, board, cycle, players) => {
  const ids = players.map(player => `${player}-${board}-${cycle}`);
  const found = await sql().any('SELECT * FROM "Score" WHERE "objectId" = ANY($1) AND (cycle = $2 OR player = $3)', [ids, cycle, viewer]);
  return found.map(score => ({ ...score, cycle, isApart: score.cycle !== cycle }));
};

const scoresOf = async (viewer, board, cycle, players) => {
  const found = await findScores(viewer, board, cycle, players);
  const results = await Promise.all(found.map(async score => row(score, await rankOf(score))));
  return { results, missing: players.filter(id => !found.some(({ player }) => player === id)) };
};

// Returns the player's entry, with up to `range` entries before and after it. The entry keeps its place between them, even if other scores change
// during the queries.
const scoresAround = async (board, cycle, player, range) => {
  const [own] = await findScores(player, board, cycle, [player]);
  if (!own) refuse(Code.notFound, 'The player has no score there');
  const [rank, above, below] = await Promise.all([rankOf(own), findBetter(own, range), findOthers(own, range)]);
  const offset = Math.max(rank - above.length, 0);
  const all = [...above.reverse(), own, ...below];
  return { offset, limit: all.length, results: all.map((score, i) => row(score, offset + i)) };
};

const rangeFields = { around: optional(number), offset: optional(number), limit: optional(number) };
const pageFields = { board: text(), cycle: optional(text()), players: optional(list(text())), ...rangeFields };
define('scores', pageFields, async ({ user, params: { board, players, around, offset: from = 0, limit: most = 10, ...params } }) => {
  const cycle = cycleOf(board, params.cycle);
  if (players) return scoresOf(user.id, board, cycle, players);
  if (around !== undefined) return scoresAround(board, cycle, user.id, within(around, 0, 50));
  const offset = within(from, 0, 1e9);
  const limit = within(most, 0, 100);
  const own = (await findScores(user.id, board, cycle, [user.id])).find(({ isApart }) => isApart);
  const ownRank = own ? await rankOf(own) : Infinity;
  const [others, page] = await Promise.all([countAll(board, cycle), findPage(board, cycle, ownRank < offset ? offset - 1 : offset, limit)]);
  if (ownRank >= offset && ownRank < offset + limit) page.splice(ownRank - offset, 0, own);
  return { offset, limit, total: own ? others + 1 : others, results: page.slice(0, limit).map((score, i) => row(score, offset + i)) };
});

// Returns the current cycle and past ones. They end by the server's clock.
define('cycles', { board: text(), limit: optional(number) }, ({ params: { board, limit = 10 } }) => {
  const days = daysOf(board);
  const current = cycleAt(days, Date.now());
  const results = Array.from({ length: days && within(limit, 0, 100) }, (_, i) => cycleAt(days, Date.parse(current.start) - (i + 1) * days * day));
  return { leaderboardId: board, results, versionId: current.id, start: current.start, nextReset: current.end };
});
