// What only a real browser shows of the page stack: covered pages leave the document and come back as they were.
import { expect, it } from 'vitest';
import { pageUrl } from '../src/utils/pageUrl';
import { tap, visit } from './journey';
import { boxOf, drag } from './steps/gestures';

it('finds a page where it was left, scrolled down and aside', async () => {
  const { page } = await visit();
  await page.getByRole('button', { name: '关闭' }).tap();
  const tabs = page.getByRole('navigation', { name: '主导航' }).getByRole('button');
  // Lists the left and top offset of each scrolled element in document order, so two lists are
  // equal only if the same number of parts are scrolled by the same amounts.
  const positions = () =>
    page.evaluate(() => {
      const scrolled = [...document.querySelectorAll('*')].filter(
        (part) => part.scrollTop || part.scrollLeft,
      );
      return scrolled.map((part) => [part.scrollLeft, part.scrollTop]);
    });
  // Scrolls whichever ancestors hide the heading, down or aside.
  await page.getByRole('heading', { name: '直播课程' }).evaluate((heading) => heading.scrollIntoView());
  const before = await positions();
  // Two empty lists would be equal as well, and the test would prove nothing.
  expect(before.length).toBeGreaterThan(0);

  await tabs.getByText('练习').tap();
  await tabs.getByText('首页').tap();
  await page.getByRole('heading', { name: '直播课程' }).waitFor();
  expect(await positions()).toEqual(before);
});

it('keeps a page that is swiped aside; on iOS it closes when the swipe begins at the left edge', async () => {
  const { page } = await visit();
  // The platform is stored before the reload, so that the app starts with it.
  await page.evaluate(() => localStorage.setItem('device', '{"profile":{"platform":"ios"}}'));
  await page.reload();
  await page.getByRole('button', { name: '关闭' }).tap();
  await page.getByRole('button', { name: '搜名师授好课' }).tap();
  const title = page.getByRole('heading', { level: 1 });
  await expect.poll(() => title.innerText()).toBe('推荐课程');
  // Begins 100 px from the edge, so it must not close the page, although it travels as far as the
  // next swipe does.
  await drag(page, { x: 100, y: 400 }, { x: 340, y: 400 });
  // The browser's own answer to the swipe would come now.
  await page.waitForTimeout(500);
  expect(await title.innerText()).toBe('推荐课程');
  // The same direction, but from 5 px, which counts as the left edge.
  await drag(page, { x: 5, y: 400 }, { x: 240, y: 400 });
  await expect.poll(() => title.innerText()).toBe('首页');
});

it('closes a dialog with the back key before the page', async () => {
  const { page } = await visit();
  await page.getByRole('button', { name: '关闭' }).tap();
  const question = page.getByRole('dialog', { name: '温馨提示' });
  await page.getByRole('button', { name: '扫一扫' }).tap();
  await question.waitFor();
  // Chromium hears Escape as it hears the key of a phone.
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'detached' });
  expect(page.url()).toMatch(/#\/pages\/index\/index$/);
});

it.each(['with', 'without'])(
  'closes what is open on the only page with the back button and then leaves, %s the Navigation API',
  async (api) => {
    const { page } = await visit();
    const dialog = page.getByRole('dialog');
    // An init script runs in documents loaded after it is added, so the API is gone from the
    // reload below onwards.
    if (api === 'without')
      await page.addInitScript(() => Object.defineProperty(window, 'navigation', { value: undefined }));

    // The home tab starts with an advertisement.
    await dialog.waitFor();
    await page.goBack();
    await dialog.waitFor({ state: 'detached' });
    await page.reload();

    await tap(page, '扫一扫');
    await dialog.waitFor();
    await page.goBack();
    await dialog.waitFor({ state: 'detached' });

    // A dialog costs no extra press later, whether it was cancelled or has opened a page.
    await tap(page, '扫一扫', '取消');
    await page.reload();
    await tap(page, '扫一扫');
    // The last button accepts. Nobody is signed in, so it leads to the login page.
    await dialog.getByRole('button').last().tap();
    await page.waitForURL(/login/);
    await tap(page, '返回');
    await page.waitForURL(/index\/index$/);
    // A single press has to reach the blank page that the tab began with. An entry left over from
    // either dialog would keep the app open here.
    await page.goBack();
    await page.waitForURL('about:blank');
  },
);

it('scrolls a wide table before it turns the page, and takes a tap that slips for an answer', async () => {
  // Three questions to a set, which is the 3 in the counter 1/3.
  const queinfo = { courseType: '管理类联考', subject: '数学', chapter: '数列', queTypeId: 41, pageSize: 3 };
  const { page } = await visit(undefined, { signedIn: true });
  const table = `<table><tr>${'<td>10</td>'.repeat(6)}</tr></table>`;
  // Puts the table before the text of each question in the real answer. In the replacement, $&
  // stands for the matched text, so "question":"abc becomes "question":"<table>…</table>abc. The
  // table contains no double quotes, which would end the JSON string early.
  await page.route('**/exam/**', async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replaceAll('"question":"', `$&${table}`) });
  });
  // Only the hash differs, so the app turns to the page without loading again. The route above
  // must be in place before the questions are requested.
  await page.goto(
    new URL(`#${pageUrl('/pages/practice/answerQue/answerQue', { queinfo })}`, page.url()).href,
  );
  const place = page.getByText(/^单选题/);
  const first = page.getByRole('region', { name: '第1题' });

  const wide = first.locator('.rich-table').first();
  // 15 px below the upper edge, which is meant to hit the table's row.
  const row = (await boxOf(wide)).y + 15;
  await drag(page, { x: 300, y: row }, { x: 200, y: row });
  await expect.poll(() => wide.evaluate((frame) => frame.scrollLeft)).toBeGreaterThan(50);
  // The finger moved far enough to scroll, yet the counter stands still: the table took the
  // gesture.
  expect(await place.innerText()).toBe('单选题 1/3');

  const option = first.getByRole('button', { name: /^A/ });
  // A tap during the fling would only stop it.
  await page.waitForTimeout(1000);
  const { y } = await boxOf(option);
  // The finger slips 10 px aside between touch and release. It still answers the question, and the
  // answer brings up the next one.
  await drag(page, { x: 200, y: y + 15 }, { x: 210, y: y + 15 });
  await expect.poll(() => place.innerText()).toBe('单选题 2/3');
});

it('takes the first tap after a swipe', async () => {
  const queinfo = { courseType: '管理类联考', subject: '数学', chapter: '数列', queTypeId: 41, pageSize: 3 };
  const { page } = await visit(pageUrl('/pages/practice/answerQue/answerQue', { queinfo }), {
    signedIn: true,
  });
  const place = page.getByText(/^单选题/);
  await place.waitFor();
  await drag(page, { x: 340, y: 400 }, { x: 100, y: 400 });
  await expect.poll(() => place.innerText()).toBe('单选题 2/3');
  // Tapped as soon as the counter changes, without waiting for rest. A page that swallowed the
  // first tap after a swipe would stay at 2/3.
  await page.getByRole('region', { name: '第2题' }).getByRole('button', { name: /^A/ }).tap();
  await expect.poll(() => place.innerText()).toBe('单选题 3/3');
});
