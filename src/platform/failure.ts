/** What the phone answers when something did not work. `errMsg` is fit to be shown or logged: no headers, addresses or bodies. */
export class PlatformFailure extends Error {
  readonly errMsg: string;

  constructor(errMsg: string) {
    super(errMsg);
    this.name = 'PlatformFailure';
    this.errMsg = errMsg;
  }
}
