/**
 * An operation of the phone has failed. `errMsg` contains no headers, addresses or bodies, so it can be shown and
 * logged.
 */
export class PlatformFailure extends Error {
  override readonly name = 'PlatformFailure';
  readonly errMsg: string;

  constructor(errMsg: string) {
    super(errMsg);
    this.errMsg = errMsg;
  }
}

/** A request left the phone and no response came back, so the server may or may not have acted on it. */
export class NoResponse extends PlatformFailure {}
