/*
 * Opens the review page in the whole app with a JSON argument, and compares the text on the
 * screen. Most cases replace the reply for the record with a valid one in which only a few fields
 * differ, so a refusal has a single cause. The others use a record of the simulated service, or
 * pass the answers in the argument itself. Places in the argument count from 0, those on the
 * screen from 1.
 */
import { pageUrl } from '@/utils/pageUrl';
import { truePaperNamed } from '@server/catalogue/exams/truePapers';
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

const paperName = '2026年经综逻辑与写作真题';
const questions = truePaperNamed(paperName)?.questions ?? [];
/**
 * Passes the checks of owner, paper and exam kind. Each case spreads its own fields over it.
 */
const stored = {
  userOpenid: 'qrv100001',
  paperId: 0,
  examTag: 2,
  subject: 'jzLogicActual',
  paperName,
  isCorrect: 1,
};
const onScreen = () => screenText(document.body);

const openReview = (param: unknown, answer?: AppOptions['answer']) =>
  openApp({
    at: pageUrl('/pages/examRecord/trueExamParse/trueExamParse', { param: JSON.stringify(param) }),
    signedIn: student,
    answer,
  });

/**
 * `param` is spread last, so a case can replace even the record's id; null there makes the page
 * read the answers from the argument.
 */
const openRecord = (record: object, param = {}) =>
  openReview(
    { recordId: 9, ...param },
    listen('userTest/getById', () => Response.json({ code: 200, data: { ...stored, ...record } })).answer,
  );

it('opens a record at the place asked for, and fetches only the questions around it', async () => {
  const { heard, answer } = listen('getQueById');
  const { tap } = await openReview({ recordId: 1, queNo: 2, subject: '写作' }, answer);
  expect(onScreen()).toMatch(/3\/14.*27:04.*本题得分： \| 0分.*解析.*本题出自 \| 2022年管综逻辑真题/);
  expect(heard).toHaveLength(3);
  await tap('答题卡');
  expect(onScreen()).toMatch(/第2题，正确.*第3题，错误.*第14题，正确.*返回解析/);
});

// The first answer has 2 points and counts as right though its question can't be fetched. The
// second has the right letter but 0 points, so it is wrong. Neither has a time, so no 00:00 may
// appear.
it('goes by the stored points, not by the letters, and goes on past a question that is gone', async () => {
  const [first] = questions;
  const userAns = [
    { queId: 329999, userAnswer: 'A', score: 2 },
    { queId: first?.id, userAnswer: first?.rightAnswer, score: 0 },
  ];
  const { tap } = await openRecord({ userAns: JSON.stringify(userAns) });
  expect(onScreen()).toContain('该题已删除或暂不可用，可切换其他题目');
  expect(onScreen()).not.toContain('00:00');
  await tap('答题卡');
  expect(onScreen()).toContain('[第1题，正确]');
  await tap('第2题，错误');
  expect(onScreen()).toContain('本题得分： | 0分');
});

// The same kind of answer before and after marking: 0 points with `isCorrect` 0 must read as
// unmarked, not as a score of 0.
it.each([
  [1, { score: 15, remark: '<b>论点清楚</b>' }, /本题得分： \| 15分.*教师评价 \| 论点清楚 \| 参考答案/],
  [0, { score: 0 }, /本题得分： \| 待批改.*暂无评价/],
])('shows a written answer where isCorrect is %i', async (isCorrect, marks, shown) => {
  const userAnswer = "<img src='https://x/a.jpg' /><br /><img src='https://x/b.jpg' />";
  await openRecord({
    isCorrect,
    userAns: [{ queId: questions[14]?.id, subject: '写作', userAnswer, ...marks }],
  });
  expect(onScreen()).toMatch(shown);
  expect(document.querySelectorAll('img[src^="https://x/"]')).toHaveLength(2);
});

it('lays answers without ids beside the questions of their paper', async () => {
  // Without points the verdict comes from `isRight`, which is true at index 4 alone, shown as
  // question 5. The list must be as long as the paper, or matching by position is refused.
  const queList = questions.map((_, queNo) => ({ queNo, userAnswer: 'A', isRight: queNo === 4 }));
  const { tap } = await openReview({ timuType: paperName, subject: '逻辑', queNo: 4, queList });
  expect(onScreen()).toContain(`5/16 | 题目ID：${questions[4]?.id}`);
  await tap('答题卡');
  expect(onScreen()).toMatch(/第4题，错误.*第5题，正确.*第16题，主观题/);
});

const userAns = [{ queId: 320001 }];

// The argument is checked first, then the record, then its answers. Place 500 is refused as out of
// range at once, while place 1 fails only after the record turns out to hold one answer.
it.each([
  [{ userAns }, { recordId: '01' }, '考试记录编号无效'],
  [{ userAns }, { queNo: 500 }, '真题记录参数无效，请返回报告重新进入'],
  [
    { userAns },
    { recordId: null, timuType: paperName, subject: '写作', queList: userAns },
    '真题记录参数无效，请返回报告重新进入',
  ],
  [{ userAns }, { queNo: 1 }, '该题号不在本次真题记录中'],
  [{ userAns }, { subject: '数学' }, '真题记录与试卷不一致'],
  [{ userAns, userOpenid: 'qrv100002' }, {}, '无法查看该真题记录'],
  [{ userAns, examTag: 1 }, {}, '无法查看该真题记录'],
  [{ userAns: '[{' }, {}, '真题答题记录格式异常'],
  [{ userAns: [] }, {}, '真题记录暂无答题数据'],
  [{ userAns: ['A'] }, {}, '真题记录暂无有效答题数据'],
  [{ userAns: [{ queId: 0 }] }, {}, '历史题目标识异常'],
  [{ userAns: [...userAns, {}] }, {}, '历史题目标识不完整'],
  [{ userAns: [...userAns, ...userAns] }, {}, '历史题目标识重复'],
  [{ userAns: [{ queId: 1, queNo: 3 }] }, {}, '历史题目顺序异常'],
  [{ userAns: [{}] }, {}, '试题数量已变化，旧记录无法安全匹配'],
])('refuses the record %j for %j', async (record, param, words) => {
  await openRecord(record, param);
  expect(onScreen()).toContain(words);
});
