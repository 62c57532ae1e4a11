/*
 * Checks the page that lists a student's practices and papers, the reports it leads to, and how it
 * behaves when loads fail or the account changes. Most tests open it signed in through
 * `openRecords`, which can replace the service's replies. They compare the titles drawn in the
 * document, or the page and arguments that `outcome` reports after a tap.
 */
import { openApp, student, teacher, type AppOptions } from '@tests/openApp';
import { listen } from '@tests/listen';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

const openRecords = (answer?: AppOptions['answer']) =>
  openApp({ at: '/pages/practice/doQueRecord/doQueRecord', signedIn: student, answer });

/**
 * Only the first child of a title is read, so anything drawn after the name stays out of the
 * comparison.
 */
const titles = () =>
  [...document.querySelectorAll('.records .title')].map(({ firstChild }) => firstChild?.textContent?.trim());

/** Builds a page of the service's response, with one record. */
const pageOf = (current: number, id: number, pages = 3) =>
  Response.json({ code: 200, data: { records: [{ id, recordName: `练习${id}` }], current, pages } });

it('leads from the newest practice over its report to its wrong questions', async () => {
  const app = await openRecords();
  const count = titles().length;
  expect(count).toBe(15);
  await app.tap('加载更多');
  expect(titles().length).toBeGreaterThan(count);

  const [newest] = app.screen.getAllByRole('button', { name: /查看报告$/ });
  if (newest) newest.click();
  await app.settle();
  expect(app.screen.getByText('考点掌握情况')).toBeTruthy();
  await app.tap('错题解析');
  expect(outcome(app)).toMatch(/queAnalysis recordId=\d+ type=error queIndex=0$/);
});

it('opens each kind of paper with its own report, and keeps both lists', async () => {
  // The papers tell their kind by different fields: `examType` 1 leads to `paperReportKz`, while
  // `examType` 3 and the paper that has only `examTag` 2 lead to `paperDetail`.
  const papers = [
    { id: 7, paperName: '模考', examType: 3 },
    { id: 2, paperName: '初级会计', examType: 1 },
    { id: 1, paperName: '真题', examTag: 2 },
  ];
  const { heard, answer } = listen('userTest/page', () =>
    Response.json({ code: 200, data: { records: papers, current: 1, pages: 1 } }),
  );
  const app = await openRecords(answer);
  const practices = titles();
  await app.tap('试卷');
  await app.tap('模考，查看报告');
  expect(outcome(app)).toBe('pages/examRecord/paperDetail/paperDetail id=7');
  await app.userBack();
  await app.tap('真题，查看报告');
  expect(outcome(app)).toBe('pages/examRecord/paperDetail/paperDetail id=1');
  await app.userBack();
  await app.tap('初级会计，查看报告');
  expect(outcome(app)).toBe('pages/examRecord/paperReportKz/paperReportKz id=2');
  await app.userBack();
  await app.tap('练习');
  expect(titles()).toEqual(practices);
  await app.tap('试卷');
  // After three visits to reports and a change of tab and back, the papers have still been asked
  // for only once, so both lists were kept.
  expect(heard).toEqual(['15 userOpenid=qrv100001']);
});

it('keeps what is shown when more fails, and goes on from there', async () => {
  // The replies are used up in order: the first load, a request for more that wrongly gets page 1
  // again and must count as failed, its retry with page 2, and a refresh that fails. After these,
  // `shift` gives undefined and the fallback answers with record 9 as the only page.
  const replies = [
    () => pageOf(1, 1),
    () => pageOf(1, 1),
    () => pageOf(2, 2),
    () => new Response('', { status: 500 }),
  ];
  const { screen, tap, shell } = await openRecords(
    listen('userDoqueRecord/page', () => replies.shift()?.() ?? pageOf(1, 9, 1)).answer,
  );
  await tap('加载更多');
  expect(titles()).toEqual(['练习1']);
  await tap('更多记录加载失败，点击重试');
  expect(titles()).toEqual(['练习1', '练习2']);

  await shell.pullDown();
  // A failed refresh must leave the old rows in place; they are replaced only when the retry
  // succeeds.
  expect(titles()).toEqual(['练习1', '练习2']);
  await tap('记录加载失败，点击重试');
  expect(titles()).toEqual(['练习9']);
  expect(screen.getByText('已显示全部记录')).toBeTruthy();
});

it('never shows the records of one account to another', async () => {
  const { screen, tap, settle, switchAccount, userBack } = await openRecords();
  await tap('试卷');
  screen.getAllByRole('button', { name: /查看报告$/ })[0]?.click();
  await settle();
  // The account changes while a report covers the list, so the page still holds the student's
  // papers when the user goes back. Both tabs are checked, because the practices were loaded for
  // the student as well.
  await switchAccount(teacher);
  await userBack();
  expect(screen.getByText('暂无试卷记录')).toBeTruthy();
  await tap('练习');
  expect(screen.getByText('暂无练习记录')).toBeTruthy();
});

it('asks who is not signed in to do so', async () => {
  const { screen, tap } = await openApp({ at: '/pages/practice/doQueRecord/doQueRecord' });
  expect(screen.getByText('请登录后查看做题记录')).toBeTruthy();
  await tap('去登录');
  expect(screen.getByText('账号密码登录')).toBeTruthy();
});
