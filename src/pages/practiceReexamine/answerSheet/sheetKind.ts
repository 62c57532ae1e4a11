// The options of a practice with the answer sheet of a printed book. It is marked like a chapter practice and stored
// as a record of its own type.
import { record, text } from '@/api/read';
import { examUrl } from '@/api/roots';
import { service } from '@/api/service';
import { sessionId } from '@/questions/bank/practiceKit';
import { practiceRecord, recordDao, type Opened } from '@/questions/reexamine/handedIn';
import type { PracticeKind } from '@/questions/reexamine/kinds';
import { courseMarking } from '@/questions/reexamine/marking';
import { createReexaminePractice } from '@/questions/reexamine/question';
import { REEXAMINE_RECORD_TYPES } from '@/questions/reexamine/records';
import { interviewChapter } from '../chapterKind';

export const emptySheetText = '暂无题目..';

async function draw({ asked: { queType, subject, chapter }, user }: Opened) {
  const path = '/api/exam/queSelectReexamination/scanQrCodeGetQue';
  const sheet = await service(examUrl).post(path, { queType, subject, chapter }, { owner: user.userOpenid });
  const questions = createReexaminePractice(record(sheet).records ?? []);
  if (questions.length === 0) throw new Error(emptySheetText);
  return { questions };
}

export const scannedSheet: PracticeKind = {
  ...interviewChapter,
  // Certificate books have answer sheets too, so the marking depends on the question's course.
  marking: courseMarking,
  place: ({ queType, subject, chapter }) => ['sheet', queType, subject, chapter].map(text),
  draw,
  body: (work) => ({
    sessionId: sessionId(),
    recordDao: recordDao(work),
    userDoqueRecordReexaminationDao: {
      ...practiceRecord(work),
      recordName: work.asked.chapter,
      subject: work.asked.subject,
      type: REEXAMINE_RECORD_TYPES.扫码答题,
    },
  }),
  tell: undefined,
  secondaryAction: 'back',
  unreadable: '页面参数异常，请返回重试',
  texts: {
    guest: '请先登录',
    notLoaded: '题目加载失败，请返回重试',
    notSubmitted: '提交失败，请重试',
    leaving: '',
  },
};
