// A running mock exam as it is kept on this phone, and its clock. Drafts outlive versions of the app: their form changes
// only together with EXAM_DRAFT_VERSION.
import { isRecord, list, record, type Json } from '@/api/read';
import { formatExamDuration, type ExamPaper, type ExamQuestion } from '@/questions/papers/examPaper';
import { isWebAddress } from '@/utils/readAddress';
import type { ExamSubmission } from './examSubmission';

export const EXAM_DRAFT_VERSION = 1;

export interface ExamDraft {
  version: typeof EXAM_DRAFT_VERSION;
  owner: string;
  paperId: ExamPaper['id'];
  paperVersion: unknown;
  paper: ExamPaper;
  questions: ExamQuestion[];
  index: number;
  session: string;
  startedAt: number;
  deadline: number;
  /** The day task that asked for the exam. */
  taskInfo: Json | null;
  pendingSubmission: ExamSubmission | null;
}

/** What `validExamDraft` vouches for; everything else is read again before it is used. */
export type StoredExamDraft = Json &
  Pick<ExamDraft, 'session' | 'startedAt' | 'deadline'> & { questions: Json[] };

export const examSessionId = (): string =>
  // The shortest fractions have fewer digits than a session's name needs.
  `exam-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 13).padEnd(11, '0')}`;

/** Whether a stored exam is this student's exam on this paper, in whatever state. */
export const isDraftOf = (draft: unknown, owner: string, paper: Pick<ExamPaper, 'id'>): draft is Json =>
  isRecord(draft) && draft.owner === owner && String(draft.paperId) === String(paper.id);

export function validExamDraft(draft: unknown, owner: string, paper: ExamPaper): draft is StoredExamDraft {
  if (!isDraftOf(draft, owner, paper)) return false;
  const { version, paperVersion, session, startedAt, deadline, questions } = draft;
  return (
    version === EXAM_DRAFT_VERSION &&
    JSON.stringify(paperVersion) === JSON.stringify(paper.version) &&
    typeof session === 'string' &&
    /^exam-[\w-]{10,75}$/.test(session) &&
    isTime(startedAt) &&
    isTime(deadline) &&
    deadline > startedAt &&
    areValid(list(questions).map(record))
  );
}

const isTime = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

function areValid(questions: Json[]): boolean {
  const keys = new Set(questions.map(({ key }) => key));
  return (
    questions.length > 0 &&
    keys.size === questions.length &&
    questions.every(
      ({ id, key, elapsedMs, userAnswer, attachments }) =>
        Boolean(id) &&
        Boolean(key) &&
        isTime(elapsedMs) &&
        elapsedMs >= 0 &&
        typeof userAnswer === 'string' &&
        /^[A-E]?$/.test(userAnswer) &&
        Array.isArray(attachments) &&
        attachments.length <= 9 &&
        attachments.every(isAttachment),
    )
  );
}

const statuses: unknown[] = ['ready', 'persisting', 'uploading', 'done', 'error'];

function isAttachment(value: unknown): boolean {
  const { path, url, status } = record(value);
  const isThere = typeof url === 'string' && isWebAddress(url);
  return typeof path === 'string' && statuses.includes(status) && (status !== 'done' || isThere);
}

/** Whole seconds; the last one counts until it has passed. */
export function examTime(startedAt: number, deadline: number, now: number) {
  const remaining = Math.max(0, Math.ceil((deadline - now) / 1000));
  const elapsed = Math.max(0, Math.floor((now - startedAt) / 1000));
  return { remaining, elapsed, text: formatExamDuration(remaining) };
}
