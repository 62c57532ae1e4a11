/*
 * Checks how the knowledge graph is put together and how its page behaves. The first test calls
 * `rebuildCourseStructure` directly with a small catalogue, while the others open the page in the
 * app. Those cover the level filter, a reply that arrives after the subject has changed again, and
 * a member who has no mathematics course.
 */
import { readKnowGraph } from '@/features/supervisor/knowledge';
import { supervisorRoute } from '@/features/supervisor/supervisorPages';
import { members } from '@server/plan/supervisor/members';
import { openApp, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';
import { rebuildCourseStructure } from './graphChapters';

const open = (options?: AppOptions) =>
  openApp({ at: supervisorRoute('knowGraph'), signedIn: '13800000005', ...options });
const onScreen = () => screenText(document.body);

it('takes the second level of three as chapters, and rejects a graph with too few lessons', () => {
  // Only the number of lessons matters here, because the catalogue's places are filled from
  // `sections` by position.
  const unit = (directory: string, lessons: number) => ({ directory, sectionList: Array(lessons).fill({}) });
  const course = {
    catalogLevel: 'three',
    courseCatalog: [{ sectionList: [unit('一', 2)] }, { sectionList: [unit('二', 1)] }],
  };
  // Going through `readKnowGraph` gives the function the same shape that a reply of the service
  // would have.
  const chapters = (...titles: string[]) =>
    rebuildCourseStructure(readKnowGraph({ course, sections: titles.map((title) => ({ title })) }));
  // The units have 2 + 1 = 3 places, so 丙 opens the second chapter and the surplus 丁 is left out.
  expect(chapters('甲', '乙', '丙', '丁')).toMatchObject([
    { directory: '一', sectionList: [{ title: '甲' }, { title: '乙' }] },
    { directory: '二', sectionList: [{ title: '丙' }] },
  ]);
  // Two lessons can't fill three places.
  expect(() => chapters('甲', '乙')).toThrow();
});

it('filters by level, and never shows the late graph of the other subject', async () => {
  // Takes the release of the held reply once the logic graph is requested; until then it does
  // nothing.
  let arrive = () => {};
  let isSlow = false;
  const app = await open({
    answer: (request) =>
      isSlow && request.url.includes('courseId=203')
        ? new Promise((reply) => (arrive = () => reply(app.service.fetch(request))))
        : undefined,
  });
  await app.tap('掌握情况');
  await app.tap('已掌握');
  expect(onScreen()).toContain('没有符合条件的内容');
  isSlow = true;
  // Changes to logic, whose graph is held back, and then returns to mathematics before it arrives.
  await app.tap('数学');
  await app.tap('逻辑');
  await app.tap('逻辑');
  await app.tap('数学');
  arrive();
  await app.pass(500);
  // Lessons are listed again although '已掌握' had matched none, so the level filter must be gone
  // after the change of subject.
  expect(onScreen()).toMatch(/掌握情况.*整除与余数/);
  expect(onScreen()).not.toContain('联言与选言');
});

it('starts on logic without a mathematics course, and opens its classroom', async () => {
  // With logic as her only subject, the page must not start on mathematics.
  const logic = { subject: '逻辑', courseId: 203, mode: 0, lastTaskTag: 0 };
  const app = await open({ records: (store) => store.of(members).change(3, { subjectDaos: [logic] }) });
  await app.tap('查看全部课程');
  expect(outcome(app)).toBe('pages/teach/classroomDetail/classroomDetail id=203');
  expect(onScreen()).toContain('联言与选言');
  await app.userBack();
  await app.tap('逻辑');
  await app.tap('数学');
  await app.tap('查看全部课程');
  expect(outcome(app)).toBe('暂无相关课程');
});
