// Two requests may arrive at the same moment. So anything that must happen only once is decided by the database: `create` and `remove` return whether
// this request made the change. `unless` makes a promise return false if it fails with the expected error code.
export const unless = code => error => { if (error.code !== code) throw error; return false; };
export const create = (className, object) => {
  const now = new Date().toISOString();
  return Parse.Server.database.create(className, { createdAt: now, updatedAt: now, ...object }).then(() => true, unless(Parse.Error.DUPLICATE_VALUE));
};
export const remove = (className, where) => Parse.Server.database.destroy(className, where).then(() => true, unless(Parse.Error.OBJECT_NOT_FOUND));
export const find = (className, where, options) => Parse.Server.database.find(className, where, { limit: 1000, ...options });

// The database connection. It is stored here, because looking it up through Parse.Server takes longer than a query.
let client;
export const sql = () => (client ??= Parse.Server.database.adapter._client);
// Runs several steps in one transaction, while no other call with the same ID runs. All queries must use the connection that is passed to
// `work`, because other connections could wait for its locks.
export const inTurn = (id, work) => sql().tx(async connection => {
  await connection.any('SELECT pg_advisory_xact_lock(hashtextextended($1, 0))', [id]);
  return work(connection);
});
