// An essay job as a PDF, and the manual of the essay tab. The app downloads both without a token, so the address of
// a job's PDF holds a random name.
import {
  draftName,
  draftsOf,
  isIn,
  passed,
  typeNames,
  type JobType,
  type Round,
} from '@/features/essays/job';
import { accounts } from '../../accounts';
import { calls, digest, open, refuse, type Call } from '../../call';
import { fileNotFound, pdfResponse, randomName, storedPdf } from '../../files/downloads';
import { readMarkup } from '../../prints/markup';
import { print, type Print } from '../../prints/print';
import { kind, type Stored } from '../../records';
import { manual } from './manual';
import { forStudent, readableJob, type Job } from './essayJobs';
import { historyFor } from './essayRounds';

interface EssayPdf extends Stored {
  name: string;
  /** The account with which the file is deleted: the job's student or, for the example job, the reader. */
  userOpenid: string;
  /** Which job, and for whom. A new PDF replaces the one with the same key. */
  key: string;
  /** A hash of the printed job. As long as it stays the same, so does the file. */
  printed: string;
}

const essayPdfs = kind<EssayPdf>('essayPrint', undefined, ['key']);

/** `name` tells the drafts of an essay apart. */
const draftIn = (draft: Round, name: string) => ({
  verdict: isIn(draft, passed) ? `${name}批改老师：${draft.actualName}　评分：${draft.apprScore}分` : '',
  sections: [
    { title: `${name}原文`, text: readMarkup(draft.apprContext) },
    { title: `${name}批改详情`, text: readMarkup(draft.updatedContext) },
    { title: `${name}文章总评`, text: readMarkup(draft.apprReview) },
  ].filter(({ text }) => text.length > 0),
});

/** What the template "essay" draws. */
const essayIn = (type: JobType, job: Job, drafts: Round[]) => ({
  title: `${typeNames[type]}作业`,
  facts: [job.nickName, job.apprType, job.sysYear, job.sysType].join('　'),
  drafts: drafts.map((draft, index) => draftIn(draft, draftName(drafts, index))),
});

/** The essays that are being printed, by their hashes. */
const underWay = new Map<string, ReturnType<typeof print>>();

/** Whoever asks for an essay again while it is being printed gets the same file, so that many requests take no longer. */
function printOnce(printed: string, wanted: Print): ReturnType<typeof print> {
  const file = underWay.get(printed) ?? print(wanted).finally(() => underWay.delete(printed));
  underWay.set(printed, file);
  return file;
}

const addressOf = ({ id, name }: EssayPdf) => `/exam/essays/${id}/${name}`;

/** The address of the newest PDF of a job, which stays as long as the job does. */
async function createPdf(call: Call, type: JobType): Promise<string> {
  const job = forStudent(readableJob(call, type));
  const { userOpenid } = call.account;
  const key = `${type} ${job.id} ${userOpenid}`;
  const drafts = draftsOf(job, historyFor(call, type, job, false));
  const printed = digest(job, drafts);
  const current = call.records(essayPdfs).find({ key, printed });
  if (current) return addressOf(current);

  const data = essayIn(type, job, drafts);
  const content = await printOnce(printed, { askedBy: userOpenid, template: 'essay', data });
  return call.store.transaction(() => {
    // Meanwhile, the job or the account may have been deleted, or another phone may have asked for the same PDF.
    readableJob(call, type);
    if (!call.records(accounts).find({ userOpenid })) refuse('账号已注销', 403);
    const earlier = call.records(essayPdfs).find({ key });
    if (earlier?.printed === printed) return addressOf(earlier);
    if (earlier) {
      call.records(essayPdfs).remove(earlier.id);
      call.store.afterCommit(() => call.store.files.remove(earlier));
    }
    const file = { userOpenid: job.userOpenid || userOpenid, name: randomName('.pdf') };
    call.store.files.write(file, content);
    return addressOf(call.records(essayPdfs).add({ ...file, key, printed }));
  });
}

export default calls({
  'GET /api/essay/correctLimit/createLimitApprovalPDF': (call) => createPdf(call, 'fine'),
  'GET /api/essay/correctLimit/createSimpleApprovalPDF': (call) => createPdf(call, 'simple'),

  'GET /essays/manual.pdf': open(async ({ address }) =>
    pdfResponse(await print({ askedBy: address, template: 'notes', data: manual })),
  ),

  'GET /essays/:id/:name': open((call) => {
    const pdf = call.records(essayPdfs).get(call.number('id'));
    if (pdf?.name !== call.text('name')) return fileNotFound();
    return storedPdf(call.store.files.pathOf(pdf));
  }),
});
