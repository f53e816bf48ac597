// Messages from the game's makers to single players.
import { sql } from './database.js';

export const wordsFor = (player, type) => sql().map(
  'SELECT * FROM "Notification" WHERE player = $1 AND ($2 IS NULL OR type = $2) ORDER BY "createdAt"', [player, type],
  ({ objectId: id, caseId, message, type, createdAt }) =>
    ({ id, caseId: caseId ?? '', message: message ?? '', playerId: player, projectId: 'hexwatch', type: type ?? '', createdAt: String(createdAt.getTime()) }));
export const notify = (player, type, message) => sql().none(`INSERT INTO "Notification" ("objectId", player, type, message, "createdAt", "updatedAt")
  VALUES (gen_random_uuid(), $1, $2, $3, now(), now())`, [player, type, message]);
