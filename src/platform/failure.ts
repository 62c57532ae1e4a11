/** What the phone answers when something did not work. `errMsg` is fit to be shown or logged: no headers, addresses or bodies. */
export class PlatformFailure extends Error {
  readonly errMsg: string;

  constructor(errMsg: string) {
    super(errMsg);
    this.errMsg = errMsg;
  }

  static {
    // Not on each failure: pages show one as JSON text.
    this.prototype.name = 'PlatformFailure';
  }
}
