// The options of a practice with a school's paper. The service keeps an unfinished paper, so that it can be continued
// on any phone.
import { isNewId } from '@/api/service';
import { text, type Json } from '@/api/read';
import {
  practiceRecord,
  recordDao,
  statistics,
  userAns,
  type Opened,
  type Work,
} from '@/questions/reexamine/handedIn';
import type { PracticeKind, WithChanges } from '@/questions/reexamine/kinds';
import { courseMarking, markAnswers } from '@/questions/reexamine/marking';
import { alignReexamineAnswers } from '@/questions/reexamine/question';
import { REEXAMINE_RECORD_TYPES } from '@/questions/reexamine/records';
import { addBatchErrorQue, updateQueRates } from '@/questions/reexamine/reexamineApi';
import { callMember, findPage } from '@/shell';
import { libraryEntries } from '../../libraryEntries';
import { loadPracticeReport } from '../../recordsApi';
import { optionTypeOf, paperPlace, recordOf } from '../schoolPaper';
import {
  addSchoolExamRecord,
  fetchListedPaper,
  fetchPaperQuestions,
  saveBrushSchoolExamData,
} from '../schoolPaperApi';

const aboutPaper = ({ paperName, id, classify }: Json) => ({
  recordName: paperName,
  type: REEXAMINE_RECORD_TYPES.真题套卷,
  schoolExamId: id,
  classify,
});

/**
 * The record is fetched again, because the one in the page's address may be outdated after a reload or after work on
 * another phone.
 */
async function draw({ asked, user: { userOpenid } }: Opened) {
  const [questions, paper = asked] = await Promise.all([
    fetchPaperQuestions(asked, userOpenid),
    fetchListedPaper(asked, userOpenid),
  ]);
  if (optionTypeOf(paper) === 'completed') {
    const { record } = await loadPracticeReport(text(recordOf(paper).id), userOpenid);
    return { questions: alignReexamineAnswers(questions, record.userAns), result: record.answerResult };
  }
  const { userAns, version } = recordOf(paper);
  return { questions: alignReexamineAnswers(questions, userAns), version: text(version) };
}

/** The list is found by its route, because the paper's own page may have closed before the draft is confirmed. */
const updateList = () =>
  callMember(findPage('/pages/practiceReexamine/schoolQueList/schoolQueList'), 'updateList');

async function sendDraft(withChanges: WithChanges, opened: Opened) {
  const { asked, user } = opened;
  const { userOpenid } = user;
  const { version, ...drawn } = await draw(opened);
  const questions = withChanges(drawn.questions);
  const draft = {
    ...aboutPaper(asked),
    userOpenid,
    userAns: userAns(markAnswers(questions, courseMarking.rule)),
    subject: questions[0]?.subject,
    isFinish: 1,
    queNum: questions.length,
    queRate: 0,
    version,
  };
  // The phone's own draft is removed next, so the response must contain an id as proof that the service has stored the
  // answers.
  if (!isNewId(await addSchoolExamRecord(draft, userOpenid))) throw new Error('The draft was not stored.');
  updateList();
}

const body = (work: Work) => ({
  recordDao: recordDao(work),
  userDoqueRecordReexaminationDao: { ...practiceRecord(work), ...aboutPaper(work.asked) },
});

function follow(work: Work) {
  const wrong = libraryEntries(work).filter(({ errorNum }) => errorNum > 0);
  return [
    addBatchErrorQue(wrong, work.user.userOpenid),
    updateQueRates(statistics(work), work.user.userOpenid),
  ];
}

export const schoolPaper: PracticeKind = {
  argument: 'param',
  marking: courseMarking,
  place: paperPlace,
  draw,
  body,
  submit: saveBrushSchoolExamData,
  follow,
  tell: updateList,
  sendDraft,
  secondaryAction: 'back',
  showsReportOnce: true,
  texts: { notSubmitted: '提交失败，请重试', leaving: '确定返回吗？' },
};
