// Defines the options in which the pages of the interview round differ. Each page passes its options to
// `ReexamSessionMixin` or `ReexamReviewMixin`.
import { isRecord, type Json } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { jsonArg } from '@/utils/json';
import { sessionTexts } from '../session/questionSession';
import type { Opened, Work } from './handedIn';
import type { Marking } from './marking';
import type { ReexamineQuestion } from './question';
import type { ReportSummary } from './report';

interface Kind {
  /** The name of the page's structured argument. */
  argument: 'queinfo' | 'param';
  /** The message if that argument can't be read. */
  unreadable?: string;
}

/** Applies the changes that were made on this phone to the service's current answers. */
export type WithChanges = (current: ReexamineQuestion[]) => ReexamineQuestion[];

export interface PracticeKind extends Kind {
  marking: Marking;
  /** Distinguishes this work from the student's other drafts. Throws `CannotOpen` if the page's argument is invalid. */
  place(asked: Json): string[];
  /**
   * Loads the questions with the answers that the service has stored. If the work was handed in before, there is also
   * a `result`.
   */
  draw(opened: Opened): Promise<{
    questions: ReexamineQuestion[];
    result?: ReportSummary;
    /** If true, `sendDraft` is not called, because the draft would replace a hand-in. */
    draftStaysOnPhone?: boolean;
  }>;
  /** Loads a question that `draw` has returned with `isLoaded` false. */
  fetchQuestion?(entry: ReexamineQuestion, opened: Opened): Promise<ReexamineQuestion | undefined>;
  /** Builds the body of the hand-in. It is built once, and every retry sends the same body. */
  body(work: Work): object;
  submit(body: object, owner: string, asked: Json): Promise<unknown>;
  /**
   * Sends further requests after an accepted hand-in. Nothing waits for them, and a failure does not undo the hand-in.
   */
  follow?(work: Work, reply: unknown): Promise<unknown>[];
  /** Tells other pages about the finished work. */
  tell?(work: Work, reply: unknown): unknown;
  /** Sends unfinished work to the service when the page closes. It is set only for work that the service keeps. */
  sendDraft?(withChanges: WithChanges, opened: Opened): Promise<unknown>;
  /** The second button in the report, beside "错题解析". */
  secondaryAction: 'continue' | 'back' | '';
  /**
   * If true, the back key leads from the report to the analyses and then out of the page. Otherwise it leads from the
   * analyses to the report first.
   */
  showsReportOnce?: boolean;
  /** If true, the dialog before the page closes says that the answers will be lost. */
  discardsOnLeaving?: boolean;
  /** An empty text is not shown. */
  texts?: Partial<typeof reexamineTexts & typeof practiceTexts>;
}

export interface ReviewKind extends Kind {
  /** Loads the questions with their answers, and determines which question is shown first. */
  draw(opened: Opened): Promise<{
    questions: ReexamineQuestion[];
    index?: number;
    child?: number;
    lookQue?: 'all' | 'error';
  }>;
}

export const noQuestionsText = '暂无题目，请返回重新选择';

export const reexamineTexts = {
  ...sessionTexts,
  guest: '请先登录后重新进入',
  notLoaded: '题目加载失败，请重试',
  allRight: '恭喜你，客观题全部回答正确！',
  submitting: '正在提交，请稍候',
};

export const practiceTexts = {
  submitted: '提交成功',
  notSubmitted: '提交失败，请重试！',
  notFollowed: '答题记录已保存，部分统计同步失败',
  /**
   * The question before the page closes, if the answers are not kept. With an empty text, the page closes without a
   * question.
   */
  leaving: '确定返回吗？未交卷题目的做题记录不会被保存哦~',
};

export function askedOf(
  { argument, unreadable = '页面参数异常，请返回重新进入' }: Kind,
  query: Record<string, string>,
): Json {
  const asked = jsonArg(query[argument]);
  if (!isRecord(asked)) throw new CannotOpen(unreadable);
  return asked;
}
