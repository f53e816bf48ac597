// What is kept, and who may do what with it. Whoever isn't named may do nothing; the functions may do all.
const signedIn = { requiresAuthentication: true };
const items = {
  fields: {
    player: { type: 'String' },
    key: { type: 'String' },
    text: { type: 'String' },
    revision: { type: 'String' },
    base: { type: 'String' },
  },
  indexes: { byPlayer: { player: 1 } },
  classLevelPermissions: { find: signedIn, get: signedIn, create: signedIn, update: signedIn, delete: signedIn, count: {}, addField: {} },
};

export const classes = [
  // Of one player each; others can read the public ones.
  { className: 'PrivateItem', ...items },
  { className: 'PublicItem', ...items },
  {
    className: 'Score',
    fields: {
      board: { type: 'String' },
      cycle: { type: 'String' },
      player: { type: 'String' },
      playerName: { type: 'String' },
      score: { type: 'Number' },
      since: { type: 'Date' },
      metadata: { type: 'String' },
    },
    indexes: { byScore: { board: 1, cycle: 1, score: -1 }, byPlayer: { player: 1 } },
    classLevelPermissions: { find: {}, get: {}, create: {}, update: {}, delete: {}, count: {}, addField: {} },
  },
  {
    className: 'Notification',
    fields: { player: { type: 'String' }, caseId: { type: 'String' }, message: { type: 'String' }, type: { type: 'String' } },
    indexes: { byPlayer: { player: 1 } },
    classLevelPermissions: { find: {}, get: {}, create: {}, update: {}, delete: {}, count: {}, addField: {} },
  },
  {
    className: 'Events',
    fields: { batch: { type: 'String' }, events: { type: 'Array' } },
    indexes: { byBatch: { batch: 1 } },
    classLevelPermissions: { find: {}, get: {}, create: {}, update: {}, delete: {}, count: {}, addField: {} },
  },
  {
    className: '_User',
    fields: { name: { type: 'String' }, loginName: { type: 'String' }, lastNotification: { type: 'String' } },
    classLevelPermissions: { find: {}, get: signedIn, create: { '*': true }, update: signedIn, delete: signedIn, count: {}, addField: {} },
  },
];
