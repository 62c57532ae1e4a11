/*
 * Runs the essay tab against a simulated service, from the rules of its form to the stored job,
 * the credits and the notice to the teacher. Most cases open the tab with `openTab`, fill in the
 * form and hand it in, then compare the screen with the service's store. Several lose the response
 * to `addJobReduceNum`, so that the app cannot know whether the job was stored and a credit taken.
 * They check that a retry neither doubles the job nor loses what the student typed. Tests change
 * the store directly to play staff, a teacher or another device.
 */
import { noCredits } from '@/features/essays/credits';
import { credits } from '@server/exam/essays/essayCredits';
import { jobs } from '@server/exam/essays/essayJobs';
import { notices } from '@server/system/notices';
import { fireEvent } from '@testing-library/dom';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { describe, expect, it } from 'vitest';
import { missingInput, readForm, teacherQueryFor } from './essayForm';

/**
 * The options come last and replace the defaults, even with undefined: `signedIn: undefined` opens
 * the tab for a guest.
 */
const openTab = (options: AppOptions = {}) =>
  openApp({
    at: '/pages/essayCorrect/essayCorrect',
    signedIn: student,
    device: { pictures: 'sample' },
    ...options,
  });

async function taps({ tap }: App, ...names: string[]) {
  for (const name of names) await tap(name);
}

/**
 * Declines the consent, which ties the job to the chosen teacher unless that is "系统分配". The text
 * has a line break and two characters that need escaping in markup.
 */
async function fillFineForm(app: App, teacher = '周老师') {
  await taps(app, '选择类型', '199北京', '系统提供题目年份', '2025年真题', '系统提供题目类型', '论说文');
  await taps(app, '选择教师', teacher, '不同意');
  await app.tap('上传图片附件');
  await app.type('作文内容', 'a<b{Enter}&');
}

const field = ({ screen }: App) => screen.getByLabelText<HTMLTextAreaElement>('作文内容').value;
const newestJob = ({ service }: App) => service.store.of(jobs.fine).find({});
const teachersNotice = ({ service }: App) => service.store.of(notices).find({ userOpenid: 'qrv100002' })?.msg;

/**
 * Passes the checks of a fine form up to the photos, which it lacks. The rows that spread it spoil
 * or change single members, so the order of the checks decides which words appear.
 */
const filled = { apprType: '199北京', sysYear: '2025', sysType: '论说文', tchOpenid: 't', essay: '文' };

it.each([
  [{}, '请选择教师'],
  [{ ...filled, sysYear: '' }, '请将信息填写完整！'],
  [{ ...filled, mode: 'simple' }, '请选择所跟老师'],
  [{ ...filled, mode: 'simple', followTch: '其他', otherFollowTch: ' ' }, '请填写所跟老师的名字'],
  [{ ...filled, essay: ' \n' }, '请输入文本内容哦~'],
  [{ ...filled, mode: 'simple', followTch: '周', essay: '' }, '请先上传图片附件！'],
])('refuses the form %j with "%s"', (form, words) => {
  expect(missingInput(readForm(form))?.content).toBe(words);
});

// The first kind matches the pattern for a whole region, so the region is sent and the area stays
// empty. "199北京" loses its first three characters, while "396旱区" is in the list of kinds that are
// sent whole.
it.each([
  ['199水区通选', '', '水区'],
  ['396旱区', '396旱区', ''],
  ['英语二', '英语二', ''],
  ['199北京', '北京', ''],
  ['', '', ''],
])('asks for the teachers of "%s" by area "%s" and region "%s"', (kind, tchArea, regionType) => {
  expect(teacherQueryFor(kind)).toEqual({ tchName: '', tchArea, regionType });
});

it('hands in a fine essay, tells the teacher, and keeps the choices for the next one', async () => {
  const app = await openTab();
  await fillFineForm(app);
  await app.tap('上传作业');
  expect(outcome(app)).toBe('上传成功');
  // The typed `a<b`, line break and `&` are stored as markup. `roborder` is 3 because the consent
  // was declined for a named teacher.
  expect(newestJob(app)).toMatchObject({
    apprContext: 'a&lt;b<br />&amp;',
    tchOpenid: 'qrv100002',
    roborder: 3,
  });
  expect(teachersNotice(app)).toBe('林知夏上传了新的199北京精批作业，请尽快到后台批改');
  // The account starts with 3 Chinese credits, and this job has taken one.
  expect(app.screen.getByText('中文2次，英文3次')).toBeTruthy();
  expect(app.screen.getByLabelText('作文内容')).toHaveProperty('value', '');
  expect(app.screen.getByText('199北京')).toBeTruthy();
});

it('leaves a job for system assignment free without the consent, and tells nobody', async () => {
  const sent = listen('pushAndSaveMsgCenter');
  const app = await openTab({ answer: sent.answer });
  await fillFineForm(app, '系统分配');
  await app.tap('上传作业');
  // The consent was declined here too, but `jobFrom` treats a job for system assignment as free,
  // which gives 1 instead of 3.
  expect(newestJob(app)).toMatchObject({ tchName: '系统分配', tchOpenid: '系统分配', roborder: 1 });
  expect(sent.heard).toEqual([]);
});

it('hands in once by itself after a lost response, even after a reload with the last credit gone', async () => {
  // The written type is needed because the callback below refers to `app` inside its own
  // initializer. It runs only once a request is made, when `app` is set.
  const app: App = await openTab({
    records: (store) => store.of(credits).change(1, { chineseNum: 1 }),
    answer: loseReply('addJobReduceNum', () => app),
  });
  await fillFineForm(app);
  await app.tap('上传作业');
  await app.screen.findByText(/上传结果未确认/);
  // The job is already stored although the page calls the result unconfirmed. Its id is compared
  // later, to show that the retry found this job and made no new one.
  const { id } = newestJob(app) ?? {};

  await app.reload();
  // The first try has used up the only credit, so the retry must not be stopped by a check for
  // credits.
  expect(app.screen.getByText('中文0次，英文3次')).toBeTruthy();
  await app.pass(1000);
  expect(outcome(app)).toBe('上传成功');
  expect([field(app), newestJob(app)?.id]).toEqual(['', id]);
});

it('hands in with a credit that staff have given while the tab was open', async () => {
  const app = await openTab({ records: (store) => store.of(credits).change(1, { chineseNum: 0 }) });
  await fillFineForm(app);
  await app.tap('上传作业');
  expect(outcome(app)).toContain('中文批改次数不够，请先充值');
  await app.tap('我知道了');
  // The tab is not told about the new credit. The next tap succeeds only if the credits are read
  // again before the hand-in is refused.
  app.service.store.of(credits).change(1, { chineseNum: 1 });
  await app.tap('上传作业');
  expect(outcome(app)).toBe('上传成功');
});

it('holds the hand-in back while a photo is missing', async () => {
  // `jobFrom` leaves out photos without an address, so a hand-in at this point would lose them
  // without a word.
  const app = await openTab({ answer: listen('uploadImg', () => new Response('', { status: 500 })).answer });
  await fillFineForm(app);
  await app.tap('上传作业');
  expect(outcome(app)).toContain('有图片上传失败，请重试或删除');
});

it('has the photos again after a reload, and uploads them then', async () => {
  let isDown = true;
  // `isDown` is read at each request, so setting it to false lets the later uploads through to the
  // service.
  const { answer } = listen('uploadImg', () => (isDown ? new Response('', { status: 500 }) : undefined));
  const app = await openTab({ answer });
  await app.tap('上传图片附件');
  await app.reload();
  isDown = false;
  // The buttons are collected before the first click, because they disappear as the uploads
  // succeed. The clicks follow one another without waiting, so the four uploads overlap.
  const failed = app.screen.getAllByText('上传失败，重试');
  for (const retry of failed) fireEvent.click(retry);
  await app.settle();
  expect(failed).toHaveLength(4);
  expect(app.screen.queryByText('上传失败，重试')).toBeNull();
});

describe('after a hand-in whose response was lost', () => {
  // Leaves the tab with one stored job, 2 Chinese credits and a result that the student sees as
  // unconfirmed.
  async function handInAndLoseReply(): Promise<App> {
    const app: App = await openTab({ answer: loseReply('addJobReduceNum', () => app) });
    await fillFineForm(app);
    await app.tap('上传作业');
    await app.screen.findByText(/上传结果未确认/);
    await app.settle();
    return app;
  }

  const jobCount = ({ service }: App) => service.store.of(jobs.fine).where().length;

  it('changes the stored essay with a corrected retry, which costs no second credit', async () => {
    const app = await handInAndLoseReply();
    const count = jobCount(app);
    await app.reload();
    await app.type('作文内容', '更正');
    // The text differs from the one sent before, so the app asks whether to change the last job or
    // to add another.
    await taps(app, '上传作业', '修改上一条');
    expect(outcome(app)).toBe('上传成功');
    expect([jobCount(app), newestJob(app)?.apprContext]).toEqual([count, '更正']);
    // 3 credits less 1 for the first try leaves 2, so the corrected retry was free.
    expect(app.screen.getByText('中文2次，英文3次')).toBeTruthy();
  });

  it('adds the next essay, which does not take the place of the first one', async () => {
    const app = await handInAndLoseReply();
    const count = jobCount(app);
    await app.type('作文内容', '另一篇');
    await app.tap('上传作业');
    expect(app.screen.getByText(/另外新增会再扣一次批改次数/)).toBeTruthy();
    await app.tap('另外新增');
    expect(outcome(app)).toBe('上传成功');
    expect([jobCount(app), newestJob(app)?.apprContext]).toEqual([count + 1, '另一篇']);
    // Both jobs are paid for: 3 less 2 leaves 1.
    expect(app.screen.getByText('中文1次，英文3次')).toBeTruthy();
  });

  it('hands nothing in when a notification closes the question, and asks again', async () => {
    const app = await handInAndLoseReply();
    const count = jobCount(app);
    await app.type('作文内容', '更正');
    await app.tap('上传作业');
    // Leaves the tab while the question is still open. Closing it this way must count as no
    // answer, neither as a change nor as an addition.
    await app.shell.switchTab('/pages/messageList/messageList');
    await app.settle();
    expect(app.screen.queryByRole('dialog')).toBeNull();
    await app.shell.switchTab('/pages/essayCorrect/essayCorrect');
    await app.settle();
    expect([jobCount(app), field(app)]).toEqual([count, '更正']);
    await taps(app, '上传作业', '修改上一条');
    expect([jobCount(app), newestJob(app)?.apprContext]).toEqual([count, '更正']);
  });

  it('tells that the essay is stored once the teacher has begun, and keeps the corrected text', async () => {
    const app = await handInAndLoseReply();
    // A job with an `actualName` counts as begun, and from then on a retry no longer changes its
    // text.
    app.service.store.of(jobs.fine).change(newestJob(app)?.id ?? 0, { actualName: '周老师' });
    await app.type('作文内容', '更正');
    await taps(app, '上传作业', '修改上一条');
    expect(outcome(app)).toContain(
      '已经提交成功，后来的修改没有包括在内。如需更正，请在“查看作业”中修改提交',
    );
    await app.tap('我知道了');
    expect([field(app), newestJob(app)?.apprContext]).toEqual(['更正', 'a&lt;b<br />&amp;']);
  });
});

it('keeps the text of an essay that was revoked elsewhere after a lost reply, and hands it in again only after a tap', async () => {
  const app: App = await openTab({ answer: loseReply('addJobReduceNum', () => app) });
  // The mode is chosen first, because `withMode` empties the choices made before it.
  await taps(app, '简批', '选择类型', '199管综', '系统提供题目年份', '2024年真题');
  await taps(app, '系统提供题目类型', '论说文', '所跟老师', '卢岘', '上传图片附件');
  await app.type('作文内容', '正文');
  await app.tap('上传作业');
  await app.screen.findByText(/上传结果未确认/);
  const simpleJobs = app.service.store.of(jobs.simple);
  const revoked = simpleJobs.find({ apprContext: '正文' })?.id ?? 0;
  // The job is gone when the app asks again by itself. Storing it anew then would undo the
  // revocation, so the app has to wait for a tap.
  simpleJobs.remove(revoked);
  await app.pass(1000);
  expect(outcome(app)).toContain('该作业已撤销。如需重新上传，请再点一次“上传作业”');
  await app.tap('我知道了');
  // Gives the app ample time for another try of its own. The store must still have no such job
  // afterwards.
  await app.pass(20_000);
  expect([field(app), simpleJobs.find({ apprContext: '正文' })]).toEqual(['正文', undefined]);
  await app.tap('上传作业');
  expect([outcome(app), field(app)]).toEqual(['上传成功', '']);
  expect(simpleJobs.find({ apprContext: '正文' })).toBeDefined();
});

it('keeps the typed text when the login ends, and shows it to no other account', async () => {
  const ended = listen('addJobReduceNum', () => Response.json({ code: 28004 }));
  const app = await openTab({ answer: ended.answer });
  await fillFineForm(app);
  // Cancels the question that follows the refused request, so the student stays on the tab without
  // a new login.
  await taps(app, '上传作业', '取消');
  expect(field(app)).toBe('a<b\n&');
  await app.switchAccount('13800000005');
  expect(field(app)).toBe('');
  await app.switchAccount(student);
  expect(field(app)).toBe('a<b\n&');
});

it('opens in simple mode for simple credits, and keeps the mode when it reads the credits again', async () => {
  const app = await openTab({
    // With only `favourableNum` above zero, `modeFor` yields simple.
    records: (store) => store.of(credits).change(1, { ...noCredits, favourableNum: 2 }),
  });
  await taps(app, '选择类型', '199管综', '系统提供题目年份', '2024年真题', '系统提供题目类型', '论说文');
  await taps(app, '所跟老师', '其他');
  await app.tap('上传图片附件');
  await app.type('所跟老师的名字', ' 李老师 ');
  await app.tap('上传作业');
  // The typed name is sent without its outer spaces, and the empty text is accepted in simple
  // mode.
  expect(app.service.store.of(jobs.simple).find({})).toMatchObject({ followTch: '李老师', apprContext: '' });

  await app.tap('查看作业');
  // Chinese credits alone would now turn a blank form to fine. The choices left from the last job
  // keep it simple, and the 7 shows that the credits were read again.
  app.service.store.of(credits).change(1, { chineseNum: 5, favourableNum: 7 });
  await app.userBack();
  expect(app.screen.getByText('中文批改：7次')).toBeTruthy();
});

it('follows the credits at a pull-down only as long as nothing is chosen', async () => {
  const app = await openTab();
  await app.tap('简批');
  // Nothing is chosen yet, so the form goes back to fine, which comes first when there are credits
  // for both modes.
  await app.shell.pullDown();
  expect(app.screen.getByText('中文3次，英文3次')).toBeTruthy();
  await taps(app, '简批', '选择类型', '199管综');
  await app.shell.pullDown();
  expect(app.screen.getByText('中文批改：3次')).toBeTruthy();
  expect(app.screen.getByText('199管综')).toBeTruthy();
});

it('turns to simple mode for simple credits that were bought when none were left', async () => {
  // Without credits `modeFor` gives no mode, and the form starts as fine until a purchase decides
  // otherwise.
  const app = await openTab({ records: (store) => store.of(credits).change(1, noCredits) });
  await app.tap('了解课程详情');
  app.service.store.of(credits).change(1, { favourableNum: 1 });
  await app.userBack();
  expect(app.screen.getByText('中文批改：1次')).toBeTruthy();
});

it('appends recognised handwriting to what is typed', async () => {
  const app = await openTab();
  await app.type('作文内容', '开头');
  await app.tap('图片转文本');
  // The `s` flag lets the dot match line breaks, as the recognised text may have several lines.
  expect(field(app)).toMatch(/^开头.+\n$/s);
});

it('offers credits to a student without any, once a day', async () => {
  const app = await openTab({ signedIn: '13800000005' });
  await app.tap('了解课程详情');
  expect(app.shell.stack.value.at(-1)).toMatchObject({
    route: 'pages/shopList/shopDetail/shopDetail',
    query: { id: '7' },
  });
  await app.userBack();
  await app.reload();
  expect(app.screen.queryByText('了解课程详情')).toBeNull();
  // Sixteen hours carry the clock into the next day, when the offer may appear again.
  await app.pass(16 * 3600_000);
  await app.reload();
  expect(app.screen.getByText('了解课程详情')).toBeTruthy();
});

it('shows a guest the example without photos or buttons', async () => {
  const app = await openTab({ signedIn: undefined });
  expect(outcome(app)).toBe('请先登陆');
  await app.tap('查看精批示例');
  expect(app.screen.getByText('文章总评')).toBeTruthy();
  expect(app.screen.queryByText(/图片附件|下载作业PDF|联系TA|给老师打分/)).toBeNull();
});
