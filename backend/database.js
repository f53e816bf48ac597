// Two requests may come at the same moment. So whatever must happen once is decided by the database itself: these say whether it was they who did it.
export const unless = code => error => { if (error.code !== code) throw error; return false; };
export const create = (className, object) => {
  const now = new Date().toISOString();
  return Parse.Server.database.create(className, { createdAt: now, updatedAt: now, ...object }).then(() => true, unless(Parse.Error.DUPLICATE_VALUE));
};
export const change = (className, where, changes) =>
  Parse.Server.database.update(className, where, { updatedAt: new Date().toISOString(), ...changes })
    .then(() => true, unless(Parse.Error.OBJECT_NOT_FOUND));
export const remove = (className, where) => Parse.Server.database.destroy(className, where).then(() => true, unless(Parse.Error.OBJECT_NOT_FOUND));
export const find = (className, where, options) => Parse.Server.database.find(className, where, { limit: 1000, ...options });

// What Parse.Server has is looked up each time, which takes longer than a question.
let client, users;
export const sql = () => (client ??= Parse.Server.database.adapter._client);
// Who has that token, if he has been here in the last seconds.
export const findSignedIn = token => (users ??= Parse.Server.cacheController.user).get(token);
// Several steps that happen wholly or not at all, and for nobody else with the same ID at the same time. All their questions go to the connection that
// the work gets: others might wait for one that it holds.
export const inTurn = (id, work) => sql().tx(async connection => {
  await connection.any('SELECT pg_advisory_xact_lock(hashtextextended($1, 0))', [id]);
  return work(connection);
});
