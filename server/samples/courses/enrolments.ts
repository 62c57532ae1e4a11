// The sample enrolments that staff review: two pages in each state, and two of a student with her own login.
import { DateAddDay } from '@/utils/dateUtils';
import type { Enrolment } from '../../plan/enrolment';
import { atTime, timeText } from '../../time';
import { furtherStudents } from '../accounts';
import { courseById } from '../../catalogue/courses/courses';

type Row = [userOpenid: string, courseId: number, checkStatus: Enrolment['checkStatus']];

const vouchers = ['/static/sample/voucher-1.svg', '/static/sample/voucher-2.svg'];

const remarks = new Map([
  ['审核通过', '线下转账，已核对到账'],
  ['审核不通过', '凭证金额与课程价格不符'],
]);

const states = ['审核通过', '未审核', '审核不通过'] as const;

/** The first of the further students has no enrolment, so that staff can give her one. */
const rows: Row[] = [
  ...states.flatMap((state, turn) =>
    furtherStudents
      .slice(1 + 5 * turn, 13 + 5 * turn)
      .map(({ userOpenid }, index): Row => [userOpenid, 201 + 2 * turn + (index % 2), state]),
  ),
  ['qrv100005', 206, '审核不通过'],
  ['qrv100005', 205, '未审核'],
];

export function sampleEnrolments(now: Date): Omit<Enrolment, 'id'>[] {
  return rows.map(([userOpenid, courseId, checkStatus], index) => {
    const course = courseById(courseId);
    const createTime = timeText(atTime(DateAddDay(now, -1), 9, index * 15));
    const handleRemark = remarks.get(checkStatus);
    return {
      userOpenid,
      courseId,
      courseName: course?.name ?? '',
      courseImg: course?.courseImg[0]?.url ?? '',
      checkStatus,
      createTime,
      buyVoucher: vouchers.slice(0, index === rows.length - 1 ? 2 : index % 3),
      ...(handleRemark && { handleRemark, handleOpenid: 'qrv100003', handleTime: createTime }),
    };
  });
}
