// The pictures that a chapter practice shows first. Each chapter of a course has one, drawn from its key point.
import { calls, open, type Call } from '../../call';
import { fileNotFound } from '../../files/downloads';
import { outlines } from '../../catalogue/courses/outlines';
import { dayIn } from '../../sentDates';
import { documentFolders, folderOf } from '../courses';
import { aiCourseById } from './aiCourses';
import { lessonsIn, tasksIn } from './periods';

/** The chapters of the course in which the member's lessons of that week lie. */
function picturesOfWeek(call: Call) {
  const courseId = call.number('courseId');
  const tasks = tasksIn(call, { from: dayIn(call, 'weekStart'), to: dayIn(call, 'weekEnd') });
  const lessons = lessonsIn(tasks.filter((task) => task.courseId === courseId));
  // Several lessons can lie in one chapter. The set keeps the first mention of each, so a chapter
  // gets one picture and the order of the lessons is kept.
  const chapterName = [...new Set(lessons.map(({ chapter }) => chapter))];
  if (chapterName.length === 0) return undefined;
  const folder = folderOf(call, courseId);
  // The file name is the chapter's place in the outline, counted from 0. `picture` reads the same
  // number back as an index, so both must use the same outline. The list runs parallel to
  // `chapterName`.
  const knowImgsList = chapterName.map((name) => {
    const index = outlines[courseId]?.findIndex(([title]) => title === name);
    return { url: `/plan/courses/${folder}/chapters/${index}.svg` };
  });
  return { chapterName, knowImgsList };
}

/**
 * The ampersand must be replaced first, or the "&" of a fresh "&lt;" would be escaped again. This
 * suffices for text between tags, but not for attribute values, where quotes matter too.
 */
const escaped = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

/**
 * At font size 33, 18 full-width characters take about 594 units. From x = 64 they end near 658,
 * inside the white box, which ends at 688.
 */
const charactersOfLine = 18;

/** SVG does not wrap text, so the key point is broken after its punctuation marks. */
function linesOf(keyPoint: string): string[] {
  const lines: string[] = [];
  for (const clause of keyPoint.match(/[^，、；：。]+[，、；：。]?/g) ?? []) {
    // Clauses of 10, 7 and 5 characters give two lines: 10 + 7 = 17 fits, but 22 does not, so the
    // last clause starts a new line. A clause longer than the limit stays whole on its own line.
    const joined = `${lines.at(-1) ?? ''}${clause}`;
    // On an empty list `splice` has nothing to replace and simply inserts, so the first clause
    // needs no case of its own.
    if (joined.length <= charactersOfLine) lines.splice(-1, 1, joined);
    else lines.push(clause);
  }
  return lines;
}

function drawing(courseName: string, title: string, keyPoint: string): string {
  // The baselines are 268, 330, 392 and 454 for four lines. The white box ends at 508, so a fifth
  // line, at 516, would lie below it.
  const lines = linesOf(keyPoint).map(
    (line, index) => `<text x="64" y="${268 + 62 * index}" font-size="33">${escaped(line)}</text>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" width="720" height="540" viewBox="0 0 720 540" font-family="sans-serif" fill="#1f2329">
<rect width="720" height="540" fill="#fff7da"/><circle cx="660" cy="40" r="120" fill="#fec206" opacity=".5"/>
<rect x="32" y="184" width="656" height="324" rx="20" fill="#fff"/>
<text x="64" y="72" font-size="26" fill="#5f6570">${escaped(courseName)} · 本章要点</text>
<text x="64" y="140" font-size="52" font-weight="bold">${escaped(title)}</text>${lines.join('')}</svg>`;
}

function picture(call: Call): Response {
  const courseId = call.records(documentFolders).find({ name: call.text('folder') })?.courseId ?? 0;
  const course = aiCourseById(courseId);
  // `parseInt` stops at the extension, so "3.svg" gives entry 3. A name without a leading number
  // gives NaN, which matches no entry and ends in the not-found reply.
  const [title, keyPoint = ''] = outlines[courseId]?.[Number.parseInt(call.text('file'))] ?? [];
  if (!course || !title) return fileNotFound();
  return new Response(drawing(course.name, title, keyPoint), {
    headers: { 'Content-Type': 'image/svg+xml' },
  });
}

export default calls({
  'GET /api/aiSupervisor/dayTask/aiCourse/getKnowledgeImgList': picturesOfWeek,
  'GET /courses/:folder/chapters/:file': open(picture),
});
