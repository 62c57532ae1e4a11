// What a student has answered is never lost: neither with the browser's process, nor with the reply to a hand-in.
import type { Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { practiceUrl } from './steps/practiceUrl';
import { newProfile } from './steps/profile';

/**
 * Both visits of a test use this one profile, so the second browser finds what the first has
 * stored. Each test gets a new one, so no answers leak from one test into the next.
 */
let profile = '';

beforeEach(async () => {
  profile = await newProfile();
});

/**
 * Looks for the letter inside one question's region, because other questions on the page have
 * options with the same letters.
 */
const option = (page: Page, place: number, letter: string) =>
  page.getByRole('region', { name: `第${place}题` }).getByRole('button', { name: new RegExp(`^${letter}`) });

it('has the answers after the browser was killed', async () => {
  const before = await visit(practiceUrl(3), { profile, signedIn: true });
  // The counter moves to 2/3 once the tap on C has been taken in. Only then may the browser be
  // killed.
  await before.killAfter(async () => {
    await option(before.page, 1, 'C').tap();
    await before.page.getByText('单选题 2/3').waitFor();
  });

  // This visit asks for no sign-in, so the login has to come from the profile as well.
  const after = await visit(practiceUrl(3), { profile });
  await after.page.getByRole('button', { name: '继续练习' }).tap();
  // The place is saved a moment after it is drawn, and the kill may fall between; the answer was saved long before.
  await after.page.getByText(/^单选题 [12]\/3$/).waitFor();
  await after.page.keyboard.press('ArrowLeft');
  expect(await option(after.page, 1, 'C').getAttribute('aria-pressed')).toBe('true');
  await expectAccessible(after);
});

// The bodies of the hand-ins from both browsers are gathered in `sent`, and compared at the end.
it('hands a practice in once, though the first reply was lost and the browser killed', async () => {
  const before = await visit(practiceUrl(2), { profile, signedIn: true });
  const sent: (string | null)[] = [];
  // The order matters: `fetch` lets the request reach the server and be carried out, and `abort`
  // then keeps the reply from the page. To the student it looks like a failed hand-in.
  await before.page.route('**/practice/submit', async (route) => {
    sent.push(route.request().postData());
    await route.fetch();
    await route.abort();
  });
  await option(before.page, 1, 'A').tap();
  await option(before.page, 2, 'B').tap();
  await before.killAfter(async () => {
    await before.page.getByRole('button', { name: '交卷并查看结果' }).tap();
    await before.page.getByText('交卷未确认，答案已保存，请重试').waitFor();
  });
  // The reply was cut on purpose, so the errors recorded until now are dropped. Setting the length
  // empties the same array instead of replacing it.
  before.errors.length = 0;

  const after = await visit(practiceUrl(2), { profile });
  // The second browser's request is only listened to, so this time the reply arrives.
  after.page.on('request', (request) => {
    if (request.url().endsWith('/practice/submit')) sent.push(request.postData());
  });
  await after.page.getByText('上次交卷尚未确认，答案已保存，请重试').waitFor();
  await expectAccessible(after);
  await after.page.getByRole('button', { name: '重试交卷' }).tap();
  await after.page.getByRole('heading', { name: '练习报告' }).waitFor();
  await expectAccessible(after);
  // One request comes from each browser. A third would mean that the page had also sent one by
  // itself on opening. The equal bodies show that the retry repeats the first hand-in unchanged.
  expect(sent).toHaveLength(2);
  expect(sent[1]).toBe(sent[0]);
});
