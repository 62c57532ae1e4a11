/*
 * Drives the question checking page in a running app as a teacher would, and checks the difficulty
 * texts directly through `formatMathDifficulty`. Each page test opens its own app with `open`;
 * most then narrow the list with `view` and give a verdict with `mark`. What the page sends is
 * read from `listen`, while failing or lost replies come in through the `answer` option. The order
 * of taps matters, because the numbered request bodies count the loads since the page was opened.
 */
import { askingAs } from '@server/asking';
import { within } from '@testing-library/dom';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, teacher, type App, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';
import { opinionParagraph } from '@/features/staff/proofreading';
import { formatMathDifficulty } from './mathDifficulty';

/**
 * The options are spread last, so a test can replace the account or the page as well as add its
 * `answer`.
 */
const open = (options: AppOptions = {}) =>
  openApp({ at: '/pages/systemBg/queCheck/queCheck', signedIn: teacher, ...options });

async function view(app: App, id: number): Promise<void> {
  await app.type('题目 ID 或题干关键词', String(id));
  await app.tap('查询');
  await app.tap(`查看题目 ${id}`);
}

/** Taps a button of the sheet. The tabs of the page have the same names. */
async function mark(app: App, name: string): Promise<void> {
  within(app.screen.getByRole('dialog')).getByRole('button', { name }).click();
  await app.settle();
}

// The stars come from the rounded percentage: "83%" gives 3 × 83 / 100 = 2.49, so two stars, but
// "84%" gives 2.52, so three. Four signs count out of five, which makes "★☆☆☆" 20%. Six signs fit
// no form and are shown as written.
it.each<[unknown, string]>([
  [5, '★★★ · 100%'],
  ['2.00', '★☆☆ · 40%'],
  ['5%', '★☆☆ · 5%'],
  [20, '★☆☆ · 20%'],
  ['50.0 ％', '★★☆ · 50%'],
  ['83%', '★★☆ · 83%'],
  ['84%', '★★★ · 84%'],
  ['⭐\uFE0F⭐\uFE0F', '★★☆ · 67%'],
  ['★☆☆☆', '★☆☆ · 20%'],
  ['★★★☆☆☆', '★★★☆☆☆'],
  ['150%', '150%'],
  [' 3.5 ', '3.5'],
  [0, '0'],
  ['未标注（原书无）', '未标注'],
  [null, '未标注'],
])('shows the difficulty %j as %s', (value, shown) => {
  expect(formatMathDifficulty(value)).toBe(shown);
});

it('sends digits as an id and other words as a stem, and loads nothing while the book page is invalid', async () => {
  const loads = listen('pageByQueCheck');
  const { screen, tap, type } = await open({ answer: loads.answer });
  await type('题目 ID 或题干关键词', ' 007 ');
  await type('原书页码', '2147483647');
  await tap('查询');
  // Body 0 belongs to the load on opening. The book page is the largest that `isValidBookPage`
  // accepts.
  expect(loads.bodies[1]).toMatchObject({ oneCheck: 0, queId: 7, bookPage: 2147483647, chapter: '' });
  await tap('重置筛选');
  await type('题目 ID 或题干关键词', '7个');
  await tap('查询');
  // The reset made load 2, so this search is body 3. An exact match also proves that the empty
  // book page is left out, while the other empty texts are sent.
  expect(loads.bodies[3]).toEqual({
    oneCheck: 0,
    question: '7个',
    pointCode: '',
    bookQueNo: '',
    chapter: '',
    section: '',
    examPoints: '',
  });

  await tap('重置');
  await type('原书页码', '0');
  // Each of these controls would load the list if the book page were valid.
  for (const control of ['下一页', '查询', '显示异常']) await tap(control);
  expect(screen.getByText('请输入有效的原书页码')).toBeTruthy();
  expect(screen.getByText('待核查 · 共 54 题')).toBeTruthy();
  // The opening, two searches and two resets make five loads.
  expect(loads.heard).toHaveLength(5);
});

it('warns of what an incomplete question lacks, and supplies the fixed options', async () => {
  const app = await open();
  await view(app, 310077);
  expect(app.screen.getByRole('region', { name: '待确认' }).querySelectorAll('p')).toHaveLength(4);
  expect(app.screen.getByText('暂无选项，请核对原书或裁图')).toBeTruthy();
  await app.userBack();

  await view(app, 310078);
  expect(app.screen.getByRole('region', { name: '选项' }).textContent).toMatch(
    /原书共用固定选项.*条件（1）充分/,
  );
  // The fixed options count as options, so the warning about empty ones does not apply.
  expect(app.screen.queryByText('待确认')).toBeNull();
});

it('keeps the opinion after a lost response, and stores its corrected text once as plain text', async () => {
  // The arrow function puts off reading `app`, which has no value until `openApp` has finished.
  const app: App = await open({ answer: loseReply('updateById', () => app) });
  const { screen } = app;
  await view(app, 310002);
  await app.type('你的核查意见', '少了负号');
  await mark(app, '显示异常');
  await screen.findByText(/操作结果未确认/);
  await app.settle();
  await app.type('你的核查意见', '<b>少了负号\n第二行');
  await mark(app, '显示异常');
  expect(screen.getByText('暂无匹配题目')).toBeTruthy();

  await app.tap('显示异常');
  await app.tap('查看题目 310002');
  // The new opinion must follow the original remark directly, so the first attempt may not be left
  // beside it. The tag has to appear as typed characters.
  expect(screen.getByRole('region', { name: '原书校对备注' }).textContent).toMatch(
    /更正答案。【核查意见】<b>少了负号第二行$/,
  );
});

it("tells of a colleague's verdict before it is replaced", async () => {
  const app = await open();
  await view(app, 310002);
  await app.type('你的核查意见', '选项C重复');
  const colleague = askingAs(app.service, '13800000003');
  const seen = { id: 310002, oneCheck: 1, oneRemark: opinionParagraph('缺图') };
  // The colleague's verdict is stored while the sheet still shows the older version.
  await colleague('POST /exam/api/exam/queSelectMath/updateById', seen);
  await mark(app, '显示正常');
  app.screen.getByText(/已在别处标记为“显示异常”/);
  app.screen.getByText(/【核查意见】缺图/);

  await mark(app, '显示正常');
  await app.tap('显示正常');
  await app.tap('查看题目 310002');
  // Both opinions must survive, the colleague's first. The `s` flag lets the match run across line
  // breaks.
  app.screen.getByText(/【核查意见】缺图.*【核查意见】选项C重复/s);
});

it('keeps the other questions on the screen while the list loads again after a verdict', async () => {
  const app = await open();
  const next = app.screen.getByRole('button', { name: '查看题目 310005' });
  await app.tap('查看题目 310002');
  await mark(app, '显示正常');
  app.screen.getByText('待核查 · 共 53 题');
  // This is the element found before the verdict, so a list that was emptied and drawn again would
  // fail here.
  expect(next.isConnected).toBe(true);
});

it('shows a failed load in place of the list, and loads it again', async () => {
  let isDown = true;
  const loads = listen('pageByQueCheck', () => (isDown ? Promise.reject(new TypeError('down')) : undefined));
  const { screen, tap } = await open({ answer: loads.answer });
  await screen.findByText('题目加载失败，请重试');
  expect(screen.queryByText('暂无匹配题目')).toBeNull();
  isDown = false;
  await tap('重新加载');
  // At 8 questions a page, the 54 waiting ones fill six pages and part of a seventh.
  expect(screen.getByText('1 / 7 页')).toBeTruthy();
});
