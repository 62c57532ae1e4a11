// The way to the workbench, for those who answer students' questions.
import { isRecord, type Json } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { readUser } from '@/api/user';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';

/** The record as it came; undefined for who is no tutor. */
export async function fetchOwnTutorRecord(): Promise<Json | undefined> {
  const owner = readUser().userOpenid;
  const path = `/api/exam/aiAnswerQueTeacher/getByOpenid/${encodeURIComponent(owner)}`;
  const tutor = await service(examUrl).get(path, {}, { owner, indicator: true });
  return isRecord(tutor) ? tutor : undefined;
}

export const openWorkbench = (tch: Json) => push(pageUrl('/pages/AIQue/tchSession/tchSession', { tch }));
