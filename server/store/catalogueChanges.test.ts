// The catalogue changes with a new build, which starts on the data of the old one. What was bought stays the buyer's.
import { buyer, type Buyer, type Wish } from '@tests/buyer';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { list, number, record } from '@/api/read';
import type { SignedIn } from '../accounts';
import { asking } from '../asking';
import { courses, packages } from '../catalogue/courses/courses';
import { createService, type Service } from '../service';

const phone = '13800000101';
const plan = '/plan/api/teach';

/**
 * A productId of -2 sells a single course and -3 a package. For a package, courseId carries the
 * package's id, such as 156.
 */
const wish = (productId: number, courseId: number, productPrice: number): Wish => ({
  item: { productId, categoryId: 8, courseId, productPrice, buyCount: 1 },
  payAmount: productPrice,
});
const course = wish(-2, 202, 399);
const bundle = wish(-3, 156, 899);

/**
 * A copy taken before any test changes the shared arrays, from which they are restored afterwards.
 */
const catalogue = { courses: [...courses], packages: packages.map((one) => ({ ...one })) };

let now: Date;
let folder: string;
let service: Service;

/**
 * Each start opens the same database file, so a restarted service finds the orders of the one
 * before it. The clock is read through a function, which lets a test move `now` while the service
 * runs.
 */
const start = () => createService({ database: join(folder, 'test.db'), now: () => now });

beforeEach(() => {
  now = new Date('2026-03-09T13:00+08:00');
  folder = mkdtempSync(join(tmpdir(), 'catalogue-'));
  service = start();
});

afterEach(() => {
  service.close();
  // The arrays are refilled in place, because other modules hold the same arrays and would not
  // notice a new one. The service is closed first, so that its database is released before the
  // folder goes.
  courses.splice(0, Infinity, ...catalogue.courses);
  packages.splice(0, Infinity, ...catalogue.packages);
  rmSync(folder, { recursive: true });
});

/** Course 202 is no longer sold, and in the package that held 202, 204 and 205, course 203 takes the place of 205. */
function restartWithOtherOffers(): void {
  service.close();
  courses.splice(0, Infinity, ...catalogue.courses.filter(({ id }) => id !== 202));
  const changed = catalogue.packages.map((one) => (one.id === 156 ? { ...one, courseIds: [203, 204] } : one));
  packages.splice(0, Infinity, ...changed);
  service = start();
}

it('opens and refunds what an order had bought before the package was changed and a course taken off sale', async () => {
  const before = buyer(service, phone);
  const order = await before.create(bundle);
  // Signed while the old offers still hold, but paid only after the restart.
  const signed = await before.sign(order);
  restartWithOtherOffers();

  const student = buyer(service, phone);
  const listed = async () => {
    const { data } = await student.ask(`POST ${plan}/userEntry/pageByApp/1/20`);
    return list(record(data).records)
      .map((one) => number(record(one).courseId))
      .sort();
  };
  await student.paySigned(signed);
  // The order opens the courses that the package held when it was ordered: 205 is still among
  // them, and 203 is not.
  expect(await listed()).toEqual([202, 204, 205]);
  const { data } = await student.ask(`GET ${plan}/courseList/getUserCourseById`, { id: 202 });
  expect(JSON.stringify(data)).toContain('浓度与利润问题');

  await student.askRefund(order);
  // Two minutes on the service's clock are enough for the refund to go through.
  now = new Date(now.getTime() + 2 * 60_000);
  expect(await listed()).toEqual([]);
});

it('sells a course that is off sale to nobody, but gives it back to a student who had taken it off her list', async () => {
  await buyer(service, phone).buy(course);
  restartWithOtherOffers();

  const owner = buyer(service, phone);
  const { data } = await owner.ask(`GET ${plan}/userEntry/getUserRecord`, { courseId: 202 });
  await owner.ask(`DELETE ${plan}/userEntry/removeById/${number(record(data).id)}`);

  // Tries three ways to the course: the search, its public page and claiming it without payment.
  // An empty message means that the call was not refused, so the owner gets [1, '', ''] while
  // another student finds nothing and is refused twice.
  const waysTo = async ({ ask }: Buyer, { user: { userOpenid } }: SignedIn) => {
    const search = { name: '管综数学真题精讲', largeCategory: 'MPACC' };
    const found = await ask(`GET ${plan}/courseList/pageByLargeCategory/1/10`, search);
    const page = await asking(service)('GET /plan/api/noToken/courseList/getById/202', { userOpenid });
    const claimed = await ask(`POST ${plan}/userEntry/add`, { courseId: 202, checkStatus: 0 });
    return [record(found.data).total, page.msg, claimed.msg];
  };
  expect(await waysTo(owner, service.signIn(phone))).toEqual([1, '', '']);
  const other = buyer(service, '13800000102');
  const refusals = [0, '该课程已经下架了哦！', '课程已下架'];
  expect(await waysTo(other, service.signIn('13800000102'))).toEqual(refusals);
  expect((await other.send(course)).msg).toBe('该课程已经下架了哦！');
});

it("does not sell a changed package a second time in Apple's store, which would open none of its new courses", async () => {
  const inApp = wish(-3, 156, 1048);
  const before = buyer(service, phone);
  const { id } = await before.create(inApp);
  const bought = await before.ask('POST /outside/appStore/purchase', { productId: 'coursePackageId156' });
  // The first entry of the answer is the transaction that this purchase made. Its receipt is
  // handed in before the restart, so the package is paid for with its old courses.
  const { transactionId, receipt } = record(list(bought)[0]);
  await before.ask('POST /store/api/appleIap/verifyReceipt', { id, transactionId, receipt });
  restartWithOtherOffers();

  const student = buyer(service, phone);
  // The package now holds 203 and 204, but the student owns only the courses of the old one.
  // Course 203 can still be bought by itself, which the last line checks.
  expect((await student.send(inApp)).msg).toContain('不能再次购买');
  expect((await student.send(wish(-2, 203, 578))).code).toBe(200);
});
