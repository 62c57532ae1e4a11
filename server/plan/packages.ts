// The sales page of a course package, which needs no login. The account id in a request is not verified, and serves
// only to mark the enrolled courses.
import { sum } from '@/utils/lists';
import { calls, refuse } from '../call';
import { introductionOf } from '../catalogue/courses/catalogues';
import { coursesInPackage, packages, posterOf, type Course } from '../catalogue/courses/courses';
import { takeDueSteps } from '../store/orderSteps';
import { isEnrolled } from './enrolment';

function description(price: number, contained: Course[]): string {
  const singly = sum(contained.map(({ price }) => price));
  const saving = singly > price ? `，比单独报名节省 ${singly - price} 元` : '';
  const lines = contained.map(({ name, teacherInfo, courseTag }) => {
    const teachers = teacherInfo.map(({ tchName }) => tchName).join('、');
    return `<p><b>${name}</b><br>${teachers}老师主讲：${courseTag.join('，')}</p>`;
  });
  return [`<p>一次报名，开通以下 ${contained.length} 门课程${saving}。</p>`, ...lines].join('');
}

export default calls({
  'GET /api/noToken/courseListMultiple/getByIds/:id': (call) => {
    // The due steps deliver a payment that the app could not report, so a paid package is not offered again.
    takeDueSteps(call);
    const offer = packages.find(({ id }) => id === call.number('id')) ?? refuse('该课程已经下架了哦！', 404);
    const contained = coursesInPackage(offer);
    const courseListDaos = contained.map((course) => ({
      ...course,
      ...introductionOf(course, call.now),
      userEntry: isEnrolled(call, call.text('userOpenid'), course.id) ? { courseId: course.id } : undefined,
    }));
    const { startTime, endTime } = courseListDaos[0] ?? {};
    return {
      ...offer,
      courseImg: posterOf(offer),
      startTime,
      endTime,
      courseDetail: description(offer.price, contained),
      courseListDaos,
    };
  },
});
