// The records of the teachers who correct essays, and the students' ratings, which move their indexes.
import { isIn, passed, type JobType } from '@/features/essays/job';
import { rightsRefusal } from '@/features/essays/orders';
import { indexesAfter, type Stars, type TeacherProfile } from '@/features/essays/teacher';
import { calls, refuse, type Call } from '../../call';
import { isStarRating } from '../../limits';
import { kind, type Stored } from '../../records';
import { sampleRatings } from '../../samples/essays/deskRecords';
import { sampleTeachers } from '../../samples/essays/essayTeachers';
import { knownPicture } from '../../system/uploads';
import { jobOf } from './essayJobs';

export interface Teacher extends TeacherProfile {
  /** "旱区" or "水区": whether the region is known for strict or for generous marking. */
  regionType: string;
  /** How many of the teacher's corrections passed their review, and how many were sent back. */
  passedNum: number;
  rejectedNum: number;
}

export interface Rating extends Stored, Stars {
  jobId: number;
  /** 1 fine, 2 simple. */
  evaType: number;
  /** The round of the job that was rated. */
  apprUpNum: number;
  userOpenid: string;
  tchOpenid: string;
  tchName: string;
  apprType: string;
  evaluate: string;
  /** In ms. */
  ratedAt: number;
}

export const teachers = kind<Teacher>('essayTeacher', sampleTeachers, ['tchOpenid']);
export const ratings = kind<Rating>('essayRating', sampleRatings, ['jobId', 'tchOpenid']);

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

function starsOf(call: Call, name: keyof Stars): number {
  const stars = call.number(name);
  return isStarRating(stars) ? stars : refuse('评分应为半星到五星', 400);
}

/** A passed round takes one rating. */
function rate(call: Call): number {
  const evaType = call.number('evaType') === 2 ? 2 : 1;
  const job = jobOf(call, evaType === 1 ? 'fine' : 'simple', 'jobId');
  call.mustOwn(job.userOpenid);
  if (!isIn(job, passed)) refuse('该作业还未批改完，不能评价哦', 409);
  const round = { jobId: job.id, evaType, apprUpNum: job.apprUpNum };
  const given = {
    profIndex: starsOf(call, 'profIndex'),
    resIndex: starsOf(call, 'resIndex'),
    evaluate: call.text('evaluate'),
  };
  if (call.records(ratings).find(round)) refuse('您已评价过这次批改', 409);

  const { userOpenid, tchOpenid, actualName: tchName, apprType } = job;
  const teacher = teacherOf(call, tchOpenid);
  if (teacher) call.records(teachers).change(teacher.id, indexesAfter(teacher, given));
  const ratedAt = call.now.getTime();
  return call.records(ratings).add({ ...round, ...given, userOpenid, tchOpenid, tchName, apprType, ratedAt })
    .id;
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

  'POST /api/essay/correctEvaluate/add': (call) => call.once(() => rate(call)),

  // The app sends these two after a rating and after a review, which have done the work in their own transactions.
  'POST /api/essay/teacher/updateById': () => true,
  'GET /api/essay/teacher/updateTchCheckRate': (call) => !!call.staff('jobCheck'),
});
