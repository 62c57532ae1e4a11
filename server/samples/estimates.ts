// The sample score estimates. The app has no page on which a student could add one.
import { majors } from '@/features/staff/estimate';
import { schools } from '../catalogue/schools';
import type { StoredEstimate } from '../system/estimates';
import { furtherStudents } from './accounts';
import { chance } from '../chance';

const remarks = new Map([
  [3, '已电话回访，准备复试'],
  [16, '考虑调剂，等待分数线'],
  [43, '学校填写有误，已更正'],
]);

/** The first of the further students has no estimate. Nearly all others have estimated for two schools. */
export function sampleEstimates(): StoredEstimate[] {
  const students = furtherStudents.slice(1);
  return [...students, ...students].slice(0, 45).map(({ userOpenid }, index) => {
    const id = index + 1;
    const remark = remarks.get(id) ?? '';
    return {
      id,
      userOpenid,
      school: schools[index % schools.length] ?? '',
      speciality:
        (index % 3 === 0 ? majors[(index / 3 + Math.floor(index / 15)) % majors.length] : majors[0]) ?? '',
      guessScore: 178 + Math.floor(75 * chance(id, 3)),
      multipleNum: 1 + (id % 3),
      englishNum: 1 + (id % 2),
      remark,
      handleOpenid: remark && 'qrv100003',
    };
  });
}
