// The requests of a running mock exam: they send its questions without their solutions, and judge its answers, which are
// accepted only once.
import { list, number, record, text, type Json } from '@/api/read';
import { isOptionLetter, isSubjective } from '@/questions/bank/question';
import { isWebAddress } from '@/utils/readAddress';
import { calls, refuseForGood, type Call } from '../../call';
import { cappedSeconds } from '../../limits';
import type { Paper } from '../../catalogue/exams/papers';
import { withCollectionMarks } from '../books/collection';
import { keepAnswers } from '../practice/keepAnswers';
import { isAnswered, recordOf, type Given } from './mockMarking';
import { described, startedPaper } from './mockPapers';
import { rankOf } from './paperRanks';
import { paperRecords, withoutAnswers, type PaperRecord } from './paperRecords';

const compact = 'compact-v1';

/**
 * A student who has already sat the paper gets only the id of that record. For everybody else the
 * destructuring takes `rightAnswer` and `analysis` out of each question, so a new field that gives
 * away a solution has to be taken out there too.
 */
function open(call: Call) {
  const { userOpenid } = call.account;
  const paper = startedPaper(call);
  const sat = call.records(paperRecords).find({ userOpenid, paperId: paper.id });
  if (sat) return { recordId: sat.id };
  return {
    paper: described(paper, call.now),
    questions: withCollectionMarks(call, paper.questions).map(({ rightAnswer, analysis, ...asked }) => asked),
  };
}

/**
 * This must not return: `readAnswers` destructures its result, and goes on after the call as if
 * the answers fitted.
 */
const unfit = () => refuseForGood('答案与试卷不符，请重新载入试卷');

const tables = new Map([
  ['m', 'exam_que_select_math'],
  ['l', 'exam_que_select_logic'],
  ['w', 'exam_que_write_logic'],
]);

/** Converts a compact answer, such as ["m:123", "B", 42, ["https://…"]], to the long form. */
function longForm(item: unknown): Json {
  const [shortKey, userAnswer, answerTime, images] = list(item);
  const [table = '', id = ''] = text(shortKey).split(':');
  // The key "m:123" becomes "exam_que_select_math:123". An unknown prefix gives a key that begins
  // with "undefined:", which `readAnswers` refuses because no question has it.
  return { key: `${tables.get(table)}:${id}`, userAnswer, answerTime, images };
}

const sentAnswers = (call: Call) =>
  call.text('format') === compact ? call.list('items').map(longForm) : call.list('answers').map(record);

function readAnswers(call: Call, paper: Paper): Given[] {
  const sent = sentAnswers(call);
  const byKey = new Map(sent.map((answer) => [text(answer.key), answer]));
  // The count is taken before duplicates collapse in the Map. For a paper with questions a, b and
  // c, the answers a, b and b pass this line, but c is then not found and the hand-in is refused.
  if (sent.length !== paper.questions.length) unfit();
  return paper.questions.map((question) => {
    const { userAnswer, answerTime, images } = byKey.get(question.key) ?? unfit();
    const letter = text(userAnswer);
    const addresses = list(images).map(text);
    // A written answer consists of at most nine photo addresses and no letter. A choice is one
    // option letter or nothing, and never has photos.
    const fits = isSubjective(question)
      ? letter === '' && addresses.length <= 9 && addresses.every(isWebAddress)
      : (letter === '' || isOptionLetter(letter)) && addresses.length === 0;
    if (!fits) unfit();
    return { question, letter, images: addresses, seconds: cappedSeconds(number(answerTime)) };
  });
}

/** A compact hand-in gets the long answer too, because the short one holds no solutions. */
function receipt(call: Call, { questions }: Paper, sat: PaperRecord) {
  // Answers are paired with questions by position, which works as long as the record keeps the
  // order of the paper, the order that `readAnswers` returns.
  const answers = questions.map(({ key, rightAnswer, analysis }, index) => {
    const { score = 0, userAnswer = '' } = sat.userAns[index] ?? {};
    return { key, score, userAnswer, rightAnswer, analysis };
  });
  return {
    record: { ...withoutAnswers(sat), ...rankOf(call, sat) },
    report: sat.answerResult,
    answers,
  };
}

function handIn(call: Call) {
  const student = call.account;
  const paper = startedPaper(call);
  const records = call.records(paperRecords);
  // This check comes before the one of the version, so a student who has already handed in learns
  // the id of that record even if the paper has changed since. The version in turn is checked
  // before the answers, so an outdated paper is reported as such and not as answers that do not
  // fit.
  const before = records.find({ userOpenid: student.userOpenid, paperId: paper.id });
  if (before) refuseForGood('这份试卷已在别处交卷，成绩以那次为准', { recordId: before.id });
  if (call.number('version') !== paper.version) refuseForGood('试卷已更新，请重新载入');
  const elapsedSeconds = cappedSeconds(call.number('elapsedSeconds'));
  const given = readAnswers(call, paper);
  // The answers are stored before the record, because the error book's samples are derived from the stored exams.
  const open = given.filter((one) => !isAnswered(one));
  keepAnswers(call, given.filter(isAnswered), undefined, { open });
  const sat = records.add(recordOf({ student, paper, given, elapsedSeconds, at: call.now }));
  return receipt(call, paper, sat);
}

export default calls({
  'GET /api/exam/paperAnswer/questions': open,

  'POST /api/exam/paperAnswer/submit': (call) => {
    // The answer times are left out, so two requests that differ only in them pass the same list
    // to `call.once`.
    const answers = sentAnswers(call).map(({ key, userAnswer, images }) => [key, userAnswer, images]);
    return call.once(() => handIn(call), answers);
  },

  'GET /api/exam/paperAnswerSettings/:paperId': () => ({
    uploadNote: '写作请写在纸上，逐页拍照上传。请正对纸面、光线充足，并确认字迹清楚。',
  }),
});
