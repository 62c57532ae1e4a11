// Calls of the exam screens. Each is made for the student whom its screen was opened for, and for nobody else.
import { Refusal } from '@/api/refusal';
import { examUrl, planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isOwner } from '@/api/user';

const roots = { exam: service(examUrl), plan: service(planUrl) };

/** Gives the reply's `data`, whatever it is but false. */
export async function examRequest(
  method: 'get' | 'post' | 'delete',
  path: string,
  data: object,
  ownerId: string,
  root: keyof typeof roots = 'exam',
): Promise<unknown> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化，请重新进入考试');
  try {
    return await roots[root][method](path, data, { owner: ownerId, accepts: (given) => given !== false });
  } catch (failure) {
    // A gateway's error page does not tell whether the request arrived, so the caller words that failure.
    const isWordless = failure instanceof Refusal && failure.status === 200 && !failure.message;
    throw isWordless ? new Refusal('请求失败，请重试', failure) : failure;
  }
}
