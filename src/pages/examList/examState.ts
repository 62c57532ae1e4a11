// The state of a mock exam's screen, and the functions that the session needs from its page.
import type { Json } from '@/api/read';
import { readPaper, type ExamPaper, type ExamQuestion } from '@/questions/papers/examPaper';
import type { SessionPhone } from '@/questions/session/questionSession';
import { newSessionState, type SessionState } from '@/questions/session/sessionState';
import type { ExamReceipt } from './examReceipt';
import type { OpenedPaper } from './examSessionApi';
import type { ExamSubmission } from './examSubmission';

/** This note is shown until the paper's own note has loaded. */
const DEFAULT_EXAM_UPLOAD_NOTE =
  '图片请正方向上传，并确保文字清晰。需要人工打分的同学（除一对一辅导班学员外），请同时上传参与活动截图：将模考参与感受或想法带“Quorvi、管综”关键词发至小红书；不支持后补。';

export interface ExamState extends SessionState<ExamQuestion, ExamSubmission, ExamReceipt> {
  paper: ExamPaper;
  /** The id of the stored record, if the exam was handed in elsewhere while this phone has other answers. */
  recordId: string;
  /** The study supervisor's day task that asked for this exam. */
  taskInfo: Json | null;
  startedAt: number;
  deadline: number;
  /** The current time in ms. It is updated only while the student is working on the exam. */
  now: number;
  /** The id of the element that the answer sheet scrolls to. */
  sheetScrollTarget: string;
  uploadNote: string;
  uploadNoteLoading: boolean;
  uploadNoteError: boolean;
  /** The progress of the report to the day task. The text is empty if no day task asked for the exam. */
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
  /** Opens the report of an exam that was taken before. */
  openRecord: (recordId: string) => unknown;
  /** Tells other pages to reload the exam results. */
  tellHandedIn: () => unknown;
}
