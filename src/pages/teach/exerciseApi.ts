// The calls that the three exercise pages share.
import { examUrl, planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isOwner } from '@/api/user';
import { callMember, findPage } from '@/shell';
import type { ExerciseParam } from './exercise';

const exam = service(examUrl);
const plan = service(planUrl);

export const fetchExercise = (
  call: 'getExerciseQueList' | 'getExerciseFsOrKzQueList',
  { exerciseList }: ExerciseParam,
  owner: string,
): Promise<unknown> => exam.post(`/api/exam/link/${call}`, exerciseList, { owner });

/** Stores a hand-in or a draft, and lets the classroom show it. */
export async function addExercise({ address }: ExerciseParam, exerciseRecord: object, owner: string) {
  const body = { userOpenid: owner, ...address, exerciseRecord };
  const stored = plan.post('/api/teach/userLookCourseDetail/addExercise', body, { owner, accepts: Boolean });
  // Looked up now: by the time of the reply, the classroom of another course may be open.
  const classroom = findPage('pages/teach/classroomDetail/classroomDetail');
  callMember(classroom, 'expectExercise', stored);
  const lessonRecord = await stored;
  if (isOwner(owner)) callMember(classroom, 'updateExercise', lessonRecord);
}

/** A draft without an answer is none. */
export async function addExerciseDraft(param: ExerciseParam, userAns: object[], owner: string) {
  if (userAns.length > 0) await addExercise(param, { isCorrect: 0, userAns }, owner);
}

export const addStudyRecord = (day: { userOpenid: string }): Promise<unknown> =>
  exam.post('/api/exam/studyRecord/add', day, { owner: day.userOpenid });
