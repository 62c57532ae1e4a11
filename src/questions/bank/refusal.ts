// The two ways in which a call to the service fails: it has refused, or nothing came back.
import { LOGIN_EXPIRED } from '@/api/service';
import { PlatformFailure } from '@/platform/failure';

/** The service has answered, and refused. A call that got no answer fails with the phone's own failure instead. */
export class PracticeRefusal extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly code: number,
  ) {
    super(message);
    this.name = 'PracticeRefusal';
  }

  /** The same call will be refused again: neither the service is in trouble, nor has the login expired. */
  get isFinal(): boolean {
    return this.status < 500 && this.code !== 500 && this.code !== LOGIN_EXPIRED;
  }
}

/** What the service said to a call that failed; `otherwise` when nothing came back, or nothing fit to be shown. */
export function failureText(failure: unknown, otherwise: string): string {
  const isTold = failure instanceof Error && !(failure instanceof PlatformFailure);
  return (isTold && failure.message) || otherwise;
}
