/*
 * Fills in the answer sheet of a stubbed paper, has its hand-in refused, and reloads the paper to
 * start again.
 */
import { pageUrl } from '@/utils/pageUrl';
import { openApp, student } from '@tests/openApp';
import { expect, it } from 'vitest';

const paper = { id: 12, name: '管综模考', version: 1, totalTime: 60 };
/**
 * Options A and C exist without a B, so the sheet must leave that letter out rather than number
 * the options through.
 */
const questions = [1, 2].map((id) => ({
  id,
  subject: '逻辑',
  queType: '单选题',
  selectA: '甲',
  selectC: '丙',
}));

it('takes letters in any order, and begins anew when the service refuses them', async () => {
  const { screen, tap } = await openApp({
    at: pageUrl('/pages/examList/answerSheet/answerSheet', { exam: { id: 12 } }),
    signedIn: student,
    answer({ url }) {
      if (url.includes('/paperAnswer/questions')) {
        return Response.json({ code: 200, data: { paper, questions } });
      }
      if (!url.includes('/paperAnswer/submit')) return undefined;
      return Response.json({ code: 409, msg: '试卷已下线', data: { rejected: true } });
    },
  });
  expect(screen.getByText('管综模考')).toBeTruthy();
  expect(screen.queryByRole('button', { name: '第1题，选项B' })).toBeNull();
  expect(screen.queryByRole('button', { name: '收藏' })).toBeNull();
  await tap('第2题，选项C');
  await tap('第1题，选项A');
  // Lists the pressed letters in page order, so question 1 comes first although it was tapped
  // second.
  const chosen = () => screen.getAllByRole('button', { pressed: true }).map((letter) => letter.ariaLabel);
  expect(chosen()).toEqual(['第1题，选项A', '第2题，选项C']);

  await tap('提交试卷');
  await tap('确认交卷');
  await tap('关闭答题卡');
  expect(screen.getByText('试卷已下线')).toBeTruthy();
  // The refusal alone clears nothing; both letters stay until the student confirms the reload.
  expect(chosen()).toHaveLength(2);
  await tap('重新载入试卷');
  await tap('重新载入');
  expect(screen.queryAllByRole('button', { pressed: true })).toEqual([]);
  expect(screen.getByRole('button', { name: '提交试卷' })).toBeTruthy();
});
