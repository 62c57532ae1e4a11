/*
 * Checks the object that a finished past paper is turned into, whose parts go out in different
 * requests. One helper makes each question a choice question answered right and worth two points,
 * so a case spells out only what differs. Another hands the list in with a fixed paper, student
 * and client id, and the cases then compare scores, times and groups.
 */
import { readQuestion } from '@/questions/bank/question';
import type { TrueQuestionItem } from '@/questions/papers/truePaper';
import { expect, it } from 'vitest';
import { trueQuestionSubmission } from './trueSubmission';

/**
 * The place also sets the id, so four questions get the ids 9 to 12. `own` is spread last and
 * replaces the defaults without passing through `readQuestion`.
 */
const question = (own: Partial<TrueQuestionItem>, place: number): TrueQuestionItem => ({
  ...readQuestion({
    id: String(place + 9),
    subject: '逻辑',
    queType: '单选题',
    rightAnswer: 'A',
    userAnswer: 'A',
  }),
  key: String(place),
  score: 2,
  attachments: [],
  isLoaded: true,
  ...own,
});

const handIn = (...questions: Partial<TrueQuestionItem>[]) =>
  trueQuestionSubmission(
    { timuType: '卷一', subject: 'jzLogicActual' },
    questions.map(question),
    { userOpenid: 'u1', nickName: '知夏' },
    'c1',
  );

const essay = { subject: '写作', queType: '写作题', userAnswer: '', score: 20 };
const photo = (url: string) => ({ id: url, path: '', url, status: 'done' as const });

it('scores the letters and leaves the photos to a teacher', () => {
  const photos = [photo("https://x/a'b.jpg"), photo('https://x/c.jpg')];
  const { record, errors, bankAnswers } = handIn(
    {},
    { userAnswer: 'B' },
    { score: 0 },
    { ...essay, attachments: photos, elapsedMs: 75_000 },
  );
  // Only the first question adds points: the second is wrong, the third is right but worth 0, and
  // the essay is left out of `selData`.
  expect(record).toMatchObject({
    paperId: 0,
    examTag: 2,
    paperScore: 2,
    selData: [1, 0, 1],
    isCorrect: 0,
    overallIsUp: 1,
    cid: 'c1',
  });
  expect(record.answerResult).toMatchObject({
    allQueNum: 4,
    objectiveNum: 3,
    subjectiveNum: 1,
    rightNum: 2,
    wrongNum: 1,
    rightRate: 2 / 3,
    useTime: '1分15秒',
  });
  // The apostrophe in the photo's address must become `%27`, because a bare one would end the
  // single-quoted `src`.
  expect(record.userAns[3]).toEqual({
    userAnswer:
      "<img src='https://x/a%27b.jpg' class='wscnph' alt='' width='auto' height='auto' /><br />" +
      "<img src='https://x/c.jpg' class='wscnph' alt='' width='auto' height='auto' /><br />",
    score: 0,
    queId: '12',
    key: 'exam_que_select_logic:12',
    queType: '写作题',
    subject: '写作',
    answerTime: 75,
  });
  expect([errors, bankAnswers].map((those) => those.map(({ id }) => id))).toEqual([
    ['10'],
    ['9', '10', '11'],
  ]);
});

it('waits for nobody where no photo was handed in', () => {
  // Without a choice question the rate must be 0, not the `NaN` of 0 / 0.
  expect(handIn(essay).record).toMatchObject({
    paperScore: 0,
    isCorrect: 1,
    overallIsUp: 0,
    answerResult: { rightRate: 0, sectionList: [] },
  });
});

// The total is rounded down, and spare seconds go to the largest fractions: 59.4 + 0.7 + 0.8 s
// count as 60, so the last question gets the second left over from 59 + 0 + 0.
it.each([
  [[1500, 1500, 1200], [2, 1, 1], '0分04秒'],
  [[999, 1], [1, 0], '0分01秒'],
  [[59_400, 700, 800], [59, 0, 1], '1分00秒'],
])('shares out %j ms as %j s, for the record and the statistics alike', (times, seconds, useTime) => {
  const { record, bankAnswers, report } = handIn(...times.map((elapsedMs) => ({ elapsedMs })));
  expect(record.userAns.map(({ answerTime }) => answerTime)).toEqual(seconds);
  expect(bankAnswers.map(({ elapsedMs }) => elapsedMs / 1000)).toEqual(seconds);
  expect(report.useTime).toBe(useTime);
});

it('groups weak points by what is taught, and chapter data by the whole place', () => {
  const { report, learning } = handIn(
    { section: '甲', examPoints: '假言' },
    { section: '甲', examPoints: '假言', userAnswer: 'C' },
    { section: '乙', examPoints: '假言' },
    { section: '丙' },
    { subject: '数学', examPoints: '数列', userAnswer: 'C' },
  );
  // 假言 spans the sections 甲 and 乙 with 2 of 3 right. The fourth question has no exam point and is
  // listed under its section.
  expect(report.sectionList.map(({ section, rightRate }) => `${section} ${rightRate}`)).toEqual([
    '假言 66.7',
    '丙 100.0',
    '未分类 0.0',
  ]);
  expect(learning).toHaveLength(4);
  // The questions 9 and 10 share this place. Compared as text, '9' would win over '10'.
  expect(learning[0]).toMatchObject({ queId: '10', section: '甲', ansNum: 2, wrongNum: 1 });
});
