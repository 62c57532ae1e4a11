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
import { decodeEntities } from '@/features/essays/markup';
import { calls, digest, open, type Call } from '../../call';
import { fileNotFound, pdfResponse, randomName, storedPdf } from '../../files/downloads';
import { kind, type Stored } from '../../records';
import { manual } from './manual';
import { pdf, type Colour, type Paragraph, type Span } from '../../files/pdf';
import { forStudent, readableJob, type Job } from './essayJobs';
import { historyFor } from './essayRounds';

interface Print extends Stored {
  name: string;
  /** The account with which the file is deleted: the job's student or, for the example job, the reader. */
  userOpenid: string;
  /** Which job, and for whom. A new PDF replaces the one with the same key. */
  key: string;
  /** A hash of the printed job. As long as it stays the same, so does the file. */
  printed: string;
}

const prints = kind<Print>('essayPrint', undefined, ['key']);

type Look = Omit<Span, 'text'>;

/** Reads "#rrggbb" and "rgb(r, g, b)", which are the two forms that the editor writes. */
function colourOf(attributes: string, property: string): Colour | undefined {
  const value = new RegExp(`["';\\s]${property}:\\s*([^;"']+)`).exec(attributes)?.[1] ?? '';
  const digits = value.startsWith('#')
    ? value.match(/[\da-f]{2}/gi)?.map((pair) => parseInt(pair, 16))
    : value.match(/\d+/g)?.map(Number);
  const [red, green, blue] = digits ?? [];
  return red === undefined || green === undefined || blue === undefined ? undefined : [red, green, blue];
}

const lookInside = (outer: Look, tag: string, attributes: string): Look => ({
  colour: colourOf(attributes, 'color') ?? outer.colour,
  background: colourOf(attributes, 'background-color') ?? outer.background,
  isStruck: outer.isStruck === true || ['s', 'strike', 'del'].includes(tag),
  isUnderlined: outer.isUnderlined === true || tag === 'u',
});

const token = /<(\/?)([a-z][a-z\d]*)\b([^<>]*)>|([^<]+|<)/gi;
const inlineTags = ['span', 's', 'strike', 'del', 'u'];

/** The marks that carry a correction are kept: colours, strike-through and underlining. Pictures are left out. */
export function paragraphsOf(html: string): Paragraph[] {
  const lines: Span[][] = [[]];
  const looks: Look[] = [];
  for (const [, closes, name = '', attributes = '', text] of html.matchAll(token)) {
    const tag = name.toLowerCase();
    if (text)
      lines.at(-1)?.push({ ...looks.at(-1), text: decodeEntities(text).replace(/[^\S\u3000]/g, ' ') });
    else if (tag === 'br' || (closes && /^(p|h\d)$/.test(tag))) lines.push([]);
    else if (tag === 'li' && !closes) lines.at(-1)?.push({ text: '- ' });
    else if (inlineTags.includes(tag) && closes) looks.pop();
    else if (inlineTags.includes(tag)) looks.push(lookInside(looks.at(-1) ?? {}, tag, attributes));
  }
  if (lines.at(-1)?.length === 0) lines.pop();
  return lines.map((spans) => ({ text: spans }));
}

const section = (title: string, html: string): Paragraph[] =>
  html ? [{ text: title, size: 14, gap: 18 }, ...paragraphsOf(html)] : [];

/** The score of a draft and who gave it. A teacher who has left has no name any more. */
const verdictOn = ({ actualName, apprScore }: Round): string =>
  [actualName && `批改老师：${actualName}`, `评分：${apprScore}分`].filter(Boolean).join('　');

/** `name` tells the drafts of an essay apart. */
const draftIn = (draft: Round, name: string): Paragraph[] => [
  ...(isIn(draft, passed) ? [{ text: name + verdictOn(draft), gap: 18 }] : []),
  ...section(`${name}原文`, draft.apprContext),
  ...section(`${name}批改详情`, draft.updatedContext),
  ...section(`${name}文章总评`, draft.apprReview),
];

const paragraphsIn = (type: JobType, job: Job, drafts: Round[]): Paragraph[] => [
  { text: `${typeNames[type]}作业`, size: 18 },
  { text: [job.nickName, job.apprType, job.sysYear, job.sysType].join('　'), gap: 6 },
  ...drafts.flatMap((draft, index) => draftIn(draft, draftName(drafts, index))),
];

const addressOf = ({ id, name }: Print) => `/exam/essays/${id}/${name}`;

function createPdf(call: Call, type: JobType): string {
  const job = forStudent(readableJob(call, type));
  const key = `${type} ${job.id} ${call.account.userOpenid}`;
  const drafts = draftsOf(job, historyFor(call, type, job, false));
  const printed = digest(job, drafts);
  const earlier = call.records(prints).find({ key });
  if (earlier?.printed === printed) return addressOf(earlier);
  if (earlier) {
    call.records(prints).remove(earlier.id);
    call.store.files.remove(earlier);
  }
  const file = { userOpenid: job.userOpenid || call.account.userOpenid, name: randomName('.pdf') };
  call.store.files.write(file, pdf(paragraphsIn(type, job, drafts)));
  return addressOf(call.records(prints).add({ ...file, key, printed }));
}

export default calls({
  'GET /api/essay/correctLimit/createLimitApprovalPDF': (call) => createPdf(call, 'fine'),
  'GET /api/essay/correctLimit/createSimpleApprovalPDF': (call) => createPdf(call, 'simple'),

  'GET /essays/manual.pdf': open(() => pdfResponse(pdf(manual))),

  'GET /essays/:id/:name': open((call) => {
    const print = call.records(prints).get(call.number('id'));
    if (print?.name !== call.text('name')) return fileNotFound();
    return storedPdf(call.store.files.pathOf(print));
  }),
});
