/*
 * Tests how stored answers find their questions, first on the pure functions and then on the
 * review page. Both rest on the same key of table and id, with the place in the paper as a
 * fallback. The page tests replace the replies for the record and the paper, so each case can vary
 * one field of the record or one argument of the address.
 */
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';
import { pageUrl } from '@/utils/pageUrl';
import { examHistoryKey, mergeExamHistory } from './examHistory';

const math = (id: number, more = {}) => ({
  id,
  subject: '数学',
  queType: '单选题',
  question: `第${id}道`,
  selectA: '甲',
  selectB: '乙',
  rightAnswer: 'A',
  ...more,
});
const essay = { id: 8, subject: '写作', queType: '写作题', question: '论坚持', rightAnswer: '范文' };
const answer = (queId: number, userAnswer: string, score: number) => ({
  queId,
  subject: '数学',
  userAnswer,
  score,
});

// An explicit key wins, and queId goes before id. Tag 0, also as text, selects the older tables.
// In the newer bank, a choice question of an unknown subject has no table and so gets an empty
// key.
it.each([
  [{ key: 'own:1', id: 8 }, 1, 'own:1'],
  [{ id: 8, subject: '英语' }, 0, 'exam_que_select:8'],
  [{ id: 8, queType: '综合题' }, '0', 'exam_que_overall:8'],
  [{ id: 3, queId: 8, subject: '逻辑' }, 1, 'exam_que_select_logic:8'],
  [{ id: 8, subject: '写作' }, undefined, 'exam_que_write_logic:8'],
  [{ id: 8, subject: '英语' }, 1, ''],
  [{ subject: '数学' }, 1, ''],
])('names %j of bank %s "%s"', (item, examTag, key) => expect(examHistoryKey(item, examTag)).toBe(key));

it('keeps answers with their questions when the paper was reordered and a question removed', () => {
  // Question 8 and the essay share the id 8 but live in different tables. Answer 5 has no question
  // left, and its 3 points alone make it right. The report row for 9 is ignored, because the
  // record's own answers all have keys.
  const userAns = JSON.stringify([answer(8, 'B', 0), answer(5, 'A', 3), { ...essay, userAnswer: '<img>' }]);
  expect(
    mergeExamHistory([essay, math(9), math(8)], { examTag: 1, userAns }, [answer(9, 'A', 3)]),
  ).toMatchObject([
    { question: '第8道', userAnswer: 'B', recordCorrect: false },
    { isRemoved: true, userAnswer: 'A', rightAnswer: '', recordCorrect: true, queType: '选择题' },
    { question: '论坚持', subjective: true, userAnswer: '', recordAnswerHtml: '<img>', recordScore: null },
  ]);
});

it('matches answers without ids by their place, but never guesses', () => {
  // The inner function delays the call, so that toThrow can catch what it throws.
  const merge = (rows: object[]) => () => mergeExamHistory([math(1), math(2)], { examTag: 1 }, rows);
  expect(merge([{ userAnswer: 'B' }, {}])()).toMatchObject([{ id: 1, userAnswer: 'B' }, { id: 2 }]);
  // Three rows against two questions rule out matching by place, so the first row already has no
  // key.
  expect(merge([{}, {}, {}])).toThrow('考试记录题目标识缺失或重复');
  // The first row names question 2, and the second row would get question 2 by its place. The
  // repeated key is refused.
  expect(merge([answer(2, 'A', 3), {}])).toThrow('考试记录题目标识缺失或重复');
  expect(merge([])).toThrow('考试记录暂无答题数据');
});

function openReview(param: object, stored: object, more?: AppOptions['answer']) {
  const userAns = [answer(1, 'B', 3), { ...essay, userAnswer: '', score: 20, remark: '例子占了40%' }];
  const data = { userOpenid: 'qrv100001', paperId: 12, examTag: 1, isCorrect: 1, userAns, ...stored };
  const record = listen('userTest/getById', () => Response.json({ code: 200, data }));
  const paper = listen('getExamQueListById', () => Response.json({ code: 200, data: [math(1), essay] }));
  return openApp({
    at: pageUrl('/pages/examRecord/answerDetails/answerDetails', {
      param: { paperId: 12, recordId: '7', ...param },
    }),
    signedIn: student,
    // The first handler that returns a response wins, so a case's own handler sees just the
    // requests that the record and paper listeners leave alone.
    answer: (request) => record.answer(request) ?? paper.answer(request) ?? more?.(request),
  });
}

// The last two cases change the record's owner and its paper in turn, since either mismatch must
// refuse the record.
it.each([
  [{ paperId: '012' }, {}, '考试记录参数无效，请返回重新进入'],
  [{ recordId: '../7' }, {}, '考试记录编号无效'],
  [{}, { userOpenid: 'qrv100005' }, '无法查看该考试记录，请返回重新选择'],
  [{}, { paperId: 13 }, '无法查看该考试记录，请返回重新选择'],
])('refuses %j with the record %j', async (param, stored, words) => {
  expect((await openReview(param, stored)).screen.getByRole('alert').textContent).toBe(words);
});

// The stored score of 20 and the teacher's remark must stay hidden unless isCorrect is 1.
it.each([
  [1, '20分 | 我的答案 | 未上传作答图片 | 教师评价 | 例子占了40% | 参考答案 | 范文'],
  [0, '待批改 | 我的答案 | 未上传作答图片 | 参考答案'],
  [-1, '审核中 | 我的答案 | 未上传作答图片 | 参考答案'],
])('shows a written answer whose marking stands at %i', async (isCorrect, shown) => {
  const { screen } = await openReview({ queNo: 1 }, { isCorrect });
  expect(screenText(screen.getByRole('region', { name: /第2题/ }))).toContain(shown);
});

it('takes the rows of the report for a record without answers, and offers no discussion in the older bank', async () => {
  // These rows have no ids, but two rows for two questions can be matched by place. The report's
  // verdict makes the answer B right although the paper says A.
  const data = { mathList: [{ userAnswer: 'B', isRight: 1 }], writeList: [{}] };
  const rows = listen('getUserTestDetailById', () => Response.json({ code: 200, data }));
  // No question has the index 1.5, so the review starts at the first one.
  const { screen, tap } = await openReview({ queNo: 1.5 }, { userAns: '[]', examTag: 0 }, rows.answer);
  expect(screen.getByText('单选题 1/2')).toBeTruthy();
  expect(screen.queryByText(/交流评论|题目\/解析反馈|本题出自/)).toBeNull();
  await tap('答题卡');
  expect(screen.getByRole('button', { name: '第1题，正确' })).toBeTruthy();
});
