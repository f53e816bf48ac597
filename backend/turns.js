// Limits how many requests of each player and each address run at the same time. The others wait in a queue. So players who send many requests only
// delay their own.
const player = { atOnce: 4, mostWaiting: 200 };
const address = { atOnce: 8, mostWaiting: 1000 };  // many players may share an address, but a request only takes some milliseconds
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
  if (line.waiting.length >= mostWaiting) throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'There are too many requests at once');
  if (line.busy < atOnce) ++line.busy;
  else await new Promise(begin => line.waiting.push(begin));
};

// Waits until another request of this player and this address may run. Returns a function `pause(promise)`, with which the request can wait for a
// promise. Meanwhile another request of the same address can run.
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
  // A request counts until its answer is complete, even if the connection is closed earlier. If the answer is never completed, the request stops
  // counting one minute after the connection was closed.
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
