// The sample essay jobs and credits. The student qrv100001 has jobs with the teacher qrv100002 in every state, and
// the other students' jobs give each staff list a second page.
import type { Credits } from '@/features/essays/credits';
import { inReview, isIn, jobTypes, passed, readRound, roborders, waiting } from '@/features/essays/job';
import type { JobState, Round } from '@/features/essays/job';
import { textToMarkup } from '@/features/essays/markup';
import { settlements } from '@/features/essays/pay';
import { essayPictures } from '@/utils/pictureMarkup';
import { blankJob } from '../../exam/essays/blankJob';
import type { Job } from '../../exam/essays/essayJobs';
import type { Earning } from '../../exam/essays/essayPay';
import type { StoredRound } from '../../exam/essays/essayRounds';
import { timeText } from '../../time';
import { furtherStudents } from '../accounts';
import { deskFineJobs, deskSimpleJobs } from './deskJobs';
import { essays, type SampleEssay } from './essayTexts';

/** `pay` differs from its defaults when the teacher has been paid, or when the time of the pass matters. */
export type Sample = [
  hoursAgo: number,
  essay: SampleEssay,
  state: JobState,
  more: Partial<Job>,
  pay?: Partial<Earning>,
];

/**
 * Sets all three fields together. Called with empty strings, it clears a teacher that was spread
 * in before.
 */
const heldBy = (tchOpenid: string, name: string) => ({ tchOpenid, tchName: name, actualName: name });
const zhou = heldBy('qrv100002', '周老师');
const gu = heldBy('qrv100006', '顾老师');
/**
 * Includes the teacher, so a sample that needs another one must override these fields after the
 * spread.
 */
const own = { userOpenid: 'qrv100001', nickName: '林知夏', ...zhou };

/**
 * For a job that waits again after a failed check. `jobFrom` gives a waiting job no review, so the
 * earlier review, score and corrector must come from here.
 */
const sentBack = (now: Date): Partial<Job> => ({
  annotations: [
    {
      checkRemark: '总评太简略，请补充结构方面的建议。',
      checkOpenid: 'qrv100003',
      checkTime: now.getTime() - 3_600_000,
      isHandle: 1,
    },
  ],
  apprReview: '<p>立意准确，论据不足。</p>',
  apprScore: 24,
  checkName: '值班管理员',
  corrector: zhou.tchOpenid,
  reviewCount: 1,
  lastReview: { checkOpenid: 'qrv100003', hasPassed: false },
});

/**
 * Takes nine students from the given position, the first five for one teacher and the rest for the
 * other. Hours run from 22 to 62 and years from 2025 back to 2017. The calls with 0 and 9 use
 * different students.
 */
const awaitingReview = (from: number): Sample[] =>
  furtherStudents
    .slice(from, from + 9)
    .map(({ userOpenid, nickName }, index) => [
      22 + 5 * index,
      index % 2 ? essays.bookshop : essays.prepared,
      inReview,
      { userOpenid, nickName, ...(index < 5 ? zhou : gu), sysYear: `${2025 - index}年真题` },
    ]);

/**
 * The order fixes the job ids. The first sample names no openid for its teacher, so its corrector
 * becomes empty. The second, with `apprUpNum` 2, is the one that gets two rounds.
 */
const fineSamples = (now: Date): Sample[] => [
  [
    2000,
    essays.prepared,
    passed,
    { nickName: '示例', tchName: '周老师', actualName: '周老师' },
    { isSettlement: settlements.settled },
  ],
  [150, essays.prepared, passed, { ...own, apprUpNum: 2, userRemark: '按一改的建议补了论据，请再看看。' }],
  [52, essays.bookshop, passed, { ...own, roborder: roborders.bound }],
  [200, essays.chart, passed, own],
  [260, essays.letter, passed, own],
  [16, essays.prepared, inReview, { ...own, sysYear: '2024年真题' }],
  [
    3,
    essays.bookshop,
    waiting,
    { ...own, actualName: '', roborder: roborders.free, userRemark: '总是找不全四个点。' },
  ],
  [20, essays.prepared, waiting, { userOpenid: 'qrv100004', nickName: '陈一鸣', ...zhou, ...sentBack(now) }],
  ...awaitingReview(0),
];

/**
 * The sixth sample belongs to no teacher, because `heldBy` with empty strings follows `own`.
 */
const simpleSamples: Sample[] = [
  [300, essays.prepared, passed, own],
  [230, essays.bookshop, passed, own],
  [120, essays.prepared, passed, { ...own, sysYear: '2023年真题' }],
  [18, essays.bookshop, inReview, own],
  [8, essays.prepared, waiting, own],
  [1, essays.bookshop, waiting, { ...own, ...heldBy('', '') }],
  ...awaitingReview(9),
];

/**
 * Builds a job in layers, where later ones win: blank job, essay, defaults, state, review fields
 * and finally the sample's own values.
 */
function jobFrom([hoursAgo, essay, state, more]: Sample, index: number, now: Date): Job {
  const at = new Date(now.getTime() - hoursAgo * 3_600_000);
  // The correction is split off so that a waiting job does not show it; it is added back below for
  // the other states.
  const { updatedContext, apprReview, apprScore, ...handedIn } = essay;
  return {
    ...blankJob,
    id: index + 1,
    ...handedIn,
    handedIn: essay.apprContext,
    sysYear: '2025年真题',
    apprTitleImg: essayPictures(['/static/sample/answer-sheet.svg']),
    roborder: roborders.taken,
    createTime: timeText(at),
    upTimestamp: at.getTime(),
    ...state,
    ...(!isIn(state, waiting) && {
      ...{ updatedContext, apprReview, apprScore, isOvertime: 3 },
      corrector: more.tchOpenid ?? '',
    }),
    ...(isIn(state, passed) && { isPush: 2, checkName: '值班管理员', reviewCount: 1 }),
    ...more,
  };
}

/**
 * The desk's samples come last, so adding some there leaves the ids of the samples above
 * unchanged.
 */
const samplesOf = {
  fine: (now: Date) => [...fineSamples(now), ...deskFineJobs(now)],
  simple: (now: Date) => [...simpleSamples, ...deskSimpleJobs(now)],
};

export const sampleFineJobs = (now: Date): Job[] =>
  samplesOf.fine(now).map((sample, index) => jobFrom(sample, index, now));

/**
 * These values replace even what the sample itself set. `tchOpenid` is kept, though, and the
 * transfers find jobs by it.
 */
export const sampleSimpleJobs = (now: Date): Job[] =>
  samplesOf.simple(now).map((sample, index) => ({
    ...jobFrom(sample, index, now),
    apprType: '199管综',
    followTch: '周老师',
    tchName: '',
    updatedContext: '',
    roborder: 0,
  }));

/**
 * A job does not carry its `pay`, so it is paired with its sample by index. The filter must come
 * after that, or the positions would no longer match.
 */
const passedJobs = (now: Date) =>
  jobTypes.flatMap((type) => {
    const samples = samplesOf[type](now);
    const jobs = { fine: sampleFineJobs, simple: sampleSimpleJobs }[type](now);
    return jobs
      .map((job, index) => ({ type, job, pay: samples[index]?.[4] }))
      .filter(({ job }) => isIn(job, passed));
  });

/**
 * By default a job is unpaid and passed at its upload time; `pay` comes last to override both. Ids
 * run on across the types, so a job is identified by `type` and `jobId` together.
 */
export const sampleEarnings = (now: Date): Earning[] =>
  passedJobs(now).map(({ type, job, pay }, index) => ({
    id: index + 1,
    userOpenid: job.corrector,
    type,
    jobId: job.id,
    apprType: job.apprType,
    sysType: job.sysType,
    isSettlement: settlements.open,
    passedAt: job.upTimestamp,
    ...pay,
  }));

/**
 * The phrase that `firstRound` strikes out must stand here word for word; otherwise the
 * replacement finds nothing and the draft shows no correction.
 */
const firstDraft = textToMarkup(
  '早一步，稳一步\n　　准备很重要，我们都要好好准备。机会总是留给有准备的人，没有准备就会失败。',
);

const firstRound: Partial<Round> = {
  apprUpNum: 1,
  handedIn: firstDraft,
  apprContext: firstDraft.replace(
    '我们都要好好准备',
    '<s>我们都要好好准备</s><span style="color: #cf2e2e">（只有口号，请写出准备为什么有用）</span>',
  ),
  updatedContext:
    '<p>准备很重要，<s>我们都要好好准备</s><span style="color: #cf2e2e">因为信息的收集和方案的比较都需要时间</span>。</p>',
  apprReview: '<p>立意正确，但全文只有一个分论点。请补一段对“计划赶不上变化”的回应后再提交。</p>',
  apprScore: 18,
};

/**
 * Rounds exist for passed jobs that have a student. Ids are given at the end, since one job can
 * add two rounds.
 */
export const sampleRounds = (now: Date): StoredRound[] =>
  passedJobs(now)
    .filter(({ job }) => job.userOpenid !== '')
    .flatMap(({ type, job }) => {
      // The job's id becomes `limitId`, and the round names the corrector as its teacher.
      const { id: limitId, actualName, ...draft } = readRound({ ...job, tchOpenid: job.corrector });
      const last = { ...draft, type, limitId, userOpenid: job.userOpenid };
      // The older round comes first. It copies the last one and lays `firstRound` over it, so both
      // share job, student and teacher but differ in text and score.
      return job.apprUpNum > 1 ? [{ ...last, ...firstRound }, last] : [last];
    })
    .map((round, index) => ({ ...round, id: index + 1 }));

/**
 * Remainders spread the credits: the first further student has none, the second 3, 1 and 5, the
 * third 6, 2 and 10.
 */
export const sampleCredits = (now: Date): Credits[] => [
  {
    id: 1,
    userOpenid: 'qrv100001',
    chineseNum: 3,
    englishNum: 3,
    favourableNum: 3,
    correctType: 1,
    handleOpenid: 'qrv100003',
    updateTime: timeText(now),
  },
  ...furtherStudents.slice(0, 21).map(({ userOpenid }, index) => ({
    id: index + 2,
    userOpenid,
    chineseNum: (index * 3) % 7,
    englishNum: index % 3,
    favourableNum: (index * 5) % 11,
    correctType: 1,
    handleOpenid: 'qrv100003',
    updateTime: timeText(now),
  })),
];
