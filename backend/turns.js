// Of each player and of each address some requests run at a time, and the rest waits. So a player who sends many waits behind them, and others don't.
const player = { atOnce: 4, mostWaiting: 200 };
const address = { atOnce: 8, mostWaiting: 1000 };  // behind one there may be a school, which needs far less than that: a request takes some milliseconds
const lines = new Map();

const leave = id => {
  const line = lines.get(id);
  const next = line.waiting.shift();
  if (next) next();
  else if (!--line.busy) lines.delete(id);
};
const enter = async (id, { atOnce, mostWaiting }) => {
  if (!lines.has(id)) lines.set(id, { busy: 0, waiting: [] });
  const line = lines.get(id);
  if (line.waiting.length >= mostWaiting) throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'That is too much at once');
  if (line.busy < atOnce) ++line.busy;
  else await new Promise(begin => line.waiting.push(begin));
};

// Returns a function that lets others from the same address pass while this request only waits for something.
export const takeTurns = async (playerId, sender, response) => {
  const held = new Set();
  let isOver = false;
  const hold = async (id, limits) => {
    await enter(id, limits);
    if (isOver) leave(id);
    else held.add(id);
  };
  const finish = () => {
    isOver = true;
    held.forEach(leave);
    held.clear();
  };
  // A request runs until its answer is ready, even if the sender has gone. One that never gets there ends some time after the sender.
  const { end } = response;
  response.end = (...rest) => { finish(); return end.apply(response, rest); };
  response.once('close', () => isOver || setTimeout(finish, 60_000).unref());

  const own = `player ${playerId}`, shared = `address ${sender}`;
  await hold(own, player);
  await hold(shared, address);
  return async pause => {
    if (held.delete(shared)) leave(shared);
    await pause;
    await hold(shared, address);
  };
};
