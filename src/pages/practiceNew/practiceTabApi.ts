// The requests of the practice tab.
import { isRecord, type Json } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { hasLoginEnded, isSignedIn, readUser } from '@/api/user';
import type { PracticeParameters } from '@/questions/bank/practiceKit';
import { formatTime2 } from '@/utils/dateUtils';
import { readChapterTree, type ChapterTree } from './chapterTree';
import type { Subject } from './subjects';

const exam = service(examUrl);
const openExam = service(examUrl, { login: false });

/** With the `remark` "高频考点", only the questions of exam points that are tested often are counted. */
export async function getChapterTree(of: Subject, remark: string): Promise<ChapterTree> {
  const { subject, initial } = of;
  const name = initial ? 'getCsChapterQueBuild' : 'getFuShiChapterQueBuild';
  const asked = initial
    ? { courseType: initial.tree, subject, ...(initial.bank === 'new' && { remark }) }
    : { subject, remark: '' };
  // After an ended login, the request is made with the login, so that the student is offered the sign-in. A guest's
  // tree would look as if all progress were lost.
  const data =
    isSignedIn() || hasLoginEnded()
      ? await exam.get(`/api/exam/queType/app/${name}`, { ...asked, userOpenid: readUser().userOpenid })
      : await openExam.get(`/api/noToken/${name}`, asked);
  return readChapterTree(of, data);
}

/** Returns undefined if the student has not studied today. */
export async function getByStudyDate(): Promise<Json | undefined> {
  const asked = { userOpenid: readUser().userOpenid, studyDate: formatTime2(new Date()) };
  const data = await exam.get('/api/exam/studyRecord/getByStudyDate', asked);
  return isRecord(data) ? data : undefined;
}

/** Resets the progress in a section. */
export async function resetSection({ initial }: Subject, queinfo: PracticeParameters): Promise<void> {
  const { queTypeId, subject, chapter, section } = queinfo;
  const { userOpenid } = readUser();
  if (initial) {
    await exam.post(
      '/api/exam/userChapRecord/resetSectionRecord',
      { userOpenid, queTypeId, chapterMark: chapter, sectionMark: section },
      { accepts: (data) => data === true },
    );
    return;
  }
  await exam.post(
    '/api/exam/userFuShiChapRecord/resetNum',
    { userOpenid, queTypeId, subject, chapter, section },
    { owner: userOpenid },
  );
}
