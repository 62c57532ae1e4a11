// The app starts, and its ways lead where they should. The journey to copy for others.
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, untilStill, visit } from './journey';

interface Size {
  width: number;
  height: number;
}

/**
 * Takes the window first and returns the check for the frame's box. A missing box fails. In a
 * window of 600 by 800 the phone must lie inside and be at least 390 wide; in one of 360 the limit
 * falls to 360.
 */
const isPhoneWithin = (window: Size) => (phone: (Size & { x: number; y: number }) | null) =>
  phone !== null &&
  Math.min(phone.x, phone.y) >= 0 &&
  phone.x + phone.width <= window.width &&
  phone.y + phone.height <= window.height &&
  // A smaller phone would take back what the browser's zoom has enlarged.
  phone.width >= Math.min(390, window.width);

it('opens the home tab, and any other with a tap', async () => {
  const phone = await visit();
  const { page } = phone;
  await page.getByRole('button', { name: '关闭' }).tap();
  const tabs = page.getByRole('navigation', { name: '主导航' }).getByRole('button');
  expect(await tabs.allInnerTexts()).toEqual(['首页', '写作批改', '通知', '练习', '我的']);
  // Home is open already, so another tab comes first; otherwise the tap on home would prove
  // nothing.
  for (const name of ['练习', '首页']) {
    await tabs.getByText(name).tap();
    await page.getByRole('heading', { name, level: 1 }).waitFor();
    await expectAccessible(phone);
  }
});

it('opens the page that an address names, with a way home', async () => {
  const phone = await visit('/pages/practice/searchQue/searchQue');
  const { page } = phone;
  await page.getByRole('heading', { name: '题目查询' }).waitFor();
  await expectAccessible(phone);
  // The address was opened directly, with no page of the app before it, so the way back has to
  // lead home.
  await page.getByRole('button', { name: '返回' }).tap();
  await page.getByRole('heading', { name: '首页' }).waitFor();
  expect(page.url()).toMatch(/#\/pages\/index\/index$/);
});

it('goes back with the back key, and forth again', async () => {
  const { page } = await visit('/pages/practice/searchQue/searchQue');
  await page.getByRole('heading', { name: '题目查询' }).waitFor();
  // A new hash adds a history entry without loading the document again, which gives the back key
  // something to return to.
  await page.evaluate(() => (location.hash = '/pages/my/systemSet/systemSet'));
  await page.getByRole('heading', { name: '系统设置' }).waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: '题目查询' }).waitFor();
  await page.goForward();
  await page.getByRole('heading', { name: '系统设置' }).waitFor();
});

it("opens an address that is typed into a wide window in the phone's frame", async () => {
  const { page } = await visit('/pages/practice/searchQue/searchQue', {
    screen: { width: 1280, height: 900 },
  });
  // In a wide window the app runs in an iframe, so its parts are looked up there, while the
  // address is read from the outer page.
  const framed = page.frameLocator('iframe');
  await framed.getByRole('heading', { name: '题目查询' }).waitFor();
  await page.evaluate(() => (location.hash = '/pages/login/login'));
  await framed.getByRole('button', { name: '用户协议' }).tap();
  // The outer address has to follow what is tapped inside the frame.
  await page.waitForURL(/webview/);
  await framed.getByRole('banner').getByRole('button', { name: '返回' }).tap();
  await page.waitForURL(/login$/);
  await page.reload();
  await framed.getByRole('button', { name: '用户协议' }).waitFor();
  // The agreement was closed by its own button, so one step back from the login page reaches the
  // search page.
  await page.goBack();
  await framed.getByRole('heading', { name: '题目查询' }).waitFor();
});

it('keeps the phone whole, and what is typed into it, whatever size a window gets', async () => {
  const { page } = await visit('/pages/login/login', { screen: { width: 1280, height: 900 } });
  const framed = page.frameLocator('iframe');
  const account = framed.getByLabel('手机号或账号ID');
  await framed.getByRole('button', { name: '账号密码登录' }).tap();
  await account.fill('13800000001');
  // Low, narrow, nearly as narrow as a phone, and wide again, to cross between the layouts in both
  // directions.
  for (const size of [
    { width: 1280, height: 500 },
    { width: 600, height: 800 },
    { width: 400, height: 800 },
    { width: 1400, height: 800 },
  ]) {
    await page.setViewportSize(size);
    await expect.poll(() => page.locator('iframe').boundingBox()).toSatisfy(isPhoneWithin(size));
    await account.tap();
    // The text would be lost if the frame were loaded anew for a new size.
    expect(await account.inputValue()).toBe('13800000001');
  }
});

/** Presses the mouse in the middle of this and moves it by so many px. */
async function pull(what: Locator, aside: number, down: number) {
  const page = what.page();
  await what.waitFor();
  // Both the outer page and the phone's frame may be moving, and each has to be still before the
  // box is measured.
  await Promise.all(page.frames().map(untilStill));
  // Hovering also scrolls the part into view, so it has to come before the measuring.
  await what.hover();
  // The box is relative to the main window even for a part inside the iframe, so it fits the
  // mouse's coordinates.
  const { x = 0, y = 0, width = 0, height = 0 } = (await what.boundingBox()) ?? {};
  // The button stays down when this returns, so that a caller can look at the page in mid-drag.
  // The caller has to release it.
  await page.mouse.down();
  await page.mouse.move(x + width / 2 + aside, y + height / 2 + down, { steps: 5 });
}

async function drag(what: Locator, aside: number, down: number) {
  await pull(what, aside, down);
  await what.page().mouse.up();
}

it("lets the mouse drag wheels and strips in the phone's frame, and click with an unsteady hand", async () => {
  const { page } = await visit('/pages/shopList/myAddress/myAddress', {
    signedIn: true,
    now: '2026-03-09 09:00',
    screen: { width: 1280, height: 900 },
  });
  const framed = page.frameLocator('iframe');
  await framed.getByRole('button', { name: '添加收货地址' }).click();
  await framed.getByRole('button', { name: '省/市/区' }).click();
  // Turns the wheel of provinces upwards, away from the one it shows first.
  await drag(framed.getByText('广东省').first(), 0, -300);
  await framed.getByRole('button', { name: '确定' }).click();
  // The name must go on with something other than the placeholder or the first province, so the
  // drag has really chosen another.
  await framed.getByRole('button', { name: /所属地区 (?!省|广东)/ }).waitFor();

  await page.evaluate(() => (location.hash = '/pages/teach/liveList/liveList'));
  // The classes of the day also appear above the strip, and move it down.
  await framed.getByText('03-09 12:30').waitFor();
  // The clock is set to Monday 9 March, so this is the next day in the same week.
  const tuesday = framed.getByRole('button', { name: '03月10日' });
  // Moves 12 px while pressed and must still count as a click; the last line of this test finds
  // the day selected.
  await drag(tuesday, 12, 0);
  // A long pull turns the strip to the following week, which has 16 March in it.
  await drag(tuesday, -250, 0);
  await framed.getByRole('button', { name: '03月16日' }).waitFor();
  await framed.getByRole('button', { name: '上一周' }).click();
  await framed.getByRole('button', { name: '03月10日', pressed: true }).waitFor();
});

it('lets the mouse select text without refreshing the page or closing the sheet', async () => {
  const { page } = await visit('/pages/interactiveAreaUGC/interactiveAreaUGC', {
    signedIn: true,
    screen: { width: 1280, height: 900 },
  });
  const framed = page.frameLocator('iframe');
  // Each part is paired with the number of refresh hints that a pull of 80 px on it may show. A
  // button holds no text to select, so there the pull refreshes; on the field and the heading it
  // selects.
  for (const [held, indicators] of [
    [framed.getByRole('button', { name: '一键发送愿望' }), 1],
    [framed.getByLabel('我的心愿'), 0],
    [framed.getByRole('heading', { name: '模拟面试直通车' }), 0],
  ] as const) {
    // Counted while the button is still down, as the hint asks for the release.
    await pull(held, 0, 80);
    expect(await framed.getByLabel('松开刷新').count()).toBe(indicators);
    await page.mouse.up();
  }

  await page.evaluate(() => (location.hash = '/pages/shopList/myAddress/myAddress'));
  await framed.getByRole('button', { name: '添加收货地址' }).click();
  const name = framed.getByLabel('姓名');
  // Selecting upwards ends 160 px above the field. Filling it afterwards works only if the sheet
  // is still open.
  await drag(name, 0, -160);
  await name.fill('林小满');
});

it('offers another start when its code does not come', async () => {
  const phone = await visit();
  const { page } = phone;
  await page.route('**/assets/*.js', (route) => route.abort());
  await page.reload();
  const again = page.getByRole('link', { name: '重新打开' });
  // The link is in the document from the start, but hidden until a wait has passed.
  expect(await again.isVisible()).toBe(false);
  // Skips that wait by finishing the animations that run once. Endless ones are left out, because
  // finish() throws on them.
  await page.evaluate(() =>
    document.getAnimations().forEach((wait) => wait.effect?.getTiming().iterations === 1 && wait.finish()),
  );
  // The scripts have to be reachable again before the tap, or the new start would fail like the
  // first.
  await page.unroute('**/assets/*.js');
  await again.tap();
  await page.getByRole('heading', { name: '首页' }).waitFor();
  // The failed loads were provoked here, so their errors are dropped.
  phone.errors.length = 0;
});

it('says that there is a newer build when the code of its own is gone, and takes it', async () => {
  const phone = await visit('/pages/my/my');
  const { page } = phone;
  // When the app itself asks for the start page, it gets one that names a different entry script,
  // as after a new release. A navigation gets the real page, so the reload below can start the
  // app.
  await page.route(/\/$/, async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replaceAll('/assets/index-', '/assets/newer-');
    await (route.request().isNavigationRequest() ? route.fallback() : route.fulfill({ response, body }));
  });
  await page.route('**/assets/login-*', (route) => route.fulfill({ status: 404 }));
  await page.evaluate(() => (location.hash = '/pages/login/login'));
  await page.getByText('应用已更新').waitFor();
  // Listens before the tap, so that a quick load is not missed.
  const started = page.waitForEvent('load');
  await page.getByRole('button', { name: '重新加载' }).tap();
  await started;
  await page.unroute('**/assets/login-*');
  // The reload keeps to the page that could not be opened, not the one shown before.
  expect(page.url()).toMatch(/login$/);
  phone.errors.length = 0;
});

it('offers a retry when the code of a page fails and the server no longer responds', async () => {
  const phone = await visit('/pages/my/my');
  const { page } = phone;
  // The handler neither answers nor passes the request on, so it stays pending like one to a
  // silent server.
  await page.route(/\/$/, () => undefined);
  // The page's own code fails at once, so the retry has to be offered although the question about
  // a newer build gets no answer.
  await page.route('**/assets/login-*', (route) => route.abort());
  await page.evaluate(() => (location.hash = '/pages/login/login'));
  await page.getByText('页面没有加载出来').waitFor();
  phone.errors.length = 0;
});
