/*
 * Walks a student through the course page of the simulated app: trying a lesson, ordering, meeting
 * an enrolment that is off her list, and claiming a free course. A case opens the page by its
 * query, replaces a server reply where it needs to, taps by visible text, and then reads the
 * outcome, the screen, the page stack or the server's store.
 */
import { enrolments } from '@server/plan/enrolment';
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';
import { jsonArg } from '@/utils/json';

/**
 * The options are spread last, so a case can replace `signedIn`, and an explicit `undefined` there
 * opens the page signed out.
 */
const open = (query: string, options: AppOptions = {}) =>
  openApp({ at: `/pages/teach/courseDetails/courseDetails?${query}`, signedIn: student, ...options });
const answering = (path: string, data: unknown) =>
  listen(path, () => Response.json({ code: 200, data })).answer;

// The second and third rows change only the login or `freeView` of the first; the rest vary the
// lesson. The number 0 and the string '0' as `sessionId` lead to different messages, so the type
// matters.
it.each([
  [student, 1, { sectionType: '点播', videoId: 'video-202-0-0-0' }, '课堂 课程视频'],
  [undefined, 1, { sectionType: '点播', videoId: 'video-202-0-0-0' }, '请先登录再观看视频哦~'],
  [student, undefined, { sectionType: '点播', videoId: 'video-202-0-0-0' }, '请报名后开始学习哦~'],
  [student, 1, { sectionType: '点播' }, '该视频课还未上传，请稍等哦~'],
  [student, 1, { sectionType: '直播', videoId: 'video-202-0-0-0' }, '直播还未上传更新，请稍等！'],
  [student, 1, { sectionType: '直播', roomId: 'r', sessionId: 0 }, '直播回放还在更新中，请稍等！'],
  [student, 1, { sectionType: '直播', roomId: 'r', sessionId: '0' }, '视频内容还在更新中！！'],
  [
    student,
    1,
    { sectionType: '直播', roomId: 'r', stuCode: 'c', endTime: '2026-03-09 09:00' },
    '课堂 直播教室',
  ],
])('lets %s try, with freeView %s, the lesson %j', async (signedIn, freeView, lesson, expected) => {
  const courseArrangement = [{ directory: '第一章', freeView, sectionList: [{ name: '第一课', ...lesson }] }];
  const course = answering('courseList/getById', { catalogLevel: 'two', courseArrangement });
  const records = listen('Record/add');
  const app = await open('id=202', {
    signedIn,
    // `records` sees a request only when `course` gives no answer to it.
    answer: (request) => course(request) ?? records.answer(request),
  });
  await app.tap('课程大纲');
  await app.tap('第一章');
  await app.tap('第一课');
  // `heard` must stay empty: trying a lesson from this page reports no watch record, not even when
  // it opens.
  expect([outcome(app), records.heard]).toEqual([expected, []]);
});

it.each([
  ['android', 0, 399],
  ['ios', 1, 458],
] as const)(
  'shows and orders on %s the price of its purchase mode',
  async (platform, showBtn, productPrice) => {
    // Both rows get the same setting, so 399 and 458 come from what the row itself sets.
    const answer = answering('paymentConfig', { useAppleIap: true });
    const app = await open(`id=202&showBtn=${showBtn}`, { device: { platform }, answer });
    expect(app.screen.getByText(productPrice)).toBeTruthy();
    await app.tap('立即报名');
    // The order travels as JSON in the query of the page on top of the stack. `productPrice` is
    // the one shown, while `coursePrices` carries both.
    expect(jsonArg(app.shell.stack.value.at(-1)?.query.orderDetail)).toMatchObject({
      orderItemDaoList: [{ courseId: 202, productId: -2, productPrice }],
      iapProductId: 'courseId202',
      coursePrices: { standard: 399, appleIap: 458 },
    });
  },
);

it.each([
  ['审核通过', '我的课程', '您已拥有该课程，无需再次付款'],
  ['未审核', '立即报名', '课程还在审核中！'],
] as const)(
  'opens no checkout for a course that is %s and was taken off the list',
  async (checkStatus, shown, words) => {
    const app = await open('id=202');
    // The enrolment changes after the page has loaded, so the page still offers to enrol and
    // learns of the enrolment only through the tap.
    const offList = { courseId: 202, orderSn: undefined, checkStatus, isOffList: true };
    app.service.store.of(enrolments).change(2, offList);
    await app.tap('立即报名');
    app.screen.getByText(words);
    expect(app.screen.getByText(shown)).toBeTruthy();
    // The expected value is `true` or `undefined`, not `false`: an approved course goes back on
    // the list, and one under review stays off it.
    expect(app.service.store.of(enrolments).get(2)?.isOffList).toBe(checkStatus === '未审核' || undefined);
  },
);

it.each([undefined, -1])('offers nothing for the price %s', async (price) => {
  const { screen } = await open('id=1', { answer: answering('courseList/getById', { name: '课', price }) });
  // Shows that the page has rendered. Without it, the check for missing buttons would also pass on
  // a blank page.
  expect(screen.getByText('客服')).toBeTruthy();
  expect(screen.queryByText(/免费领取|立即报名/)).toBeNull();
});

it('leads from a free enrolment into the classroom, and from there home', async () => {
  const app = await open('id=103');
  await app.tap('免费领取');
  expect(app.screen.getByText('您还未进行听课哦，快去听课学习吧~')).toBeTruthy();
  await app.tap('返回');
  // One entry means that neither the course page nor the classroom is left beneath the home page.
  expect(app.shell.stack.value.map(({ route }) => route)).toEqual(['pages/index/index']);
});
