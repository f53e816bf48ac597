// The server sends no push notifications. This replaces a package with 170 dependencies.
export default class {
  getValidPushTypes() { return []; }
  send() {}
}
