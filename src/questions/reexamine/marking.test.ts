/*
 * Checks that an answer gets the same verdict on the answer card, in the report and in a stored
 * record, and that the requests after a practice carry the matching numbers. The first tests judge
 * single questions built by `question`. The later ones pass a shared `batch` through `work`, which
 * marks it as a finished practice would, and compare the results under the interview and the
 * certificate marking.
 */
import { expect, it } from 'vitest';
import { chapterRecords, errorEntries, practiceRecord, statistics, userAns, type Work } from './handedIn';
import {
  answerResult,
  certificateMarking,
  interviewMarking,
  markAnswers,
  scoreOf,
  type Marking,
} from './marking';
import { readReexamineQuestion, type ReexamineQuestion } from './question';
import { optionMark, reexamineAnswers, reexamineCardGroups } from './reexamineAnswers';
import { buildReexamineRecordReport, cardOfQuestions, reexamineReportGroups } from './report';

/** Builds a question. Lists contain the answers of its sub-questions. */
const question = (queType: string, right: string | string[], given: string | string[], more = {}) =>
  readReexamineQuestion({
    id: 1,
    queType,
    ...(Array.isArray(right)
      ? { subproblem: right.map((rightAnswer) => ({ rightAnswer })) }
      : { rightAnswer: right }),
    userAnswer: Array.isArray(given) ? given.map((answerText) => ({ answerText })) : given,
    ...more,
  });

it.each([
  ['单选题', 'A', 'A', 1, 1],
  ['单选题', '', '', 0, 0],
  ['多选题', 'BA', 'AB', 1, 1],
  ['多选题', 'ABC', 'AB', 0, 2 / 3],
  ['多选题', 'ABC', 'ABD', 0, 0],
  ['不定项选择题', ['AB', 'c'], ['AB', 'C'], 1, 1],
  ['不定项选择题', ['A', 'BC'], ['A', 'B'], 0, 0.75],
  ['不定项选择题', ['A', 'B', 'C'], ['A', 'B', 'D'], 0, 0.67],
  ['不定项选择题', [], [], 0, 0],
])('judges a %s with the key %j and the answer %j alike everywhere', (type, right, given, whole, shares) => {
  const asked = question(type, right, given);
  // For the keys "A" and "BC" with the answers "A" and "B", the shares are 1 and 0.5, which gives
  // 0.75. The mean over sub-questions is rounded to hundredths, so 2/3 becomes 0.67 there but
  // stays exact in a question without them.
  expect([scoreOf(asked, 'whole'), scoreOf(asked, 'shares')]).toEqual([whole, shares]);

  // The stored answers carry the shares as `ifRight`. A partly right answer must still count as an
  // error when the record is read back.
  const stored = buildReexamineRecordReport({
    userAns: JSON.stringify(userAns(markAnswers([asked], () => 'shares'))),
  });
  const overviews = [
    reexamineCardGroups([asked], true),
    reexamineReportGroups(cardOfQuestions([asked])),
    reexamineReportGroups(stored.card),
  ];
  const verdicts = [
    reexamineAnswers.isRight(asked),
    stored.errorIndexes.length === 0,
    ...overviews.map(([group]) => group?.cells.every(({ state }) => state === 'correct')),
  ];
  // The set has one member only if all five verdicts agree. A missing group gives undefined and
  // fails the comparison.
  expect(new Set(verdicts)).toEqual(new Set([whole === 1]));
});

it.each([
  ['单选题', 'B', 'A', ['wrong', 'correct', 'neutral']],
  ['多选题', 'ABC', 'AB', ['wrong', 'wrong', 'neutral']],
  ['多选题', 'CA', 'AC', ['correct', 'neutral', 'correct']],
])('marks the options of a %s with the key %s and the answer %s', (type, right, given, marks) => {
  // With several letters, the chosen ones share the verdict on the whole answer: for the key "ABC"
  // and the answer "AB", A and B are wrong, and the missed C stays neutral.
  expect(['A', 'B', 'C'].map((letter) => optionMark(question(type, right, given), letter, true))).toEqual(
    marks,
  );
});

it('numbers cells within their type: on the card as the types occur, in the report in their fixed order', () => {
  const questions = [
    question('计算分析题', ['', ''], []),
    question('单选题', 'A', ''),
    question('单选题', 'A', ''),
  ];
  const labels = (groups: ReturnType<typeof reexamineCardGroups>) =>
    groups.flatMap(({ cells }) => cells.map(({ index, label }) => `${index}:${label}`));
  // The number before the colon is the place in the whole list. The label counts within the type,
  // and a second number counts the sub-questions.
  expect(labels(reexamineCardGroups(questions, false))).toEqual(['0:1.1', '0:1.2', '1:1', '2:2']);
  expect(labels(reexamineReportGroups(cardOfQuestions(questions)))).toEqual(['1:1', '2:2', '0:1.1', '0:1.2']);
});

function work(questions: ReexamineQuestion[], marking: Marking): Work {
  const marked = markAnswers(questions, marking.rule);
  const result = { ...answerResult(marked, 3725, marking.groupOf), studySeconds: 3725 };
  return { asked: {}, user: { userOpenid: 'u1', nickName: '' }, marking, marked, seconds: 3725, result };
}

/**
 * The ids mix texts and numbers. The largest is found by value, since "9" would come after "30" as
 * text.
 */
const batch = [
  question('单选题', 'A', 'A', { id: '9', section: '一', examPoints: '甲' }),
  question('多选题', 'ABD', 'AB', { id: '30', section: '一', examPoints: '甲' }),
  question('不定项选择题', ['A'], ['A'], { id: 5, section: '一', examPoints: '乙' }),
  question('论述题', '', '', { id: 7, section: '二', examPoints: '乙' }),
];

it('hands in an interview chapter by sections, all or nothing', () => {
  const handedIn = work(batch, interviewMarking);
  // The essay counts in `allQueNum` but has no score, so the rate is 2 of 3. Its section is
  // missing from `sectionList` for the same reason.
  expect(practiceRecord(handedIn)).toMatchObject({
    queRate: 0.667,
    answerResult: {
      allQueNum: 4,
      rightNum: 2,
      rightRate: 66.7,
      useTime: '62分05秒',
      sectionList: [{ section: '一', allQueNum: 3, rightNum: 2, rightRate: '66.7' }],
    },
  });
  expect(errorEntries(handedIn)).toMatchObject([{ queId: '30', myAnswer: 'AB', errorNum: 1 }]);
  // Question 5 counts for its exam point, but has no entry in the second list because its answers
  // belong to sub-questions. The average is 3725 / 4 seconds, rounded down to 931.
  expect(statistics(handedIn)).toMatchObject({
    userChapDataDao: [
      { examPoints: '甲', queId: 30, ansNum: 2, wrongNum: 1 },
      { examPoints: '乙', queId: 5, ansNum: 1, wrongNum: 0 },
    ],
    queSelectReexaminationDaos: [
      { id: '9', rightNum: 1, averageTime: 931 },
      { id: '30', rightNum: 0 },
    ],
  });
  // Question 5 is counted with the written ones here. A group without objective questions reports
  // 0 as its largest id.
  expect(chapterRecords(handedIn)).toMatchObject([
    { section: '一', queObjNo: 2, queIdObj: 30, wrongNum: 1, queSubNo: 1 },
    { section: '二', queObjNo: 0, queIdObj: 0, queSubNo: 1, queIdSub: 7 },
  ]);
});

it('hands in a certificate chapter by exam points, with shares', () => {
  const handedIn = work(batch, certificateMarking);
  // The share of 2/3 for "AB" makes the total 2.67 and the rate 88.9. A group's sum is rounded
  // before it is divided, so 1.67 / 2 gives 83.5 and not 83.3.
  expect(handedIn.result).toMatchObject({
    rightNum: 2.67,
    rightRate: 88.9,
    sectionList: [{ section: '甲', rightNum: 1.67, rightRate: '83.5' }, { section: '乙' }],
  });
  expect(userAns(handedIn.marked).map(({ ifRight }) => ifRight)).toEqual([1, 0.67, 1, undefined]);
  expect(errorEntries(handedIn)).toMatchObject([{ errorType: 'partial' }]);
});

it('has no rate to divide where nothing is objective', () => {
  // Only the essay is left, so the rate must be 0 and not the NaN of 0 / 0.
  expect(work(batch.slice(3), interviewMarking).result).toMatchObject({ rightRate: 0, sectionList: [] });
});
