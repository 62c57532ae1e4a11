/*
 * Checks that a course keeps a single row and that the list is paged. The database is removed
 * after each test, so rows and ids do not carry over to the next.
 */
import { afterEach, expect, it } from 'vitest';
import { insertOrUpdateByCourseId, queryDataList, removeCourseDownList } from './courseDownList';

afterEach(removeCourseDownList);

it('keeps one row for a course written twice at once, and changes only the fields given', async () => {
  // The quote in this name would end an SQL string early if the value were not bound as a
  // parameter.
  const courseName = `数学'); DROP TABLE courseDownList; --`;
  await Promise.all([
    insertOrUpdateByCourseId({ courseId: 7, courseName, downNum: 1, userOpenid: 'qrv1' }),
    insertOrUpdateByCourseId({ courseId: 7, downNum: 2, userOpenid: undefined }),
  ]);
  const { records } = await queryDataList(1, 15);
  expect(records).toMatchObject([{ id: 1, courseId: 7, courseName, downNum: 2, userOpenid: 'qrv1' }]);
});

it('gives the newest courses first, page by page, without those that have no lesson', async () => {
  // The array index serves as `courseId`, so course 2 has no lessons and is left out.
  for (const [courseId, downNum] of [3, 10, 0, 1].entries())
    await insertOrUpdateByCourseId({ courseId, downNum });
  const pages = await Promise.all([1, 2, 3].map((page) => queryDataList(page, 2)));
  expect(pages.map(({ records }) => records.map(({ courseId }) => courseId))).toEqual([[3, 1], [0], []]);
  expect(pages[0]).toMatchObject({ total: 3, pages: 2 });
});
