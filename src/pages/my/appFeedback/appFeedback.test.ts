import { appFeedbacks } from '@server/system/appFeedback';
import { openApp, student } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

it('asks for a type and a text, keeps them when the response is lost, and stores the retry once', async () => {
  let loses = true;
  const app = await openApp({
    at: '/pages/my/appFeedback/appFeedback',
    signedIn: student,
    answer: (request) =>
      loses && request.url.includes('appFeedback/add')
        ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new Error('lost')))
        : undefined,
  });
  await app.tap('提交反馈');
  expect(outcome(app)).toBe('请选择问题类型');
  await app.tap('功能异常');
  await app.tap('提交反馈');
  expect(outcome(app)).toBe('请输入反馈描述');

  await app.type('建议或举报的内容', '视频卡顿');
  await app.tap('提交反馈');
  await expect.poll(() => outcome(app)).toContain('未确认');
  loses = false;
  await app.tap('提交反馈');
  expect(outcome(app)).toBe('提交成功，感谢建议，我们会尽快解决');
  expect(app.service.store.of(appFeedbacks).where()).toMatchObject([{ type: 0, feedback: '视频卡顿' }]);
  expect(app.screen.getByRole('textbox')).toHaveProperty('value', '');
});
