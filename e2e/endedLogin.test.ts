// The student chooses a new password on another phone, which ends all logins, in the middle of a practice or an exam:
// nothing is lost, nothing counts twice.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { pageUrl } from '../src/utils/pageUrl';
import { sendLoginForm, smsCode, student } from './browser';
import { expectAccessible, visit } from './journey';

const queinfo = { courseType: '管理类联考', subject: '数学', chapter: '数列', queTypeId: 41, pageSize: 1 };
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/** The new password is the old one, so that the student can sign in as before. */
async function resetPasswordElsewhere(page: Page) {
  const codes = `${new URL(page.url()).origin}/system/user/code`;
  await page.request.get(`${codes}/sendCode/2/${student}`);
  await page.request.get(`${codes}/resetPwd/${student}/${smsCode}/quorvi-demo`);
}

it.each([
  ['a practice', pageUrl('/pages/practice/answerQue/answerQue', { queinfo }), ['交卷并查看结果']],
  [
    'an exam',
    pageUrl('/pages/examList/answerPaper/answerPaper', { exam: { id: 1001 } }),
    ['答题卡', '交卷并查看结果', '确认交卷'],
  ],
])('hands %s in unchanged after the student has signed in again', async (_, url, handIn) => {
  // The login that other journeys share would end with the first of these.
  const phone = await visit('/pages/login/login');
  const { page } = phone;
  await sendLoginForm(page);
  await page.waitForURL(/#\/pages\/index\/index$/);
  const address = new URL(`/#${url}`, page.url()).href;
  await page.goto('about:blank');
  await page.goto(address);
  const sent: (string | null)[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('/submit')) sent.push(request.postData());
  });
  await page.getByRole('region', { name: '第1题' }).getByRole('button', { name: /^A/ }).tap();

  await resetPasswordElsewhere(page);
  for (const name of handIn) await button(page, name).tap();
  await button(page, '重新登录').waitFor();
  expect(await page.getByText('登录失效，请重新登录').filter({ visible: true }).count()).toBe(1);
  await expectAccessible(phone);

  await button(page, '重新登录').tap();
  await sendLoginForm(page);
  await button(page, '重试交卷').waitFor();
  expect(await page.getByText('登录失效').count()).toBe(0);
  await button(page, '重试交卷').tap();
  await button(page, /^(全部解析|排行榜)$/).waitFor();
  expect(sent).toHaveLength(2);
  expect(sent[1]).toBe(sent[0]);
});
