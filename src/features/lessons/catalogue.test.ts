/*
 * Checks which lesson a student continues with, and how course position, watched percentage and
 * finished marks are worked out. The builders pass small catalogues and positions through the real
 * readers, so fields left out here get the readers' defaults.
 */
import { expect, it } from 'vitest';
import {
  bfbFormat,
  flatSections,
  goListenCourse,
  readCatalogue,
  readProgress,
  scheduleOf,
  shouldShowLessonTagSuccess,
  updateLookTime,
} from './catalogue';

const video = (name: string) => ({ name, videoId: name });
const group = (...sectionList: object[]) => ({ sectionList });
const two = () =>
  readCatalogue({
    catalogLevel: 'two',
    muluList: [group({ name: 'live' }, video('a')), {}, group(video('b'))],
  });
/**
 * Without a `catalogLevel` the reader assumes three levels.
 */
const three = () =>
  readCatalogue({
    muluList: [group(group(video('a')), group({ name: 'live' })), group(group(), group(video('b')))],
  });
const at = (oneMulu: number, twoMulu: number, threeMulu: number, lookTime = 0, courseTime = 200) =>
  readProgress({ oneMulu, twoMulu, threeMulu, lookTime, courseTime });

// With 200 seconds, 189 is 94.5 % and stays on the lesson, while 190 is exactly 95 % and moves on.
it.each([
  ['nothing watched', two(), undefined, 'a'],
  ['below 95 %', two(), at(-1, 0, 1, 189), 'a'],
  ['0 of 0 seconds', two(), at(-1, 0, 1, 0, 0), 'a'],
  ['95 %', two(), at(-1, 0, 1, 190), 'b'],
  ['95 %, over sections without a video', three(), at(0, 0, 0, 190), 'b'],
  ['the last one done', three(), at(1, 1, 0, 200), '本节已完成，暂无新视频内容可播放'],
  ['a lesson done that is gone', two(), at(-1, 7, 0, 200), '本节已完成，暂无新视频内容可播放'],
  ['a lesson without a video', two(), at(-1, 0, 0, 10), '当前章节不可播放'],
  ['no lessons', readCatalogue({}), undefined, '暂无课程可播放'],
])('goes on after %s', (_, catalogue, latest, expected) => {
  const chosen = goListenCourse(catalogue, latest);
  expect(typeof chosen === 'string' ? chosen : chosen.lesson.name).toBe(expected);
});

it('tells how far into the course a lesson lies', () => {
  for (const catalogue of [two(), three()]) {
    expect(flatSections(catalogue).map(({ position }) => scheduleOf(catalogue, position))).toEqual([
      0.33, 0.67, 1,
    ]);
  }
});

// 23 of 2000 seconds is 11.5 tenths of a per cent, which rounds up to 12 and shows as 1.2.
it.each([
  [37, 300, '12.3'],
  [30, 300, '10.0'],
  [23, 2000, '1.2'],
  [0, 300, '0'],
  [30, 0, '0'],
])('shows %d of %d seconds as %s per cent', (lookTime, courseTime, shown) => {
  expect(bfbFormat({ lookTime, courseTime })).toBe(shown);
});

it('marks a lesson from 95 % on, and keeps it finished once it was watched to the end', () => {
  const catalogue = three();
  const after = (lookTime: number) => {
    updateLookTime(catalogue, at(0, 0, 0, lookTime, 600));
    const { lesson } = flatSections(catalogue)[0] ?? {};
    return lesson && [shouldShowLessonTagSuccess(lesson), lesson.isFinish];
  };
  // The order matters, because all four calls update the same lesson. 569 lies just below 570,
  // which is 95 % of 600, and the final 10 keeps the mark only because 600 set `isFinish` before.
  expect([569, 590, 600, 10].map(after)).toEqual([
    [false, 0],
    [true, 0],
    [true, 1],
    [true, 1],
  ]);
});
