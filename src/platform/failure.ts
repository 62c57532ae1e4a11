/** What the phone answers when something did not work. `errMsg` is fit to be shown or logged: no headers, addresses or bodies. */
export class PlatformFailure extends Error {
  override readonly name = 'PlatformFailure';
  readonly errMsg: string;

  constructor(errMsg: string) {
    super(errMsg);
    this.errMsg = errMsg;
  }
}
