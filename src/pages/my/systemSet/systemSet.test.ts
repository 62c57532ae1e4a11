/*
 * Runs the settings page against a simulated service and a simulated phone. Signing out must work
 * without a network and keep unfinished work, whereas deleting the account must clear the phone,
 * but only once the deletion is certain. Lost replies, an expired login and a refusal are played
 * through to tell those outcomes apart. The remaining groups cover the profile form and the
 * permissions and push id of the phone.
 */
import { accounts, signOut } from '@server/accounts';
import { asking } from '@server/asking';
import { listen } from '@tests/listen';
import { openApp, smsCode, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { describe, expect, it } from 'vitest';
import { hasLoginEnded, isSignedIn, readUser } from '@/api/user';
import { addFile, keepFile, readFile } from '@/platform/files';
import { storage } from '@/platform/storage';
import { examDraftKey } from '@/questions/papers/examPaper';
import { push, switchTab, tabDot } from '@/shell';

const at = '/pages/my/systemSet/systemSet';
const draft = 'qrv:practice:v1:["qrv100001"]';
/**
 * The options are spread last, so a test that passes its own `stored` replaces the client id and
 * the draft altogether.
 */
const openSettings = (options: AppOptions = {}) =>
  openApp({ at, signedIn: student, stored: { clientid: 'this-phone', [draft]: { answers: 3 } }, ...options });

async function tapAll(app: App, ...names: string[]) {
  for (const name of names) await app.tap(name);
}

describe('signing out', () => {
  it('ends every tab and the login at the service, and keeps unfinished work', async () => {
    const app = await openSettings({ at: '/pages/practiceNew/practiceNew' });
    // Takes the token now, because signing out removes it from the storage. With it the test can
    // later ask the service as the old login.
    const asBefore = asking(app.service, storage.get('token'));
    await switchTab('/pages/my/my');
    // Sets a dot so that there is something for the sign-out to clear.
    tabDot(2, true);
    await tapAll(app, '设置', '退出登录', '确定');

    expect(outcome(app)).toBe('pages/login/login');
    expect([app.shell.restingTabs.value, app.shell.tabBar.dots.size]).toEqual([[], 0]);
    expect(storage.keys()).toEqual(expect.arrayContaining(['clientid', draft]));
    // The old token is refused, so the login has ended at the service too and was not merely
    // forgotten on the phone.
    expect(await asBefore('GET /exam/api/exam/userChapData/getAccumulateDoQue')).toMatchObject({
      code: 28004,
    });
    await app.userBack();
    expect(app.screen.getByText('立即登录')).toBeTruthy();
  });

  // `signOut` does not wait for the service. If it did, the second case would hang, because its
  // promise never settles.
  it.each([
    ['fails', () => Promise.reject(new TypeError('Failed to fetch'))],
    ['never answers', () => new Promise<Response>(() => {})],
  ])('works where the network %s', async (_, answer) => {
    const app = await openSettings({ answer });
    await tapAll(app, '退出登录', '确定');
    expect([outcome(app), isSignedIn()]).toEqual(['pages/login/login', false]);
  });

  it('follows a changed password, whatever letters that has', async () => {
    // These characters have a meaning in a URL, so the password would arrive altered if it were
    // put into one unescaped. The login at the end proves that it did not.
    const password = 'a/b?c#d%e';
    const app = await openSettings();
    await app.tap('忘记密码');
    await app.type('手机号码', student);
    await tapAll(app, '发送验证码', '取消', '忘记密码');
    // Closing and reopening the form does not reset the wait for a new code; the visit to another
    // page below does.
    expect(app.screen.getByText(/s重新发送/)).toBeTruthy();
    await push('/pages/my/privacyAuthManage/privacyAuthManage');
    await app.userBack();
    expect(app.screen.getByText('发送验证码')).toBeTruthy();
    await app.type('验证码', smsCode);
    await app.type('新的密码', password);
    await app.tap('确定修改');

    expect([outcome(app), isSignedIn(), hasLoginEnded()]).toEqual(['重置密码成功', false, false]);
    expect(app.shell.stack.value.at(-1)?.route).toBe('pages/login/login');
    const login = await asking(app.service)('POST /system/user/login', { phonenumber: student, password });
    expect(login.code).toBe(200);
  });
});

describe('deleting the account', () => {
  it('leaves nothing on the phone but the unfinished work of another student', async () => {
    const app = await openSettings();
    const recording = await keepFile(addFile(new File(['ID3'], 'answer.mp3', { type: 'audio/mpeg' })));
    const photo = await keepFile(addFile(new File(['JFIF'], 'essay.jpg', { type: 'image/jpeg' })));
    // This id is the student's own with one more digit. Clearing by a bare prefix of the id would
    // therefore take the other student's draft as well.
    const others = examDraftKey('qrv1000011', 7);
    storage.set(others, { photos: [photo] });
    storage.set(examDraftKey('qrv100001', 7), { recording });
    await tapAll(app, '注销账号', '确定');
    expect(app.shell.stack.value.at(-1)?.route).toBe('pages/login/login');
    // Even the client id is gone, which a sign-out keeps. The files follow their drafts: the photo
    // named by the surviving draft can be read, the recording cannot.
    expect(storage.keys()).toEqual([others]);
    await expect(readFile(photo)).resolves.toBeDefined();
    await expect(readFile(recording)).rejects.toThrow('no such file');
    expect(app.service.store.of(accounts).get(1)).toBeUndefined();
  });

  // With one lost reply the account is already deleted, and the retry is refused for want of a
  // login, which confirms it. With two, nothing confirms the deletion, so the draft stays.
  it.each([
    [1, '注销成功', undefined],
    [2, '网络异常，注销结果未确认，请稍后重新登录确认', { answers: 3 }],
  ])('says after %i lost replies: %s', async (lost, words, work) => {
    const app: App = await openSettings({
      // The request reaches the service first and only its reply is dropped. `lost` counts down on
      // deletion calls alone, because the address is tested before it.
      answer: (request) =>
        request.url.includes('delUserById') && lost-- > 0
          ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new TypeError('lost')))
          : undefined,
    });
    await tapAll(app, '注销账号', '确定');
    await expect.poll(() => outcome(app)).toBe(words);
    expect(storage.get(draft)).toEqual(work);
  });

  it('does not take a login that had already expired for a deleted account', async () => {
    let lost = 1;
    const app = await openSettings({
      answer: (request) =>
        request.url.includes('delUserById') && lost-- > 0 ? Promise.reject(new TypeError('lost')) : undefined,
    });
    // This is the server's `signOut`: it ends the login there, while the phone still believes in
    // it. The profile call before the deletion then fails, so the refusal is not mistaken for a
    // completed deletion.
    signOut(app.service.store, app.service.signIn(student).user);
    await tapAll(app, '注销账号', '确定');
    await app.screen.findByRole('button', { name: '去登录' });
    expect(storage.get(draft)).toEqual({ answers: 3 });
  });

  it('removes nothing when the service says no', async () => {
    // A reply of `false` is a definite no, so the deletion is not repeated and the phone is left
    // as it was.
    const app = await openSettings(listen('delUserById', () => Response.json({ code: 200, data: false })));
    await tapAll(app, '注销账号', '确定');
    expect([outcome(app), isSignedIn(), storage.get(draft)]).toEqual(['注销失败', true, { answers: 3 }]);
  });
});

describe('the profile', () => {
  it('changes only what was entered', async () => {
    const { bodies, answer } = listen('updateUserInfo');
    const app = await openSettings({ answer, device: { pictures: 'sample' } });
    await tapAll(app, '信息修改', '确定修改');
    expect(outcome(app)).toContain('请输入修改的内容');
    await app.type('昵称', ' 小林 ');
    // The name typed before the cancel is still there after reopening, and is saved without its
    // surrounding spaces.
    await tapAll(app, '取消', '信息修改', '确定修改');
    expect(readUser()).toMatchObject({ nickName: '小林', avatar: '/static/sample/avatar-1.svg' });

    await tapAll(app, '信息修改', '上传头像');
    // The picture arrives asynchronously, so the test waits for its preview before confirming.
    await app.screen.findByAltText('新头像');
    await app.tap('确定修改');
    const { avatar, nickName } = readUser();
    expect([outcome(app), nickName]).toEqual(['用户更新成功', '小林']);
    expect(avatar).toMatch(/^\/system\/files\//);
    // An empty field tells the service to leave that value alone. The second body has no name, so
    // the form was emptied after the first save.
    expect(bodies).toEqual([
      { userId: 1, avatar: '', nickName: '小林' },
      { userId: 1, avatar, nickName: '' },
    ]);
  });

  it('does not ask an Android phone for its camera', async () => {
    const app = await openSettings({ device: { pictures: 'sample', permissions: { camera: 'unasked' } } });
    await tapAll(app, '信息修改', '上传头像');
    expect(outcome(app)).toBe('请先给app开启相机和存储的权限哦');
  });
});

describe('the phone', () => {
  const refused = { permissions: { notification: 'refused' } } as const;

  // Android 12 has no notification permission to ask about, so that row goes straight to the
  // system settings although nothing was refused. The two refused rows differ by one character,
  // which depends on the platform.
  it.each([
    ['推送设置', {}, '您已开启消息通知'],
    ['推送设置', { system: { android: '12', ios: '17.4' } }, '系统设置'],
    ['推送设置', refused, '无法接收到消息通知'],
    ['推送设置', { ...refused, platform: 'ios' }, '无法接受到消息通知'],
    ['获取推送ID', {}, '复制推送ID成功'],
    ['获取推送ID', { push: 'unregistered' }, '暂时无法获取推送ID'],
    ['退出登录', {}, '请先登录！'],
  ] as const)('answers a guest on "%s" with %j: %s', async (name, device, expected) => {
    const app = await openApp({ at, device });
    await app.tap(name);
    expect(outcome(app)).toContain(expected);
  });

  it('shows a permission as granted once it is, and never asks for it', async () => {
    const app = await openApp({ at, device: { permissions: { record: 'unasked' } } });
    await tapAll(app, '隐私权限设置', '去设置', '麦克风');
    await app.userBack();
    // All three permissions count as granted, including the microphone, which was still unasked at
    // the start.
    expect(app.screen.getAllByText('已开启')).toHaveLength(3);
  });
});
