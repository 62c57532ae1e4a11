// What the screen of a mock exam shows, and what the exam asks of the phone and the service.
import type { Json } from '@/api/read';
import { readPaper, type ExamPaper, type ExamQuestion } from '@/questions/papers/examPaper';
import type { SessionPhone } from '@/questions/session/questionSession';
import { newSessionState, type SessionState } from '@/questions/session/sessionState';
import type { ExamReceipt } from './examReceipt';
import type { OpenedPaper } from './examSessionApi';
import type { ExamSubmission } from './examSubmission';

/** Shown until the paper's own note is there. */
const DEFAULT_EXAM_UPLOAD_NOTE =
  '图片请正方向上传，并确保文字清晰。需要人工打分的同学（除一对一辅导班学员外），请同时上传参与活动截图：将模考参与感受或想法带“Quorvi、管综”关键词发至小红书；不支持后补。';

export interface ExamState extends SessionState<ExamQuestion, ExamSubmission, ExamReceipt> {
  paper: ExamPaper;
  /** The record of this exam, if it was handed in elsewhere while this phone has other answers. */
  recordId: string;
  /** The day task that asked for the exam. */
  taskInfo: Json | null;
  startedAt: number;
  deadline: number;
  /** Stands still while the exam is not being worked on. */
  now: number;
  /** The element that the bubble sheet scrolls to. */
  sheetScrollTarget: string;
  uploadNote: string;
  uploadNoteLoading: boolean;
  uploadNoteError: boolean;
  /** How far the report to the day task is; empty without one. */
  taskState: string;
  taskError: boolean;
}

export const newExamState = (): ExamState => ({
  ...newSessionState(),
  paper: readPaper({}),
  recordId: '',
  taskInfo: null,
  startedAt: 0,
  deadline: 0,
  now: Date.now(),
  sheetScrollTarget: '',
  uploadNote: DEFAULT_EXAM_UPLOAD_NOTE,
  uploadNoteLoading: false,
  uploadNoteError: false,
  taskState: '',
  taskError: false,
});

export interface ExamPhone extends SessionPhone<ExamQuestion> {
  openPaper: (paperId: ExamPaper['id'], ownerId: string) => Promise<OpenedPaper>;
  getUploadNote: (paperId: ExamPaper['id'], ownerId: string) => Promise<string>;
  submitExam: (submission: ExamSubmission, ownerId: string) => Promise<unknown>;
  /** Leads to the report of an exam that was sat already. */
  openRecord: (recordId: string) => unknown;
  /** Other pages show what was handed in. */
  tellHandedIn: () => unknown;
}
