// Calls of the answering screens to the exam service, each judged in one place.
import { record } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service, userHeader } from '@/api/service';
import { readUser } from '@/api/user';
import { PlatformFailure } from '@/platform/failure';
import type { PracticeSubmission } from './practiceKit';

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
}

const exam = service(examUrl);

/** Gives the reply's `data`, whatever it is but false. */
export async function practiceRequest(
  method: 'get' | 'post' | 'put' | 'delete',
  path: string,
  data: object = {},
): Promise<unknown> {
  const reply = await exam[method](path, data, { header: userHeader() });
  if (reply.code !== 200 || reply.data === false) {
    throw new PracticeRefusal(reply.msg || '保存失败，请重试', reply.status, reply.code);
  }
  return reply.data;
}

/** What the service said to a call that failed; `otherwise` when nothing came back, or nothing fit to be shown. */
export function failureText(failure: unknown, otherwise: string): string {
  const isTold = failure instanceof Error && !(failure instanceof PlatformFailure);
  return (isTold && failure.message) || otherwise;
}

/** Whether the account that a screen was opened for is still the one that is signed in. */
export const isOwner = (ownerId: string): boolean => ownerId !== '' && readUser().userOpenid === ownerId;

/** Hands a practice in, but only for its owner. */
export async function submitPractice(
  submission: PracticeSubmission,
  ownerId: string,
): Promise<Record<string, unknown>> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化，请重新进入练习');
  return record(await practiceRequest('post', '/api/exam/practice/submit', submission));
}
