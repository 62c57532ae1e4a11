// All that a session knows. Its screen hands in a reactive one and draws what it finds there.
import type { LoadFailure } from '@/api/loaded';
import type { UserRecord } from '@/api/user';
import type { BankQuestion } from '../bank/question';

/** What every session needs of a question, whichever bank it comes from. */
export type SessionQuestion = Pick<
  BankQuestion,
  'id' | 'subject' | 'queType' | 'elapsedMs' | 'userCollectQue' | 'isLoaded' | 'loadError' | 'historyKey'
> & {
  /** The sub-question that was shown last, from 0. */
  tab?: number;
};

export interface Slide<Question> {
  /** The question's place in the whole list. */
  index: number;
  key: string;
  question: Question;
}

/** After a hand-in that failed: the same once more, answer on, begin anew, or look it up and never send it again. */
export type WayOn = 'again' | 'answer' | 'anew' | 'records';

/** Where a session stands. `Marked` is what it has once its hand-in was accepted; "record" is stored work in review. */
export type Stage<Submission, Marked> =
  | { phase: 'answering'; submissionError?: string }
  | { phase: 'submitting'; pendingSubmission: Submission }
  | {
      phase: 'unconfirmed';
      pendingSubmission: Submission;
      submissionError: string;
      wayOn: Exclude<WayOn, 'answer'>;
      failure?: unknown;
    }
  | { phase: 'marked'; marked: Marked; showReport: boolean }
  | { phase: 'record' };

export interface SessionState<Question = BankQuestion, Submission = never, Marked = never> {
  /** Whom the session was opened for. */
  user: Pick<UserRecord, 'userOpenid' | 'nickName' | 'avatar'>;
  /** Names the batch of questions: another one has another name. */
  session: string;
  stage: Stage<Submission, Marked>;
  loading: boolean;
  /** Stands in place of the questions. */
  loadError: string;
  /** What can help against it. */
  loadWay: LoadFailure['way'];
  questionList: Question[];
  /** The place of the question on screen. */
  queIndex: number;
  /** "error": only the questions that were answered wrongly are looked at again. */
  lookQue: 'all' | 'error';
  /** What lies over the questions. */
  panel: 'card' | 'scratch' | null;
  /** A finger is between two questions, or has just left them. */
  swiperMoving: boolean;
  /** Something runs that excludes all else. */
  busy: boolean;
  /** Another window works on these answers now. */
  elsewhere: boolean;
  /** In px. */
  windowHeight: number;
}

export const newSessionState = <Question = BankQuestion, Submission = never, Marked = never>(): SessionState<
  Question,
  Submission,
  Marked
> => ({
  user: { userOpenid: '', nickName: '', avatar: '' },
  session: '',
  stage: { phase: 'answering' },
  loading: true,
  loadError: '',
  loadWay: 'retry',
  questionList: [],
  queIndex: 0,
  lookQue: 'all',
  panel: null,
  swiperMoving: false,
  busy: false,
  elsewhere: false,
  windowHeight: 0,
});

/** For work that is only looked at again. */
export const newReviewState = <Question = BankQuestion>(): SessionState<Question> => ({
  ...newSessionState<Question>(),
  stage: { phase: 'record' },
});
