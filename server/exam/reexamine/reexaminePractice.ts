// Practices of the interview round and the certificates. The app marks them for its report, and the service marks them
// again with the same code for its records.
import { list, number, record, text, type Json } from '@/api/read';
import { answerResult, courseMarking, markAnswers } from '@/questions/reexamine/marking';
import { userAns } from '@/questions/reexamine/handedIn';
import { readReexamineQuestion } from '@/questions/reexamine/question';
import { divPrecision } from '@/utils/decimalUtils';
import { nested } from '@/utils/json';
import { calls, refuse, type Call } from '../../call';
import { cappedSeconds, secondsOfAnswer } from '../../limits';
import { progressIn } from '../practice/chapters';
import { keepAnswers } from '../practice/keepAnswers';
import { practiceOf, type Given, type Practice } from '../practice/marking';
import { answerText, reexamineBank, reexamineQuestion, sentQuestions } from './reexamineBanks';
import { studyRecords } from '../study/studyData';

/** Draws new questions or, when none are left, those that were answered wrongly last time. */
function batch(call: Call) {
  const bank = reexamineBank(call.text('subject'));
  const given = progressIn(call, bank, call.owner());
  const section = call.text('section');
  const asked = bank.questions
    .filter((question) => question.chapter === call.text('chapter'))
    .filter((question) => section === '' || question.section === section);
  const fresh = asked.filter(({ id }) => !given.has(id));
  const due = fresh.length > 0 ? fresh : asked.filter(({ id }) => given.get(id)?.right === false);
  return call.page(sentQuestions(call, due), call.pageSize(5, 'pageSize'));
}

/** The practice's own time (`useTime`) runs on while the phone is put aside, so the answers share the study time. */
function readGiven(sent: Json): Given[] {
  const entries = list(nested(sent.userAns)).map(record);
  const { studySeconds = sent.useTime } = record(nested(sent.answerResult));
  return entries.map(({ queId, userAnswer }, place) => ({
    question: reexamineQuestion(queId),
    letter: answerText(userAnswer),
    seconds: secondsOfAnswer(number(studySeconds), entries.length, place),
  }));
}

/** Stores the record that a hand-in holds, with its answers. Call it inside `call.once`. */
export function keepReexaminePractice(call: Call): Practice {
  const sent = call.record('userDoqueRecordReexaminationDao');
  const { userOpenid } = call.account;
  if (sent.userOpenid !== userOpenid) refuse('没有权限', 403);
  const given = readGiven(sent);
  const bank = reexamineBank(given[0]?.question.subject ?? refuse('没有作答记录', 400));
  const practice = practiceOf(userOpenid, '', bank, given, call.now);
  const stored = studyRecords(call).practices.add({
    ...practice,
    seconds: cappedSeconds(number(sent.useTime)),
    recordName: text(sent.recordName) || practice.recordName,
    type: number(sent.type),
    schoolExamId: number(sent.schoolExamId) || undefined,
  });
  keepAnswers(call, given, stored, { isToldAgain: true });
  return stored;
}

/** The questions of a stored practice in their order, each with the `userAnswer` that it got. */
export const answeredIn = (call: Call, { id }: Practice) =>
  studyRecords(call)
    .answers.where({ practice: id })
    .reverse()
    .map(({ queId, letter }) => ({ ...reexamineQuestion(queId), userAnswer: letter }));

/** A stored practice as the record pages read it. */
export function reexamineRecord(call: Call, practice: Practice) {
  const { id, userOpenid, recordName, bank, seconds, createTime, type = 0, schoolExamId } = practice;
  const marked = markAnswers(answeredIn(call, practice).map(readReexamineQuestion), courseMarking.rule);
  const result = answerResult(marked, seconds, courseMarking.groupOf);
  return {
    id,
    userOpenid,
    recordName,
    subject: bank,
    classify: reexamineBank(bank).classify,
    type,
    schoolExamId,
    isFinish: 2,
    useTime: seconds,
    userAns: userAns(marked),
    answerResult: result,
    queNum: marked.length,
    queRate: divPrecision(result.rightRate, 100),
    createTime,
  };
}

export default calls({
  'POST /api/exam/queSelectReexamination/pageApp/:pageSize': batch,
  'POST /api/exam/queSelectReexamination/pageAppKz/:pageSize': batch,

  'POST /api/exam/userFuShiChapRecord/saveBrushQueData': (call) =>
    call.once(() => ({ doqueId: keepReexaminePractice(call).id })),

  // The hand-in has already stored everything that these figures follow from, so they are ignored.
  'POST /api/exam/userFuShiChapRecord/updateQueRateAndUserChapData': () => true,
});
