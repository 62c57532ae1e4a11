// Tests of the error book, the collection, and the practice of their questions.
import { storage } from '@/platform/storage';
import { back } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { errorEntries } from '@server/exam/books/errorBook';
import { reexamineBank } from '@server/exam/reexamine/reexamineBanks';
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

const errors = '/pages/practiceReexamine/errorQueList/errorQueList';
const collected = '/pages/practiceReexamine/collectQueList/collectQueList';

const open = (at: string, options: AppOptions = {}) => openApp({ at, signedIn: student, ...options });

/**
 * Reads the ids from the labels of the remove buttons: "移除题目：题目410002" gives 410002. This works
 * only while the ids have six digits and stand at the end of the label.
 */
const shownIds = ({ screen }: App) =>
  screen
    .queryAllByLabelText(/^移除题目/)
    .map((button) => Number(button.getAttribute('aria-label')?.slice(-6)));

/**
 * `getByRole` throws unless exactly one button matches, so every name also asserts that the button
 * is there at that moment.
 */
async function press(app: App, ...names: (string | RegExp)[]) {
  for (const name of names) {
    app.screen.getByRole('button', { name }).click();
    await app.pass(800);
  }
}

/**
 * The filter is found by the label it shows at present, such as 默认 for a sort order that has not
 * been touched.
 */
async function choose(app: App, filter: string | RegExp, name: string) {
  await press(app, filter);
  app.screen.getByRole('radio', { name }).click();
  await app.pass(100);
}

const accounting = reexamineBank('财务会计').questions.filter(({ id }) => id <= 410016);

/** Fills the error book with sixteen accounting questions in the order of their bank. */
const fullBook: AppOptions['records'] = (store) => {
  // The sample student's own entries go first, so that the counts and pages below depend on these
  // sixteen alone.
  const book = store.of(errorEntries);
  for (const { id } of book.where()) book.remove(id);
  // All entries share one time, so their order of insertion decides. Adding them in reverse makes
  // the list follow the bank.
  for (const { id: queId } of accounting.toReversed()) {
    const answeredAt = '2026-03-01 08:00:00';
    const error = { myAnswer: '', errorTime: answeredAt, answeredAt, errorNum: 1, isCorrect: 0 } as const;
    book.add({ userOpenid: 'qrv100001', bank: '财务会计', queId, ...error });
  }
};

/**
 * The `msg` stands for a technical text of the service, which the pages have to replace by their
 * own words.
 */
const failing = () => Response.json({ code: 500, msg: 'NullPointerException' });

it('narrows by the chapters of the chosen subject, and begins anew with every subject', async () => {
  const { bodies, answer } = listen('quePage');
  const app = await open(`${errors}?selType=考研初试`, { answer });
  await choose(app, /^科目/, '成本与管理会计');
  await choose(app, '章节', '本量利分析');
  await choose(app, '题型', '多选题');
  await choose(app, '默认', '做错次数少');
  // Rank 3 is the index of 做错次数少 in the `rankList` of the error book. The course type is 考研复试
  // although the address says 考研初试.
  expect(bodies.at(-1)).toMatchObject({ courseType: '考研复试', chapter: '本量利分析', rank: 3 });
  expect(shownIds(app)).toEqual([440005]);

  await choose(app, /^科目/, '审计');
  // A new subject resets the chapter, the type and the sort order together, since a chapter of the
  // old subject would match nothing in the new one.
  expect(bodies.at(-1)).toMatchObject({ subject: '审计', chapter: '', queType: null, rank: 0 });
  await choose(app, '章节', '审计计划');
  await choose(app, '题型', '论述题');
  await press(app, '练习题目');
  expect(outcome(app)).toBe('暂时没有题目哦');
});

it('skips no question after removals, and removes once for two taps', async () => {
  const { heard, answer } = listen('removeByQueId');
  const app = await open(errors, { records: fullBook, answer });
  // This click is not waited for, so the next one hits the same question while its removal is
  // under way. Three taps on two questions may therefore cause only two requests.
  app.screen.getByLabelText('移除题目：题目410002').click();
  await press(app, '移除题目：题目410002', '移除题目：题目410005');
  expect([outcome(app), heard.length]).toEqual(['删除成功！', 2]);
  // Eight of the sixteen rows were loaded and two of them removed. In the remaining fourteen, the
  // service's second page begins at the ninth, so asking for it alone would skip the two questions
  // that moved up into the first page.
  await press(app, '加载更多', '加载更多');
  expect(shownIds(app)).toEqual(
    accounting.map(({ id }) => id).filter((id) => id !== 410002 && id !== 410005),
  );
});

it.each([
  ['quePage', undefined, '题目加载失败'],
  ['getById/25', undefined, '章节加载失败，请稍后重试'],
  ['removeByQueId', '移除题目：题目410001', '删除失败，请稍后再试！'],
  ['getAllQueIdsByItems', '练习题目', '题目加载失败，请重试'],
])('says in its own words that %s has failed', async (call, control, words) => {
  const app = await open(errors, { records: fullBook, answer: listen(call, failing).answer });
  if (control) await press(app, control);
  expect(app.screen.getByText(words)).toBeTruthy();
  // Only a failure of the list itself leaves no rows. In the other cases the first page of eight
  // stays.
  expect(shownIds(app)).toHaveLength(call === 'quePage' ? 0 : 8);
});

it('asks nothing for a guest', async () => {
  // The pattern matches every exam request, so an empty `heard` shows that neither the list nor
  // the practice button asked for anything.
  const { heard, answer } = listen('/api/exam/');
  const app = await openApp({ at: collected, answer });
  expect(app.screen.getByText('请登录后查看题目')).toBeTruthy();
  await press(app, '练习题目');
  expect([outcome(app), heard]).toEqual(['请先登录', []]);
});

it('opens no practice of a filter that was changed meanwhile', async () => {
  // Hands out the promise's resolver, so that the test decides when the reply arrives: after the
  // filter has changed.
  let arrive: (reply: Response) => void = () => {};
  const late = new Promise<Response>((resolve) => (arrive = resolve));
  const app = await open(errors, { answer: listen('getAllQueIdsByItems', () => late).answer });
  await press(app, '练习题目');
  await choose(app, '题型', '判断题');
  arrive(Response.json({ code: 200, data: { records: [{ queId: 410001, queType: '单选题' }] } }));
  await app.pass(500);
  // The outcome is still the list's own route, without its leading slash, so the late reply has
  // opened no practice.
  expect(outcome(app)).toBe(errors.slice(1));
});

it('shows a question with the answer that went wrong, and another student their own book', async () => {
  const app = await open(`${errors}?selType=初级会计`);
  await choose(app, '题型', '不定项选择题');
  await press(app, /不定项选择题.*(错误：|已订正)/);
  expect(app.screen.getByText(/^我的答案/).textContent).toMatch(/[A-D]/);
  // The account changes while the detail page lies over the list, so the list has to notice it on
  // return and drop the rows of the first student.
  await app.switchAccount('13800000005');
  await back();
  await app.pass(500);
  expect(app.screen.getByText('当前目录下暂无题目')).toBeTruthy();
});

it('no longer lists a question that was released on its detail page', async () => {
  const app = await open(collected);
  const [released, ...others] = shownIds(app);
  app.screen.getAllByRole('listitem')[0]?.querySelector('button')?.click();
  await app.pass(800);
  await press(app, /收藏/, '返回');
  // The other rows are only required to be contained, because a further question may move up into
  // the freed place.
  expect(shownIds(app)).toEqual(expect.arrayContaining(others));
  expect(shownIds(app)).not.toContain(released);
});

it('writes every outcome back to the error book, whose list shows them', async () => {
  const { bodies, answer } = listen('answerAddBatch');
  const app = await open(errors, { records: fullBook, answer });
  await choose(app, '题型', '判断题');
  await press(app, '练习题目');
  // The right answer is looked up in the bank, so that the second question is surely answered
  // right while the first gets a wrong A.
  const right = accounting.find(({ id }) => id === 410012)?.rightAnswer ?? '';
  await press(app, /^A/, new RegExp(`^${right}`), '交卷并查看结果');
  expect(bodies).toMatchObject([
    [
      { queId: 410002, myAnswer: 'A', errorNum: 1, errorType: 'wrong' },
      { queId: 410012, errorNum: 0, errorType: 'partial' },
    ],
  ]);

  // The first step back closes the report, the second leaves the practice, and 确定 confirms that.
  // The list then has to show the new figures: 1 earlier error and 1 new one make 错误：2次.
  await app.userBack();
  expect(app.screen.queryByRole('heading', { name: '练习报告' })).toBeNull();
  await app.userBack();
  await press(app, '确定');
  expect(app.screen.getAllByText(/^(错误：|已订正)/).map((tag) => tag.textContent)).toEqual([
    '错误：2次',
    '已订正',
  ]);
});

it('counts a hand-in once whose reply was lost, and the same errors of the next round again', async () => {
  let losses = 1;
  const app: App = await open(errors, {
    records: fullBook,
    // The service handles the first hand-in completely, and only then is its reply turned into a
    // failure. The store has thus counted what the page believes lost. `losses` falls only for
    // this call, so later hand-ins pass through unchanged.
    answer: (request) =>
      request.url.includes('answerAddBatch') && losses-- > 0
        ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new Error('lost')))
        : undefined,
  });
  const errorNum = () => app.service.store.of(errorEntries).find({ queId: 410002 })?.errorNum;
  const round = ['练习题目', /^A/, /^A/, '交卷并查看结果'];
  await choose(app, '题型', '判断题');
  await press(app, ...round);
  await app.screen.findByText('交卷尚未确认，请重试');
  await press(app, '重试交卷');
  // The count goes from 1 to 2 although the hand-in was sent twice, so the retry must be
  // recognisable as the same one. The next round has identical answers and still has to count,
  // which gives 3.
  expect(errorNum()).toBe(2);
  await app.userBack();
  await press(app, '返回', '确定', ...round);
  expect(errorNum()).toBe(3);
});

it('gives a collected question its share, and counts it in the collection alone', async () => {
  const { heard, answer } = listen('answerAddBatch');
  const app = await open(`${collected}?selType=初级会计`, { answer });
  await choose(app, '题型', '多选题');
  await choose(app, '章节', '概述');
  expect(app.screen.queryByText(/^(错误：|已订正)/)).toBeNull();
  await press(app, '练习题目');
  expect(app.screen.queryByRole('button', { name: /收藏/ })).toBeNull();
  await press(app, /^A/, /^B/, '交卷');
  expect(app.screen.getByText('客观题正确率').parentElement?.textContent).toContain('66.7%');
  await app.userBack();
  await press(app, '返回', '确定');
  // The partly right answer adds an error to the collection's own row, and the empty `heard` shows
  // that the error book was not written.
  expect([app.screen.getByText(/^错误：/).textContent, heard]).toEqual(['错误：1次', []]);
});

it('opens a long book with one request, and fetches what was skipped when the student wants to hand in', async () => {
  const { heard, bodies, answer } = listen('getQueById');
  const app = await open(errors, { records: fullBook, answer });
  await press(app, '练习题目');
  expect(bodies).toMatchObject([{ queIdList: { length: 10 } }]);
  await press(app, '答题卡', '交卷并查看结果');
  expect(app.screen.getByText('请先等待题目加载完成')).toBeTruthy();
  // The first request named ten of the sixteen questions. Six more requests follow for the six
  // left over, seven in all. Polling waits for them, as their number is not tied to a fixed time.
  await expect.poll(() => heard.length).toBe(7);
  await press(app, '交卷并查看结果');
  expect(app.screen.getByText('请先完成所有客观题后再交卷')).toBeTruthy();
});

it.each<[string, (app: App) => Promise<unknown>]>([
  ['a reload', ({ reload }) => reload()],
  [
    'a tapped notification',
    async (app) => {
      await app.shell.switchTab('/pages/messageList/messageList');
      await app.shell.push(errors);
      await press(app, '练习题目');
    },
  ],
  [
    'a change of the list',
    async (app) => {
      // The removal makes the list differ from the one the practice began with, and the draft must
      // be found all the same.
      const book = app.service.store.of(errorEntries);
      book.remove(book.find({ queId: 410016 })?.id ?? 0);
      await app.shell.switchTab('/pages/messageList/messageList');
      await app.shell.push(errors);
      await press(app, '练习题目');
    },
  ],
])('keeps the answers of a redo over %s', async (_, interrupt) => {
  const app = await open(errors, { records: fullBook });
  await press(app, '练习题目', /^A/);
  await interrupt(app);
  // The practice resumes after the answered question, so one step back is needed to see that A is
  // still chosen.
  await press(app, '继续练习', '上一题');
  expect(app.screen.getByRole('button', { name: /^A/, pressed: true })).toBeTruthy();
});

it('gives the answers of a redo up only when the student has agreed to it', async () => {
  const drafts = () => storage.keys().filter((key) => key.startsWith('qrv:practice'));
  const app = await open(errors, { records: fullBook });
  await press(app, '练习题目', /^A/, '返回');
  expect(outcome(app)).toContain('未交卷题目的做题记录不会被保存哦~');
  // Asking alone must not delete anything: the draft is still stored while the dialog is open and
  // goes only with 确定.
  expect(drafts()).toHaveLength(1);
  await press(app, '确定');
  expect(drafts()).toEqual([]);
});

// The cases are an empty selection, a question without its type, and a source that is neither the
// error book nor the collection.
it.each([
  [{ type: 'error', records: [] }, '题目信息缺失，请返回重新选择'],
  [{ type: 'error', records: [{ queId: 410001 }] }, '题目信息缺失，请返回重新选择'],
  [{ type: 'other', records: [{ queId: 410001, queType: '单选题' }] }, '题目来源异常'],
])('practises nothing of %j', async (queinfo, words) => {
  const { screen } = await open(pageUrl('/pages/practiceReexamine/answerQueOne/answerQueOne', { queinfo }));
  expect(screen.getByText(words)).toBeTruthy();
});
