// The sales page of a course package, which needs no login. The account id in a request is not verified, and serves
// only to mark the enrolled courses.
import { calls, refuse } from '../call';
import { introductionOf } from '../catalogue/courses/catalogues';
import { coursesInPackage, packages, posterOf, type Course } from '../catalogue/courses/courses';
import { takeDueSteps } from '../store/orderSteps';
import { standingIn } from './enrolment';

function description(contained: Course[]): string {
  const lines = contained.map(({ name, teacherInfo, courseTag }) => {
    const teachers = teacherInfo.map(({ tchName }) => tchName).join('、');
    return `<p><b>${name}</b><br>${teachers}老师主讲：${courseTag.join('，')}</p>`;
  });
  return [`<p>一次报名，开通以下 ${contained.length} 门课程。</p>`, ...lines].join('');
}

export default calls({
  'GET /api/noToken/courseListMultiple/getByIds/:id': (call) => {
    // The due steps deliver a payment that the app could not report, so a paid package is not offered again.
    takeDueSteps(call);
    const offer = packages.find(({ id }) => id === call.number('id')) ?? refuse('该课程已经下架了哦！', 404);
    const contained = coursesInPackage(offer);
    const courseListDaos = contained.map((course) => {
      const standing = standingIn(call, call.text('userOpenid'), course);
      return {
        ...course,
        ...introductionOf(course, call.now),
        userEntry: standing === 'enrolled' ? { courseId: course.id } : undefined,
        isOwned: standing === 'enrolled' || standing === 'owned',
      };
    });
    const { startTime, endTime } = courseListDaos[0] ?? {};
    return {
      ...offer,
      courseImg: posterOf(offer),
      startTime,
      endTime,
      courseDetail: description(contained),
      courseListDaos,
    };
  },
});
