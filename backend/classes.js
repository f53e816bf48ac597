// What is kept. Players reach none of it but by the functions; only becoming a player needs none.
const closed = { find: {}, get: {}, create: {}, update: {}, delete: {}, count: {}, addField: {} };
const text = { type: 'String' };
const number = { type: 'Number' };

export const classes = [
  // Of one player each; others can read those whose area is "public". No two indexes may have the same name, or there is only the first.
  {
    className: 'Item',
    fields: { player: text, area: text, key: text, text, revision: text },
    indexes: { itemByPlayer: { player: 1, area: 1 } },
  },
  {
    className: 'Grant',
    fields: { player: text, key: text, text, revision: number },
    indexes: { grantByPlayer: { player: 1, revision: 1 } },
  },
  {
    className: 'Score',
    fields: { board: text, cycle: text, player: text, playerName: text, score: number, since: { type: 'Date' }, metadata: text },
    indexes: { scoreByPlayer: { player: 1 } },
  },
  { className: 'Notification', fields: { player: text, caseId: text, message: text, type: text }, indexes: { notificationByPlayer: { player: 1 } } },
  { className: 'Events', fields: { events: { type: 'Array' } } },
  // Codes that have been redeemed: by whom, and how often where there is a limit.
  { className: 'Claim', fields: { player: text, code: text, request: text }, indexes: { claimByPlayer: { player: 1 } } },
  { className: 'Claims', fields: { count: number } },
  // Players who have gone, until all that they had has gone too.
  { className: 'Deletion' },
  // By a hash of the device's secret. "isShared" is only set where that is from before, when all devices of a player had the same.
  { className: 'Device', fields: { player: text, isShared: { type: 'Boolean' }, gone: text }, indexes: { deviceByPlayer: { player: 1 } } },
  // Hashes, until the change can't be undone any more.
  { className: 'FormerPassword', fields: { player: text, hash: text }, indexes: { formerPasswordByPlayer: { player: 1 } } },
  // By which players are known to other servers.
  { className: 'CustomId', fields: { player: text }, indexes: { customIdByPlayer: { player: 1 } } },
  // Who tried passwords, or did something else that has a limit: by a hash of his address, and how often of late.
  { className: 'Guesses', fields: { count: number } },
  // The server brings these, open to everybody. Nobody needs them.
  { className: '_Installation' },
  { className: '_Role' },
].map(each => ({ ...each, classLevelPermissions: closed })).concat({
  className: '_User',
  fields: { name: text, loginName: text, lastNotification: text },
  classLevelPermissions: { ...closed, create: { '*': true } },
});

// What the classes can't say: an order of its own, and what is looked for in classes that the server brings.
export const indexes = [
  'CREATE INDEX IF NOT EXISTS "scoreByPlace" ON "Score" (board, cycle, (-score), since) INCLUDE (score)',
  `CREATE INDEX IF NOT EXISTS "scoreOfNewcomer" ON "Score" (board) WHERE cycle LIKE '% new'`,
  'CREATE INDEX IF NOT EXISTS "sessionByToken" ON "_Session" ("sessionToken")',
  'CREATE INDEX IF NOT EXISTS "sessionByUser" ON "_Session" ("user", "updatedAt")',
  'CREATE INDEX IF NOT EXISTS "sessionByEnd" ON "_Session" ("expiresAt")',
  'CREATE INDEX IF NOT EXISTS "userByAge" ON "_User" ("createdAt")',
  'CREATE INDEX IF NOT EXISTS "userByName" ON "_User" (name)',
  'CREATE INDEX IF NOT EXISTS "eventsByAge" ON "Events" ("createdAt")',
];
