/*
 * Tests the list of past papers in the running app and its reader on its own. The page tests count
 * the requests recorded by the listener, so they prove when the list is asked for as well as what
 * is shown. The table test feeds raw rows to normalizeTrueExamList and compares the texts it
 * derives.
 */
import { listen } from '@tests/listen';
import { openApp, student } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';
import { normalizeTrueExamList } from './trueExams';

const at = '/pages/examList/trueQueExamList/trueQueExamList';
const onScreen = () => screenText(document.body);

it('asks for a subject once, and again after a paper, whose rows stay when that fails', async () => {
  let isDown = false;
  const { heard, answer } = listen('getTrueTest', () =>
    isDown ? Response.json({ code: 500, msg: '忙' }) : undefined,
  );
  const app = await openApp({ at, signedIn: student, answer });
  expect(onScreen()).toMatch(/\[2022年管综逻辑真题，已作答\].* 我的得分 20/);
  await app.tap('管综数学');
  await app.tap('管综逻辑');
  await app.tap('管综数学');
  // Opening the page and the first tap on mathematics cost one request each. The two later
  // switches reuse lists already fetched.
  expect(heard).toHaveLength(2);

  await app.tap('2025年管综数学真题');
  expect(outcome(app)).toMatch(/answerQue timuType=2025年管综数学真题 subject=gzMathActual$/);
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'A' }));
  await app.pass(800);
  isDown = true;
  await app.userBack();
  await app.tap('确定');
  // The earlier row, still marked unfinished, must appear together with the failure text.
  expect(onScreen()).toMatch(/2025年管综数学真题，未完成.*真题加载失败，点击重试/);
});

it('asks nothing for a guest', async () => {
  const { heard, answer } = listen('getTrueTest');
  await openApp({ at, answer });
  expect(onScreen()).toContain('请登录后查看真题');
  expect(heard).toEqual([]);
});

it.each([
  [{ meanPaperScore: 70.46, userScore: '70', level: '难' }, ['70.5', '70', true, '难']],
  [{ meanPaperScore: 0, userScore: 0, level: '难' }, ['0', '0', true, undefined]],
  [{ meanPaperScore: 40, userScore: '', level: '极难' }, ['40', '—', false, undefined]],
  [{ meanPaperScore: -1, userScore: true, level: '简单' }, ['—', '—', false, undefined]],
])('shows %j as %j', (sent, shown) => {
  // The repeated name, the number and the 201-character name are dropped, so one row remains, with
  // its name trimmed.
  const rows = normalizeTrueExamList([
    { paperName: ' 卷 ', ...sent },
    { paperName: '卷' },
    { paperName: 7 },
    { paperName: '长'.repeat(201) },
  ]);
  expect(
    rows.map(({ meanText, scoreText, completed, level }) => [meanText, scoreText, completed, level]),
  ).toEqual([shown]);
});
