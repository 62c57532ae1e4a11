/*
 * Checks that decoding takes turns between senders instead of following the order of arrival.
 */
import jpeg from 'jpeg-js';
import { expect, it } from 'vitest';
import { decodeJpeg } from './jpeg';

it("decodes somebody else's photo before the last of one who has sent many", async () => {
  const size = { width: 400, height: 300 };
  const photo = jpeg.encode({ ...size, data: new Uint8Array(4 * size.width * size.height) }, 50).data;
  const ended: string[] = [];
  const send = async (who: string) => {
    expect(await decodeJpeg(() => photo, who)).toMatchObject(size);
    ended.push(who);
  };
  // One sender's photos are decoded one after another, so the seventh, from somebody else, starts
  // beside the first.
  await Promise.all([...Array.from({ length: 6 }, () => send('one student')), send('another')]);
  expect(ended.at(-1)).toBe('one student');
});
