import { listen } from '@tests/listen';
import { openApp, teacher, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';

const open = (options: AppOptions = {}) =>
  openApp({ at: '/pages/systemBg/examList/examList', signedIn: teacher, ...options });

it('recomputes for the paper whose sheet is open, and closes the sheet only for the ranking', async () => {
  const { heard, answer } = listen('/cal');
  const { screen, tap, userBack } = await open({ answer });
  await tap('操作：管综全真模考第09场');
  await tap('更新总分排名');
  screen.getByText('排名更新成功');
  await tap('更新选择题排名');
  await tap('更新模考数据');
  screen.getByText('数据更新成功');
  expect(heard).toEqual([
    'calPaperRankByOverallIsUp paperId=1121 overallIsUp=1',
    'calPaperRankByOverallIsUp paperId=1121 overallIsUp=0',
    '1121',
  ]);
  await tap('考试排行榜');
  await userBack();
  screen.getByText('管综全真模考第09场');
  expect(screen.queryByRole('dialog')).toBeNull();
});

it.each([
  ['更新失败，请稍后再试！', () => Response.json({ code: 200, data: false })],
  ['网络异常，操作结果未确认，请稍后查看', () => Promise.reject(new TypeError('lost'))],
])('tells a refused recompute from an unconfirmed one: %s', async (words, reply) => {
  const { screen, tap } = await open({ answer: listen('/cal', reply).answer });
  await tap('操作：管综全真模考第09场');
  await tap('更新模考数据');
  await screen.findByText(words);
  screen.getByRole('dialog');
});

const statistics = (data: object) =>
  listen('getMockExamData', () => Response.json({ code: 200, data })).answer;

it('shows rates with two decimals, and the total score of the list', async () => {
  const answer = statistics({ testCount: 60, maxScore: 180, minScore: 0, avgScore: 99.5, selData: [37, 60] });
  const { screen, tap } = await open({ answer });
  await tap('管综全真模考第09场');
  screen.getByRole('img', { name: '选择题正确率：第1题 0.62；第2题 1' });
  screen.getByRole('img', { name: '模考情况：考试人数 60；试卷总分 200；最高分 180；最低分 0；平均分 99.5' });
});

it('shows neither rates nor scores for a paper without takers', async () => {
  const { screen, tap } = await open({ answer: statistics({ testCount: 0, selData: [0, 0] }) });
  await tap('管综全真模考第09场');
  screen.getByText('还没有人参加这场考试');
  screen.getByRole('img', { name: /考试人数 0；试卷总分 200；最高分 --/ });
});
