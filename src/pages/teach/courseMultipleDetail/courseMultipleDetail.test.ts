/*
 * Checks the page of a course package against package 155 and against made-up contents. The cases
 * follow what the student already has: it decides where a contained course leads, whether a saving
 * is promised, which buttons remain and whether the checkout opens.
 */
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';
import { parseJson } from '@/utils/json';

const open = (options: AppOptions = {}) =>
  openApp({
    at: '/pages/teach/courseMultipleDetail/courseMultipleDetail?id=155',
    signedIn: student,
    ...options,
  });

it('opens each course as the student may see it, and hands the package to the checkout', async () => {
  const app = await open();
  await app.tap('包含课程');
  await app.tap('管综数学基础班');
  // She is enrolled in course 201, which leads to the classroom, but not in 203, which leads to
  // its sales page.
  expect(outcome(app)).toBe('pages/teach/classroomDetail/classroomDetail id=201');
  await app.userBack();
  await app.tap('管综逻辑基础班');
  expect(outcome(app)).toBe('pages/teach/courseDetails/courseDetails id=203 showBtn=1');
  await app.userBack();
  await app.tap('立即报名');
  expect(parseJson(app.shell.stack.value.at(-1)?.query.orderDetail)).toMatchObject({
    orderItemDaoList: [{ courseId: 155, productId: -3, productPrice: 1680 }],
    iapProductId: 'coursePackageId155',
    coursePrices: { standard: 1680, appleIap: 1948 },
  });
});

it('promises a saving only on courses that she lacks, and tells which ones she has, up to the payment', async () => {
  const app = await open({ signedIn: undefined });
  // Bought one by one, the courses cost 276 more than the package: 1680 + 276 = 1956.
  expect(app.screen.getByText('比单独报名节省 276 元')).toBeTruthy();

  // The three courses that she lacks cost less than the package.
  await app.switchAccount(student);
  expect(app.screen.queryByText(/节省/)).toBeNull();
  expect(app.screen.getByText('您已拥有其中1门：管综数学基础班')).toBeTruthy();
  await app.tap('立即报名');
  expect(outcome(app)).toContain('courseCreateOrder');
  expect(app.screen.getByText('您已拥有其中1门：管综数学基础班')).toBeTruthy();
});

it('is not sold while staff check a payment for one of its courses', async () => {
  const app = await open({ signedIn: '13800000005' });
  await app.tap('立即报名');
  expect(outcome(app)).toBe('课程还在审核中！');
});

// Each course is cut to whole hours before adding: '12.5' gives 12, '3' gives 3 and a missing
// value 0, so 15. The package counts as bought when she has all its courses, but an empty one
// offers nothing to buy.
it.each([
  [[{ courseHour: '12.5', userEntry: {} }, { courseHour: '3' }, {}], '15课时', ['客服', '立即报名']],
  [[{ courseHour: 2.9, userEntry: {} }], '2课时', ['客服', '已报名']],
  [[], '0课时', ['客服']],
])('sums the hours of %j and offers what is left to buy', async (courseListDaos, hours, buttons) => {
  // The listener has an `answer` property, so it can serve as the options itself.
  const { screen } = await open(
    listen('getByIds', () => Response.json({ code: 200, data: { courseListDaos } })),
  );
  expect(screen.getByText(new RegExp(`^${hours}`))).toBeTruthy();
  expect([...document.querySelectorAll('footer button')].map((one) => one.textContent.trim())).toEqual(
    buttons,
  );
});
