// Parse.Server requires a module for push notifications. This one does nothing, because the server sends none. It replaces a package with 170
// dependencies.
export default class {
  getValidPushTypes() { return []; }
  send() {}
}
