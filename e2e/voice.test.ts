/*
 * Follows one batch from choice questions through a spoken answer to the explanation's video. The
 * journey replaces the page's microphone call before recording, so that it can later inspect each
 * stream that was opened. Readings of the clocks, not fixed pauses, decide when recording and
 * playback have really run.
 */
import { expect, it } from 'vitest';
import { pageUrl } from '../src/utils/pageUrl';
import { expectAccessible, visit } from './journey';

it('turns a spoken answer into text, gives the microphone back, and plays the explanation', async () => {
  const queinfo = { subject: '财务会计', chapter: '总论', section: '会计要素', pageSize: 5, queTypeId: 41 };
  const phone = await visit(pageUrl('/pages/practiceReexamine/answerQue/answerQue', { queinfo }), {
    // This student has answered nothing in the section, so the batch begins with its first question.
    signedIn: '13800000120',
  });
  const { page } = phone;
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  await button(/^A/).tap();
  await button('下一小题').tap();
  await button(/^B/).tap();
  await button('下一题').tap();
  // Streams can't be copied out of the page, so a handle keeps the array there for the later
  // check.
  const streams = await page.evaluateHandle(() => {
    const opened: MediaStream[] = [];
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      opened.push(stream);
      return stream;
    };
    return opened;
  });

  await button('长按语音输入答案').hover();
  await page.mouse.down();
  // Holds the button until the clock shows at least two seconds.
  await page
    .getByRole('region', { name: '第2题' })
    .getByText(/^00:0[2-9] \/ 01:00$/)
    .waitFor();
  await page.mouse.up();
  await expect.poll(() => page.getByRole('textbox').inputValue()).toMatch(/^这是一段[1-9]秒的录音$/);
  // One entry, false: the microphone was opened once and its tracks have ended.
  expect(await streams.evaluate((opened) => opened.map(({ active }) => active))).toEqual([false]);
  await expectAccessible(phone);

  await button('答题卡').tap();
  await button('交卷并查看结果').tap();
  await button(/^不定项选择题第1.1题解析/).tap();
  await button('播放视频讲解').tap();
  await page.getByText(/^00:0[1-9] \/ 02:00$/).waitFor();
  await expectAccessible(phone);
});
