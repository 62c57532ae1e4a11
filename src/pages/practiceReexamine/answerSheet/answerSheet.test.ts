/*
 * Drives the answer sheet through the whole app by its buttons and visible texts, while `listen`
 * records chosen service calls or replaces their replies. All tests but the last table start in
 * `open`, which pushes the sheet over a search page, so that going back has somewhere to lead.
 * Time moves on through `pass`, so a step sees the outcome of the one before it.
 */
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { listen } from '@tests/listen';
import { openApp, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';

const route = '/pages/practiceReexamine/answerSheet/answerSheet';
const sheetOf = (subject: string, chapter: string) =>
  pageUrl(route, { queinfo: { queType: '章节练习', subject, chapter } });

/** The sheet has a 单选题 (B), a 多选题 (ABD) and a 判断题 (A). */
const assets = sheetOf('财务会计', '存货与长期资产');

/**
 * The caller's options are spread last and thus override the start page and the account. The
 * returned `press` lets time pass after each tap, because a later name may belong to a dialog that
 * the earlier tap opens.
 */
async function open(url: PageUrl, options: AppOptions = {}) {
  const app = await openApp({
    at: '/pages/practice/searchQue/searchQue',
    signedIn: '13800000005',
    ...options,
  });
  await push(url);
  await app.pass(400);
  async function press(...names: (string | RegExp)[]) {
    for (const name of names) {
      app.screen.getByRole('button', { name }).click();
      await app.pass(600);
    }
  }
  return { ...app, press };
}

/**
 * These answer every question, but leave B out of the 多选题, whose right answer is ABD. D is tapped
 * before A, and the hand-in still has to read "AD".
 */
const answers = ['单选题第1题，选项B', '多选题第1题，选项D', '多选题第1题，选项A', '判断题第1题，对'];

it('takes letters, judges them as wholes, and leads from its report to the stored analyses', async () => {
  const handIn = listen('saveBrushQueData');
  const { screen, press, userBack } = await open(assets, { answer: handIn.answer });
  // The second tap on C takes the first one back, so the 多选题 counts as unanswered and the hand-in
  // is refused.
  await press(
    '多选题第1题，选项C',
    '单选题第1题，选项B',
    '判断题第1题，对',
    '多选题第1题，选项C',
    '交卷',
    '确定',
  );
  expect(screen.getByText('请先完成所有客观题后再交卷')).toBeTruthy();
  await press(...answers, '交卷', '取消');
  expect(handIn.heard).toEqual([]);

  // Two of three questions are right, hence 0.667: in this course an incomplete "AD" earns
  // nothing.
  await press('交卷', '确定');
  expect(handIn.bodies).toMatchObject([
    {
      userDoqueRecordReexaminationDao: {
        type: 1,
        recordName: '存货与长期资产',
        queRate: 0.667,
        userAns: [{ userAnswer: 'B' }, { userAnswer: 'AD', ifRight: 0 }, { userAnswer: 'A' }],
      },
    },
  ]);
  expect(JSON.stringify(handIn.bodies)).not.toMatch(/classify|userChapRecord/);

  await press('错题解析');
  expect(screen.getByText('2/3')).toBeTruthy();
  expect(screen.getByText(/一般纳税人外购存货/)).toBeTruthy();
  await userBack();
  await userBack();
  expect(screen.queryByRole('heading', { name: '练习报告' })).toBeNull();
});

it('marks the sheet of a certificate as its stored record is marked', async () => {
  const handIn = listen('saveBrushQueData');
  const { press } = await open(sheetOf('初级实务', '流动资产'), { answer: handIn.answer });
  await press(
    '单选题第1题，选项C',
    '单选题第2题，选项C',
    '多选题第1题，选项A',
    '多选题第1题，选项C',
    '交卷',
    '确定',
  );
  // Here the incomplete 多选题 earns 0.67, whereas the first test's course gives 0 for one.
  expect(handIn.bodies).toMatchObject([
    {
      sessionId: expect.stringMatching(/^practice-/) as string,
      userDoqueRecordReexaminationDao: { userAns: [1, 1, 0.67].map((ifRight) => ({ ifRight })) },
    },
  ]);
});

it('offers the options that a question has, and none for a written one', async () => {
  const records = [
    { id: 1, queType: '单选题', selectA: '甲', selectB: '乙', selectC: '丙', selectD: '丁', selectE: '戊' },
    { id: 2, queType: '单选题', selectA: '甲', selectB: '乙', selectC: '丙' },
    { id: 3, queType: '论述题' },
  ];
  const { answer } = listen('scanQrCodeGetQue', () => Response.json({ code: 200, data: { records } }));
  const { screen } = await open(assets, { answer });
  const offered = (name: RegExp) => screen.queryAllByRole('button', { name }).length;
  expect([/^单选题第1题/, /^单选题第2题/, /^论述题/].map(offered)).toEqual([5, 3, 0]);
});

it('tells of a failed hand-in at its foot, and sends the same once more', async () => {
  let isDown = true;
  const handIn = listen('saveBrushQueData', () => (isDown ? Response.json({ code: 500 }) : undefined));
  const { screen, press } = await open(assets, { answer: handIn.answer });
  await press(...answers, '交卷', '确定');
  expect(screen.getByRole('alert').textContent).toBe('提交失败，请重试');
  expect(screen.queryByRole('dialog')).toBeNull();
  isDown = false;
  await press('交卷');
  expect(screen.getByRole('heading', { name: '练习报告' })).toBeTruthy();
  // The equality covers the `sessionId` too, so a retry has to resend the kept body and not build
  // a new one.
  expect(handIn.bodies[1]).toEqual(handIn.bodies[0]);
});

it('leaves an empty sheet by itself, but no page that has come after it', async () => {
  const { screen, pass, userBack } = await open(sheetOf('财务会计', '没有的章'));
  expect(screen.getByText('暂无题目..')).toBeTruthy();
  await pass(2000);
  expect(screen.queryByText('Quorvi答题卡')).toBeNull();

  // The second sheet is left by hand before it closes itself. Its pending departure must not close
  // the sheet opened next, even after 3000 ms.
  await push(sheetOf('财务会计', '没有的章'));
  await pass(400);
  await userBack();
  await push(assets);
  await pass(3000);
  expect(screen.getByText('财务会计-存货与长期资产')).toBeTruthy();
});

it.each([
  [`${route}?queinfo=x`, '13800000005', '页面参数异常，请返回重试'],
  [assets, undefined, '请先登录'],
])('says why there is no sheet: %#', async (at, signedIn, words) => {
  const { screen } = await openApp({ at, signedIn });
  expect(screen.getByText(words)).toBeTruthy();
});
