/*
 * Drives the feedback page through both refusals, a submission whose reply is lost and a retry,
 * then checks that the service holds a single record.
 */
import { appFeedbacks } from '@server/system/appFeedback';
import { loseReply } from '@tests/loseReply';
import { openApp, type App, student } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

it('asks for a type and a text, keeps them when the response is lost, and stores the retry once', async () => {
  const app: App = await openApp({
    at: '/pages/my/appFeedback/appFeedback',
    signedIn: student,
    answer: loseReply('appFeedback/add', () => app),
  });
  await app.tap('提交反馈');
  expect(outcome(app)).toBe('请选择问题类型');
  await app.tap('功能异常');
  await app.tap('提交反馈');
  expect(outcome(app)).toBe('请输入反馈描述');

  await app.type('建议或举报的内容', '视频卡顿');
  await app.tap('提交反馈');
  await expect.poll(() => outcome(app)).toContain('未确认');
  // The form still has its type and text, so this tap sends the same feedback again. The list is
  // matched whole below, so a duplicate would fail the test.
  await app.tap('提交反馈');
  expect(outcome(app)).toBe('提交成功，感谢建议，我们会尽快解决');
  expect(app.service.store.of(appFeedbacks).where()).toMatchObject([{ type: 0, feedback: '视频卡顿' }]);
  expect(app.screen.getByRole('textbox')).toHaveProperty('value', '');
});
