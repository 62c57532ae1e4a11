// A login that the service has really ended: the student has chosen a new password on another phone.
import { signOut } from '@server/accounts';
import { openApp, student, teacher, type App } from '@tests/openApp';
import { expect, it } from 'vitest';
import { storage } from '@/platform/storage';
import { push, switchTab } from '@/shell';

/**
 * Ends the login on the service's side only. The phone still holds its token and user, and notices
 * when a request is turned down.
 */
const endLogins = ({ service: { store, signIn } }: App) => signOut(store, signIn(student).user);

/**
 * The two seconds at the end cover the delay after which a sign-in may restart the app.
 */
async function signInAgain(app: App, phone = student) {
  await app.tap('重新登录');
  await app.tap('账号密码登录');
  await app.type('手机号或账号ID', phone);
  await app.type('密码', 'quorvi-demo');
  await app.tap('我已阅读并同意');
  await app.tap('登录');
  await app.pass(2000);
}

/**
 * Starts on the settings page, so that the page under test is opened after the login has ended.
 */
const start = () => openApp({ at: '/pages/my/systemSet/systemSet', signedIn: student });

// Each row gives a page, the way to open it and a text that appears once its data is loaded. The
// tab page needs switchTab.
it.each<[PageRoute, typeof push, string | RegExp]>([
  ['/pages/examList/examList', push, '即将开始'],
  ['/pages/practice/doQueRecord/doQueRecord', push, /正确率/],
  ['/pages/practice/studyData/studyData', push, /模考/],
  ['/pages/practiceNew/practiceNew', switchTab, /继续|开始/],
])('is noticed on %s, which goes on after the sign-in', async (page, open, loaded) => {
  const app = await start();
  endLogins(app);
  await open(page);
  await app.settle();
  expect([storage.get('token'), storage.get('user')]).toEqual([undefined, undefined]);
  // The message must appear once, however many requests of the page fail.
  expect(app.screen.getAllByText('登录失效，请重新登录')).toHaveLength(1);

  await signInAgain(app);
  // The same account has come back, so the page stays open and loads its data in place.
  expect(app.restarted()).toBe(false);
  expect(`/${app.shell.stack.value.at(-1)?.route}`).toBe(page);
  expect(app.screen.queryByText(/重新登录/)).toBeNull();
  expect(app.screen.queryAllByText(loaded)).not.toEqual([]);
});

it('is told when the app starts, where only the unread count asks', async () => {
  // The user is stored but the token is one that the service does not accept.
  const app = await openApp({ signedIn: student, stored: { token: 'ended long ago' } });
  await app.pass(1000);
  expect(app.screen.getByText('登录失效，请重新登录')).toBeTruthy();
  expect(storage.get('user')).toBeUndefined();
});

it("starts the app anew when it is another account that signs in, so that nobody sees the first one's pages", async () => {
  const app = await start();
  endLogins(app);
  await push('/pages/practice/doQueRecord/doQueRecord');
  await app.settle();
  await signInAgain(app, teacher);
  expect(app.restarted()).toBe(true);
});
