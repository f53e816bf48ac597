// Lets requests run one after the other, so that players who send many only delay their own.
import { refuse } from './answers.js';

const lines = new Map();
const mostWaiting = 50;  // more would use up the connections of their address

const leave = id => {
  const next = lines.get(id).shift();
  if (next) next();
  else lines.delete(id);
};

// Waits until no other request with this ID runs. The request counts until its response has left, and then `rest` times as long again.
export const takeTurn = async (id, rest, response) => {
  const refuseLate = () => refuse(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'Too many requests are waiting');
  if (lines.get(id)?.length >= mostWaiting) refuseLate();
  if (lines.has(id)) await new Promise(begin => lines.get(id).push(begin));
  else lines.set(id, []);
  const start = Date.now();
  if (!response.destroyed) return void response.once('close', () => setTimeout(leave, rest * (Date.now() - start), id));
  leave(id);
  refuseLate();
};
