import { listen } from '@tests/listen';
import { openApp, teacher, type AppOptions } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';
import { push } from '@/shell';

const route = '/pages/systemBg/fuShiQueCheck/fuShiQueCheck';
const open = (options: AppOptions = {}) => openApp({ at: route, signedIn: teacher, ...options });

const pageOf = (...records: object[]) => Response.json({ data: { records, current: 1, pages: 1 } });

it('keeps the other filters when the bank changes, and sends an untouched id as null', async () => {
  const { heard, bodies, answer } = listen('Reexamination/pageByItems');
  const { screen, tap, type } = await open({ answer });
  await type('题目ID', '7');
  await type('章节', '总');
  await tap('题库：客观题');
  await tap('主观题');
  expect(heard).toHaveLength(2);
  expect(bodies).toEqual([
    { queId: null, subject: '财务会计', chapter: '' },
    { queId: '7', subject: '财务会计', chapter: '总' },
  ]);
  screen.getByText('暂无题目');
  await tap('下一页');
  screen.getByText('当前已经是最后一页了');
});

it('drops the late rows of an earlier subject', async () => {
  let arrive = () => {};
  const late = [
    new Promise<Response>((resolve) => (arrive = () => resolve(pageOf({ id: 1, question: '迟到' })))),
  ];
  const { screen, tap, pass } = await open({ answer: listen('pageByItems', () => late.pop()).answer });
  await tap('科目：财务会计');
  await tap('审计');
  arrive();
  await pass(10);
  expect(screen.queryByText('迟到')).toBeNull();
  expect(screen.getAllByText(/^题目ID：/).length).toBeGreaterThan(1);
});

const asked = (no: string) => ({
  question: `题干${no}`,
  selectA: '甲',
  selectB: '乙',
  rightAnswer: `答案${no}`,
  analysis: `解析${no}`,
});
const solved = '[正确答案] | 正确答案 | 答案 | [题目解析] | 题目解析 | 解析';
const subproblem = [asked('一'), asked('二')];
const tabs = '[小题] | 问题1 | 问题2 | 题干二';

it.each<[string, object, string]>([
  ['判断题', {}, `A | 甲 | B | 乙 | ${solved}`],
  ['多选题', { selectE: '戊', analysis: null }, 'A | 甲 | B | 乙 | E | 戊 | [正确答案] | 正确答案 | 答案'],
  ['论述题', {}, '[参考答案] | 参考答案 | 答案 | [题目解析] | 题目解析 | 解析'],
  [
    '不定项选择题',
    { subproblem },
    `${tabs} | A | 甲 | B | 乙 | C | D | [正确答案] | 正确答案 | 答案二 | [题目解析] | 题目解析 | 解析二`,
  ],
  ['综合题', { subproblem }, `${tabs} | [参考答案] | 参考答案 | 解析二`],
  ['简答题', {}, ''],
])('lays out a %s', async (queType, more, below) => {
  const question = { id: 1, queType, ...asked(''), ...more };
  const { screen, tap } = await open({ answer: listen('pageByItems', () => pageOf(question)).answer });
  await tap('查看题目 1');
  if ('subproblem' in more) await tap('问题2');
  const shown = screenText(screen.getByRole('dialog'));
  expect(shown.split(`${queType} | `)[1]).toBe(below ? `题干 | ${below}` : '题干');
  expect(shown).not.toContain('小节');
});

it('leaves the page on the back key, even while a question is open', async () => {
  const { screen, tap, settle, userBack } = await openApp({
    at: '/pages/systemBg/systemBg',
    signedIn: teacher,
  });
  await push(route);
  await settle();
  await tap('查看题目 410001');
  await userBack();
  screen.getByText('模考数据');
});
