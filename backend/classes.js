// What is kept. Players reach none of it but by the functions; only becoming a player needs none.
const closed = { find: {}, get: {}, create: {}, update: {}, delete: {}, count: {}, addField: {} };
const text = { type: 'String' };
const number = { type: 'Number' };

export const classes = [
  // Of one player each; others can read those whose area is "public".
  {
    className: 'Item',
    fields: { player: text, area: text, key: text, text, revision: text },
    indexes: { byPlayer: { player: 1, area: 1 } },
  },
  {
    className: 'Score',
    fields: { board: text, cycle: text, player: text, playerName: text, score: number, since: { type: 'Date' }, metadata: text },
    indexes: { byScore: { board: 1, cycle: 1, score: -1 }, byPlayer: { player: 1 } },
  },
  { className: 'Notification', fields: { player: text, caseId: text, message: text, type: text }, indexes: { byPlayer: { player: 1 } } },
  { className: 'Events', fields: { events: { type: 'Array' } } },
  // Codes that have been redeemed: by whom, and how often where there is a limit.
  { className: 'Claim', fields: { player: text, code: text }, indexes: { byPlayer: { player: 1 } } },
  { className: 'Claims', fields: { count: number } },
  // Players who have gone, until all that they had has gone too.
  { className: 'Deletion' },
  // By which players are known to other servers.
  { className: 'CustomId', fields: { player: text }, indexes: { byPlayer: { player: 1 } } },
  // The server brings these, open to everybody. Nobody needs them.
  { className: '_Installation' },
  { className: '_Role' },
].map(each => ({ ...each, classLevelPermissions: closed })).concat({
  className: '_User',
  fields: { name: text, loginName: text, lastNotification: text },
  classLevelPermissions: { ...closed, create: { '*': true } },
});
