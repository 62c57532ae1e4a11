// Past papers: their list with everybody's scores, their questions, and their hand-in. The hand-in adds the wrong
// answers to the error book, and the time of the written ones to the study time. It counts no answer in the statistics,
// because the app reports each in its own request (verdicts.ts).
import { list, number, record, text } from '@/api/read';
import { isOptionLetter, isSubjective } from '@/questions/bank/question';
import { trueSubject, type TrueSubject } from '@/questions/papers/trueSubjects';
import { picturesIn } from '@/utils/pictureMarkup';
import { calls, refuse, type Call } from '../../call';
import { cappedSeconds } from '../../limits';
import type { PaperQuestion } from '../../catalogue/exams/papers';
import { truePaperNamed, truePapers, type TruePaper } from '../../catalogue/exams/truePapers';
import { timeText } from '../../time';
import { writingBank } from '../banks/banks';
import { withCollectionMarks } from '../books/collection';
import { errorEntries, fileVerdict } from '../books/errorBook';
import { answerTimes, keepAnswers } from '../practice/keepAnswers';
import { choicePoints, trueRecordOf, type Given } from './mockMarking';
import { paperRecords } from './paperRecords';

const levelOf = (share: number) => (share >= 0.68 ? '简单' : share >= 0.58 ? '中等' : '难');

/**
 * The student's own score is that of the latest sitting. Nobody marks the written answers, so both scores are those of
 * the choice questions.
 */
function papersOfSubject(call: Call) {
  const userOpenid = call.owner();
  const subject = call.text('subject');
  const records = call.records(paperRecords);
  const totals = records.tally({ subject }, { by: 'paperName', sum: 'paperScore' });
  const own = records.newestOfEach({ userOpenid, paperId: 0 }, { by: 'paperName', read: 'paperScore' });
  return truePapers
    .filter((paper) => paper.subject === subject)
    .map(({ name, questions, others }) => {
      const sat = totals.find((total) => total.name === name) ?? { sum: 0, count: 0 };
      const points = others.count * others.mean + sat.sum;
      const meanPaperScore = points / (others.count + sat.count);
      return {
        paperName: name,
        meanPaperScore,
        userScore: own.find((latest) => latest.name === name)?.value,
        overallIsUp: Number(!questions.some(isSubjective)),
        level: levelOf(meanPaperScore / choicePoints(questions)),
      };
    });
}

/** The list is empty for a paper of another subject. */
function questionsOf(call: Call, subject: string) {
  const paper = truePaperNamed(call.text('timuType'));
  const questions = paper && trueSubject(paper.subject) === subject ? paper.questions : [];
  return withCollectionMarks(call, questions);
}

const pageOf = (subject: TrueSubject) => (call: Call) => call.page(questionsOf(call, subject));

/** The requested question and its two neighbours are sent in full, and the others only by id. */
const questionList = (call: Call) =>
  questionsOf(call, call.text('subject')).map((question, place) =>
    Math.abs(place - call.number('queNo')) <= 1
      ? { ...question, isLoad: true }
      : { queId: question.id, queType: question.queType, isLoad: false },
  );

function readAnswer(question: PaperQuestion, sent: unknown): Given | undefined {
  const { queId, userAnswer, answerTime } = record(sent);
  const seconds = cappedSeconds(number(answerTime));
  if (number(queId) !== question.id) return undefined;
  if (!isSubjective(question)) {
    return isOptionLetter(userAnswer) ? { question, letter: userAnswer, images: [], seconds } : undefined;
  }
  // Only the pictures' addresses are kept from the markup that was sent.
  const images = picturesIn(text(userAnswer));
  return images.length <= 9 ? { question, letter: '', images, seconds } : undefined;
}

function readAnswers({ questions }: TruePaper, sent: unknown[]): Given[] | undefined {
  const given = questions.flatMap((question, place) => readAnswer(question, sent[place]) ?? []);
  return given.length === questions.length && sent.length === questions.length ? given : undefined;
}

/** The app reports the wrong answers again after the response, but only if it gets the response and is not killed. */
function fileErrors(call: Call, given: Given[]): void {
  const book = call.records(errorEntries);
  const { userOpenid } = call.account;
  const answeredAt = answerTimes(call);
  for (const { question, letter } of given.filter((one) => !isSubjective(one.question))) {
    const verdict = { queId: question.id, letter, right: letter === question.rightAnswer };
    const time = timeText(answeredAt(question.id));
    fileVerdict(book, { userOpenid, ...verdict, time, isToldAgain: true });
  }
}

/**
 * Returns the new record's id, or 0 if the answers fit no paper. Only a 0 tells the app for certain that nothing was
 * stored.
 */
function keepRecord(call: Call): number {
  call.owner();
  const paper = truePaperNamed(call.text('paperName'));
  const given = paper?.subject === call.text('subject') && readAnswers(paper, call.list('userAns'));
  if (!paper || !given) return 0;
  fileErrors(call, given);
  keepAnswers(call, [], undefined, { open: given.filter(({ question }) => isSubjective(question)) });
  return call.records(paperRecords).add(trueRecordOf(call.account, paper, given, call.now)).id;
}

export default calls({
  'GET /api/essay/correctConfig/getTrueTestByUserOpenidAndSubject': papersOfSubject,
  'GET /api/exam/queSelectMath/getByTimuTypePage/:page/:size': pageOf('数学'),
  'GET /api/exam/queSelectLogic/getByTimuTypePage/:page/:size': pageOf('逻辑'),
  'GET /api/exam/link/getExamTrueQueListRandom': questionList,
  'GET /api/exam/queWriteLogic/getById/:id': (call) =>
    withCollectionMarks(
      call,
      writingBank.questions.filter(({ id }) => id === call.number('id')),
    )[0],

  'POST /api/exam/userTest/record': (call) => call.once(() => keepRecord(call)),

  // The chapter tree is calculated from the single answers, so the totals that the app sends here are ignored.
  'POST /api/exam/userChapData/updateRecordBatch': (call) => {
    const isOwn = (entry: unknown) => record(entry).userOpenid === call.account.userOpenid;
    return list(call.body).every(isOwn) || refuse('没有权限', 403);
  },
});
