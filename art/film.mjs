// Draws the film that stands in for every lesson and live class: run `node art/film.mjs` after a change.
// Two minutes on a blackboard, with a running clock that shows where the player is.
// H.264, which every iPhone plays; small and with its index first, so that a slow network soon reaches any second.
import { readFile, writeFile } from 'node:fs/promises';
import { chromium } from 'playwright-core';

const writer = new URL('../node_modules/mediabunny/dist/bundles/mediabunny.min.mjs', import.meta.url);
const film = new URL('../public/static/sample/lesson.mp4', import.meta.url);

/** A title and four lines, each written five seconds after the last. */
const boards = [
  [
    '均值不等式',
    'a > 0，b > 0 时，a + b ≥ 2√(ab)',
    '当且仅当 a = b 时取等号',
    '积定，和最小；和定，积最大',
    '口诀：一正、二定、三相等',
  ],
  [
    '例 1　x > 0，求 x + 4/x 的最小值',
    '一正：x 与 4/x 都是正数',
    '二定：x · 4/x = 4',
    '所以 x + 4/x ≥ 2√4 = 4',
    '三相等：x = 2 时取到最小值 4',
  ],
  [
    '例 2　x > 1，求 x + 1/(x − 1) 的最小值',
    '积不是定值，先凑出 x − 1',
    '原式 = (x − 1) + 1/(x − 1) + 1',
    '≥ 2 + 1 = 3',
    'x = 2 时取到最小值 3',
  ],
  [
    '例 3　周长为 20 的矩形，面积最大是多少',
    '设长为 a，宽为 b，a + b = 10',
    '和为定值，ab ≤ (10 ÷ 2)² = 25',
    'a = b = 5 时取等号',
    '正方形的面积最大，是 25',
  ],
];

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' });
const page = await browser.newPage();
// Only a page of a trusted address may encode. Nothing listens there: the two files are answered here.
await page.route('**/', (route) => route.fulfill({ contentType: 'text/html', body: '' }));
await page.route('**/writer.js', async (route) =>
  route.fulfill({ contentType: 'text/javascript', body: await readFile(writer) }),
);
await page.goto('http://localhost/');
const bytes = Buffer.from(await page.evaluate(shoot, boards), 'base64');
await browser.close();
await writeFile(film, bytes);
console.log(`${bytes.length}  sample/lesson.mp4`);

/** Runs in the browser. */
async function shoot(boards) {
  const { BufferTarget, CanvasSource, Mp4OutputFormat, Output } = await import('/writer.js');
  const [seconds, framesPerSecond] = [120, 1];
  const canvas = new OffscreenCanvas(640, 360);
  const pen = canvas.getContext('2d');

  function write(text, size, colour, x, y) {
    pen.font = `${size}px "Noto Sans CJK SC", "PingFang SC", sans-serif`;
    pen.fillStyle = colour;
    pen.fillText(text, x, y);
  }

  function draw(time) {
    const perBoard = seconds / boards.length;
    const [title, ...lines] = boards[Math.floor(time / perBoard)];
    pen.fillStyle = '#22332e';
    pen.fillRect(0, 0, canvas.width, canvas.height);
    write(title, 26, '#fec206', 64, 84);
    lines.forEach((line, index) => {
      const letters = Math.max(0, ((time % perBoard) - index * 5) * 8 + 4);
      write(line.slice(0, letters), 23, '#f4f6f2', 64, 140 + index * 42);
    });
    const clock = [time / 60, time % 60].map((part) => String(Math.floor(part)).padStart(2, '0'));
    write(`示例课程  ${clock.join(':')}`, 16, '#a9bab3', 496, 36);
  }

  const output = new Output({
    format: new Mp4OutputFormat({ fastStart: 'in-memory' }),
    target: new BufferTarget(),
  });
  const source = new CanvasSource(canvas, { codec: 'avc', bitrate: 8000, keyFrameInterval: 30 });
  output.addVideoTrack(source, { frameRate: framesPerSecond });
  await output.start();
  for (let frame = 0; frame < seconds * framesPerSecond; frame += 1) {
    draw(frame / framesPerSecond);
    await source.add(frame / framesPerSecond, 1 / framesPerSecond);
  }
  await output.finalize();
  return btoa(Array.from(new Uint8Array(output.target.buffer), (byte) => String.fromCharCode(byte)).join(''));
}
