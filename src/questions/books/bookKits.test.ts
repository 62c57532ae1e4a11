/*
 * Checks the rules that book review depends on, from reading ids and entries to reporting answers.
 * The first tests call pure functions with odd input and compare what is kept, dropped or refused.
 * The last two open the app as a signed-in student, because a report goes out only for the account
 * that is signed in: one collects the requests sent, the other runs them against a service with
 * its own clock.
 */
import { createService } from '@server/service';
import { listen } from '@tests/listen';
import { openApp, student } from '@tests/openApp';
import { expect, it } from 'vitest';
import { number, record } from '@/api/read';
import { practiceRequest } from '../bank/practiceApi';
import { readQuestion } from '../bank/question';
import type { Period } from '../bank/timing';
import { bookRequest, recordBookBankAnswer } from './bookApi';
import { bookQuestions, mergeBookQuestion, normalizeBookIds } from './bookQuestionKit';
import { errorReviewInfo, errorReviewQuestions, errorReviewReport } from './errorReviewKit';
import { ownPictures } from './ownQuestion';

const course = { subject: '数学', courseType: '管理类联考' };

it('keeps each plain id once', () => {
  // Ids become text before duplicates are dropped, so 3 and '3' merge. '007' is refused, not read
  // as 7.
  expect(normalizeBookIds([3, '3', '007', 0, -2, '1.5', '12', 12])).toEqual(['3', '12']);
  expect(normalizeBookIds('3')).toEqual([]);
});

it('tells an own question from a bank’s of the same id, and refuses a list with a broken entry', () => {
  // All three share queId 12. The second and third also share isUserInput, so their keys are equal
  // and the entry with errorId 2 wins over the one with 3.
  const items = [0, 1, 1].map((isUserInput, place) => ({ queId: 12, errorId: place + 1, isUserInput }));
  const keys = errorReviewQuestions(items, course).map(({ bookKey, errorId }) => [bookKey, errorId]);
  expect(keys).toEqual([
    ['new:0:12', '1'],
    ['new:1:12', '2'],
  ]);
  // One bad entry rejects the whole list, even though the three before it are valid.
  expect(() => errorReviewQuestions([...items, { queId: 13, errorId: 0 }], course)).toThrow('错题信息不完整');
  expect(() => errorReviewQuestions({}, course)).toThrow('错题列表格式无效');
});

// Each case overrides one valid field. JSON.stringify leaves out an undefined mode, so that case
// tests a missing one.
it.each([{ mode: 2 }, { mode: undefined }, { subject: '写作' }, { courseType: '' }])(
  'refuses a review with %o',
  (odd) => {
    expect(() => errorReviewInfo(JSON.stringify({ ...course, mode: '1', ...odd }))).toThrow('刷题参数无效');
  },
);

it.each([
  [null, '题目已删除或暂不可用'],
  [{ id: 13, rightAnswer: 'A' }, '题目已删除或暂不可用'],
  [{ id: 12, rightAnswer: 'AB' }, '题目答案暂未完善'],
])('does not take the body %o for question 12', (body, words) => {
  // The id is compared before the answer is checked, so a body for question 13 counts as deleted
  // despite its valid answer.
  expect(() => bookQuestions([12], '数学').map((entry) => mergeBookQuestion(entry, body))).toThrow(words);
});

it.each([
  [{ questionImg: ' /a.png ' }, ['/a.png']],
  [
    JSON.stringify({ questionImg: JSON.stringify(['/a.png', '/b.png', ' ', '/a.png', 7]) }),
    ['/a.png', '/b.png'],
  ],
  ['no json', []],
  ['null', []],
])('finds in the annex %o the pictures %o', (annex, pictures) => {
  expect(ownPictures(annex).questionImages).toEqual(pictures);
});

it('reports a batch by section, and logic by exam point', () => {
  // Four times 15,400 ms is 61,600 ms, hence 1分01秒. Cutting each time to whole seconds first would
  // give only 60.
  const answered = (userAnswer: string, subject: string) =>
    readQuestion({ userAnswer, subject, rightAnswer: 'A', section: '函数', elapsedMs: 15_400 });
  expect(
    errorReviewReport([...['A', 'A', 'B'].map((letter) => answered(letter, '数学')), answered('B', '逻辑')]),
  ).toEqual({
    allQueNum: 4,
    rightNum: 2,
    rightRate: 0.5,
    useTime: '1分01秒',
    sectionList: [
      { section: '函数', allQueNum: 3, rightNum: 2, rightRate: '66.7' },
      { section: '未分类', allQueNum: 1, rightNum: 0, rightRate: '0.0' },
    ],
  });
});

it('tells the bank the figures that follow from an answer, and nothing for another account', async () => {
  const { heard, bodies, answer } = listen('updateAcc');
  await openApp({ at: '/pages/errorBook/errorBook', signedIn: student, answer });
  const question = readQuestion({ id: 330001, rightAnswer: 'A' });
  const known = { answerNum: 4, rightNum: 3, averageTime: 20 };
  // Without earlier statistics this is the first answer, and 7999 ms is cut to 7 seconds, not
  // rounded to 8.
  await recordBookBankAnswer('legacy', { ...question, userAnswer: 'A', elapsedMs: 7999 }, 'qrv100001');
  // Four earlier answers averaging 20 s plus this one of 10 s give 90 / 5 = 18, and 3 right out of
  // 5 give 0.6.
  await recordBookBankAnswer(
    'legacy',
    { ...question, ...known, userAnswer: 'B', elapsedMs: 10_000 },
    'qrv100001',
  );
  for (const owner of ['', 'qrv100005']) {
    await expect(bookRequest('post', '/updateAcc', {}, owner)).rejects.toThrow('登录账号已变化');
  }
  // Compared after the refused calls, so it also shows that neither of them added a request.
  expect(heard).toEqual(['updateAccOfRightQue', 'updateAccOfErrorQue']);
  expect(bodies).toMatchObject([
    { id: 330001, accuracy: 1, averageTime: 7, answerNum: 1, rightNum: 1 },
    { id: 330001, accuracy: 0.6, averageTime: 18, answerNum: 5 },
  ]);
});

it('counts all the time on a batch whose questions are reported one by one, even if the clock of the phone is fast', async () => {
  const minutes = 60_000;
  // The service runs ten minutes behind the phone, so the later period below lies entirely in its
  // future.
  const service = createService({ now: () => new Date(Date.now() - 10 * minutes) });
  await openApp({
    at: '/pages/errorBook/errorBook',
    signedIn: student,
    stored: { token: service.signIn(student).token },
    answer: (request) => service.fetch(request),
  });
  const ofToday = { userOpenid: 'qrv100001', studyDate: '2026-03-09' };
  const studied = async () =>
    number(record(await practiceRequest('get', '/api/exam/studyRecord/getByStudyDate', ofToday)).learnTime);
  const before = await studied();
  // The two periods, 20 to 10 minutes ago and 10 minutes ago to now, touch but don't overlap, so
  // both must count in full.
  const periods: Period[] = [20, 10].map((ago) => {
    const from = Date.now() - ago * minutes;
    return [from, from + 10 * minutes];
  });
  await Promise.all(
    periods.map((period, place) => {
      const answered = { userAnswer: 'A', elapsedMs: 10 * minutes, studied: [period] };
      const question = { ...readQuestion({ id: 330_001 + place, rightAnswer: 'A' }), ...answered };
      return recordBookBankAnswer('legacy', question, 'qrv100001');
    }),
  );
  expect(await studied()).toBe(before + 20);
  service.close();
});
