/*
 * Drives the mock exam hub through the whole app, from the running and coming papers to the
 * reports, the most-missed questions and the past papers. The tests find content by the headings
 * of its sections and read the route and message after a tap from `outcome`. Several tests keep
 * the service's reply in a variable that they change midway, to see what the hub makes of a later
 * answer. Time is set with `now` and moved on with `pass`.
 */
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it, vi } from 'vitest';
import { storage } from '@/platform/storage';
import { examDraftKey } from '@/questions/papers/examPaper';
import { emit } from '@/shell';

// A Monday morning: Saturday's full exam and last Wednesday's test are running.
const openHub = (options: AppOptions = {}) =>
  openApp({ at: '/pages/examList/examList', signedIn: student, ...options });

/**
 * Answers requests that match `part` with the same data every time. Tests whose reply must change
 * call `listen` themselves.
 */
const replies = (part: string, data: unknown, code = 200) =>
  listen(part, () => Response.json({ code, data })).answer;

const section = (title: string) =>
  [...document.querySelectorAll('section')].find((one) => one.querySelector('h2')?.textContent === title);
/**
 * Gives an empty list if the section is missing, so a check that something is absent from it
 * passes then too.
 */
const rows = (title: string) =>
  [...(section(title)?.querySelectorAll('li') ?? [])].map(({ textContent }) => textContent);
const firstRow = (title: string) => section(title)?.querySelector('li button')?.textContent.trim() ?? '';

it('shows what runs and what comes, and leads to each', async () => {
  const app = await openHub();
  expect(rows('正在进行')).toHaveLength(2);
  expect(rows('正在进行')[0]).toMatch(/管综.*内可进入.*去考试/);
  expect(rows('即将开始')).toHaveLength(2);
  await app.tap(firstRow('即将开始'));
  expect(outcome(app)).toMatch(/^pages\/examList\/examSubscribe\/examSubscribe exam=.*"timeStamp":\d+/);
  await app.userBack();
  await app.tap(firstRow('正在进行'));
  expect(outcome(app)).toMatch(/^pages\/examList\/examDetails\/examDetails exam=.*"version":1/);
});

// The deadline lies one millisecond after the epoch, so the time is long up. The draft has no
// session and no questions and would fail `validExamDraft`, but the hub lists it all the same, as
// the third row beside the two running papers.
it('shows an exam that was begun on this phone, though its paper has ended long ago', async () => {
  const paper = { id: 1001, name: '去年的模考', version: 1, totalTime: 180 };
  const draft = { version: 1, owner: 'qrv100001', paperId: 1001, paper, startedAt: 0, deadline: 1 };
  const app = await openHub();
  storage.set(examDraftKey('qrv100001', 1001), draft);
  // The draft is stored after the app has opened, so the hub must be started again to read it.
  await app.shell.relaunch('/pages/examList/examList');
  await app.settle();
  expect(rows('正在进行')).toHaveLength(3);
  await app.tap(/^去年的模考考试时间已到，请进入交卷继续/);
  expect(outcome(app)).toMatch(/^pages\/examList\/examDetails\/examDetails exam=.*"id":1001/);
});

it('marks a booked paper, and lets the student in when it begins', async () => {
  const app = await openHub({ now: '2026-03-11 18:59' });
  // The row's text runs the name and the date together; what stands before the year is the name.
  const [name = ''] = firstRow('即将开始').split('2026');
  await app.tap(firstRow('即将开始'));
  await app.tap('预约考试');
  await app.userBack();
  expect(firstRow('即将开始')).toMatch(/1分钟后开始，已预约$/);
  // The paper starts in one minute, so 66 seconds take the clock past the start. The row must then
  // move from one section to the other without a reload.
  await app.pass(66_000);
  expect(rows('正在进行').join()).toContain(name);
  expect(rows('即将开始').join()).not.toContain(name);
});

// The first reply says that the paper was not sat. The next one, fetched on the tap, says that it
// was, so the tap leads to report 77 instead of the exam.
it('opens the report of a paper that was sat, and offers that paper no more', async () => {
  let reply = () => Promise.resolve(Response.json({ code: 200, data: null }));
  const app = await openHub({ answer: listen('getUserTestByPaperId', () => reply()).answer });
  expect(rows('正在进行')[0]).toMatch(/去考试/);
  const sat = () => Response.json({ code: 200, data: { id: 77 } });
  reply = () => Promise.resolve(sat());
  await app.tap(firstRow('正在进行'));
  expect(outcome(app)).toBe('pages/examRecord/paperDetail/paperDetail id=77');

  // The reply now takes a second, which leaves time to look at the row before it arrives. Even
  // then the row must not offer the exam again.
  reply = () => new Promise((resolve) => setTimeout(() => resolve(sat()), 1000));
  await app.userBack();
  expect(rows('正在进行')[0]).not.toMatch(/去考试/);
  await app.pass(1000);
  expect(rows('正在进行')[0]).toMatch(/已交卷看报告/);
  await app.tap('往期各科模考测评');
  await app.tap(/2026-02-28/);
  await app.pass(1000);
  expect(outcome(app)).toBe('pages/examRecord/paperDetail/paperDetail id=77');
});

// At 18:44 the start is 16 minutes away, one too many for printing. A minute later the limit of 15
// minutes is reached and the same button opens the paper.
it('prints a coming paper only shortly before it starts', async () => {
  const app = await openHub({ now: '2026-03-11 18:44' });
  const [print] = app.screen.getAllByRole('button', { name: /^打印试卷/ });
  print?.click();
  await app.settle();
  expect(outcome(app)).toBe('请联系客服领取试卷提前打印或考前15分钟可打印');
  await app.pass(60_000);
  // The spy stands in for the browser's new window and records the address; it is restored at the
  // end so that other tests get the real function.
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  print?.click();
  await app.settle();
  expect(opened).toHaveBeenCalledWith(expect.stringMatching(/^blob:/));
  opened.mockRestore();
});

// The first question has the id 0, which must be handed on like any other id. The pattern also
// depends on the order of the fields in the JSON text.
it('shows five most-missed questions and hands one on with what the review needs', async () => {
  const missed = Array.from({ length: 7 }, (_, index) => ({
    paperName: `模考${index}`,
    section: '数列',
    accuracy: 41.5,
    queId: index,
  }));
  const app = await openHub({ answer: replies('findTwoPaperTestAccuracy', missed) });
  expect(rows('近期模考高频错题top5')).toHaveLength(5);
  await app.tap(/^1\.模考0/);
  expect(outcome(app)).toMatch(/easyErrorQue queinfo=.*"queId":0.*"pagePath":"examList","isUserInput":0/);
});

/**
 * Undefined if no period is marked.
 */
const shownPeriod = () =>
  document.querySelector('[aria-label="时间"] [aria-checked="true"]')?.textContent.trim();

// The failed request for two months must leave the mark on three, since those are the figures
// still on the page. The event then brings the hub back to one month and to the new figures, where
// a success rate of 0.98 reads as 98%.
it('marks a period only together with its figures, and comes back to one month with a new exam', async () => {
  let answer = () => Response.json({ code: 200, data: { examName: null } });
  const app = await openHub({ answer: listen('getUserTestDataByTimePeriod', () => answer()).answer });
  expect(app.screen.getByText('近1月暂无考试')).toBeTruthy();
  await app.tap('近3月');
  expect(app.screen.getByText('近3月暂无考试')).toBeTruthy();
  answer = () => Response.json({ code: 500, data: {} });
  await app.tap('近2月');
  expect(shownPeriod()).toBe('近3月');

  const latestTest = { paperScore: 151, examRank: 9, examUserNums: 800 };
  const data = { latestTest, examName: ['模考'], scoreList: [151], successList: [0.98] };
  answer = () => Response.json({ code: 200, data });
  emit('updateExamReport', undefined);
  await app.settle();
  expect(shownPeriod()).toBe('近1月');
  expect(section('近期模考报告')?.textContent).toMatch(/151分.*9\/800/s);
  await app.pass(500);
  expect(app.screen.getByRole('img', { name: '模考：151分，击败98%的学员' })).toBeTruthy();
});

// The chosen subject outlives leaving the list. When it is opened again with a third paper, the
// filter applies to the new list at once and leaves just that one.
it('filters past papers, also those that a later look brings', async () => {
  const paper = (name: string, category: string, subject = '管综综合') => ({
    id: name,
    name,
    category,
    subject,
  });
  let past = [paper('甲', '模考'), paper('乙', '周测', '管综数学')];
  const answer = listen('getBefPaperByMajor', () => Response.json({ code: 200, data: past })).answer;
  const app = await openHub({ answer });
  // The first character of a button's text is enough, as each test paper has a name of one
  // character.
  const names = () =>
    [...document.querySelectorAll('.papers button')].map(({ textContent }) => textContent.trim()[0]);
  await app.tap('往期各科模考测评');
  expect(names()).toEqual(['甲', '乙']);
  await app.tap('考试科目');
  await app.tap('管综逻辑');
  expect(app.screen.getByText('暂无相关试卷')).toBeTruthy();

  await app.userBack();
  past = [...past, paper('丙', '周测', '管综逻辑')];
  await app.tap('往期各科模考测评');
  expect(names()).toEqual(['丙']);
  expect(app.screen.getByRole('button', { name: '考试科目：管综逻辑' })).toBeTruthy();
});

// A failed request must not look like an empty list, so the text for "no papers" has to be absent
// beside the error. The retry succeeds because `code` is read anew for each reply.
it('can be loaded again when the papers did not come', async () => {
  let code = 500;
  const { answer } = listen('getRecPaperByMajor', () =>
    Response.json({ code, data: { alreadyPapers: [{ id: 1, name: '甲' }] } }),
  );
  const app = await openHub({ answer });
  expect(app.screen.getByText('网络异常，请重试')).toBeTruthy();
  expect(app.screen.queryByText('暂无试卷')).toBeNull();
  code = 200;
  await app.tap('重新加载');
  expect(rows('正在进行')[0]).toMatch(/^甲/);
});

// Without a paper there is nothing to start or to reload, so neither button may appear.
it.each(['examDetails', 'examSubscribe'])('%s says so when its address names no paper', async (page) => {
  const { screen } = await openApp({ at: `/pages/examList/${page}/${page}`, signedIn: student });
  expect(screen.getByText('试卷参数无效，请返回重新进入')).toBeTruthy();
  expect(screen.queryByRole('button', { name: /考试|重新加载/ })).toBeNull();
});
