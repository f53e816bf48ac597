// Limits how many requests of a player or of an address run at the same time. The others wait in a queue. So players who send many requests only delay
// their own. The proxy limits how many requests can wait.
const lines = new Map();

const leave = id => {
  const line = lines.get(id);
  const next = line.waiting.shift();
  if (next) next();
  else if (!--line.busy) lines.delete(id);
};

// Waits until fewer than `atOnce` requests with this ID run. The request counts until its response has left, and then `rest` times as long again.
export const takeTurn = async (id, { atOnce, rest }, response) => {
  if (!lines.has(id)) lines.set(id, { busy: 0, waiting: [] });
  const line = lines.get(id);
  if (line.busy < atOnce) ++line.busy;
  else await new Promise(begin => line.waiting.push(begin));
  const start = Date.now();
  if (!response.destroyed) return void response.once('close', () => setTimeout(leave, rest * (Date.now() - start), id));
  leave(id);
  throw new Parse.Error(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'The request has waited for too long');
};
