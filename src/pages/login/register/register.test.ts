/*
 * Takes a new student through the registration form, from the first missing field to the signed-in
 * "my" tab, and checks that a known number gets no code. One test walks through the form's checks
 * in their order, mending one fault at a time, and then looks at the page stack and the storage.
 */
import { openApp, smsCode, student } from '@tests/openApp';
import { expect, it } from 'vitest';
import { storage } from '@/platform/storage';

it('registers a new student, who is asked for the exam on the "my" tab', async () => {
  const { screen, shell, tap, type, restarted, pass } = await openApp({
    at: '/pages/login/login',
    stored: { clientid: 'this-phone', 'qrv:study-type:qrv1': 'kept' },
  });
  await tap('注册');
  await tap('立即注册');
  expect(screen.getByText('请阅读并同意下方隐私政策！')).toBeTruthy();
  await tap('我已阅读并同意');
  await type('手机号', '139 1234 5678');
  await tap('立即注册');
  expect(screen.getByText('请设置密码')).toBeTruthy();
  await type('密码', ' 1 ');
  await tap('立即注册');
  expect(screen.getByText('密码至少需要6位')).toBeTruthy();
  // Spaces count in a password: this has seven characters, though only three digits, and passes
  // the minimum of six.
  await type('密码', ' 1 2 3 ');
  await tap('立即注册');
  expect(screen.getByText('请输入验证码')).toBeTruthy();
  await tap('发送验证码');
  await type('验证码', '000000');
  await tap('立即注册');
  expect(screen.getByText('验证码有误或已过期')).toBeTruthy();
  await type('验证码', smsCode);
  await tap('立即注册');

  expect(shell.stack.value.map(({ route }) => route)).toEqual(['pages/my/my']);
  expect(storage.get('token')).toBeTruthy();
  // The number is stored without its spaces, and the phone's clientid goes into the account as
  // cid.
  expect(JSON.parse(storage.get('user') ?? '')).toMatchObject({
    phonenumber: '13912345678',
    cid: 'this-phone',
  });
  // This preference belongs to another account, so it goes with the registration.
  expect(storage.get('qrv:study-type:qrv1')).toBeUndefined();
  await pass(5000);
  // Unlike a sign-in on the login page, a registration is not followed by a restart.
  expect(restarted()).toBe(false);
});

it('sends no code to a number that has an account', async () => {
  const { screen, tap, type } = await openApp({ at: '/pages/login/register/register' });
  await type('手机号', student);
  await tap('发送验证码');
  expect(screen.getByText('该手机号已注册，请直接登录')).toBeTruthy();
});
