/*
 * The camera page is opened with a prepared allowance, and the tests follow what a tap does to the
 * count, the message and the route. They change the service's records, the clock, the network and
 * the device's album to reach the cases between a free use and a refused one. The last test goes
 * on into the cropping page.
 */
import { allowances } from '@server/exam/answering/allowance';
import { listen } from '@tests/listen';
import { openApp, student } from '@tests/openApp';
import { expect, it, vi } from 'vitest';
import * as pictures from '@/platform/capture/pictures';
import { addFile } from '@/platform/files';
import { setDevice } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { pages } from '@/shell';

const at = '/pages/AIQue/camera/camera';
/**
 * The last page of the stack is the one on screen, so an unchanged route means that the tap opened
 * nothing.
 */
const route = () => pages().at(-1)?.route;

it('turns an ended membership into counted uses, and refuses a picture when none is left', async () => {
  const { screen, tap, service } = await openApp({
    at,
    signedIn: '13800000005',
    device: { pictures: 'sample' },
    // The account starts with a count of -1. Opening the page must turn it into an ordinary
    // allowance of type 0, with no use left for that day.
    records: (store) => store.of(allowances).change(2, { num: -1, day: '2026-03-09' }),
  });
  screen.getByText('0次');
  expect(service.store.of(allowances).get(2)?.type).toBe(0);
  await tap('相册');
  screen.getByText('今天AI对话次数已经用光了哦TAT，请明天再来吧～');
  expect(route()).toBe('pages/AIQue/camera/camera');
});

it("takes a picture on the new day's uses once midnight has passed", async () => {
  const { screen, tap, pass } = await openApp({
    at,
    now: '2026-03-09 23:59:05',
    signedIn: '13800000005',
    device: { pictures: 'sample' },
    records: (store) => store.of(allowances).change(2, { num: 0, day: '2026-03-09' }),
  });
  screen.getByText('0次');
  // Sixty seconds after 23:59:05 it is 00:00:05 on 10 March, and the open page must show the new
  // day's three uses without a reload.
  await pass(60_000);
  screen.getByText('3次');
  await tap('相册');
  expect(route()).toBe('pages/AIQue/croppingPhoto/croppingPhoto');
});

it('reads the allowance again before it refuses a picture', async () => {
  const { screen, tap, service } = await openApp({
    at,
    signedIn: '13800000005',
    device: { pictures: 'sample' },
    records: (store) => store.of(allowances).change(2, { num: 0, day: '2026-03-09' }),
  });
  // The page still holds 0 when the service already has 3. The first tap reads the allowance again
  // and just reports the change, and the second one opens the album.
  service.store.of(allowances).change(2, { num: 3 });
  await tap('相册');
  screen.getByText('可用次数已更新，请再试一次');
  await tap('相册');
  expect(route()).toBe('pages/AIQue/croppingPhoto/croppingPhoto');
});

it('says so when the album does not open', async () => {
  const { screen, tap } = await openApp({ at, signedIn: '13800000005', device: { pictures: 'failing' } });
  await tap('相册');
  screen.getByText('相机或相册打不开，请检查权限后重试');
});

// The flag comes from the payment configuration. When it is true, a tap on the count must stay on
// the camera page.
it.each([
  [false, 'pages/AIQue/aiIntro/aiIntro'],
  [true, 'pages/AIQue/camera/camera'],
])("opens the offer from the count only outside Apple's purchase mode: %s", async (useAppleIap, shown) => {
  const { answer } = listen('paymentConfig', () => Response.json({ code: 200, data: { useAppleIap } }));
  const { tap } = await openApp({ at, signedIn: '13800000005', device: { platform: 'ios' }, answer });
  await tap('3次');
  expect(route()).toBe(shown);
});

it("points to a tutor's unread reply in the chosen subject", async () => {
  const { screen, tap } = await openApp({ at, signedIn: student, stored: { aiSubject: 'logic' } });
  // Logic was stored, but the unread reply is in mathematics, so opening the page has switched the
  // subject.
  expect(storage.get('aiSubject')).toBe('math');
  await tap('取消');
  screen.getByText('老师回复了你的消息，快来看看吧');
  await tap('逻辑');
  // Logic has no unread reply, so the hint must go, and the choice must hold although mathematics
  // still has one.
  expect(screen.queryByText('查看')).toBeNull();
  expect(storage.get('aiSubject')).toBe('logic');
  await tap('数学');
  // The question comes up again on the return to mathematics, although it was declined before.
  // Accepting it opens the chat.
  await tap('确定');
  expect(route()).toBe('pages/AIQue/stuChat/stuChat');
});

it('keeps the crop when its upload fails, and a cancel in splice mode only ends that mode', async () => {
  // The picture's size and the cut are stubbed, so the test depends on no real image being
  // decoded.
  vi.spyOn(pictures, 'pictureSize').mockResolvedValue({ width: 800, height: 600 });
  // `latin1` writes \x89 as the single byte that a PNG file begins with. UTF-8 would make two
  // bytes of it and spoil the signature.
  const png = new File([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')], 'cut.png');
  vi.spyOn(pictures, 'cut').mockImplementation(() => Promise.resolve(addFile(png)));
  const { screen, tap, pass } = await openApp({
    at,
    signedIn: '13800000004',
    device: { pictures: 'sample' },
  });
  await tap('相册');
  expect(route()).toBe('pages/AIQue/croppingPhoto/croppingPhoto');
  await pass(1500);
  await tap('拼接');
  // In splice mode the cancel button ends the mode. The cropping page stays open with its picture,
  // which the next steps need.
  await tap('取消');
  screen.getByText('图片拼接模式已关闭');

  setDevice({ network: 'none' });
  await tap('确定');
  await screen.findByText('图片上传失败，请重试');
  setDevice({ network: 'wifi' });
  // No picture is chosen again, so this upload can only succeed with the crop that was kept after
  // the failure.
  await tap('确定');
  await screen.findByText('请稍等，正在解题中...');
});
