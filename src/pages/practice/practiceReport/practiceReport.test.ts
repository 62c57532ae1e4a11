/*
 * Opens a practice report by its id and checks what the student reads when it cannot be loaded,
 * when a second try succeeds and when the id is malformed.
 */
import { openApp, student, type AppOptions } from '@tests/openApp';
import { listen } from '@tests/listen';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

const openReport = (id: string, answer?: AppOptions['answer']) =>
  openApp({ at: `/pages/practice/practiceReport/practiceReport?id=${id}`, signedIn: student, answer });

const allRight = {
  code: 200,
  data: { id: 3, subject: '逻辑', userAns: [{ queId: 1, userAnswer: 'A', ifRight: 1 }], answerResult: {} },
};

it('tells why there is no report, and tries again', async () => {
  const replies = [{ code: 500, msg: '记录正在整理' }];
  // The first call takes the refusal out of the array. After that the array is empty, and the
  // report without a wrong answer is sent.
  const reply = () => Response.json(replies.pop() ?? allRight);
  const app = await openReport('3', listen('getById', reply).answer);
  expect(app.screen.getByText('记录正在整理')).toBeTruthy();
  await app.tap('重新加载');
  await app.tap('错题解析');
  expect(outcome(app)).toBe('恭喜你，全部答对，没有错题');
});

it('refuses an id that is none', async () => {
  // Leading zeros make the id invalid, although it would convert to the number 7.
  const { screen } = await openReport('007');
  expect(screen.getByText('练习记录编号无效')).toBeTruthy();
});
