// Makes a promise return false if it fails with the expected error code.
export const unless = code => error => { if (error.code !== code) throw error; return false; };

// The database connection. It is stored here, because looking it up through Parse.Server takes longer than a query.
let client;
export const sql = () => (client ??= Parse.Server.database.adapter._client);
// Runs several steps in one transaction, while no other call with the same ID runs. All queries must use the connection that is passed to
// `work`, because other connections could wait for its locks. If two transactions wait for each other, the database ends one, which is repeated.
export const inTurn = (id, work) => sql().tx(async connection => {
  await connection.any('SELECT pg_advisory_xact_lock(hashtextextended($1, 0))', [id]);
  return work(connection);
}).catch(error => (error.code === '40P01' ? inTurn(id, work) : Promise.reject(error)));
