/*
 * Drives the player page with touches, button taps and media events, and compares what the user
 * sees with what the video element holds. open() pushes the player over another page, gives the
 * video a length, a position and working play and pause, and adds touch and shows to the app's own
 * helpers. After an action a test lets time pass, if only 0 ms, so that it reads the state after
 * the page has reacted.
 */
import { deviceState } from '@/platform/simulated/device';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { fireEvent } from '@testing-library/dom';
import { openApp } from '@tests/openApp';
import { expect, it } from 'vitest';

/**
 * The address travels as JSON, so an empty one still arrives as a pair of quotes and not as a
 * missing argument.
 */
const page = (address: string) =>
  pageUrl('/pages/practiceReexamine/videoPlayBack/videoPlayBack', { videoUrl: JSON.stringify(address) });

/** Opens a video of 200 s at its 75th second. */
async function open() {
  const app = await openApp({ at: '/pages/practice/searchQue/searchQue' });
  await push(page('HTTPS://films.example/a%20b.mp4'));
  await app.pass(400);
  const [video] = document.getElementsByTagName('video');
  if (!video) throw new Error('No video is shown.');
  // duration is read-only on a media element, so an assignment would throw in a module; an own
  // property hides it instead.
  Object.defineProperty(video, 'duration', { value: 200 });
  Object.assign(video, {
    play: () => Promise.resolve(fireEvent.playing(video)),
    pause: () => fireEvent.pause(video),
  });
  fireEvent.loadedMetadata(video);
  fireEvent.timeUpdate(video, { target: { currentTime: 75.6 } });
  await app.pass(0);
  const picture = app.screen.getByRole('group', { name: '视频画面' });
  return {
    ...app,
    video,
    shows: (name: string) => app.screen.queryByRole('button', { name }) !== null,
    /**
     * Touches the first point, moves to the last one and lifts the finger. Resolves with the text that the box showed
     * before that.
     */
    touch: async (...points: [x: number, y: number][]) => {
      // Index 0 is falsy, so the first point presses and the later ones move, all under one
      // pointer id.
      for (const [place, [clientX, clientY]] of points.entries())
        fireEvent[place ? 'pointerMove' : 'pointerDown'](picture, { pointerId: 1, clientX, clientY });
      await app.pass(0);
      const note = picture.parentElement?.querySelector('[role=status]')?.textContent.trim();
      fireEvent.pointerUp(picture, { pointerId: 1 });
      await app.pass(0);
      return note;
    },
  };
}

/**
 * find takes the first match, which has to be the latest call: the same test reads 'landscape'
 * while playing and 'free' after leaving.
 */
const orientation = () => deviceState().calls.find(({ name }) => name === 'orientation')?.detail;

it.each(['javascript:alert(1)', 'file:/kept/a.mp4', ''])('plays nothing from "%s"', async (address) => {
  const { screen } = await openApp({ at: page(address) });
  expect(screen.getAllByText('视频地址无效，请返回重试')).not.toEqual([]);
  expect(document.querySelector('video')).toBeNull();
});

it('plays on its side, skips no further than the end, and frees the screen when it is left', async () => {
  const { screen, video, tap, touch, shows, userBack } = await open();
  expect([video.src, orientation()]).toEqual(['https://films.example/a%20b.mp4', 'landscape']);
  expect(screen.getByText('01:15 / 03:20')).toBeTruthy();
  await tap('1.0X');
  // Going back here closes the list of speeds and leaves the player open.
  await userBack();
  await tap('1.0X');
  await tap('1.5X');
  expect([video.playbackRate, screen.queryByRole('radiogroup')]).toEqual([1.5, null]);
  await tap('后退10秒');
  expect(video.currentTime).toBe(65);

  // From 65 s, a finger that ends 250 to the right adds 100 s: 165 s, shown as 02:45. The next
  // slide goes 800, far beyond the 35 s that are left, and stops at 200.
  expect(await touch([100, 100], [121, 100], [350, 100])).toBe('02:45 / 03:20');
  expect([video.currentTime, shows('暂停')]).toEqual([165, true]);
  await touch([100, 100], [121, 100], [900, 100]);
  await tap('快进10秒');
  expect([video.currentTime, shows('播放')]).toEqual([200, true]);

  await tap('返回');
  expect(orientation()).toBe('free');
});

it('sets volume and brightness by how far the finger has come, and takes no slide for a tap', async () => {
  const { video, touch, pass, shows } = await open();
  // The finger ends 50 below its start, and 250 stands for the whole range: 1 - 50/250 = 80%. The
  // detour over 151 leaves no trace. The next slide ends 25 higher: 80% + 10% = 90%.
  expect(await touch([900, 100], [930, 121], [900, 150], [900, 151], [900, 150])).toBe('80%');
  expect(await touch([900, 100], [900, 70], [900, 75])).toBe('90%');
  expect(await touch([100, 100], [100, 121], [100, 225])).toBe('50%');
  await pass(300);
  expect([video.volume, video.getAttribute('style'), shows('返回')]).toEqual([
    0.9,
    expect.stringContaining('0.6'),
    true,
  ]);
});

it('toggles the controls for one tap, pauses for two, and heeds neither while locked', async () => {
  const { touch, tap, pass, shows } = await open();
  const taps = async (count: number) => {
    // 20 in both directions still counts as a tap; the slides above begin with a step of 21.
    for (let done = 0; done < count; done++) await touch([100, 100], [120, 120]);
    await pass(250);
  };
  await taps(2);
  expect(shows('播放')).toBe(true);
  await taps(1);
  expect(shows('返回')).toBe(false);
  await taps(1);
  await tap('锁定屏幕');
  // Had the lock let the double tap through, the paused video would be playing and 播放 would be
  // missing after unlocking.
  await taps(2);
  await taps(1);
  expect(shows('返回')).toBe(false);
  await tap('解锁屏幕');
  expect(shows('播放')).toBe(true);
  await pass(5000);
  expect(shows('返回')).toBe(false);
});

it('says that the video broke off, and goes on from there', async () => {
  const { screen, video, tap, pass, shows } = await open();
  fireEvent.error(video);
  await pass(0);
  expect(screen.getByText(/视频播放失败/)).toBeTruthy();
  await tap('重试');
  // The reloaded video starts at 0, so the page itself has to bring back second 75.
  fireEvent.loadedMetadata(video, { target: { currentTime: 0 } });
  await pass(0);
  expect([video.currentTime, shows('暂停')]).toEqual([75, true]);
});
