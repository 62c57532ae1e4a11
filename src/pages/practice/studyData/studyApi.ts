// The requests of the study data page.
import { record } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import type { StudyQuery } from './studyOverview';

const exam = service(examUrl);

/** Fetches the overview, which `normalizeStudyData` checks. With `refresh`, the service calculates it anew. */
export const fetchStudyData = (query: StudyQuery & { refresh: boolean }, owner: string): Promise<unknown> =>
  exam.get('/api/exam/studyData/overview', query, { owner, accepts: Boolean });

/** Returns the id of a subject's chapter tree, which is needed to request its questions. */
export async function fetchCatalogueId(subject: string, userOpenid: string): Promise<number | string> {
  const asked = { subject, userOpenid, remark: '' };
  const catalogue = await exam.get('/api/exam/queType/app/getFuShiChapterQueBuild', asked, {
    owner: userOpenid,
  });
  const { id } = record(record(catalogue).muluList);
  if (!id || (typeof id !== 'number' && typeof id !== 'string'))
    throw new Error('章节目录尚未准备好，请从刷题页进入');
  return id;
}
