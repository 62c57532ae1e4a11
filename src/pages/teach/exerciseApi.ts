// The requests that the three exercise pages share.
import { record } from '@/api/read';
import { examUrl, planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { isOwner } from '@/api/user';
import { getSectionByIndices } from '@/features/lessons/catalogue';
import { callMember, findPage } from '@/shell';
import { pause } from '@/utils/pause';
import { fetchClassroom } from './coursesApi';
import { readExerciseRecord, type ExerciseParam } from './exercise';

const exam = service(examUrl);
const plan = service(planUrl);

type QuestionsCall = 'getExerciseQueList' | 'getExerciseFsOrKzQueList';
export type FetchedExercise = Awaited<ReturnType<typeof fetchExercise>>;

/** Call this before a request is sent. When its response arrives, the classroom of another course may be open. */
const openClassroom = () => findPage('/pages/teach/classroomDetail/classroomDetail');

/**
 * Lets the classroom wait for a save before it opens an exercise again, so that the exercise begins with what was
 * saved. It doesn't wait for a reply that hangs: the phone still has the answers, and the service refuses a draft that
 * is outdated.
 */
const expectExercise = (classroom: ReturnType<typeof openClassroom>, saving: Promise<unknown>) =>
  callMember(classroom, 'expectExercise', Promise.race([Promise.allSettled([saving]), pause(5000)]));

/**
 * Fetches the lesson's exercise again, because the page's address may be out of date after a reload or after work on
 * another phone, and may belong to another student. There is no request for a single lesson.
 */
async function fetchCurrent({ address }: ExerciseParam, userOpenid: string): Promise<ExerciseParam> {
  const classroom = openClassroom();
  const { course } = await fetchClassroom(String(address.courseId));
  const { exerciseList, exerciseRecord } = getSectionByIndices(course.catalogue, address)?.lesson ?? {};
  if (isOwner(userOpenid))
    callMember(classroom, 'updateExercise', { ...address, exerciseList, exerciseRecord });
  return {
    address,
    exerciseList: { ...exerciseList, userOpenid },
    exerciseRecord: readExerciseRecord(exerciseRecord),
  };
}

/** Returns the exercise as the service has it now, and in `sent` the response with its questions. */
export async function fetchExercise(call: QuestionsCall, param: ExerciseParam, owner: string) {
  const current = await fetchCurrent(param, owner);
  return { current, sent: await exam.post(`/api/exam/link/${call}`, current.exerciseList, { owner }) };
}

/**
 * Stores a hand-in or a draft, and lets the classroom show it. A draft names the `version` of the stored one that it
 * replaces.
 */
export async function addExercise(
  { address }: ExerciseParam,
  handedIn: object,
  owner: string,
  classroom = openClassroom(),
  version?: string,
) {
  const { studied, ...exerciseRecord } = record(handedIn);
  const body = { userOpenid: owner, ...address, exerciseRecord, studied, version };
  const stored = plan.post('/api/teach/userLookCourseDetail/addExercise', body, { owner, accepts: Boolean });
  expectExercise(classroom, stored);
  const lessonRecord = await stored;
  if (isOwner(owner)) callMember(classroom, 'updateExercise', lessonRecord);
}

/**
 * Stores a draft. The exercise is fetched first and passed to `entriesOf`, because another phone may have saved answers
 * since this page opened. A draft without an answer is sent only to erase the stored one.
 */
export function addExerciseDraft(
  call: QuestionsCall,
  param: ExerciseParam,
  owner: string,
  entriesOf: (fetched: FetchedExercise) => object[],
): Promise<void> {
  const classroom = openClassroom();
  const saved = fetchExercise(call, param, owner).then(async (fetched) => {
    const userAns = entriesOf(fetched);
    const { userAns: before, version } = fetched.current.exerciseRecord;
    if (userAns.length > 0 || before.length > 0)
      await addExercise(param, { isCorrect: 0, userAns }, owner, classroom, version);
  });
  expectExercise(classroom, saved);
  return saved;
}

export const addStudyRecord = (day: { userOpenid: string }): Promise<unknown> =>
  exam.post('/api/exam/studyRecord/add', day, { owner: day.userOpenid });
