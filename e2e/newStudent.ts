// Registering a new student by taps.
import type { Page } from 'playwright-core';
import { record, text } from '../src/api/read';
import { smsCode } from './browser';
import { openTab, tap } from './journey';

export const newStudentsNumber = '13912340000';

interface NewStudent {
  /** The account id, by which staff find the student. */
  id: string;
  nickname: string;
}

/** Fills in the registration page's form, without sending it. */
export async function fillRegistrationForm(page: Page, number = newStudentsNumber): Promise<void> {
  await page.getByLabel('手机号').fill(number);
  await tap(page, '发送验证码');
  await page.getByRole('button', { name: '重新发送' }).waitFor();
  await page.getByLabel('验证码').fill(smsCode);
  await page.getByLabel('密码', { exact: true }).fill('study every day');
  await page.getByLabel('我已阅读并同意').check();
}

/** Closes the advertisement that the home tab shows once a day. */
export async function closeAdvertisement(page: Page): Promise<void> {
  await page.getByRole('dialog', { name: '推荐活动' }).getByRole('button', { name: '关闭' }).tap();
}

/** Registers a guest who has just opened the app, and names her exam (full-time MBA). She ends on the home tab. */
export async function registerStudent(page: Page, number = newStudentsNumber): Promise<NewStudent> {
  await closeAdvertisement(page);
  await openTab(page, '我的');
  await tap(page, '立即登录', /^注册$/);
  await page.getByRole('button', { name: '立即注册' }).waitFor();
  await page.getByRole('button', { name: '忘记密码' }).waitFor({ state: 'detached' });
  await fillRegistrationForm(page, number);
  const [response] = await Promise.all([page.waitForResponse(/verRegCodeWithPost/), tap(page, '立即注册')]);
  const user = record(record(record(await response.json()).data).user);

  await page.getByRole('radio', { name: '考研全日制' }).tap();
  await page.getByRole('radio', { name: 'MBA' }).tap();
  await tap(page, '下一步');
  await page.waitForURL(/#\/pages\/index\/index$/);
  // Signing in clears what the phone remembered for the guest, so the advertisement shows again.
  await closeAdvertisement(page);
  return { id: text(user.userOpenid), nickname: text(user.nickName) };
}
