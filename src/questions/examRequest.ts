// Calls of the exam screens. Each is made for the student whom its screen was opened for, and for nobody else.
import { flag, record } from '@/api/read';
import { apiOrigin, examUrl, planUrl } from '@/api/roots';
import { service, userHeader } from '@/api/service';
import { uploadImage } from '@/api/upload';
import { isOwner } from './practiceKit';
import { failureText } from './refusal';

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

/** Gives the whole address of the stored picture. */
export async function uploadExamImage(path: string, ownerId: string): Promise<string> {
  if (!isOwner(ownerId)) throw new Error('登录账号已变化');
  try {
    const { protocol, href } = new URL(await uploadImage(path), apiOrigin);
    if (/^https?:$/.test(protocol)) return href;
  } catch (failure) {
    throw new Error(failureText(failure, '图片上传失败，请重试'), { cause: failure });
  }
  throw new Error('图片上传失败');
}
