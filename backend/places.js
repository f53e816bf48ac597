// Calculates ranks on a leaderboard. Higher scores are ranked first. If scores are equal, the one that was reached earlier is first. Counting all
// better scores is slow on large boards. So each node caches every 500th entry for a while, and counts from there.
import { sql } from './database.js';

const kept = 30_000;
const top = { place: 0, score: Infinity, since: new Date(0) };
const remembered = new Map();

const readSteps = (board, cycle) => sql().any(`SELECT score, since, place FROM (
    SELECT score, since, (row_number() OVER (ORDER BY -score, since) - 1)::int AS place FROM "Score" WHERE board = $1 AND cycle = $2) AS score
  WHERE place > 0 AND place % 500 = 0`, [board, cycle]);

const stepsOf = async (board, cycle) => {
  const key = `${board} ${cycle}`;
  if (!(remembered.get(key)?.until > performance.now())) {
    if (remembered.size > 1000) remembered.clear();
    remembered.set(key, { until: performance.now() + kept, steps: readSteps(board, cycle).catch(() => []) });
  }
  return [top, ...await remembered.get(key).steps];
};

export const rankOf = async ({ board, cycle, score, since }) => {
  const step = (await stepsOf(board, cycle)).findLast(each => each.score > score || (each.score === score && each.since <= since));
  const { count } = await sql().one(`SELECT count(*)::int FROM "Score" WHERE board = $1 AND cycle = $2
    AND (-score, since) >= ($3::float8, $4::timestamptz) AND (-score, since) < ($5::float8, $6::timestamptz)`,
  [board, cycle, -step.score, step.since, -score, since]);
  return step.place + count;
};

// Returns the number of entries. It equals the rank of an imaginary entry with a score of -1, which is behind all others.
export const countAll = (board, cycle) => rankOf({ board, cycle, score: -1, since: top.since });

export const findPage = async (board, cycle, offset, limit) => {
  const step = (await stepsOf(board, cycle)).findLast(each => each.place <= offset);
  return sql().any(`SELECT * FROM "Score" WHERE board = $1 AND cycle = $2 AND (-score, since) >= ($3::float8, $4::timestamptz)
    ORDER BY -score, since OFFSET $5 LIMIT $6`, [board, cycle, -step.score, step.since, offset - step.place, limit]);
};

// Creates a function that returns the entries ranked directly before the given one (comparison "<"), or directly after it (">="). The nearest entry
// is first.
const findBeside = comparison => ({ board, cycle, player, score, since }, limit) => {
  const direction = comparison === '<' ? 'DESC' : 'ASC';
  return sql().any(`SELECT * FROM "Score" WHERE board = $1 AND cycle = $2 AND (-score, since) ${comparison} ($3::float8, $4::timestamptz) AND player <> $5
    ORDER BY -score ${direction}, since ${direction} LIMIT $6`, [board, cycle, -score, since, player, limit]);
};
export const findBetter = findBeside('<');
export const findOthers = findBeside('>=');
