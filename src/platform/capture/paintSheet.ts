// Draws a sample sheet, which takes the place of the camera's picture on a computer.
import { sheetQuestions, sheetSizes, type SheetName } from './sampleSheets';

const lineHeight = 80;

export function paintSheet(name: SheetName): HTMLCanvasElement {
  const sheet = Object.assign(document.createElement('canvas'), sheetSizes[name]);
  const surface = sheet.getContext('2d');
  if (!surface) return sheet;
  surface.fillStyle = '#fcfcfa';
  surface.fillRect(0, 0, sheet.width, sheet.height);
  if (name === 'blank') return sheet;

  // Only the ink fades on the unreadable sheet, while the grounds below keep their full colour.
  // `slow` is painted just like `questions`, apart from its size.
  const ink = name === 'unreadable' ? 'rgb(31 35 41 / 12%)' : '#1f2329';
  surface.fillStyle = ink;
  surface.font = 'bold 52px serif';
  surface.fillText('管理类综合能力 · 每日一练', 280, 120);
  surface.font = '42px serif';
  for (const { frame, ground, printed } of sheetQuestions) {
    surface.fillStyle = `rgb(${ground.join(' ')})`;
    surface.fillRect(frame.x, frame.y, frame.w, frame.h);
    surface.fillStyle = ink;
    // Baselines lie 80 px apart: in the first frame, whose top is at 190, they fall at 270, 350
    // and 430, above its lower edge at 480.
    printed.forEach((line, at) => surface.fillText(line, frame.x + 30, frame.y + lineHeight * (at + 1)));
  }
  return sheet;
}
