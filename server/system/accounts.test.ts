/*
 * Checks sign-ins, SMS codes, passwords and changes to accounts by sending the app's calls to a
 * service that is built anew for each test. `ask` speaks without an account, while `askingAs`
 * speaks for one that is signed in. The service is given a fixed SMS code, so a test knows the
 * digits, but it still has to request a code before they count. `later` moves the clock by which
 * codes and sign-ins run out.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { asking, askingAs, type Ask } from '../asking';
import { createService, type Service } from '../service';

const student = '13800000001';
const minute = 60_000;

let now: Date;
let service: Service;
let ask: Ask;

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  now = new Date('2026-03-09T08:00:00+08:00');
  service = createService({ now: () => now, smsCode: '246810' });
  ask = asking(service);
});

const later = (ms: number) => {
  now = new Date(now.getTime() + ms);
};

describe('signing in', () => {
  it.each([
    [200, 'phone and password', { phonenumber: student, password: 'quorvi-demo' }],
    [200, 'account id and password', { userOpenid: 'qrv100001', password: 'quorvi-demo' }],
    [401, 'a wrong password', { phonenumber: student, password: 'quorvi' }],
    [401, 'an unknown phone', { phonenumber: '13900000000', password: 'quorvi-demo' }],
    [888, 'an account held by another device', { phonenumber: '13800000004', password: 'quorvi-demo' }],
  ])('answers %i to %s', async (code, _, sent) => {
    expect(await ask('POST /system/user/login', sent)).toMatchObject({ code });
  });

  it('takes an SMS code once, and none that is five minutes old', async () => {
    const enter = () => ask(`POST /system/user/code/verLogCode/${student}/246810`);
    const send = () => ask(`GET /system/user/code/sendCode/1/${student}`);
    // The digits are right, but no code has been sent yet, so they are refused.
    expect(await enter()).toMatchObject({ code: 401 });
    expect(await send()).toMatchObject({ data: 'OK' });
    expect(await send()).toMatchObject({ data: '发送过于频繁，请稍后再试' });
    expect(await enter()).toMatchObject({ code: 200, data: { user: { nickName: '林知夏' } } });
    expect(await enter()).toMatchObject({ code: 401 });
    // A new code is needed from here on, since the first one is used up and would be refused at
    // any age.
    later(2 * minute);
    await send();
    later(6 * minute);
    expect(await enter()).toMatchObject({ code: 401 });
  });

  it('answers the retry of the attempt that has used the code, until the account signs out', async () => {
    // The `sessionId` names the attempt. Once the first attempt has used the code, the same name
    // still gets in, while another name with the same digits does not.
    const enter = (sessionId: string) =>
      ask(`POST /system/user/code/verLogCode/${student}/246810`, { sessionId });
    await ask(`GET /system/user/code/sendCode/1/${student}`);
    expect(await enter('this phone')).toMatchObject({ code: 200 });
    expect(await enter('another phone')).toMatchObject({ code: 401 });
    expect(await enter('this phone')).toMatchObject({ code: 200 });
    // Signing out has to end this as well, or a repeated request could bring back a sign-in that
    // has been ended.
    await askingAs(service, student)('GET /system/user/logout/1');
    expect(await enter('this phone')).toMatchObject({ code: 401 });
  });

  it('gives up a code after five wrong tries', async () => {
    await ask(`GET /system/user/code/sendCode/1/${student}`);
    // The five wrong tries use the code up, so the sixth fails even with the right digits.
    for (let tried = 0; tried < 5; tried++) await ask(`POST /system/user/code/verLogCode/${student}/111111`);
    expect(await ask(`POST /system/user/code/verLogCode/${student}/246810`)).toMatchObject({ code: 401 });
  });

  it('lasts 30 days, or until the account signs out', async () => {
    const count = 'GET /system/api/system/msgCenter/getUnReadChatNum';
    const signedIn = askingAs(service, student);
    expect(await signedIn(count)).toMatchObject({ code: 200 });
    await signedIn('GET /system/user/logout/1');
    expect(await signedIn(count)).toMatchObject({ code: 28004 });
    // The logout has ended the first sign-in, so a fresh one is needed to show that time alone
    // ends it too.
    const again = askingAs(service, student);
    later(31 * 24 * 60 * minute);
    expect(await again(count)).toMatchObject({ code: 28004 });
  });
});

describe('an account', () => {
  it('is created with the code that its phone received', async () => {
    const phone = '13900000000';
    // The password holds characters that have a meaning in URLs. The login below shows that it is
    // taken as typed.
    const register = { phone, inputCode: '246810', password: '100% & more/?', cid: 'null' };
    expect(await ask('POST /system/user/code/verRegCodeWithPost', register)).toMatchObject({ code: 500 });
    await ask(`GET /system/user/code/sendCode/0/${phone}`);
    expect(await ask('POST /system/user/code/verRegCodeWithPost', register)).toMatchObject({
      code: 200,
      data: { user: { phonenumber: phone, userType: 4, enterInfo: null } },
    });
    const login = { phonenumber: phone, password: register.password };
    expect(await ask('POST /system/user/login', login)).toMatchObject({ code: 200 });
    expect(await ask(`GET /system/user/code/sendCode/0/${phone}`)).toMatchObject({
      data: '该手机号已注册，请直接登录',
    });
  });

  it('gets a new password as it was typed, which ends the old sign-in', async () => {
    const before = askingAs(service, student);
    await ask(`GET /system/user/code/sendCode/2/${student}`);
    const password = '50%+/新';
    // Here the password travels in the path, where a bare `/` would split it and a bare `%` would
    // upset the decoding.
    const reset = `GET /system/user/code/resetPwd/${student}/246810/${encodeURIComponent(password)}`;
    expect(await ask(reset)).toMatchObject({ data: true });
    expect(await before('GET /system/user/logout/1')).toMatchObject({ code: 28004 });
    expect(await ask('POST /system/user/login', { phonenumber: student, password })).toMatchObject({
      code: 200,
    });
  });

  it('refuses the old password to a sign-in that was waiting when the new one was set', async () => {
    await ask(`GET /system/user/code/sendCode/2/${student}`);
    const signIn = (phonenumber: string) =>
      ask('POST /system/user/login', { phonenumber, password: 'quorvi-demo' });
    // Two passwords are hashed at a time.
    const [reset, , waiting] = await Promise.all([
      ask(`GET /system/user/code/resetPwd/${student}/246810/another-one`),
      signIn('13800000002'),
      signIn(student),
    ]);
    // The order of the three calls matters. The reset and the other account's sign-in take both
    // hashing places, so the student's sign-in waits. Its password was right on arrival, but it
    // has to be checked against the one that is valid when its turn comes.
    expect([reset.data, waiting.code]).toEqual([true, 401]);
  });

  // Both calls use up a code and set a password. Each case gives the purpose number for `sendCode`
  // and a function that sends the call, so that one test can serve both.
  it.each([
    {
      what: 'a registration',
      purpose: 0,
      phone: '13900000000',
      send: (phone: string, password: string, sessionId: string) =>
        ask('POST /system/user/code/verRegCodeWithPost', { phone, inputCode: '246810', password, sessionId }),
    },
    {
      what: 'a new password',
      purpose: 2,
      phone: student,
      send: (phone: string, password: string, sessionId: string) =>
        ask(`GET /system/user/code/resetPwd/${phone}/246810/${password}`, { sessionId }),
    },
  ])(
    'accepts the retry of $what from the same phone with the same content',
    async ({ purpose, phone, send }) => {
      // A refusal can also come as code 200 with false as its data, so the code alone would not
      // tell.
      const succeeds = async (password: string, sessionId: string) => {
        const { code, data } = await send(phone, password, sessionId);
        return code === 200 && data !== false;
      };
      await ask(`GET /system/user/code/sendCode/${purpose}/${phone}`);
      expect(await succeeds('first-one', 'this phone')).toBe(true);
      // A second phone has signed in since. The retry changes nothing, so it stays signed in.
      const since = askingAs(service, phone);
      // Four minutes after the code was sent, the exact retry is accepted, but not one with
      // another session or password. Two more minutes make six, and then the exact retry is
      // refused too.
      later(4 * minute);
      expect(await succeeds('first-one', 'this phone')).toBe(true);
      expect(await succeeds('first-one', 'another phone')).toBe(false);
      expect(await succeeds('second-one', 'this phone')).toBe(false);
      later(2 * minute);
      expect(await succeeds('first-one', 'this phone')).toBe(false);
      expect(await since('GET /system/api/system/msgCenter/getUnReadChatNum')).toMatchObject({ code: 200 });
    },
  );

  it.each([
    ['PUT /system/api/sys/user/updateById', { id: 2, avatar: '/x.png' }],
    ['POST /system/api/sys/user/updateUserInfo', { userId: 2, nickName: 'x' }],
    ['GET /system/api/sys/user/addCidById/2/phone', {}],
    ['DELETE /system/api/sys/user/delUserById/2', {}],
    ['GET /system/api/system/msgCenter/getUnReadChatNum', { userOpenid: 'qrv100002' }],
    ['POST /plan/api/teach/userEntry/add', { userOpenid: 'qrv100002', courseId: 102 }],
    ['DELETE /plan/api/teach/userEntry/removeById/1', {}],
  ])('is out of reach for another student: %s', async (call, sent) => {
    // The caller is signed in, so the refusal concerns the target, whether an id in the path, an
    // id in the content or a `userOpenid` names it.
    expect(await askingAs(service, '13800000005')(call, sent)).toMatchObject({ code: 403, data: null });
  });

  it('changes what its owner changes, and goes when its owner goes', async () => {
    const signedIn = askingAs(service, student);
    const enterInfo = { study: '全日制', specialty: 'MEM', school: '' };
    await signedIn('PUT /system/api/sys/user/updateById', { id: 1, enterInfo });
    // The empty avatar leaves the present picture in place, as the login below shows, and the
    // `enterInfo` of the call before survives this one.
    await signedIn('POST /system/api/sys/user/updateUserInfo', { userId: 1, nickName: '小林', avatar: '' });
    const login = { phonenumber: student, password: 'quorvi-demo' };
    expect(await ask('POST /system/user/login', login)).toMatchObject({
      data: { user: { nickName: '小林', avatar: '/static/sample/avatar-1.svg', enterInfo } },
    });
    expect(await signedIn('DELETE /system/api/sys/user/delUserById/1')).toMatchObject({ data: true });
    expect(await ask('POST /system/user/login', login)).toMatchObject({ code: 401 });
  });
});

it('refuses a nickname of more than twenty characters', async () => {
  const call = (nickName: string) =>
    askingAs(service, student)('POST /system/api/sys/user/updateUserInfo', { userId: 1, nickName });
  // This emoji takes two UTF-16 units, so the string has a `length` of 40. It must pass, because
  // characters are counted and not units.
  expect(await call('😀'.repeat(20))).toMatchObject({ code: 200 });
  expect(await call('林'.repeat(21))).toMatchObject({ code: 400, msg: '昵称不能超过20个字' });
});
