// The stored draft of a mock exam, and the exam's clock. Drafts outlive versions of the app, so a change to their
// format needs a new EXAM_DRAFT_VERSION.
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
  /** The study supervisor's day task that asked for this exam. */
  taskInfo: Json | null;
  pendingSubmission: ExamSubmission | null;
}

/** The fields that `validExamDraft` has checked. All other fields must be read with a reader before use. */
export type StoredExamDraft = Json &
  Pick<ExamDraft, 'session' | 'startedAt' | 'deadline'> & { questions: Json[] };

export const examSessionId = (): string =>
  // A random number can have few digits, and the service requires an id of a certain length.
  `exam-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 13).padEnd(11, '0')}`;

/** Checks whose draft this is and for which paper, but not whether the draft is usable. */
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

/** Returns whole seconds. The second that is running still counts as remaining. */
export function examTime(startedAt: number, deadline: number, now: number) {
  const remaining = Math.max(0, Math.ceil((deadline - now) / 1000));
  const elapsed = Math.max(0, Math.floor((now - startedAt) / 1000));
  return { remaining, elapsed, text: formatExamDuration(remaining) };
}
