// The tables of the database. Players can't access them directly, but only through the requests in requests.js.
const text = { type: 'String' };
const number = { type: 'Number' };
const date = { type: 'Date' };

export const classes = [
  // Stores the players' data, such as saves, by area and key. All players can read items in the area "public". Names of indexes must be unique in the
  // whole database, because otherwise only the first index is created.
  { className: 'Item', fields: { player: text, area: text, key: text, text, revision: text }, indexes: { itemByPlayer: { player: 1, area: 1 } } },
  { className: 'Grant', fields: { player: text, key: text, text, gems: number, revision: number }, indexes: { grantByPlayer: { player: 1, revision: 1 } } },
  {
    className: 'Score',
    fields: { board: text, cycle: text, player: text, playerName: text, score: number, since: date, metadata: text },
    indexes: { scoreByPlayer: { player: 1 } },
  },
  { className: 'Notification', fields: { player: text, caseId: text, message: text, type: text }, indexes: { notificationByPlayer: { player: 1 } } },
  { className: 'Events', fields: { events: { type: 'Array' } } },
  // Claim stores which player has redeemed which code. Claims counts the uses of receipts, and of codes that only a limited number of players can redeem.
  { className: 'Claim', fields: { player: text, code: text, request: text }, indexes: { claimByPlayer: { player: 1 } } },
  { className: 'Claims', fields: { count: number } },
  // The devices that can sign in. Their IDs are hashes of the devices' secrets. "gone" is the reason if the device was signed out.
  { className: 'Device', fields: { player: text, gone: text }, indexes: { deviceByPlayer: { player: 1 } } },
  // Hashes of replaced passwords. They are deleted after 14 days, when the change of the password can't be undone any more.
  { className: 'FormerPassword', fields: { player: text, hash: text }, indexes: { formerPasswordByPlayer: { player: 1 } } },
  // Assigns the IDs that players have on external servers to the players of this one (see signInWithCustomID in players.js).
  { className: 'CustomId', fields: { player: text }, indexes: { customIdByPlayer: { player: 1 } } },
  // Counts attempts that are limited, such as wrong passwords (see limits.js). The ID of an entry is a hash of the address, device or player.
  { className: 'Guesses', fields: { count: number } },
  // "bytes" is what the player has stored (see usage.js), "gems" what the ledger explains (receipts.js), "days" the number of days with a save, and "address" a
  // hash of the address at which the player has joined. "knownSince" is when the player left the group of new players there.
  { className: '_User', fields: { name: text, loginName: text, address: text, bytes: number, gems: number, days: number, lastSave: date, knownSince: date } },
];

// Additional indexes that the lists above can't define, because they have a sort order or a condition, or belong to tables and columns that
// Parse.Server creates.
export const indexes = [
  'CREATE INDEX IF NOT EXISTS "scoreByPlace" ON "Score" (board, cycle, (-score), since) INCLUDE (score)',
  `CREATE INDEX IF NOT EXISTS "scoreOfNewcomer" ON "Score" (board) WHERE cycle LIKE '% new'`,
  'CREATE INDEX IF NOT EXISTS "sessionByToken" ON "_Session" ("sessionToken")',
  'CREATE INDEX IF NOT EXISTS "sessionByUser" ON "_Session" ("user", "updatedAt")',
  'CREATE INDEX IF NOT EXISTS "sessionByEnd" ON "_Session" ("expiresAt")',
  `CREATE INDEX IF NOT EXISTS "userByNumber" ON "_User" (split_part(name, '#', 2))`,
  'CREATE INDEX IF NOT EXISTS "eventsByAge" ON "Events" ("createdAt")',
];
