// What the study statistics ask of the exam service.
import { record } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service, userHeader } from '@/api/service';
import { practiceRequest } from '@/questions/bank/practiceApi';
import { isOwner } from '@/questions/bank/practiceKit';
import { PracticeRefusal } from '@/questions/bank/refusal';
import type { StudyQuery } from './studyOverview';

const exam = service(examUrl);

/** The raw overview; `refresh` asks for the newest figures. */
export async function fetchStudyData(
  query: StudyQuery & { refresh: boolean },
  userOpenid: string,
): Promise<unknown> {
  if (!isOwner(userOpenid)) throw new Error('登录账号已变化，请重新加载');
  const { code, data, msg, status } = await exam.get('/api/exam/studyData/overview', query, {
    header: userHeader(userOpenid),
    showLoading: false,
  });
  if (code === 200 && data) return data;
  throw new PracticeRefusal(msg || '学习数据加载失败，请重试', status, code);
}

/** The id of a subject's chapters, by which its questions are asked for. */
export async function fetchCatalogueId(subject: string, userOpenid: string): Promise<number | string> {
  const asked = { subject, userOpenid, remark: '' };
  const catalogue = await practiceRequest('get', '/api/exam/queType/app/getFuShiChapterQueBuild', asked);
  const { id } = record(record(catalogue).muluList);
  if (!id || (typeof id !== 'number' && typeof id !== 'string'))
    throw new Error('章节目录尚未准备好，请从刷题页进入');
  return id;
}
