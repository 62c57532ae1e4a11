/*
 * Runs the app's calls to the phone against the simulated device and checks that each answer
 * follows from the profile set beforehand. Most cases are table rows that set one member of the
 * profile, make a call and compare the result, the name of the opened screen or the failure's
 * message. The rest answer permission dialogs and follow push messages to the app's listeners and
 * the notification area. All of them work on the same device state, which is reset after each
 * test.
 */
import { screen } from '@testing-library/dom';
import { afterEach, describe, expect, it } from 'vitest';
import { checkPermission, networkType, openAppSettings } from '../device';
import { closeTopDialog } from '../dialogs';
import { PlatformFailure } from '../failure';
import { chooseImages } from '../capture/chooseImages';
import { requestPayment } from '../payment';
import {
  clearNotifications,
  createNotification,
  getClientInfo,
  onPushClick,
  onPushReceive,
  setAutoNotification,
  setBadge,
} from '../push';
import { mpaasScan } from '../scanner';
import { getServices } from '../share';
import { startLiveEETemplateWithCode, startPlayback } from '../player/vendor';
import { deviceState, resetDevice, setDevice } from './device';
import { pushToApp, pushToPhone, tapNotification } from './notifications';

// The reset keeps `autoNotification`, so a test that depends on it has to set it first.
afterEach(resetDevice);

/** Opens the first share service's mini program, or its chat. */
const inWeChat = async (what: 'program' | 'chat') => {
  // With WeChat absent the list is empty and `weixin` is undefined, so the optional calls below do
  // nothing and the answer is "no service". A rejection passes through to the row that expects it.
  const [weixin] = await getServices();
  if (what === 'program')
    await weixin?.launchMiniProgram({ id: 'gh_1', type: 0, path: '/pages/index/index' });
  else await weixin?.openCustomerServiceChat({ corpid: 'ww1', url: 'https://work.example/kf' });
  // The launch resolves while WeChat's screen is still open, which is why its name can be read
  // here.
  return weixin ? openScreenName() : 'no service';
};

/**
 * `findByRole` waits for the dialog to appear and rejects if it finds several, so only one screen
 * may be open at this point.
 */
const openScreenName = async () => (await screen.findByRole('dialog')).getAttribute('aria-label');

/**
 * Counts the whole notification area, so the answer is 1 only because the reset has emptied it.
 */
const notified = async () => {
  await createNotification({ title: '课程提醒', content: '19:00 开课' });
  return deviceState().notifications.length;
};

const live = { screenShot: true, screenRecording: false };

describe('What only a phone has answers as the phone is set', () => {
  // Each row holds the profile's member, its value, a label, the call and the expected answer.
  // Where the call should reject, the answer is the failure's `errMsg`.
  it.each([
    ['wechat', 'opening', 'a mini program', () => inWeChat('program'), '微信 小程序'],
    ['wechat', 'absent', 'a mini program', () => inWeChat('program'), 'no service'],
    ['wechat', 'refusing', 'a mini program', () => inWeChat('program'), 'launchMiniProgram:fail'],
    ['wechat', 'failing', 'a mini program', () => inWeChat('program'), 'getServices:fail'],
    ['wechat', 'opening', 'the service chat', () => inWeChat('chat'), '微信 客服会话'],
    ['wechat', 'refusing', 'the service chat', () => inWeChat('chat'), 'openCustomerServiceChat:fail'],

    ['scanner', 'reading', 'a scan', mpaasScan, { resp_code: 1000, resp_result: '9787300' }],
    ['scanner', 'cancelled', 'a scan', mpaasScan, { resp_code: 10 }],
    ['scanner', 'failing', 'a scan', mpaasScan, { resp_code: 11 }],

    ['pictures', 'sample', 'two pictures', async () => (await chooseImages(2)).length, 2],
    ['pictures', 'cancelled', 'a picture', () => chooseImages(1), []],
    ['pictures', 'failing', 'a picture', () => chooseImages(1), 'chooseImage:fail'],

    ['payment', 'refused', 'a payment', () => requestPayment('wxpay', {}), 'requestPayment:fail cancel'],
    ['payment', 'silent', 'a payment', () => requestPayment('alipay', ''), 'no answer'],

    ['push', 'registered', 'the push id', async () => (await getClientInfo()).clientid.length, 32],
    ['push', 'unregistered', 'the push id', getClientInfo, { clientid: '' }],
    ['push', 'failing', 'the push id', getClientInfo, 'getClientInfo:fail'],
    ['push', 'registered', 'a notification', notified, 1],
    ['push', 'failing', 'a notification', notified, 'createNotification:fail'],

    ['network', 'wifi', 'the network type', networkType, 'wifi'],
    ['network', 'none', 'the network type', networkType, 'none'],
    ['network', 'failing', 'the network type', networkType, 'getNetworkType:fail'],

    ['settings', 'opening', 'the settings', () => openAppSettings().then(openScreenName), '系统设置'],
    ['settings', 'failing', 'the settings', openAppSettings, 'openAppSettings:fail'],

    [
      'video',
      'opening',
      'a live room',
      () => startLiveEETemplateWithCode('a1', '小林', live).then(openScreenName),
      '课堂 直播教室',
    ],
    [
      'video',
      'failing',
      'a live room',
      () => startLiveEETemplateWithCode('a1', '小林', live),
      'startLiveEETemplateWithCode:fail',
    ],
    [
      'video',
      'opening',
      'a recording',
      () => startPlayback(7, 'token', {}).then(openScreenName),
      '课堂 课程回放',
    ],
    ['video', 'failing', 'a recording', () => startPlayback(7, 'token', {}), 'startPlayback:fail'],
  ])('%s %s: %s', async (member, outcome, _what, ask, answer) => {
    // Every row sets `scannedText`, but only a scanner that is "reading" returns it.
    setDevice({ scannedText: '9787300', [member]: outcome });
    // A call that never settles, such as a payment that is "silent", loses the race after 200 ms
    // and yields "no answer". Slower calls would end the same way.
    const silence = new Promise((resolve) => setTimeout(() => resolve('no answer'), 200));
    // An error of another kind is passed on as it is, so it cannot match an expected message.
    const answered = Promise.race([ask(), silence]).catch((error: unknown) =>
      error instanceof PlatformFailure ? error.errMsg : error,
    );
    expect(await answered).toEqual(answer);
  });

  // The numbers are the permission's answer and the count of notifications. Only "refused" keeps a
  // notification out, so "failing" answers -1 but still shows 1.
  it.each([
    ['granted', 1, 1],
    ['refused', 0, 0],
    ['failing', -1, 1],
  ] as const)('permission %s', async (permission, answer, notifications) => {
    setDevice({ permissions: { camera: permission, notification: permission } });
    expect(await checkPermission('camera')).toBe(answer);
    expect(await notified()).toBe(notifications);
  });

  it('asks once for a permission that was never asked', async () => {
    setDevice({ permissions: { record: 'unasked' } });
    // Not awaited yet, because the call settles only after the dialog has been answered.
    const asked = checkPermission('record');
    (await screen.findByRole('button', { name: '允许' })).click();
    expect(await asked).toBe(1);
    // No button is clicked this time: a second dialog would leave the call pending and the test
    // would time out.
    expect(await checkPermission('record')).toBe(1);

    setDevice({ permissions: { camera: 'unasked' } });
    const refused = checkPermission('camera');
    await screen.findByRole('dialog', { name: '允许“Quorvi考研”使用相机？' });
    // Closing the dialog without a choice counts as a refusal.
    closeTopDialog();
    expect(await refused).toBe(0);
  });
});

describe('push', () => {
  const message = { title: '考试提醒', content: '模考 19:00 开始', payload: '{"title":"考试提醒"}' };
  const titles = () => deviceState().notifications.map(({ title }) => title);

  it('hands a message to the running app, and the tap on a notification', () => {
    const heard: unknown[] = [];
    onPushReceive((received) => heard.push(received));
    onPushClick((tapped) => heard.push(tapped.title));
    pushToApp(message);
    setDevice({ platform: 'ios' });
    pushToApp(message);
    // Only the iOS push gains a `type`. Listeners in the same window run synchronously, so nothing
    // has to be awaited.
    expect(heard).toEqual([message, { ...message, type: 'receive' }]);
    expect(titles()).toEqual([]);

    // With the setting off the first message is dropped. The next two are stored newest first, so
    // index 1 is "考试提醒"; the tap removes it and leaves "课程提醒".
    setAutoNotification(false);
    pushToPhone({ title: '未开启', content: '' });
    setAutoNotification(true);
    pushToPhone(message);
    pushToPhone({ title: '课程提醒', content: '' });
    tapNotification(1);
    expect(heard.at(-1)).toBe('考试提醒');
    expect(titles()).toEqual(['课程提醒']);

    // Set before the clearing to show that emptying the notification area leaves the badge at 3.
    setBadge(3);
    clearNotifications();
    expect(deviceState()).toMatchObject({ badge: 3, notifications: [] });
  });
});
