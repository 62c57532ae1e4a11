// A new student registers, and signs in again on another phone.
import { expect, it } from 'vitest';
import { smsCode } from './browser';
import { expectAccessible, visit } from './journey';
import { fillRegistrationForm } from './newStudent';

/**
 * Typed with its spaces in both forms, so each of them has to cope with them.
 */
const number = '139 1234 5678';

it('registers with an SMS code, reads what is agreed, and signs in again later', async () => {
  const first = await visit('/pages/login/register/register');
  const { page } = first;
  await page.getByRole('button', { name: '《用户协议》' }).tap();
  const agreement = page.frameLocator('iframe').getByRole('heading', { name: '用户协议' });
  await agreement.waitFor();
  // The heading's size is computed inside the frame, so it shows that styles reach the agreement
  // there, not just its text.
  expect(await agreement.evaluate((heading) => getComputedStyle(heading).fontSize)).toBe('24px');
  await page.goBack();

  await fillRegistrationForm(page, number);
  await expectAccessible(first);
  await page.getByRole('button', { name: '立即注册' }).tap();
  await page.waitForURL(/#\/pages\/my\/my$/);

  const second = await visit('/pages/login/login');
  await second.page.getByLabel('手机号').fill(number);
  await second.page.getByRole('button', { name: '发送验证码' }).tap();
  // This button appears in place of the first one once the code is on its way.
  await second.page.getByRole('button', { name: '重新发送' }).waitFor();
  await second.page.getByLabel('验证码').fill(smsCode);
  await second.page.getByLabel('我已阅读并同意').check();
  await expectAccessible(second);
  // Without the exact match, a longer name that contains these characters, such as 账号密码登录, would
  // match too.
  await second.page.getByRole('button', { name: '登录', exact: true }).tap();
  await second.page.waitForURL(/#\/pages\/index\/index$/);
});
