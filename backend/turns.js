// Lets requests run one after the other, so that players who send many only delay their own.
import { refuse } from './answers.js';

const lines = new Map();
const mostWaiting = 50;  // more would use up the connections of their address

const leave = id => { const next = lines.get(id).shift(); return next ? next() : lines.delete(id); };

// Waits until no other request with this ID runs. The request counts until its response has left, and then up to `rest` times as long again. The pause
// is shorter after short requests, so that thousands of players can share an address, and never longer than one second, because door.js refuses requests
// that have waited for five. Otherwise, new players with the same address would keep each other from starting when the server is slow.
export const takeTurn = async (id, rest, response) => {
  const refuseLate = () => refuse(Parse.Error.REQUEST_LIMIT_EXCEEDED, 'Too many requests are waiting');
  if (lines.get(id)?.length >= mostWaiting) refuseLate();
  if (lines.has(id)) await new Promise(begin => lines.get(id).push(begin));
  else lines.set(id, []);
  const start = performance.now();  // unlike the time of day, it never jumps
  const pauseAfter = taken => Math.min(taken * Math.min(taken / 25, rest), 1000);
  if (!response.destroyed) return void response.once('close', () => setTimeout(leave, pauseAfter(performance.now() - start), id));
  leave(id);
  refuseLate();
};
