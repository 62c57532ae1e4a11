// Makes the requests of the exam screens. Each request is made only for the student for whom its screen was opened.
import { Refusal } from '@/api/refusal';
import { examUrl, planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isOwner } from '@/api/user';

const roots = { exam: service(examUrl), plan: service(planUrl) };

/** Resolves with the response's `data`. The value `false` counts as a refusal. */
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
    // An error page of a gateway does not tell whether the request has arrived, so the caller words that failure
    // itself.
    const isWordless = failure instanceof Refusal && failure.status === 200 && !failure.message;
    throw isWordless ? new Refusal('请求失败，请重试', failure) : failure;
  }
}
