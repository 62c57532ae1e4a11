/*
 * Opens the study data page in the running app, taps through it as a student would, and compares
 * what is on the screen or where the app ends up. A test that needs special replies passes its own
 * `answer`, which returns undefined for the requests that it leaves to the usual replies. Several
 * tests hand out their replies one after the other, so the number and order of the requests matter
 * to them.
 */
import { storage } from '@/platform/storage';
import { pageUrl } from '@/utils/pageUrl';
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { within } from '@testing-library/dom';
import { expect, it } from 'vitest';

const page = '/pages/practice/studyData/studyData';
const openStudyData = (query: Record<string, string> = {}, answer?: AppOptions['answer']) =>
  openApp({ at: pageUrl(page, query), signedIn: student, answer });

const selected = () =>
  [...document.querySelectorAll('.filter [aria-current]')].map(({ textContent }) => textContent);

it('shows the state of the examination, and how the mock exams went', async () => {
  const app = await openStudyData();
  const { screen, tap } = app;
  expect(screen.getByRole('img', { name: /^03\.03：数学\d+题，逻辑\d+题；.*今日：/ })).toBeTruthy();
  // The label of the chart joins its exams with "；", so the number of pieces is the number of
  // exams in the trend.
  const exams = () => screen.getByRole('img', { name: /击败/ }).getAttribute('aria-label')?.split('；') ?? [];
  const ofOneMonth = exams().length;
  await tap('近3月');
  expect(exams().length).toBeGreaterThan(ofOneMonth);
  await tap(/\d\d\.\d\d$/);
  expect(outcome(app)).toMatch(/paperDetail id=\d+$/);
});

it('names the weakest chapter of a subject, and opens its points', async () => {
  const { screen, tap } = await openStudyData();
  await tap('逻辑');
  expect(screen.getByText(/目前最薄弱，正确率\d+%/)).toBeTruthy();
  const tree = within(screen.getByRole('region', { name: '知识点明细' }));
  const points = tree.getAllByText(/^(正确率 .+%|未练习)$/).length;
  const [, other] = tree.getAllByRole('button', { expanded: false });
  other?.click();
  await tap(other?.textContent.trim() ?? '');
  expect(tree.getAllByText(/^(正确率 .+%|未练习)$/)).toHaveLength(points);
});

it('drops what a student no longer waits for', async () => {
  // The promise hands its resolver to `refuse`, so the test decides when the reply for 数学 arrives.
  let refuse = () => {};
  const late = new Promise<Response>((resolve) => {
    refuse = () => resolve(Response.json({ code: 500, msg: '正在维护' }));
  });
  const { screen, tap, settle } = await openStudyData({}, ({ url }) =>
    new URL(url).searchParams.get('subject') === '数学' ? late : undefined,
  );
  await tap('数学');
  expect(screen.getByText('正在整理学习数据…')).toBeTruthy();
  await tap('逻辑');
  // The refusal comes only after the student has moved on to 逻辑. If the page still listened to the
  // earlier request, the error would replace the figures of 逻辑.
  refuse();
  await settle();
  expect(screen.getByText(/目前最薄弱/)).toBeTruthy();
  expect(screen.queryByText(/正在维护/)).toBeNull();
});

it('remembers the category of each account', async () => {
  const app = await openStudyData();
  await app.tap(/考研初试/);
  await app.tap('税务师');
  expect(storage.get('qrv:study-type:qrv100001')).toBe('税务师');
  expect(selected()).toEqual(['全科']);
  // The page opens again without a query, and it first began with 考研初试, so 税务师 can only come from
  // the storage.
  await app.shell.relaunch(page);
  await app.settle();
  expect(app.screen.getByRole('button', { name: /税务师/ })).toBeTruthy();
  expect(app.screen.getByText('优先巩固')).toBeTruthy();
});

it('starts a practice of a weak chapter', async () => {
  // The first request for the chapter tree gets a reply without an id, which `fetchCatalogueId`
  // refuses. After that the list is empty, `pop` returns undefined, and the second click gets the
  // usual reply.
  const replies = [Response.json({ code: 200, data: {} })];
  const { answer } = listen('getFuShiChapterQueBuild');
  const app = await openStudyData({ classify: '中级会计' }, (request) =>
    request.url.includes('getFuShiChapterQueBuild') ? replies.pop() : answer(request),
  );
  const [practise] = app.screen.getAllByRole('button', { name: '去练习' });
  practise?.click();
  await app.settle();
  expect(outcome(app)).toMatch('章节目录尚未准备好，请从刷题页进入');
  practise?.click();
  await app.settle();
  await app.pass(2000);
  expect(outcome(app)).toMatch(
    /answerQueKz queinfo=\{"classify":"中级会计",.*"pageSize":5,"queTypeId":\d+\}$/,
  );
});

it('opens each record with its own report', async () => {
  // The first three records cover the three kinds of report. The last one has an id with a leading
  // zero, and tapping it must leave the student on this page.
  const records = [
    { id: 4, kind: 'exam', title: '套卷' },
    { id: 5, kind: 'reexamine', title: '复试' },
    { id: 6, kind: 'practice', title: '章节' },
    { id: '06', kind: 'exam', title: '无效' },
  ];
  // This is close to the least that `normalizeStudyData` accepts: the category and subject must
  // match what the page asked for, while the summary and the lists may be empty. Six chapters are
  // enough for the last one to stay hidden until the list is expanded.
  const overview = {
    schemaVersion: 1,
    classify: '考研复试',
    subject: '全科',
    summary: {},
    daily: [],
    modules: [],
    coverage: Array.from({ length: 6 }, (_, index) => ({
      key: `${index}`,
      subject: '财务会计',
      chapter: `第${index + 1}章`,
    })),
    recent: records,
  };
  const reply = () => Response.json({ code: 200, data: overview });
  const app = await openStudyData({ selType: '考研复试' }, listen('studyData/overview', reply).answer);
  await app.tap('展开全部章节');
  expect(app.screen.getByText('第6章')).toBeTruthy();
  expect(app.screen.queryByText('各题型表现')).toBeNull();

  const opened = [];
  for (const { title } of records) {
    await app.tap(title);
    opened.push(outcome(app));
    // The record with the invalid id opens no page, so there is nothing to go back from.
    if (app.shell.stack.value.length > 1) await app.userBack();
  }
  expect(opened).toEqual([
    'pages/examRecord/paperDetail/paperDetail id=4',
    'pages/practiceReexamine/practiceReport/practiceReport id=5',
    'pages/practice/practiceReport/practiceReport id=6',
    'pages/practice/studyData/studyData selType=考研复试',
  ]);
});

it('keeps the figures when no newer ones come', async () => {
  // The first overview is the usual one, the second fails when the page is pulled down, and from
  // the third on the list is empty, so the retry succeeds.
  const replies = [() => undefined, () => Response.json({ code: 500, msg: '正在维护' })];
  const { screen, tap, shell } = await openStudyData({}, (request) =>
    request.url.includes('overview') ? replies.shift()?.() : undefined,
  );
  await shell.pullDown();
  expect(screen.getByText('知识点掌握')).toBeTruthy();
  await tap('正在维护，点击重试');
  expect(screen.queryByText(/点击重试/)).toBeNull();
});

it('leaves the old exams under their own months when a change of months fails', async () => {
  let isLost = false;
  const { screen, tap } = await openStudyData({}, ({ url }) =>
    isLost && url.includes('overview') ? Promise.reject(new Error('lost')) : undefined,
  );
  // `getByRole` throws unless exactly one such button is checked, so this also proves that the
  // choice is unique.
  const months = () => screen.getByRole('radio', { name: /^近\d月$/, checked: true }).textContent.trim();
  isLost = true;
  await tap('近3月');
  // The exams on the screen still cover one month, so the checked button has to go back to it.
  expect(months()).toBe('近1月');
  isLost = false;
  await tap('近3月');
  expect(months()).toBe('近3月');
});

it('leads who is not signed in to the login page', async () => {
  const app = await openApp({ at: page });
  expect(app.screen.getByText('登录后查看学习数据')).toBeTruthy();
  await app.tap('去登录');
  expect(outcome(app)).toBe('pages/login/login');
});
