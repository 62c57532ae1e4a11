// Errors of requests. A request fails either because the service refuses it or because no response arrives.
import { NoResponse, PlatformFailure } from '@/platform/failure';
import { isRecord, record, text } from './read';

/** The response `code` for a request without a valid login. */
export const LOGIN_EXPIRED = 28004;
export const loginEndedText = '登录失效，请重新登录';

/**
 * The service has answered and refused the request. The message is the service's own, and may be empty. A request that
 * got no response fails with a platform error instead.
 */
export class Refusal extends Error {
  override readonly name = 'Refusal';
  readonly code: number;
  /** The HTTP status. */
  readonly status: number;
  /** The `data` of the response, which some refusals carry besides their message. */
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

  /** Whether the same request may succeed once the student has signed in. */
  get needsLogin(): boolean {
    return this.code === LOGIN_EXPIRED;
  }

  /** Whether a retry would be refused again. A response without a code came from a gateway, not from the service. */
  get isFinal(): boolean {
    return this.status < 500 && ![0, 500, LOGIN_EXPIRED].includes(this.code);
  }
}

export const lacksLogin = (failure: unknown): failure is Refusal =>
  failure instanceof Refusal && failure.needsLogin;

export const isFinalRefusal = (failure: unknown): failure is Refusal =>
  failure instanceof Refusal && failure.isFinal;

/** Whether the service may have carried out a write although it failed here: no response came, or only a gateway's. */
export const mayHaveArrived = (failure: unknown): boolean =>
  failure instanceof NoResponse || (failure instanceof Refusal && [502, 504].includes(failure.status));

const refusalData = (failure: unknown) => record(failure instanceof Refusal ? failure.data : undefined);

/** Whether the service has refused a request that no retry can fix, so that the app may start over with a new one. */
export const isRefusedForGood = (failure: unknown): boolean => refusalData(failure).rejected === true;

/** The record as it is now, if a save was refused because somebody else had changed the record meanwhile. */
export function newerRecord(failure: unknown): object | undefined {
  const { current } = refusalData(failure);
  return isRecord(current) ? current : undefined;
}

/**
 * The response to an earlier try of the same submission, if that one was stored and this one, with other content, was
 * refused for it.
 */
export const storedBefore = (failure: unknown): unknown => refusalData(failure).stored;

/** The first words of what that earlier try has stored. */
export const storedWords = (failure: unknown): string => text(refusalData(failure).words);

/** The service's message for a save that collides with a stored one. It tells the student what has become of her input. */
export const collisionText = (failure: unknown): string | undefined =>
  failure instanceof Refusal && (newerRecord(failure) ?? storedBefore(failure)) !== undefined
    ? failure.message
    : undefined;

/** Thrown by a load that a retry cannot fix, such as one with invalid page arguments. */
export class CannotOpen extends Error {}

/** The service's message for a failed request, or `otherwise` when there is no message that can be shown. */
export function failureText(failure: unknown, otherwise: string): string {
  const isTold = failure instanceof Error && !(failure instanceof PlatformFailure);
  return (isTold && failure.message) || otherwise;
}

/** A `failed` option for `useAction`: the service's message for a refusal that is final, and `otherwise` for the rest. */
export const refusalText =
  (otherwise: string) =>
  (failure: unknown): string =>
    (isFinalRefusal(failure) && failure.message) || otherwise;
