// Messages from the game's makers to single players.
import { find } from './database.js';

export const wordsFor = async (player, type) => {
  const newest = await find('Notification', { player, ...(type && { type }) }, { sort: { createdAt: -1 } });
  return newest.reverse().map(({ objectId: id, caseId = '', message = '', type = '', createdAt }) =>
    ({ id, caseId, message, playerId: player, projectId: 'hexwatch', type, createdAt: String(Date.parse(createdAt)) }));
};
