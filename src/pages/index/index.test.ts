/*
 * Runs the home tab inside the whole app against a simulated device, back end and clock, and
 * judges it by what the student sees and which requests go out. A test opens the app, lets
 * simulated time pass until the gate is open, acts, and reads the screen, the outcome or the calls
 * heard. An answer function stands in for the back end: what it returns replaces the usual reply,
 * and undefined leaves that reply as it is. Timers move only when a test passes time, so the order
 * of passing, tapping and settling matters.
 */
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { within } from '@testing-library/dom';
import userEvent from '@testing-library/user-event';
import { describe, expect, it, vi } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { callMember, findPage, push } from '@/shell';
import { readDate } from '@/utils/dateUtils';

/**
 * The stored day equals the day of the start, so showOnceMore returns undefined and no pop-up
 * covers the controls. A test that starts on another date has to expect the pop-up.
 */
const seenPopUp = { popSystemClass: '{"today":"2026-03-09","showNum":1}' };

/** The home tab behind its gate, on a day whose pop-up was seen already. */
async function openHome({ stored, ...options }: AppOptions = {}): Promise<App> {
  // What a test stores is spread last, so it adds to the seen pop-up and can replace it under the
  // same key.
  const app = await openApp({ stored: { ...seenPopUp, ...stored }, ...options });
  // The gate shows its check for at least 400 ms. The 50 ms after that are for what starts only
  // once the gate is open.
  await app.pass(400);
  await app.pass(50);
  return app;
}

/**
 * The text of a dialog as one string: title, message and button labels run together without
 * separators, so a changed button label breaks these expectations too.
 */
const login = '温馨提示请先登陆哦~，登录后才能使用该功能！取消去登录';
const weChat = '温馨提示即将离开Quorvi打开微信取消确定';
const teach = 'pages/teach';
const details = `${teach}/courseDetails/courseDetails`;
const classroom = `${teach}/classroomDetail/classroomDetail`;
const systemClass = `${teach}/courseMultipleDetail/courseMultipleDetail id=155 showBtn=1`;
const freeCourses = `${teach}/benefitCourseList/benefitCourseList largeCategory=MPACC`;
const liveClasses = `${teach}/liveList/liveList largeCategory=MPACC showBtn=1`;

/**
 * The fourth entry is needed only where a signed-out student ends up elsewhere. "免费课" leads to the
 * free courses or to the login dialog, while "AI择校" has no fourth entry and must give the WeChat
 * dialog both ways.
 */
const controls: [tab: string, control: string | RegExp, signedIn: string, signedOut?: string][] = [
  // First, since the banners change.
  ['推荐', /^管综全程系统班，第 1 个/, systemClass],
  ['推荐', '搜名师授好课', `${teach}/courseList/courseList largeCategory=MPACC showBtn=1`],
  ['推荐', '扫一扫', '非Quorvi二维码', login],
  ['推荐', '早起打卡', 'pages/userEarlyClock/userEarlyClock', login],
  ['推荐', 'AI择校', weChat],
  ['推荐', '模拟面试', weChat],
  ['推荐', '免费课', freeCourses, login],
  ['推荐', '规划', 'pages/guihua/guihua', login],
  ['推荐', '拍照解题', 'pages/AIQue/camera/camera', login],
  ['推荐', '智能督学', 'pages/AILearningAssistant/dailyPreparationPlan/dailyPreparationPlan', login],
  ['推荐', '学习顾问', '微信 客服会话'],
  ['推荐', /^全真模考/, 'pages/examList/examList'],
  ['推荐', /^备考资料/, 'pages/infoDetails/infoDetails'],
  ['推荐', '更多直播课程', liveClasses, login],
  ['推荐', '更多福利好课', freeCourses, login],
  ['推荐', '应用题三步走：设、列、验', '课堂 直播教室', login],
  ['推荐', '管综备考第一课：一年怎么安排', `${classroom} id=101`, `${details} id=101 showBtn=1`],
  ['推荐', '数学公式 21 天打卡', `${details} id=102 showBtn=1`],
  ['推荐', '管综全程系统班', systemClass],
  ['管英', '更多直播好课', liveClasses, login],
  ['管英', '排列组合：先分类再分步', '课堂 直播教室', login],
  ['管英', '管综数学基础班', `${classroom} id=201`, `${details} id=201 showBtn=1`],
  ['管英', '管综数学真题精讲', `${details} id=202 showBtn=1`],
];

// The limit is longer than usual, because the test is often the first to compile some twenty pages.
it.each([
  ['signed in', student],
  ['signed out', undefined],
])('leads from every control where it should, %s', async (_, signedIn) => {
  // The scanned text is no code the app knows, so a signed-in student gets as far as the toast
  // "非Quorvi二维码". Signed out, goPhotoType stops at checkLogin before it scans.
  const app = await openHome({ signedIn, device: { scanner: 'reading', scannedText: '6901234567892' } });
  const found: unknown[] = [];
  let shown = '推荐';
  // One app serves all the rows, so each round must undo what its tap opened before the next
  // control can be found.
  for (const [tab, control] of controls) {
    if (tab !== shown) await app.tap(tab);
    shown = tab;
    await app.tap(control);
    // Pages and the later taps are loaded on demand. Without this wait the outcome would be read
    // before the tap had led anywhere.
    await vi.dynamicImportSettled();
    await app.settle();
    // Outcomes are gathered and compared once at the end, so one run shows every control that
    // leads astray and not just the first.
    found.push([control, outcome(app)]);
    await app.userBack();
    await app.pass(1500);
  }
  expect(found).toEqual(
    controls.map(([, control, whenIn, whenOut = whenIn]) => [control, signedIn ? whenIn : whenOut]),
  );
});

describe('the gate', () => {
  it('lets the content in 400 ms after the start, not before', async () => {
    const { screen, pass } = await openApp({ stored: seenPopUp });
    // Together with the 1 ms below this pins the limit from both sides: closed at 399 ms, open at
    // 400 ms, even when the back end answers at once.
    await pass(399);
    expect(screen.queryByRole('navigation', { name: '主导航' })).toBeNull();
    await pass(1);
    expect(screen.getByRole('navigation', { name: '主导航' })).toBeTruthy();
    expect(screen.getByText('直播课程')).toBeTruthy();
  });

  it('says that there is no network, and opens with the next check', async () => {
    // openHome passes 450 ms, so the first check has already ended as offline and the dialog is
    // up.
    const { screen, tap, pass } = await openHome({ device: { network: 'none' } });
    const dialog = screen.getByRole('alertdialog');
    expect(dialog.textContent).toBe('网络连接失败请检查网络或 WiFi 连接后重试重新检测');
    setDevice({ network: 'wifi' });
    await tap('重新检测');
    // While a check follows a failed one, the gate keeps the old problem. The same dialog
    // therefore stays and changes its text, which is why the element found before the tap can
    // still be read.
    expect(dialog.textContent).toContain('检测中...');
    await pass(400);
    expect(screen.queryByRole('alertdialog')).toBeNull();
    expect(screen.getByText('直播课程')).toBeTruthy();
  });

  it('checks again by itself when the student comes back', async () => {
    const { screen, pass, userBack } = await openHome({ device: { network: 'none' } });
    await push('/pages/infoDetails/infoDetails');
    // The network returns while another page is on top, so it is the way back that has to start
    // the check; nothing is tapped.
    setDevice({ network: 'wifi' });
    await userBack();
    await pass(400);
    expect(screen.getByText('直播课程')).toBeTruthy();
  });

  it.each([
    ['ios', '请前往「设置」>「Quorvi」中开启「无线数据」，允许使用网络后重试', ['去设置', '重新检测']],
    ['android', '请检查网络连接，或在系统设置中允许「Quorvi」使用网络后重试', ['重新检测']],
  ] as const)('tells on %s how to let the app use the network', async (platform, text, buttons) => {
    const { screen, pass } = await openApp({
      device: { platform },
      answer: () => Promise.reject(new Error('lost')),
    });
    // Probes that fail at once come at 0, 1, 2.5, 4.5, 7, 10, 13 and 16 s. After the eighth,
    // another pause of 3 s would reach 19 s, beyond the budget of 18 s, so the gate reports the
    // back end as unreachable.
    await pass(16_000);
    const dialog = screen.getByRole('alertdialog', { name: '网络权限未开启', description: text });
    const offered = within(dialog).getAllByRole('button');
    expect(offered.map((button) => button.textContent.trim())).toEqual(buttons);
  });
});

describe('the lists', () => {
  // The specialty decides the category of the recommendations, but a tab can overrule it: "税务师"
  // asks for 财会证书 under 推荐, yet for MPACC under 管英. An empty specialty falls back to MPACC.
  it.each([
    ['税务师', '推荐', 'getAppRecommendCourse largeCategory=财会证书'],
    ['税务师', '管英', 'getAppTabCourse largeCategory=MPACC tabs=管英'],
    ['MPA', '推荐', 'getAppRecommendCourse largeCategory=MBA-MPA'],
    ['MEM', '复试', 'getAppTabCourse largeCategory=MEM tabs=复试'],
    ['MEM', '财会证书', 'getAppTabCourse largeCategory=财会证书 tabs=财会证书'],
    ['', '推荐', 'getAppRecommendCourse largeCategory=MPACC'],
  ])('fit a student of "%s" on the tab %s', async (specialty, tab, asked) => {
    const { heard, answer } = listen('/getApp');
    const user = JSON.stringify({ id: 1, userOpenid: 'qrv1', enterInfo: { specialty } });
    const { tap } = await openHome({ signedIn: student, stored: { user }, answer });
    await tap(tab);
    // The filter drops calls such as the one for the pop-up, and the last one left belongs to the
    // tab just tapped, not to the first load.
    expect(heard.filter((call) => call.includes('Course')).at(-1)).toBe(`${asked} userOpenid=qrv1`);
  });

  it('follow the clock, and are those of the new day after a night in the background', async () => {
    const app = await openHome({ now: '2026-03-09 15:59' });
    // A function, because the shelf has to be found and read anew after each change.
    const shelf = () => screenText(app.screen.getByRole('region', { name: '直播课程' }));
    expect(shelf()).not.toContain('直播中');
    // The minute carries the clock from 15:59 past 16:00, with no tap or refresh in between.
    await app.pass(60_000);
    expect(shelf()).toContain('直播中');

    await app.tap('管英');
    await app.shell.push('/pages/infoDetails/infoDetails');
    // Setting the time jumps the clock without running the timers in between, much like an app
    // that was suspended overnight.
    vi.setSystemTime(readDate('2026-03-10 07:00'));
    await app.userBack();
    await vi.dynamicImportSettled();
    // This is a check as well, since getBy throws when nothing is found: on the new day the stored
    // showing of 2026-03-09 no longer holds the pop-up back.
    app.screen.getByAltText('推荐活动');
    await app.tap('推荐');
    expect(shelf()).toContain('2026-03-10 09:00');
    expect(shelf()).not.toContain('直播中');
  });

  it('never show under another tab than they were asked for', async () => {
    const late = new Promise<Response>((resolve) => {
      const data = { courseList: [{ id: 1, name: '迟到的课程', courseType: '数学' }] };
      setTimeout(() => resolve(Response.json({ code: 200, data })), 5000);
    });
    // Only the request for 管英 is held up. 复试 gets its usual reply, so the late one arrives when
    // another tab is already shown.
    const answer = ({ url }: Request) =>
      new URL(url).searchParams.get('tabs') === '管英' ? late : undefined;
    const { screen, tap, pass } = await openHome({ answer });
    await tap('管英');
    await tap('复试');
    await pass(5000);
    // The absence alone would also hold on an empty page, so the next line makes sure that the
    // list of 复试 is there.
    expect(screen.queryByText('迟到的课程')).toBeNull();
    expect(screen.getByText('会计专硕复试专业课')).toBeTruthy();
  });

  it('offer another try when they did not come', async () => {
    let lost = true;
    const answer = ({ url }: Request) =>
      lost && url.includes('RecommendCourse') ? Response.json({ code: 500 }) : undefined;
    const { screen, tap } = await openHome({ answer });
    // A failed request must not look like an empty list, which would tell the student that there
    // are no courses.
    expect(screen.queryByText('暂无相关课程')).toBeNull();
    lost = false;
    await tap('重新加载');
    expect(screen.getByText('直播课程')).toBeTruthy();
  });

  it('end an expired login without leaving the page', async () => {
    const { answer } = listen('RecommendCourse', () => Response.json({ code: 28004 }));
    const app = await openHome({ signedIn: student, answer });
    // Exactly one message is expected; getAllByText with a length catches a second one.
    expect(app.screen.getAllByText('登录失效，请重新登录')).toHaveLength(1);
    expect(app.screen.getByRole('button', { name: '重新登录' })).toBeTruthy();
    expect([storage.get('token'), storage.get('user')]).toEqual([undefined, undefined]);
    // Time for a delayed redirect to show itself, if there were one.
    await app.pass(4000);
    expect(outcome(app)).toBe('pages/index/index');
  });

  it('show what was claimed and booked, here or on the page of the course', async () => {
    const { screen, pass } = await openHome({ signedIn: student });
    const claimed = () => screen.getAllByText('已领取').length;
    expect(claimed()).toBe(1);
    // Calls the page's member from outside, as another page would after a claim. The number counts
    // and the string "103" does not, so the claimed courses go from 1 to 2.
    callMember(findPage('/pages/index/index'), 'updateUserCourseStatus', 102);
    // @ts-expect-error The compiler refuses an id of the wrong type, and the page ignores it.
    callMember(findPage('/pages/index/index'), 'updateUserCourseStatus', '103');
    await pass(0);
    expect(claimed()).toBe(2);
  });

  it('show what was booked and claimed in the lists behind "更多"', async () => {
    const app = await openHome({ signedIn: student });
    const { screen, tap, userBack, settle } = app;
    // Cards share the same button labels, so the button is looked for inside the article that
    // holds the card's title. If no article is found nothing is clicked, and the counts below
    // fail.
    const tapIn = async (card: string, name: string) => {
      const article = screen.getAllByText(card)[0]?.closest('article');
      if (article) within(article).getByText(name).click();
      await settle();
    };
    await tap('更多直播课程');
    await tapIn('数列与等差等比的快解', '立即预约');
    await userBack();
    expect(screen.getAllByText('已预约')).toHaveLength(1);

    await tap('更多福利好课');
    await tap('数学');
    await tapIn('数学公式 21 天打卡', '立即领取');
    await userBack();
    // The free courses need one more step back than the live classes did before the home tab is on
    // top again.
    await userBack();
    expect(screen.getAllByText('已领取')).toHaveLength(2);
  });
});

it('shows the prices of Apple’s store while the app sells through it', async () => {
  // Both conditions matter here: the configuration turns the store on, and the platform is ios.
  // The course then opens with showBtn=0, where the table of controls expects 1.
  const { answer } = listen('paymentConfig', () => Response.json({ code: 200, data: { useAppleIap: true } }));
  const app = await openHome({ device: { platform: 'ios' }, answer });
  expect(app.screen.getByText('1948')).toBeTruthy();
  expect(app.screen.queryByRole('button', { name: '更多福利好课' })).toBeNull();
  await app.tap('管综全程系统班');
  expect(outcome(app)).toMatch(/id=155 showBtn=0$/);
});

it.each([
  ['registered', ['3d9fa2c47b1e48d0a6f5e8c2b7904d13']],
  ['unregistered', []],
] as const)('binds a phone that is %s for messages', async (push, bound) => {
  const { heard, answer } = listen('addCidById');
  await openHome({ signedIn: student, device: { push }, answer });
  // The unregistered phone must cause no call at all, not one with an empty id.
  expect(heard).toEqual(bound);
});

it('marks the messages while there are unread ones, and counts those of a person', async () => {
  // The answer function reads both variables at every request, so changing one alters the next
  // refresh.
  let [unread, ofPeople] = [3, 2];
  const { screen, shell, settle } = await openHome({
    signedIn: student,
    answer({ url }) {
      if (url.includes('getUnReadChatNum')) return Response.json({ code: 200, data: unread });
      return url.includes('getAllNotRead') ? Response.json({ code: 200, data: ofPeople }) : undefined;
    },
  });
  const messages = () => screen.getByRole('button', { name: /通知/ }).textContent.trim();
  const hasDot = () => screen.queryByRole('img', { name: '有新内容' }) !== null;
  // Messages of a person win: with 2 of them the button shows the number and no dot, although 3
  // are unread. Once they are 0, the 3 unread ones bring the dot.
  expect([messages(), hasDot()]).toEqual(['2 通知', false]);
  ofPeople = 0;
  await shell.pullDown();
  await settle();
  expect([messages(), hasDot()]).toEqual(['通知', true]);
  unread = 0;
  await shell.pullDown();
  await settle();
  expect(hasDot()).toBe(false);
});

it('opens the banner that has the focus, however long it has had it, and turns again afterwards', async () => {
  const app = await openHome();
  const banner = () => app.screen.getByRole('button', { name: /共 7 个$/ });
  app.screen.getByRole('button', { name: '财会证书' }).focus();
  // Without delay: null, user-event waits on a timer between keys, and under simulated time nobody
  // would advance it.
  await userEvent.keyboard('{Tab}', { delay: null });
  await app.pass(30_000);
  await userEvent.keyboard('{ArrowRight}', { delay: null });
  await app.pass(30_000);
  // The second banner after one ArrowRight proves that the first stood still for 30 s, and that
  // the focus survived the change of picture.
  expect([banner().ariaLabel, document.activeElement]).toEqual(['全真模考，第 2 个，共 7 个', banner()]);
  await userEvent.keyboard('{Tab}', { delay: null });
  await app.pass(5000);
  expect(banner().ariaLabel).toMatch('第 3 个');
  // Goes back to the banner, which holds the third picture by now, returns to the second and opens
  // that one.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{ArrowLeft}{Enter}', { delay: null });
  await vi.dynamicImportSettled();
  await app.settle();
  expect(outcome(app)).toBe('pages/examList/examList');
});

it('forgets a student who has no login any more', async () => {
  // A user is stored but no token, so the start itself has to clear the record.
  await openHome({ stored: { user: '{"userOpenid":"qrv100001"}' } });
  expect(storage.get('user')).toBeUndefined();
});

it('refreshes the lists for a signed-in student only', async () => {
  const { heard, answer } = listen('RecommendCourse');
  const app = await openHome({ signedIn: student, answer });
  await app.shell.pullDown();
  await app.settle();
  // One request from opening the tab and one from pulling down.
  expect(heard).toHaveLength(2);
  // The token disappears from storage without the page being told, so the next pull has to look
  // again. It sends nothing, and the count stays at 2.
  storage.remove('token');
  await app.shell.pullDown();
  await app.settle();
  expect([heard.length, outcome(app)]).toEqual([2, '请先登录哦~']);
});
