// The tables of the database. Players can't access them directly, but only through the functions in functions.js. Creating an account in _User is the
// only exception.
const closed = { find: {}, get: {}, create: {}, update: {}, delete: {}, count: {}, addField: {} };
const text = { type: 'String' };
const number = { type: 'Number' };

export const classes = [
  // An item belongs to one player. Other players can read it if its area is "public". Index names must be unique in the whole database,
  // because otherwise only the first index is created.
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
  // Redeemed codes: Claim stores who redeemed which code. Claims counts the uses of each code that has a limit for all players together.
  { className: 'Claim', fields: { player: text, code: text, request: text }, indexes: { claimByPlayer: { player: 1 } } },
  { className: 'Claims', fields: { count: number } },
  // Deleted players, until all of their data is deleted as well.
  { className: 'Deletion' },
  // The ID is a hash of the device's secret. "isShared" is only set for secrets of older versions, which all devices of a player shared.
  { className: 'Device', fields: { player: text, isShared: { type: 'Boolean' }, gone: text }, indexes: { deviceByPlayer: { player: 1 } } },
  // Hashes of replaced passwords. They are deleted after 14 days, when the change of the password can't be undone any more.
  { className: 'FormerPassword', fields: { player: text, hash: text }, indexes: { formerPasswordByPlayer: { player: 1 } } },
  // IDs by which other servers know the players.
  { className: 'CustomId', fields: { player: text }, indexes: { customIdByPlayer: { player: 1 } } },
  // Counts attempts that are limited, such as wrong passwords, by a hash of the address, device or player.
  { className: 'Guesses', fields: { count: number } },
  // Parse.Server creates these tables with public access. Nothing uses them. They are only listed here so that players can't access them.
  { className: '_Installation' },
  { className: '_Role' },
].map(each => ({ ...each, classLevelPermissions: closed })).concat({
  className: '_User',
  fields: { name: text, loginName: text, lastNotification: text },
  classLevelPermissions: { ...closed, create: { '*': true } },
});

// Indexes that aren't defined above: with their own sort order or a condition, on the server's own tables, or on columns that the server adds.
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
