// Parse.Server requires a module for push notifications. This one does nothing, because the server sends none. It replaces a package with 170
// dependencies. Both must have the same version: only then does npm install this one for Parse Server, too.
export default class {
  getValidPushTypes() { return []; }
  send() {}
}
