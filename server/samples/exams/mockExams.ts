// What the sample student has sat: a past paper, a mock exam every two weeks, mostly better than the last one, and a
// certificate paper. The essays of the first mock exam still wait for a teacher; the fifth has lost a question since.
// A second student has sat the weekly tests, so that a tutor sees a trend.
import { isSubjective, optionLetters } from '@/questions/bank/question';
import { DateAddDay } from '@/utils/dateUtils';
import { logicBank } from '../../exam/banks/banks';
import { keptPaper } from '../../exam/papers/keptPapers';
import { recordOf, trueRecordOf, type Given } from '../../exam/papers/mockMarking';
import type { PaperRecord } from '../../exam/papers/paperRecords';
import type { RecordStore } from '../../records';
import { atTime } from '../../time';
import { satCertificatePaper } from './satCertificatePaper';
import { chance } from '../../chance';
import { papersAround, some, type Paper, type PaperQuestion } from '../../catalogue/exams/papers';
import { truePapers, type TruePaper } from '../../catalogue/exams/truePapers';

const student = { userOpenid: 'qrv100001', nickName: '林知夏' };

function answered(question: PaperQuestion, paper: Paper, skill: number): Given {
  const seconds = Math.round(question.averageTime * (0.6 + 0.8 * chance(question.id, paper.id)));
  if (isSubjective(question)) {
    return { question, letter: '', images: ['/static/sample/answer-sheet.svg'], seconds: 1500 };
  }
  const right = optionLetters.findIndex((letter) => letter === question.rightAnswer);
  const missedBy = chance(question.id, paper.id + 1) < skill ? 0 : 1 + Math.floor(4 * chance(question.id, 4));
  const letter = optionLetters[(right + missedBy) % optionLetters.length] ?? 'A';
  return { question, letter, images: [], seconds };
}

/** To the analysis of an argument, and to the essay. They fit whichever task was set. */
const remarks = [
  [
    '<p>找到了三处漏洞，但有两段在讨论结论对不对，而不是论证成不成立。</p><p>每段请按“引原文、指出问题、说明理由”来写，写满四点。</p>',
    '<p>立意基本切题。例子占了全文的60%，分析太少，读起来像在讲故事。</p><p>每个例子压到三句以内，后面补上它为什么能支持论点。</p>',
  ],
  [
    '<p>四处漏洞都找准了，第二点的反例很有说服力。</p><p><b>还可以改进：</b>少用“偷换概念”一类术语，直接说清两个概念差在哪里；开头再短一些。</p>',
    '<p>标题就是论点，三个分论点层次清楚，结尾回扣了材料。</p><p><b>还可以改进：</b>加一段对反方意见的回应，论证会更完整。注意卷面，少涂改。</p>',
  ],
] as const;

function marks(turn: number) {
  const [analysis, essay] = remarks[turn < 3 ? 0 : 1];
  return [
    { score: 15 + turn, remark: analysis },
    { score: 18 + turn, remark: essay },
  ];
}

/** A question that is gone from the paper stands in the place of the last logic question that was answered right. */
function withWithdrawn(given: Given[]): Given[] {
  const gone = logicBank.all.find((question) => !logicBank.questions.includes(question));
  const replaced = given.findLast(({ question, letter }) => letter === question.rightAnswer);
  if (!gone || !replaced) return given;
  const question = { ...gone, key: `exam_que_select_logic:${gone.id}`, score: replaced.question.score };
  return given.map((one) => (one === replaced ? { ...one, question, letter: gone.rightAnswer } : one));
}

function satMock(paper: Paper, turn: number) {
  const elapsedSeconds = 60 * (178 - 2 * turn) + 7 * turn;
  const given = paper.questions.map((question) => answered(question, paper, 0.52 + 0.035 * turn));
  return recordOf({
    student,
    paper,
    given: turn === 4 ? withWithdrawn(given) : given,
    elapsedSeconds,
    at: new Date(paper.starts.getTime() + 1000 * elapsedSeconds),
    written: turn === 0 ? undefined : marks(turn),
  });
}

function satPastPaper(paper: TruePaper, now: Date) {
  const given = paper.questions.map((question, index): Given => {
    const wrong = question.rightAnswer === 'C' ? 'D' : 'C';
    const letter = [2, 5, 9].includes(index % 10) ? wrong : question.rightAnswer;
    return { question, letter, images: [], seconds: 116 };
  });
  return trueRecordOf(student, paper, given, atTime(DateAddDay(now, -86), 11, 30));
}

/** The share of right answers in the last four tests, newest first. Logic ends with a rise, mathematics with a fall. */
const weeklyShares = { 管综逻辑: [0.8, 0.6, 0.67, 0.53], 管综数学: [0.64, 0.76, 0.68, 0.52] };

function satWeeklyTest(paper: Paper, share: number) {
  const known = some(paper.questions, Math.round(share * paper.questions.length), paper.id + 1);
  const elapsedSeconds = 60 * (paper.totalTime - 4);
  return recordOf({
    student: { userOpenid: 'qrv100004', nickName: '陈一鸣' },
    paper,
    given: paper.questions.map((question) => answered(question, paper, Number(known.includes(question)))),
    elapsedSeconds,
    at: new Date(paper.starts.getTime() + 1000 * elapsedSeconds),
  });
}

/** The papers that are over, with the questions that they keep. */
const pastPapers = (now: Date, store: RecordStore, weeks: number) =>
  papersAround(now, weeks)
    .filter(({ ends }) => ends <= now)
    .map((paper) => keptPaper(store, paper));

function satWeeklyTests(now: Date, store: RecordStore) {
  const past = pastPapers(now, store, 12);
  return Object.entries(weeklyShares)
    .flatMap(([subject, shares]) =>
      past
        .filter((paper) => paper.subject === subject)
        .map((paper, index) => satWeeklyTest(paper, shares[index] ?? 0.5)),
    )
    .sort((one, other) => one.paperId - other.paperId);
}

export function sampleExams(now: Date, store: RecordStore): PaperRecord[] {
  const mocks = pastPapers(now, store, 11)
    .filter(({ category }) => category === '模考')
    .filter((_, index) => index % 2 === 0)
    .reverse();
  const past = truePapers
    .filter(({ name }) => name === '2022年管综逻辑真题')
    .map((paper) => satPastPaper(paper, now));
  const all = [
    ...past,
    ...mocks.map(satMock),
    satCertificatePaper(student, now),
    ...satWeeklyTests(now, store),
  ];
  return all.map((sat, index) => ({ ...sat, id: index + 1 }));
}
