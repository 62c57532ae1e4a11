// The records of the teachers who correct essays.
import type { JobType } from '@/features/essays/job';
import { rightsRefusal } from '@/features/essays/orders';
import type { TeacherProfile } from '@/features/essays/teacher';
import { calls, type Call } from '../../call';
import { kind } from '../../records';
import { sampleTeachers } from '../../samples/essays/essayTeachers';
import { knownPicture } from '../../system/uploads';

export interface Teacher extends TeacherProfile {
  /** "旱区" or "水区": whether the region is known for strict or for generous marking. */
  regionType: string;
  /** How many of the teacher's corrections passed their review, and how many were sent back. */
  passedNum: number;
  rejectedNum: number;
}

export const teachers = kind<Teacher>('essayTeacher', sampleTeachers, ['tchOpenid']);

export const teacherOf = (call: Call, tchOpenid: string): Teacher | undefined =>
  call.records(teachers).find({ tchOpenid });

/** The results of the reviews are internal, so a profile is sent without them. */
const profileOf = ({ passedNum, rejectedNum, ...profile }: Teacher) => profile;

/** Whether the teacher may be given jobs of this type. */
export const mayCorrect = (teacher: Teacher, type: JobType): boolean => !rightsRefusal(teacher, type);

export function countReview(call: Call, tchOpenid: string, hasPassed: boolean): void {
  const teacher = teacherOf(call, tchOpenid);
  const name = hasPassed ? 'passedNum' : 'rejectedNum';
  if (teacher) call.records(teachers).change(teacher.id, { [name]: teacher[name] + 1 });
}

export default calls({
  // The order of the records is the order of priority.
  'GET /api/essay/teacher/pageTchByPriority/:page/:size': (call) => {
    const type = call.text('correctType') === '简批' ? 'simple' : 'fine';
    const found = call.records(teachers).where({
      tchArea: call.text('tchArea') || undefined,
      regionType: call.text('regionType') || undefined,
    });
    const name = call.text('tchName').trim();
    const able = found.filter((one) => mayCorrect(one, type) && one.tchName.includes(name));
    return call.page(able.reverse().map(profileOf));
  },

  'GET /api/essay/teacher/getByOpenid/:tchOpenid': (call) => {
    const teacher = teacherOf(call, call.text('tchOpenid'));
    return teacher && profileOf(teacher);
  },

  'GET /api/essay/teacher/updateTchAvatarByOpenid': (call) => {
    call.staff();
    const avatar = knownPicture(call, call.text('avatar'));
    const teacher = teacherOf(call, call.owner('tchOpenid'));
    return !!teacher && !!call.records(teachers).change(teacher.id, { avatar });
  },

  // The app sends these two after a rating and after a review, which have done the work in their own transactions.
  'POST /api/essay/teacher/updateById': () => true,
  'GET /api/essay/teacher/updateTchCheckRate': (call) => !!call.staff('jobCheck'),
});
