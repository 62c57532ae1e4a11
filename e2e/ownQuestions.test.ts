// Own questions with real pictures: what is cut out and what is read from it, only a browser can show.
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { boxOf, drag } from './steps/gestures';

const camera = '/pages/userInputQue/camera/camera';

/**
 * Takes no `last()`, so a name that fits two buttons fails the tap. Both questions have buttons
 * such as '选择科目', which is why their regions are passed in.
 */
async function tap(within: Page | Locator, ...names: (string | RegExp)[]) {
  for (const name of names) await within.getByRole('button', { name }).tap();
}

it('takes two questions from a sheet through a reload into the error book, where they are practised', async () => {
  const phone = await visit('', { signedIn: true });
  const { page } = phone;
  await page.evaluate(() => localStorage.setItem('device', '{"profile":{"camera":"questions"}}'));
  // The added query makes the browser load the document anew, now with the camera set above. A
  // change of the hash alone would leave the running app as it is.
  await page.goto(`${new URL(page.url()).origin}/?anew#/pages/practiceNew/practiceNew`);
  await tap(page, '拍照与扫码');
  await page.getByText('拍照录题').tap();
  await tap(page, /^拍照$/);
  await page.getByLabel('第3题').tap();
  await page.getByLabel('第1题').tap();
  await expectAccessible(phone);
  await tap(page, '录入题目(2)');

  const logic = page.getByRole('region', { name: '第1题' });
  const math = page.getByRole('region', { name: '第2题' });
  await logic.getByText('小林通过了初试', { exact: true }).tap();
  await tap(logic, '选择科目', /^逻辑/, '绑定题目考点', '形式逻辑', '假言命题', '充分条件与必要条件');
  // The reload comes when one question is filled in and the other is not, so a half-done sheet has
  // to survive it.
  await page.reload();
  // `decode` resolves to undefined for a picture that can be shown and rejects for a broken one,
  // so this proves that the cut-out is still readable.
  expect(await logic.getByAltText('题目原图').evaluate((crop: HTMLImageElement) => crop.decode())).toBe(
    undefined,
  );
  await math.getByText('8 天', { exact: true }).tap();
  await tap(math, '选择科目', '单选题', '绑定题目考点', '应用题', '行程与工程', '工程问题');
  await expectAccessible(phone);
  await tap(page, '保存到错题本（2）', '查看错题本');

  await page.getByText('小林参加了复试').waitFor();

  await tap(page, '知道了', '背题模式', '小林通过了初试');
  await page.getByAltText('正确答案').waitFor();
});

/** Runs in the page: 12 megapixels, red above blue, with the mark that turns it a quarter to the right. */
async function turnedPhoto(): Promise<string> {
  const canvas = new OffscreenCanvas(4000, 3000);
  const surface = canvas.getContext('2d');
  // The first band covers rows 0 to 1499 in red, the second rows 1500 to 2999 in blue.
  for (const [half, fillStyle] of ['#f00', '#00f'].entries())
    if (surface) Object.assign(surface, { fillStyle }).fillRect(0, half * 1500, 4000, 1500);
  const plain = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer());
  const mark = '\xff\xe1\0\x22Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0';
  // The mark has to follow the two bytes that open a JPEG, so those are written again and the rest
  // is taken from the third byte on. Each character stands for one byte, which the caller restores
  // with `latin1`.
  return `\xff\xd8${mark}${Array.from(plain.subarray(2), (byte) => String.fromCharCode(byte)).join('')}`;
}

async function choose(page: Page, buffer: Buffer) {
  const chooser = page.waitForEvent('filechooser');
  await tap(page, '相册');
  await (await chooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer });
}

/** The browser scrolls the photo's box when a control in it gets the focus while the page still slides in. */
async function expectToStayInPlace(page: Page) {
  // A box that merely hides its overflow still accepts a scroll position from a script. Reading
  // back 0 after setting 20 shows that it has nowhere to scroll.
  const scrolled = await page.locator('.photo').evaluate((box) => {
    box.scrollLeft = 20;
    return box.scrollLeft;
  });
  expect(scrolled).toBe(0);
}

it('keeps what the frame shows of a large photo that was taken turned', async () => {
  const { page } = await visit(camera, { signedIn: true });
  await choose(page, Buffer.from(await page.evaluate(turnedPhoto), 'latin1'));
  await page.getByLabel('第1题').tap();
  const size = (image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight];
  // Upright, the 4000 by 3000 photo is 3000 by 4000, and the app keeps it at half that size.
  expect(await page.getByAltText('照片').evaluate(size)).toEqual([1500, 2000]);

  // Upright, the photo is blue on the left. The frame is narrowed to just as much red as a third of its blue.
  await expectToStayInPlace(page);
  const { x, y, width } = await boxOf(page.locator('.frame').first());
  // The colours meet at 195. With the left edge at 45, for example, the frame holds 150 of blue,
  // and its right edge goes to 245 for 50 of red: three quarters are blue.
  await drag(page, { x: x + width, y }, { x: 195 + (195 - x) / 3, y });
  await tap(page, '录入题目(1)');

  const blueShare = await page.getByAltText('题目原图').evaluate(async (crop: HTMLImageElement) => {
    await crop.decode();
    const surface = new OffscreenCanvas(100, 1).getContext('2d');
    // Squeezed to 100 pixels in one row, each pixel stands for one per cent of the width.
    surface?.drawImage(crop, 0, 0, 100, 1);
    // Each pixel has four bytes, red, green, blue and opacity, so index 2 of each four is its
    // blue.
    return surface?.getImageData(0, 0, 100, 1).data.filter((value, at) => at % 4 === 2 && value > 127).length;
  });
  expect(blueShare).toBe(75);
});

/** Runs in the page. */
async function longScreenshot(): Promise<number[]> {
  const canvas = new OffscreenCanvas(1080, 6000);
  // The context is not used, but Chromium refuses to make a blob of a canvas that has none.
  canvas.getContext('2d');
  return [...new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())];
}

it('shows a long screenshot in full width, where a finger scrolls it and drags the corners of its frames', async () => {
  const { page } = await visit(camera, { signedIn: true });
  await choose(page, Buffer.from(await page.evaluate(longScreenshot)));
  const box = () => boxOf(page.locator('.frame').first());
  const { x, y, width, height } = await box();
  expect(width).toBeGreaterThan(300);
  await expectToStayInPlace(page);
  const [right, bottom] = [x + width, y + height];
  // Pulls the lower right corner inwards by 40 and 60. The upper left corner must stay where it
  // is.
  await drag(page, { x: right, y: bottom }, { x: right - 40, y: bottom - 60 });
  const narrowed = { x, width: width - 40, height: height - 60 };
  expect(await box()).toEqual({ ...narrowed, y });

  // This drag starts at the middle of the screen's width, away from the corners, so it has to
  // scroll the picture: the frame moves up with it and keeps its size.
  await drag(page, { x: 195, y: bottom - 60 }, { x: 195, y: bottom - 240 });
  await expect.poll(async () => (await box()).y).toBeLessThan(y - 100);
  expect(await box()).toMatchObject(narrowed);
});
