// Who asks for much at once waits behind himself, and others don't: of each player some requests are at work at a time, and the rest comes after them.
const atOnce = 4;
const mostWaiting = 200;
const lines = new Map();

const leave = id => {
  const line = lines.get(id);
  const next = line.waiting.shift();
  if (next) next();
  else if (!--line.busy) lines.delete(id);
};

export const takeTurn = async (id, response) => {
  if (!lines.has(id)) lines.set(id, { busy: 0, waiting: [] });
  const line = lines.get(id);
  if (line.waiting.length >= mostWaiting) throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'That is too much at once');
  if (line.busy < atOnce) ++line.busy;
  else await new Promise(begin => line.waiting.push(begin));
  if (response.destroyed) leave(id);  // he has gone meanwhile
  else response.once('close', () => leave(id));
};
