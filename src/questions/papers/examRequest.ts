// Calls of the exam screens. Each is made for the student whom its screen was opened for, and for nobody else.
import { flag, record } from '@/api/read';
import { examUrl, planUrl } from '@/api/roots';
import { service, userHeader } from '@/api/service';
import { isOwner } from '../bank/practiceKit';

const roots = { exam: service(examUrl), plan: service(planUrl) };

export class ExamRefusal extends Error {
  constructor(
    message: string,
    /** The service will never take this hand-in. */
    readonly rejected: boolean,
  ) {
    super(message);
    this.name = 'ExamRefusal';
  }
}

/** Gives the reply's `data`, whatever it is but false. */
export async function examRequest(
  method: 'get' | 'post' | 'delete',
  path: string,
  data: object,
  ownerId: string,
  root: keyof typeof roots = 'exam',
): Promise<unknown> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化，请重新进入考试');
  const reply = await roots[root][method](path, data, { header: userHeader(ownerId) });
  if (reply.code !== 200 || reply.data === false) {
    throw new ExamRefusal(reply.msg || '请求失败，请重试', flag(record(reply.data).rejected));
  }
  return reply.data;
}
