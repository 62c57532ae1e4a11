/*
 * Exercises the pages that list courses: the category list with its search, the free courses with
 * their tabs, and the student's own courses. A shared helper opens a list by name, the cases
 * search, tap or delete, and the result is the page reached, the message shown or the rows left.
 * Enrolment 2 in the server's store decides whether the basic maths course is open to her or waits
 * for approval.
 */
import { enrolments } from '@server/plan/enrolment';
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

/**
 * The page's folder and file share one name, so `name` fills both parts of the path.
 */
const open = (name: string, query = '', options: AppOptions = {}) =>
  openApp({ at: `/pages/teach/${name}/${name}?${query}`, signedIn: student, ...options });
const waiting: AppOptions = { records: (store) => store.of(enrolments).change(2, { checkStatus: '未审核' }) };

// Both rows take the same steps. Only the waiting enrolment leads to the course page, which also
// receives the `showBtn=0` of the list.
it.each([
  [{}, 'pages/teach/classroomDetail/classroomDetail id=201'],
  [waiting, 'pages/teach/courseDetails/courseDetails id=201 showBtn=0'],
])('finds a course by its name and opens it by the enrolment (%#)', async (options, page) => {
  const app = await open('courseList', 'largeCategory=MEM&showBtn=0', options);
  await app.type('课程名称', '数学');
  await app.tap('查询');
  expect(app.screen.getAllByRole('listitem')).toHaveLength(3);
  await app.tap('管综数学基础班');
  expect(outcome(app)).toBe(page);
});

// Here the list is opened without `showBtn`, and the pages it leads to get `showBtn=1`.
it.each([
  ['真题冲刺班', 'pages/teach/courseMultipleDetail/courseMultipleDetail id=156 showBtn=1'],
  ['英语二长难句 30 例', 'pages/teach/courseDetails/courseDetails id=105 showBtn=1'],
])('finds the package or free course %s that the home tab shows', async (name, page) => {
  const app = await open('courseList', 'largeCategory=MEM');
  await app.type('课程名称', name);
  await app.tap('查询');
  await app.tap(name);
  expect(outcome(app)).toBe(page);
});

it('drops the late reply for another tab', async () => {
  const late = Response.json({ code: 200, data: { records: [{ id: 9, name: '迟到的课' }], pages: 1 } });
  // The tab's name is percent-encoded in the URL, so it has to be decoded before it can match.
  // Other requests get `undefined`.
  const answer = ({ url }: Request) =>
    decodeURI(url).includes('优质课')
      ? new Promise<Response>((give) => setTimeout(() => give(late), 2000))
      : undefined;
  const app = await open('benefitCourseList', 'largeCategory=MPACC', { answer });
  await app.tap('逻辑');
  // Lets the 2000 ms timer run out, so that the reply for the first tab arrives while the second
  // is shown.
  await app.pass(2000);
  expect(app.screen.getAllByRole('heading', { level: 3 }).map((name) => name.textContent)).toEqual([
    '逻辑入门：从生活推理到考场',
  ]);
});

// `it.each` spreads an array row into arguments, hence the extra brackets: each row passes one
// list of taps. The first claims from the list, the second from the course's own page.
it.each([[['立即领取']], [['会计分录 100 题', '免费领取']]])(
  'marks a free course claimed by %j',
  async (taps) => {
    const app = await open('benefitCourseList', 'largeCategory=财会证书');
    for (const name of taps) await app.tap(name);
    expect(outcome(app)).toBe('恭喜您已成功领取该课程，快去学习吧！');
    // A claim may leave several pages open, so this goes back until only the list remains.
    while (app.shell.stack.value.length > 1) await app.userBack();
    expect(app.screen.getByText('已领取')).toBeTruthy();
  },
);

it('keeps a course that waits for approval closed, and removes it after a question', async () => {
  const app = await open('myCourse', '', waiting);
  // The accessible name must start with the course and end with its status, which keeps the delete
  // button of the same course from matching.
  const row = app.screen.getByRole('button', { name: /^管综数学基础班.*审核中$/ });
  expect(app.screen.getAllByText('审核中')).toHaveLength(1);
  row.click();
  await app.settle();
  expect(outcome(app)).toBe('课程还在审核中！');
  await app.tap('删除：管综数学基础班');
  app.screen.getByText(/付款凭证会继续审核/);
  await app.tap('确定');
  expect(outcome(app)).toBe('课程删除成功');
  expect(app.screen.queryByText('管综数学基础班')).toBeNull();
});

it('keeps a course whose removal was refused', async () => {
  // The refusal comes as `false` inside a reply with code 200, so the code alone does not tell
  // whether the course was removed.
  const { answer } = listen('removeById', () => Response.json({ code: 200, data: false }));
  const app = await open('myCourse', '', { answer });
  await app.tap('删除：管综数学基础班');
  await app.tap('确定');
  expect(outcome(app)).toBe('删除失败，请稍后再试！');
  expect(app.screen.getByText('管综数学基础班')).toBeTruthy();
});
