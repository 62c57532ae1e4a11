// The calls of the student's essay pages.
import type { Attempt } from '@/api/attempt';
import { readPage } from '@/api/pages';
import { flag, isRecord, listOf, number, shape, text } from '@/api/read';
import { isNewId } from '@/api/service';
import { currentOwner } from '@/api/user';
import { NO_CREDIT } from '@/features/essays/credits';
import { essayPath, exam, fetchEssayConfig, fetchTeacher, jobPath } from '@/features/essays/essayApi';
import { mergeJobs, waiting } from '@/features/essays/job';
import type { EssayJob, JobState, JobType, Round } from '@/features/essays/job';
import { textToMarkup } from '@/features/essays/markup';
import { indexesAfter, readTeacher, type Stars } from '@/features/essays/teacher';
import { storage } from '@/platform/storage';

const texts = listOf(text);

const readFormConfig = shape({
  apprType: texts,
  apprTypeSimple: texts,
  sysYear: texts,
  sysYearSimple: texts,
  sysType: texts,
  /** The prompt types of the English essay. */
  sysEng: texts,
  followTch: texts,
  /** The addresses of the manual and of the customer-service picture. */
  pgUrl: text,
  kefu: text,
});
export type EssayFormConfig = ReturnType<typeof readFormConfig>;

export const fetchFormConfig = async (): Promise<EssayFormConfig> =>
  readFormConfig((await fetchEssayConfig(1))[0]);

export interface TeacherQuery {
  tchName: string;
  tchArea: string;
  regionType: string;
}

export const TEACHERS_PER_PAGE = 20;

/** A full page means that another one may follow. Only fine jobs have a teacher to choose. */
export async function fetchTeachers(page: number, query: TeacherQuery) {
  const path = essayPath('teacher/pageTchByPriority', page, TEACHERS_PER_PAGE);
  const { records } = readPage(await exam.get(path, { ...query, correctType: '精批' }), readTeacher);
  return { records, pages: records.length < TEACHERS_PER_PAGE ? page : page + 1 };
}

type NewJob = Partial<EssayJob> & Attempt;

/** Resolves with the new job's id, or with `NO_CREDIT`. */
export async function addJob(type: JobType, job: NewJob): Promise<number> {
  const accepts = (data: unknown) => isNewId(data) || number(data) === NO_CREDIT;
  return number(await exam.post(jobPath(type, 'addJobReduceNum'), job, { owner: job.userOpenid, accepts }));
}

export async function fetchOwnJobs(state: JobState | undefined) {
  const query = { userOpenid: currentOwner(), isApproved: '', isChecked: '', ...state };
  return mergeJobs(await exam.get(jobPath('fine', 'getUserFineAndSimpleJob'), query, { accepts: isRecord }));
}

/** False when a teacher has taken the job meanwhile. */
export const revokeJob = async ({ id }: EssayJob): Promise<boolean> =>
  flag(await exam.get(jobPath('simple', 'revokeUserJobById', id)));

interface Resubmission extends Pick<Attempt, 'sessionId'> {
  essay: string;
  remark: string;
}

export async function resubmitJob(job: EssayJob, { essay, remark, sessionId }: Resubmission) {
  const resubmitted = {
    ...job,
    ...waiting,
    isPush: 1,
    isOvertime: 1,
    apprUpNum: job.apprUpNum + 1,
    apprContext: textToMarkup(essay),
    userRemark: remark,
    upTimestamp: Date.now(),
    stuCid: storage.get('clientid') ?? '',
    sessionId,
  };
  await exam.post(jobPath('fine', 'updateById'), resubmitted, { accepts: flag });
}

const pdfCalls = { fine: 'createLimitApprovalPDF', simple: 'createSimpleApprovalPDF' };

/** Resolves with the address of the PDF. The calls for both types lie under the path of fine jobs. */
export const createPdf = async (type: JobType, id: number): Promise<string> =>
  text(await exam.get(jobPath('fine', pdfCalls[type]), { id }));

interface Rating extends Stars {
  evaluate: string;
}

/** Rates one round of a fine job, or a simple job. */
export async function rateJob(type: JobType, job: EssayJob, round: Round | undefined, rating: Rating) {
  const { id: jobId, apprType } = job;
  const { tchOpenid, actualName: tchName } = round ?? job;
  const userOpenid = currentOwner();
  const evaType = type === 'fine' ? 1 : 2;
  await exam.post(
    essayPath('correctEvaluate/add'),
    { jobId, userOpenid, tchOpenid, tchName, apprType, evaType, essayLinkId: round?.id, ...rating },
    { owner: userOpenid, accepts: isNewId },
  );
}

/** Follows an accepted rating, which stands whether or not this succeeds. */
export async function updateTchScore(tchOpenid: string, stars: Stars): Promise<void> {
  try {
    const teacher = await fetchTeacher(tchOpenid);
    if (teacher)
      await exam.post(essayPath('teacher/updateById'), { ...teacher, ...indexesAfter(teacher, stars) });
  } catch (failure) {
    console.info("The teacher's indexes were not updated.", String(failure));
  }
}
