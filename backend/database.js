// Two requests may come at the same moment. So whatever must happen once is decided by the database itself: these say whether it was they who did it.
const unless = code => error => { if (error.code !== code) throw error; return false; };
export const create = (className, object) => {
  const now = new Date().toISOString();
  return Parse.Server.database.create(className, { createdAt: now, updatedAt: now, ...object }).then(() => true, unless(Parse.Error.DUPLICATE_VALUE));
};
export const change = (className, where, changes) =>
  Parse.Server.database.update(className, where, { updatedAt: new Date().toISOString(), ...changes })
    .then(() => true, unless(Parse.Error.OBJECT_NOT_FOUND));
export const remove = (className, where) => Parse.Server.database.destroy(className, where).then(() => true, unless(Parse.Error.OBJECT_NOT_FOUND));
export const find = (className, where, options) => Parse.Server.database.find(className, where, { limit: 1000, ...options });
export const count = (className, where) => Parse.Server.database.find(className, where, { count: true });
