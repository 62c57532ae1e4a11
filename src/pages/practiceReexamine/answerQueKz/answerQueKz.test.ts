/*
 * Hands in one chapter with right and partly right answers, and compares the shares on the report
 * with the figures in the requests that are sent for it.
 */
import { pageUrl } from '@/utils/pageUrl';
import { listen } from '@tests/listen';
import { openApp } from '@tests/openApp';
import { expect, it } from 'vitest';

/** The chapter has a 单选题 (B). A 多选题 (ABD), a 判断题 (B) and a 不定项选择题 (B, BC) belong to another exam point. */
const queinfo = {
  subject: '初级实务',
  chapter: '概述',
  section: '',
  pageSize: 4,
  queTypeId: 45,
  classify: '初级会计',
};

it('gives shares for answers that are right in part, and counts them by exam point', async () => {
  const calls = listen('/api/exam/');
  const { screen, pass } = await openApp({
    at: pageUrl('/pages/practiceReexamine/answerQueKz/answerQueKz', { queinfo }),
    signedIn: '13800000005',
    answer: calls.answer,
  });
  for (const name of [/^B/, /^A/, /^B/, '下一题', /^B/, /^B/, '下一小题', /^C/, '交卷']) {
    screen.getByRole('button', { name }).click();
    await pass(800);
  }
  // The names in heard and the contents in bodies are in the same order, so the index of one finds
  // the other.
  const sent = (call: string) => calls.bodies[calls.heard.indexOf(call)];

  // The shares are 1, 2 of 3 letters, 1, and the mean of 1 and 0.5, which is 0.75. Their sum of
  // 3.4167 over 4 gives 85.4%. The exam point below has the last three, with 0.67 as the rounded
  // share: 2.42 over 3 is 80.7%.
  expect(screen.getByText('客观题正确率').parentElement?.textContent).toContain('85.4%');
  expect(screen.getByRole('row', { name: /借贷记账法/ }).textContent).toBe('借贷记账法3道80.7%');
  expect(sent('saveBrushQueData')).toMatchObject({
    userDoqueRecordReexaminationDao: { userAns: [1, 0.67, 1, 0.75].map((ifRight) => ({ ifRight })) },
    userChapRecordReexaminationDaos: [
      { section: '会计职能', queObjNo: 1, wrongNum: 0 },
      { section: '借贷记账法', queObjNo: 2, queSubNo: 1, wrongNum: 1 },
    ],
  });
  expect(sent('answerAddBatch')).toMatchObject([
    { myAnswer: 'AB', errorType: 'partial' },
    { calcuAnswer: [{ answerText: 'B' }, { answerText: 'C' }], errorType: 'partial' },
  ]);
  expect(sent('updateQueRateAndUserChapData')).toMatchObject({
    userChapDataDao: [{ ansNum: 1 }, { ansNum: 3, wrongNum: 2 }],
    queSelectReexaminationDaos: [1, 0, 1].map((rightNum) => ({ rightNum })),
  });
});
