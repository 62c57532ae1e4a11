// A new student's road: registering, naming the exam, a new name, and deleting the account again.
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { fillRegistrationForm } from './newStudent';

it('asks a new student for the exam, keeps the profile, and deletes the account', async () => {
  const phone = await visit('/pages/login/register/register');
  const { page } = phone;
  // Exact names are needed because '确定' would otherwise match '确定修改' too.
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  await fillRegistrationForm(page);
  await tap('立即注册');

  await page.getByRole('radio', { name: '考研全日制' }).tap();
  await page.getByRole('radio', { name: 'MBA' }).tap();
  await expectAccessible(phone);
  await tap('下一步');
  await page.waitForURL(/#\/pages\/index\/index$/);

  // Changing the hash moves within the running app, without loading it again.
  await page.evaluate(() => (location.hash = '/pages/my/my'));
  // `isVisible` below does not wait, so the page has to be filled first.
  await page.getByText('未上榜').waitFor();
  expect(await page.getByRole('button', { name: 'MBA' }).isVisible()).toBe(true);
  await expectAccessible(phone);
  await tap('设置');
  await tap('信息修改');
  await page.getByLabel('昵称').fill('一定上岸');
  await tap('确定修改');
  await page.getByText('用户更新成功').waitFor();
  await expectAccessible(phone);

  await tap('注销账号');
  await tap('确定');
  await page.waitForURL(/#\/pages\/login\/login$/);
  // Going back must lead to the invitation to sign in, not to the deleted account's page.
  await page.goBack();
  await page.getByRole('button', { name: '立即登录' }).waitFor();
});
