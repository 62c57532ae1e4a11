// The options of a chapter practice. Every batch gets a record of its own and advances the chapter tree.
import { text } from '@/api/read';
import { chapterPlace } from '@/questions/bank/practiceDrafts';
import { sessionId } from '@/questions/bank/practiceKit';
import {
  chapterRecords,
  errorEntries,
  practiceRecord,
  recordDao,
  statistics,
  type Work,
} from '@/questions/reexamine/handedIn';
import type { PracticeKind } from '@/questions/reexamine/kinds';
import { certificateMarking, interviewMarking } from '@/questions/reexamine/marking';
import {
  addBatchErrorQue,
  drawChapter,
  saveBrushQueData,
  updateQueRates,
} from '@/questions/reexamine/reexamineApi';
import { callMember, findPage } from '@/shell';

/**
 * The parts of the name are joined only when there is a section: chapter 存货 with section 概述 gives
 * 存货（概述）, without one just 存货.
 */
function body(work: Work) {
  const [chapter, section] = [text(work.asked.chapter), text(work.asked.section)];
  return {
    sessionId: sessionId(),
    recordDao: recordDao(work),
    userDoqueRecordReexaminationDao: {
      ...practiceRecord(work),
      recordName: section ? `${chapter}（${section}）` : chapter,
      type: 0,
      classify: work.asked.classify,
    },
    userChapRecordReexaminationDaos: chapterRecords(work),
  };
}

const tell = ({ asked }: Work) =>
  callMember(findPage('/pages/practiceNew/practiceNew'), 'updateBatchQueType', asked.subject);

/**
 * `certificateChapter` and the scanned answer sheet spread this object, so a change here reaches
 * both wherever they set no option of their own. The answer sheet, for example, keeps `submit` and
 * `follow`.
 */
export const interviewChapter: PracticeKind = {
  argument: 'queinfo',
  marking: interviewMarking,
  place: chapterPlace,
  draw: async (opened) => ({ questions: await drawChapter('pageApp', opened) }),
  body,
  submit: saveBrushQueData,
  // Both requests start as soon as this is called, and neither waits for the other.
  follow: (work) => [
    addBatchErrorQue(errorEntries(work), work.user.userOpenid),
    updateQueRates(statistics(work), work.user.userOpenid),
  ],
  tell,
  secondaryAction: 'continue',
};

/** In a certificate, a partly right answer earns a part of the points, and the exam points are counted by chapter. */
export const certificateChapter: PracticeKind = {
  ...interviewChapter,
  marking: certificateMarking,
  draw: async (opened) => ({ questions: await drawChapter('pageAppKz', opened) }),
  // This replaces the inherited list as a whole, so the error book entry has to be repeated. Only
  // the statistics differ, as they are grouped by the question's chapter.
  follow: (work) => [
    addBatchErrorQue(errorEntries(work), work.user.userOpenid),
    updateQueRates(
      statistics(work, ({ chapter }) => chapter),
      work.user.userOpenid,
    ),
  ],
};
