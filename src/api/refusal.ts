// The two ways in which a call to the service fails: it has refused, or nothing came back.
import { PlatformFailure } from '@/platform/failure';

/** The `code` of a call without a valid login. */
export const LOGIN_EXPIRED = 28004;
export const loginEndedText = '登录失效，请重新登录';

/**
 * The service has answered, and refused; the message is in its words, empty where it had none. A call that got no
 * answer fails with the phone's own failure instead.
 */
export class Refusal extends Error {
  override readonly name = 'Refusal';
  readonly code: number;
  /** The HTTP status. */
  readonly status: number;
  /** What the service sent besides its words. */
  readonly data: unknown;

  constructor(
    message: string,
    { code, status = 200, data }: { code: number; status?: number; data?: unknown },
  ) {
    super(message);
    this.code = code;
    this.status = status;
    this.data = data;
  }

  /** The same call may go through once the student has signed in. */
  get needsLogin(): boolean {
    return this.code === LOGIN_EXPIRED;
  }

  /** The same call will be refused again. Without a code it was not the service that answered, but a gateway. */
  get isFinal(): boolean {
    return this.status < 500 && ![0, 500, LOGIN_EXPIRED].includes(this.code);
  }
}

/** Thrown by a load that would end the same every time, such as one with broken arguments. */
export class CannotOpen extends Error {}

/** What the service said to a call that failed; `otherwise` when nothing came back, or nothing fit to be shown. */
export function failureText(failure: unknown, otherwise: string): string {
  const isTold = failure instanceof Error && !(failure instanceof PlatformFailure);
  return (isTold && failure.message) || otherwise;
}
