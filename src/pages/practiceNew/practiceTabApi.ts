// What the practice tab asks of the exam service.
import { isRecord, type Json } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service, userHeader } from '@/api/service';
import { isSignedIn, readUser } from '@/api/user';
import type { PracticeParameters } from '@/questions/bank/practiceKit';
import { PracticeRefusal } from '@/questions/bank/refusal';
import { formatTime2 } from '@/utils/dateUtils';
import { readChapterTree, type ChapterTree } from './chapterTree';
import type { Subject } from './subjects';

const exam = service(examUrl);
const openExam = service(examUrl, { login: false });

/** The page shows by itself what it waits for. */
const quietly = { showLoading: false };

/** `remark` says which questions count: "全部" or "高频考点". */
export async function getChapterTree(of: Subject, remark: string): Promise<ChapterTree> {
  const { subject, initial } = of;
  const name = initial ? 'getCsChapterQueBuild' : 'getFuShiChapterQueBuild';
  const asked = initial
    ? { courseType: initial.tree, subject, ...(initial.bank === 'new' && { remark }) }
    : { subject, remark: '' };
  const { code, data, msg, status } = isSignedIn()
    ? await exam.get(
        `/api/exam/queType/app/${name}`,
        { ...asked, userOpenid: readUser().userOpenid },
        quietly,
      )
    : await openExam.get(`/api/noToken/${name}`, asked, quietly);
  if (code !== 200) throw new PracticeRefusal(msg || '加载失败，请重试', status, code);
  return readChapterTree(of, data);
}

/** Undefined when nothing was studied today. */
export async function getByStudyDate(): Promise<Json | undefined> {
  const asked = { userOpenid: readUser().userOpenid, studyDate: formatTime2(new Date()) };
  const { code, data } = await exam.get('/api/exam/studyRecord/getByStudyDate', asked, quietly);
  return code === 200 && isRecord(data) ? data : undefined;
}

/** Lets a section begin anew; false when the service refused. */
export async function resetSection({ initial }: Subject, queinfo: PracticeParameters): Promise<boolean> {
  const { queTypeId, subject, chapter, section } = queinfo;
  const { userOpenid } = readUser();
  if (initial) {
    const { data } = await exam.post(
      '/api/exam/userChapRecord/resetSectionRecord',
      { userOpenid, queTypeId, chapterMark: chapter, sectionMark: section },
      quietly,
    );
    return data === true;
  }
  const { code } = await exam.post(
    '/api/exam/userFuShiChapRecord/resetNum',
    { userOpenid, queTypeId, subject, chapter, section },
    { ...quietly, header: userHeader() },
  );
  return code === 200;
}
