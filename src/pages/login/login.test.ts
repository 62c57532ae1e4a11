/*
 * Drives the login page through the whole app: sign-in by code and by password, the new-password
 * dialog, and what each leaves in storage and on the page stack. The helpers open the page alone
 * or over another one, give the consent and fill in the password form. Consent comes before the
 * sign-in, because the page checks it first. Time is moved by hand with pass, so countdowns, the
 * delayed restart and late responses are checked at exact moments.
 */
import { loseReply } from '@tests/loseReply';
import { openApp, smsCode, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { expect, it, vi } from 'vitest';
import { forgetLogin } from '@/api/user';
import { addFile, keepFile, readFile } from '@/platform/files';
import { storage, type StorageKey } from '@/platform/storage';
import { push } from '@/shell';

const openLogin = (options?: AppOptions) => openApp({ at: '/pages/login/login', ...options });

/**
 * Puts the login over the settings page, so that the back key has a page to return to.
 */
async function openLoginOverPage(options?: AppOptions): Promise<App> {
  const app = await openApp({ at: '/pages/my/systemSet/systemSet', ...options });
  await push('/pages/login/login');
  return app;
}

const agree = ({ tap }: App) => tap('我已阅读并同意');

async function signInByPassword(app: App, account: string, password = 'quorvi-demo') {
  await app.tap('账号密码登录');
  await app.type('手机号或账号ID', account);
  await app.type('密码', password);
  await app.tap('登录');
}

/**
 * The user is stored as JSON text. Without one this gives an empty object, so an expectation fails
 * with a readable difference and not with a parse error.
 */
const storedUser = () => JSON.parse(storage.get('user') ?? '{}') as unknown;

it('signs in with the code that was sent, and starts the app anew', async () => {
  const app = await openLogin();
  await agree(app);
  // Full-width digits, spaces and a dash must all come down to the student's plain number. The
  // code below is typed with spaces for the same reason.
  await app.type('手机号', '１３８ ００００-０００１');
  await app.tap('发送验证码');
  expect(app.screen.getByText('60s重新发送')).toBeTruthy();
  await app.type('验证码', ' 246 810');
  await app.tap('登录');
  expect(app.screen.getByText('登录成功')).toBeTruthy();
  expect(storage.get('token')).toBeTruthy();
  expect(storedUser()).toMatchObject({ userOpenid: 'qrv100001', phonenumber: student });
  // 1900 and 100 make 2000 milliseconds: the success message stays for two seconds before the
  // restart.
  await app.pass(1900);
  expect(app.restarted()).toBe(false);
  await app.pass(100);
  expect(app.restarted()).toBe(true);
});

it.each([` ${student} `, 'qrv100001'])('signs in %j by password', async (account) => {
  const app = await openLogin();
  await agree(app);
  await signInByPassword(app, account);
  expect(storedUser()).toMatchObject({ userOpenid: 'qrv100001' });
});

it('signs in on a full phone until the app is closed, and says so', async () => {
  const app = await openLogin();
  // Imitates a full phone: the value is there for this run of the app, but the promise of storing
  // it fails. That is the case in which storeLogin gives false.
  vi.spyOn(storage, 'save').mockImplementation((key, value) => {
    storage.set(key, value);
    return Promise.reject(new Error('full'));
  });
  await agree(app);
  await signInByPassword(app, student);
  await app.pass(2000);
  // A restart would lose a login that is not stored, so the app goes to the home tab within the
  // same run.
  expect(app.restarted()).toBe(false);
  expect(app.screen.getByText('手机空间不足，下次打开需要重新登录')).toBeTruthy();
  expect(app.shell.stack.value.map(({ route }) => route)).toEqual(['pages/index/index']);
});

it("leaves everybody's unfinished work with its photos, and nothing else of other accounts", async () => {
  // Builds the encoded form of an owner's key, which begins with %5B%22. The exam-task key below
  // has the plain form, so both forms of unfinished work are covered.
  const key = (...parts: unknown[]) => encodeURIComponent(JSON.stringify(parts));
  const kept = (name: string, type: string) => keepFile(addFile(new File(['x'], name, { type })));
  const app = await openLogin({ signedIn: teacher });
  const [answer, stray] = [await kept('answer.png', 'image/png'), await kept('stray.png', 'image/png')];
  // No work names this video, and yet it must stay, because only photos are cleared away.
  const lesson = await kept('lesson.mp4', 'video/mp4');
  // The photo's path lies deep inside the work of another account, so the search has to go through
  // nested lists and records to find it.
  const staying = {
    [`qrv:practice:v1:${key('qrv100001', 'new', 1)}`]: 'own',
    [`qrv:exam:v1:${key('qrv100002', '12')}:task-result`]: {
      questions: [{ attachments: [{ path: answer }] }],
    },
    'qrv:exam-task:["qrv100002",12,3,1]': 'unconfirmed',
    'qrv:study-type:qrv100001': 'own',
    clientid: 'this phone',
  };
  // The first key's owner begins with the student's own ID, so comparing by prefix would wrongly
  // keep it. brushQueSet names the stray photo, but it is no unfinished work and so does not
  // protect it.
  const going = { 'qrv:study-type:qrv1000010': 'other', brushQueSet: { stray }, popSystemClass: 'seen' };
  for (const [name, value] of Object.entries({ ...staying, ...going }))
    storage.set(name as StorageKey, value);
  await agree(app);
  await signInByPassword(app, student);
  expect(storage.keys().sort()).toEqual([...Object.keys(staying), 'token', 'user'].sort());
  await expect(readFile(stray)).rejects.toThrow();
  // Reading rejects for a removed file, so it is enough that both reads succeed.
  await Promise.all([answer, lesson].map(readFile));
});

it('keeps the practice settings of a student who signs out and in again', async () => {
  const app = await openLogin({ signedIn: student, stored: { brushQueSet: { num: 15 } } });
  // After signing out, the account is still known from lastLogin. storeLogin finds the same one
  // there and forgets nothing.
  forgetLogin();
  await agree(app);
  await signInByPassword(app, student);
  expect(storage.get('brushQueSet')).toEqual({ num: 15 });
});

// A single space counts as a typed password: it gets the answer for a wrong one, not the one for
// an empty field.
it.each([
  ['13800000004', 'quorvi-demo', '该账户已在其他设备上登录，请退出账号后再登录'],
  [student, 'wrong', '手机号或密码输入有误，请重新输入！'],
  [student, ' ', '手机号或密码输入有误，请重新输入！'],
])(
  'tells why %s cannot sign in with "%s", and lets the student try again',
  async (account, password, why) => {
    const app = await openLogin();
    await agree(app);
    await signInByPassword(app, account, password);
    expect(app.screen.getByText(why)).toBeTruthy();
    expect(app.screen.getByLabelText<HTMLInputElement>('手机号或账号ID').value).toBe(account);
    // The consent is not given again: it must outlast the failed attempt, as the account in the
    // field does.
    await signInByPassword(app, student);
    expect(app.screen.getByText('登录成功')).toBeTruthy();
  },
);

// The order matters: consent comes first, then empty fields, then the form of the number, and last
// the service's answer. Each step mends just the fault reported before it.
it('tells what is missing, one thing after the other', async () => {
  const app = await openLogin();
  const { screen, tap, type } = app;
  await tap('登录');
  expect(screen.getByText('请阅读并同意下方隐私政策！')).toBeTruthy();
  await agree(app);
  await tap('登录');
  expect(screen.getByText('请将手机号和验证码输入完整')).toBeTruthy();
  await tap('发送验证码');
  expect(screen.getByText('请先输入手机号码')).toBeTruthy();
  // It has eleven digits like a real number, but begins with 2.
  await type('手机号', '23800000001');
  await type('验证码', smsCode);
  await tap('登录');
  expect(screen.getByText('请输入正确的手机号')).toBeTruthy();
  await type('手机号', student);
  await tap('登录');
  // The digits are right, but no code was sent to this number: the only tap on the button came
  // while the field was empty.
  expect(screen.getByText('账号密码输入有误，请重新输入！')).toBeTruthy();
  await tap('账号密码登录');
  await tap('登录');
  expect(screen.getByText('请将手机号或账号ID以及密码输入完整')).toBeTruthy();
});

it('says that the network is missing, and sends nothing twice', async () => {
  const app = await openLogin({ device: { network: 'none' } });
  await agree(app);
  await app.type('手机号', student);
  await app.tap('发送验证码');
  expect(app.screen.getByText('验证码发送失败，请检查网络后再试')).toBeTruthy();
  // The button has its first label again, so a failed sending starts no countdown.
  expect(app.screen.getByText('发送验证码')).toBeTruthy();
  await signInByPassword(app, student);
  expect(app.screen.getByText('登录失败,请检查输入是否有误后再试一下')).toBeTruthy();
});

it('counts the seconds to the next code, also while the app is away', async () => {
  const { screen, tap, type, pass } = await openLogin();
  await type('手机号', student);
  await tap('发送验证码');
  await pass(1000);
  expect(screen.getByText('59s重新发送')).toBeTruthy();
  await tap('账号密码登录');
  // 1 and 30 seconds have passed, which leaves 29 of 60. The countdown goes on while the password
  // form hides it.
  await pass(30_000);
  await tap('手机验证码登录');
  expect(screen.getByText('29s重新发送')).toBeTruthy();
  await pass(29_000);
  expect(screen.getByText('发送验证码')).toBeTruthy();
  await type('手机号', '13900000000');
  await tap('发送验证码');
  expect(screen.getByText('该手机号尚未注册')).toBeTruthy();
  // A number that is refused starts no countdown, so another can be tried at once.
  expect(screen.getByText('发送验证码')).toBeTruthy();
});

it('drops a login that the student did not wait for', async () => {
  const app = await openLoginOverPage({ device: { network: 'slow' } });
  await agree(app);
  await signInByPassword(app, student);
  expect(app.screen.getByText('登录中')).toBeTruthy();
  await app.userBack();
  // One step back takes away both the loading message and the login page, leaving the page below.
  expect([app.screen.queryByText('登录中'), app.shell.stack.value.length]).toEqual([null, 1]);
  // Long enough for the slow response to arrive. It must then neither store a token nor restart
  // the app.
  await app.pass(5000);
  expect(storage.get('token')).toBeUndefined();
  expect(app.restarted()).toBe(false);
});

it('sets a new password as it was typed, and signs in with it', async () => {
  const app = await openLogin();
  const { screen, tap, type } = app;
  // The outer spaces show that nothing is trimmed. The percent sign, slashes, question mark and
  // hash would change the request's path if they were not encoded.
  const password = ' 50%/../?#新 ';
  await tap('账号密码登录');
  await tap('忘记密码？');
  await tap('确定修改');
  expect(screen.getByText('请输入手机号')).toBeTruthy();
  await type('手机号码', student);
  await tap('发送验证码');
  await type('验证码', '111111');
  await type('新的密码', password);
  await tap('确定修改');
  expect(screen.getByText('重置密码失败，请稍后再试')).toBeTruthy();
  // Only the code is typed again, so the dialog must have kept the number and the password after
  // the failure.
  await type('验证码', smsCode);
  await tap('确定修改');
  expect(screen.getByText('重置密码成功')).toBeTruthy();
  expect(screen.queryByRole('dialog')).toBeNull();
  await agree(app);
  await signInByPassword(app, student, password);
  expect(screen.getByText('登录成功')).toBeTruthy();
});

interface CodeUse {
  what: string;
  taps: string[];
  /**
   * Field labels and the texts to type into them. The code is left out, as it is the same for each
   * use.
   */
  typed: Record<string, string>;
  /** The end of the request's path. */
  call: string;
  submit: string;
  success: string;
}

it.each<CodeUse>([
  {
    what: 'a sign-in',
    taps: ['我已阅读并同意'],
    typed: { 手机号: student },
    call: smsCode,
    submit: '登录',
    success: '登录成功',
  },
  {
    what: 'a new password',
    taps: ['账号密码登录', '忘记密码？'],
    typed: { 手机号码: student, 新的密码: 'a-new-one' },
    call: 'a-new-one',
    submit: '确定修改',
    success: '重置密码成功',
  },
  {
    what: 'a registration',
    taps: ['注册', '我已阅读并同意'],
    typed: { 手机号: '13912345678', 密码: 'a-new-one' },
    call: 'verRegCodeWithPost',
    submit: '立即注册',
    success: '注册成功',
  },
])(
  'repeats $what with the same code after a lost response and a reload',
  async ({ taps, typed, call, submit, success }) => {
    // The function hands over the app later, when a request is answered, because app has no value
    // yet while openLogin runs. The type is written out because the initial value refers to app
    // itself.
    const app: App = await openLogin({ answer: loseReply(call, () => app) });
    async function fillIn() {
      for (const [label, text] of Object.entries(typed)) await app.type(label, text);
      await app.type('验证码', smsCode);
    }
    for (const name of taps) await app.tap(name);
    await fillIn();
    await app.tap('发送验证码');
    await app.tap(submit);
    await app.screen.findByText('网络异常，结果未确认，请再试一次');

    await app.pass(1000);
    await app.reload();
    // After the reload a step may already be behind the student, such as the way to the
    // registration page, so names that are not on the screen are passed over.
    for (const name of taps) if (app.screen.queryByText(name)) await app.tap(name);
    await fillIn();
    // No new code is requested. The used one still succeeds, because the service has to recognise
    // the request as a repetition of the one whose response was lost.
    await app.tap(submit);
    expect(app.screen.getByText(success)).toBeTruthy();
  },
);

it('closes the password dialog with the back key, and opens it with the number but without the password', async () => {
  const { screen, tap, type, userBack } = await openLoginOverPage();
  await tap('忘记密码？');
  await type('手机号码', student);
  await type('新的密码', 'a new one');
  await userBack();
  expect(screen.queryByText('密码修改')).toBeNull();
  await tap('忘记密码？');
  const values = ['手机号码', '新的密码'].map(
    (label) => screen.getByLabelText<HTMLInputElement>(label).value,
  );
  // The number is kept for the next opening, the password is not.
  expect(values).toEqual([student, '']);
});
