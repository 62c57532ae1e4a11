// Courses: their lists, their public sales page, and the classroom for enrolled students.
import { calls, open, refuse, type Call } from '../call';
import { fileNotFound, pdfResponse, randomName } from '../files/downloads';
import { print } from '../prints/print';
import { kind, type Stored } from '../records';
import { catalogueOf, introductionOf, papersOf, type PlacedLesson } from '../catalogue/courses/catalogues';
import {
  allCourses,
  courseById,
  courses,
  packagesOf,
  posterOf,
  type Course,
} from '../catalogue/courses/courses';
import { isEnrolled, isShownTo, mustStudy } from './enrolment';
import { exercisesIn } from './exercises';
import { withheldCode } from './liveCalendar';
import { isAt, progressIn } from './watching';

/** A locked lesson is sent with only the fields that its row shows. */
function publicly({ lesson, isTrial }: PlacedLesson) {
  // The fields are listed by name, so a field added to lessons later stays off the sales page
  // until it is named here too.
  const { name, tags, sectionType, startTime, endTime } = lesson;
  return isTrial ? lesson : { name, tags, sectionType, startTime, endTime };
}

interface DocumentFolder extends Stored {
  courseId: number;
  name: string;
}

/** A course's documents open without a token. Their folder has a random name, which only the classroom reveals. */
export const documentFolders = kind<DocumentFolder>('documentFolder');

/**
 * Creates the folder when a course is first asked about, so even a reading request may store a
 * record. Later calls find the same name, which keeps addresses already handed out working.
 */
export function folderOf(call: Call, courseId: number): string {
  const folders = call.records(documentFolders);
  return (folders.find({ courseId }) ?? folders.add({ courseId, name: randomName() })).name;
}

function documentsOf(call: Call, course: Course) {
  const folder = folderOf(call, course.id);
  const papers = papersOf(course);
  // A file that the course does not have gets no address, instead of one that would answer "not
  // found".
  const address = (file: string) => (papers.has(file) ? `/plan/courses/${folder}/${file}` : '');
  return {
    courseMaterial: [{ name: papers.get('notes.pdf')?.name, materialUrl: address('notes.pdf') }],
    bookAnswer: address('answers.pdf'),
  };
}

function classroom(call: Call, course: Course) {
  const userOpenid = call.owner();
  // This must come before the documents are gathered below, because their addresses open without a
  // token.
  mustStudy(call, course.id);
  // Read once for the whole course and matched to each lesson below. The first record is sent as
  // the student's latest position, so the newest must come first.
  const watched = progressIn(call, userOpenid, course.id);
  const exerciseAt = exercisesIn(call, userOpenid, course);
  const withProgress = (placed: PlacedLesson) => {
    // A lesson never watched has no record; it gets `isFinish` 0 and no position.
    const { lookTime, courseTime, isFinish = 0, lookedAt } = watched.find(isAt(placed)) ?? {};
    // The spread comes last, so it overrides the lesson's own code. It applies only to a lesson
    // that has a code and is not a trial; in other cases it adds nothing.
    const lesson = { ...placed.lesson, ...(placed.lesson.stuCode && !placed.isTrial && withheldCode) };
    return { ...lesson, lookTime, courseTime, isFinish, lookedAt, ...exerciseAt(placed) };
  };
  return {
    teachCourseDetails: {
      ...course,
      ...introductionOf(course, call.now),
      ...documentsOf(call, course),
      ...catalogueOf(course, call.now, withProgress),
    },
    userNewLookRecord: watched[0],
  };
}

/**
 * Goes from the folder's name to its course and then to the file. A failure at any step gives the
 * same answer, so a caller cannot tell a wrong folder from a wrong file. The file name is only
 * looked up among the course's papers, never used as a path.
 */
async function paper(call: Call): Promise<Response> {
  const folder = call.records(documentFolders).find({ name: call.text('folder') });
  const course = folder && courseById(folder.courseId);
  const found = course && papersOf(course).get(call.text('file'));
  if (!found) return fileNotFound();
  const { name, texts } = found;
  const data = { title: name, sections: [{ title: '', texts }] };
  return pdfResponse(await print({ askedBy: call.address, template: 'notes', data }));
}

export default calls({
  // The account id in the request is not verified. It only lets a student find a course of hers that is off sale.
  'GET /api/noToken/courseList/getById/:id': (call) => {
    const course = courseById(call.number('id'));
    if (!course || !isShownTo(call, call.text('userOpenid'), course))
      return refuse('该课程已经下架了哦！', 404);
    // The poster has to follow the course's own fields, because it replaces their `courseImg`.
    return {
      ...course,
      courseImg: posterOf(course),
      ...introductionOf(course, call.now),
      ...catalogueOf(course, call.now, publicly),
    };
  },

  'GET /api/teach/courseList/getUserCourseById': (call) => {
    const course = courseById(call.number('id'));
    // An unknown id gives an empty answer, not a refusal. The right to enter is checked inside
    // `classroom`.
    return course && classroom(call, course);
  },

  'GET /api/teach/courseList/pageByLargeCategory/:page/:size': (call) => {
    const category = call.text('largeCategory');
    // Splits the courses into two groups only. For "复试", both comparisons are false for a course
    // of any tab but "财会证书", so all of those are kept.
    const ofCategory = allCourses
      .filter(({ tab }) => (tab === '财会证书') === (category === '财会证书'))
      .filter((course) => isShownTo(call, call.account.userOpenid, course));
    // Paid courses come first, then packages, then free courses. The order is set before the page
    // is cut, so free courses may start on a later page.
    const offered = [
      ...ofCategory.filter(({ price }) => price > 0),
      ...packagesOf(category),
      ...ofCategory.filter(({ price }) => price === 0),
    ];
    return call.page(offered.filter(({ name }) => name.includes(call.text('name'))));
  },

  'GET /api/teach/courseList/pageByFree/:page/:size': (call) => {
    const userOpenid = call.owner();
    // Taken from `courses`, not `allCourses`, so a free course that is off sale is not offered
    // here, even to a student who has it.
    const free = courses.filter(
      ({ price, courseType }) => price === 0 && courseType === call.text('courseType'),
    );
    // `userEntry` is also false for a course that the student has taken off her list.
    return call.page(
      free.map((course) => ({ ...course, userEntry: isEnrolled(call, userOpenid, course.id) })),
    );
  },

  'GET /courses/:folder/:file': open(paper),
});
