// Makes the app's pixel pictures from the drawings in this folder: run `node art/make.mjs` after a change.
// "images/nodata.png.svg" becomes "public/static/images/nodata.png", in the size that the drawing names.
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { crc32, deflateSync } from 'node:zlib';
import { chromium } from 'playwright-core';

/**
 * Each SVG below this folder is rendered in a Chromium page, and the result comes back to Node as
 * base64 text. The loop walks the drawings one by one, `draw` runs inside the page, and `png` with
 * its helper `chunk` runs in Node. A PNG is assembled here from the raw pixels, while a JPEG is
 * taken as the browser encodes it.
 */
const drawings = dirname(fileURLToPath(import.meta.url));
const pictures = join(drawings, '../public/static');

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' });
const page = await browser.newPage();
for (const drawing of await readdir(drawings, { recursive: true })) {
  if (!drawing.endsWith('.svg')) continue;
  const picture = join(pictures, drawing.slice(0, -'.svg'.length));
  const { width, height, pixels, jpeg } = await page.evaluate(
    draw,
    await readFile(join(drawings, drawing), 'utf8'),
  );
  await mkdir(dirname(picture), { recursive: true });
  // The extension that is left after ".svg" is cut off chooses the format: only ".jpg" takes the
  // browser's JPEG, any other name gets PNG bytes.
  const bytes = picture.endsWith('.jpg')
    ? Buffer.from(jpeg, 'base64')
    : png(width, height, Buffer.from(pixels, 'base64'));
  await writeFile(picture, bytes);
  console.log(`${String(bytes.length).padStart(6)}  ${drawing.slice(0, -'.svg'.length)}`);
}
await browser.close();

/** Runs in the browser. */
async function draw(svg) {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  // Before the image is decoded its width and height are not known, so the canvas would get no
  // size and nothing would be drawn.
  await image.decode();
  const { width, height } = image;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  context.drawImage(image, 0, 0);
  const { data } = context.getImageData(0, 0, width, height);
  const pixels = btoa(Array.from(data, (byte) => String.fromCharCode(byte)).join(''));
  // JPEG has no alpha channel, so transparent parts of a drawing turn black there. `split` drops
  // the "data:image/jpeg;base64" prefix.
  return { width, height, pixels, jpeg: canvas.toDataURL('image/jpeg', 0.85).split(',')[1] };
}

/** Flat drawings need no more than 256 colours, which makes the file several times smaller. */
function png(width, height, pixels) {
  const counts = new Map();
  for (let at = 0; at < pixels.length; at += 4) {
    // The four bytes R, G, B, A of a pixel make one number, which serves as the key of both maps:
    // opaque red is 0xff0000ff.
    const colour = pixels.readUInt32BE(at);
    counts.set(colour, (counts.get(colour) ?? 0) + 1);
  }
  const channels = (colour) => [colour >>> 24, (colour >>> 16) & 255, (colour >>> 8) & 255, colour & 255];
  // The most frequent colours win a place. With more than 256, the rarer ones are replaced by
  // their nearest neighbour below.
  const palette = [...counts.keys()]
    .sort((a, b) => counts.get(b) - counts.get(a))
    .slice(0, 256)
    .map(channels);
  const distance = (a, b) => a.reduce((sum, value, at) => sum + (value - b[at]) ** 2, 0);
  // Each distinct colour is matched once, so the pixel loop only looks up an index. A colour in
  // the palette has distance 0 to itself and keeps its exact value.
  const nearest = new Map();
  for (const colour of counts.keys()) {
    const wanted = channels(colour);
    const distances = palette.map((candidate) => distance(wanted, candidate));
    nearest.set(colour, distances.indexOf(Math.min(...distances)));
  }

  // One index byte for each pixel plus the filter byte: a picture of 2 by 2 takes 6 bytes, and its
  // last pixel lands at 1 * 3 + 1 + 1 = 5.
  const rows = Buffer.alloc((width + 1) * height); // Each row begins with 0: not filtered.
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      rows[y * (width + 1) + x + 1] = nearest.get(pixels.readUInt32BE((y * width + x) * 4));

  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 3, 0, 0, 0]); // 8 bits a pixel, by palette
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(palette.flatMap((colour) => colour.slice(0, 3)))),
    chunk('tRNS', Buffer.from(palette.map((colour) => colour[3]))),
    chunk('IDAT', deflateSync(rows, { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/**
 * The length counts the data alone, but the checksum covers the type as well. An empty IEND
 * therefore still takes 12 bytes.
 */
function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type), data]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  const check = Buffer.alloc(4);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
}
