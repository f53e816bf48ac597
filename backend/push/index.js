// The game sends no push notifications from here. This takes the place of a package that brings 170 others.
export default class {
  getValidPushTypes() { return []; }
  send() {}
}
