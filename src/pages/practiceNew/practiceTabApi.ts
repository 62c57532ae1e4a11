// What the practice tab asks of the exam service.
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

/** `remark` says which questions count: "全部" or "高频考点". */
export async function getChapterTree(of: Subject, remark: string): Promise<ChapterTree> {
  const { subject, initial } = of;
  const name = initial ? 'getCsChapterQueBuild' : 'getFuShiChapterQueBuild';
  const asked = initial
    ? { courseType: initial.tree, subject, ...(initial.bank === 'new' && { remark }) }
    : { subject, remark: '' };
  // A guest's tree would tell the student whose login has ended that all progress is gone.
  const data =
    isSignedIn() || hasLoginEnded()
      ? await exam.get(`/api/exam/queType/app/${name}`, { ...asked, userOpenid: readUser().userOpenid })
      : await openExam.get(`/api/noToken/${name}`, asked);
  return readChapterTree(of, data);
}

/** Undefined when nothing was studied today. */
export async function getByStudyDate(): Promise<Json | undefined> {
  const asked = { userOpenid: readUser().userOpenid, studyDate: formatTime2(new Date()) };
  const data = await exam.get('/api/exam/studyRecord/getByStudyDate', asked);
  return isRecord(data) ? data : undefined;
}

/** Lets a section begin anew. */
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
