// The state of a session. The screen passes in a reactive object and renders from it.
import type { LoadFailure } from '@/api/loaded';
import type { UserRecord } from '@/api/user';
import type { GivenAnswer } from '../answers/givenAnswers';
import type { BankQuestion } from '../bank/question';

/** What every session needs of a question, whichever bank it comes from. */
export type SessionQuestion = Pick<
  BankQuestion,
  | 'id'
  | 'subject'
  | 'queType'
  | 'elapsedMs'
  | 'studied'
  | 'userCollectQue'
  | 'isLoaded'
  | 'loadError'
  | 'historyKey'
> & {
  /** The sub-question that was shown last, from 0. */
  tab?: number;
};

export interface Slide<Question> {
  /** The question's index in the whole list. */
  index: number;
  key: string;
  question: Question;
}

/**
 * The recovery after a failed hand-in: retry the same submission ("again"), continue answering ("answer"), start over
 * ("anew"), or look the result up in the records and never resend ("records").
 */
export type HandInRecovery = 'again' | 'answer' | 'anew' | 'records';

/** The phase of a session. `Marked` is the result of an accepted hand-in, and "record" is the review of stored work. */
type Stage<Submission, Marked> =
  | { phase: 'answering'; submissionError?: string }
  | { phase: 'submitting'; pendingSubmission: Submission }
  | {
      phase: 'unconfirmed';
      pendingSubmission: Submission;
      submissionError: string;
      recovery: Exclude<HandInRecovery, 'answer'>;
      failure?: unknown;
    }
  | { phase: 'marked'; marked: Marked; showReport: boolean }
  | { phase: 'record' };

/** An answer on this phone that the work does not include; see `UnusedAnswers`. */
export interface UnusedAnswer extends GivenAnswer {
  key: string;
  savedAt: number;
}

export interface SessionState<Question = BankQuestion, Submission = never, Marked = never> {
  /** The user for whom the session was opened. */
  user: Pick<UserRecord, 'userOpenid' | 'nickName' | 'avatar'>;
  /** The id of this batch of questions. Every batch has its own. */
  session: string;
  /** The name of the copy that a reload of the page shows again, if there is one; see `reloadCopy`. */
  copy: string;
  stage: Stage<Submission, Marked>;
  loading: boolean;
  /** The error message that is shown instead of the questions. */
  loadError: string;
  /** The recovery to offer for `loadError`. */
  loadRecovery: LoadFailure['recovery'];
  questionList: Question[];
  /** The index of the question on screen. */
  queIndex: number;
  /** With "error", only the wrongly answered questions are reviewed. */
  lookQue: 'all' | 'error';
  unused: UnusedAnswer[];
  /** The panel that covers the questions. */
  panel: 'card' | 'scratch' | 'unused' | null;
  /** The student is swiping between two questions, or has only just stopped. */
  swiperMoving: boolean;
  /** Counts the requests to scroll the question on screen to its photo that failed to upload. */
  photoAlerts: number;
  /** An exclusive operation is running. */
  busy: boolean;
  /** Another window is working on these answers now. */
  elsewhere: boolean;
  /** The window's height in px. */
  windowHeight: number;
}

export const newSessionState = <Question = BankQuestion, Submission = never, Marked = never>(): SessionState<
  Question,
  Submission,
  Marked
> => ({
  user: { userOpenid: '', nickName: '', avatar: '' },
  session: '',
  copy: '',
  stage: { phase: 'answering' },
  loading: true,
  loadError: '',
  loadRecovery: 'retry',
  questionList: [],
  queIndex: 0,
  lookQue: 'all',
  unused: [],
  panel: null,
  swiperMoving: false,
  photoAlerts: 0,
  busy: false,
  elsewhere: false,
  windowHeight: 0,
});

/** Creates the state of a session that only reviews stored work. */
export const newReviewState = <Question = BankQuestion>(): SessionState<Question> => ({
  ...newSessionState<Question>(),
  stage: { phase: 'record' },
});
