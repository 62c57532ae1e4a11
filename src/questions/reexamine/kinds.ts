// What tells one page of the interview round from another. Each page hands its row to `ReexamSessionMixin`.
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
  /** Said where that can't be read. */
  unreadable?: string;
}

/** Lays the answers that were changed on this phone over the questions as the service has them now. */
export type WithChanges = (current: ReexamineQuestion[]) => ReexamineQuestion[];

export interface PracticeKind extends Kind {
  marking: Marking;
  /** Tells this work from the student's other unfinished work on the phone. Throws `CannotOpen` for a broken argument. */
  place(asked: Json): string[];
  /** The questions, with the answers that the service has kept. With a `result` they were handed in before. */
  draw(opened: Opened): Promise<{
    questions: ReexamineQuestion[];
    result?: ReportSummary;
    /** `sendDraft` is not called in this visit: it would replace something at the service. */
    draftStaysOnPhone?: boolean;
  }>;
  /** For entries that were drawn with `isLoaded` false. */
  fetchQuestion?(entry: ReexamineQuestion, opened: Opened): Promise<ReexamineQuestion | undefined>;
  /** The hand-in: built once, and sent again as it was. */
  body(work: Work): object;
  submit(body: object, owner: string, asked: Json): Promise<unknown>;
  /** Further writes after an accepted hand-in. Nobody waits for them, and their failure undoes nothing. */
  follow?(work: Work, reply: unknown): Promise<unknown>[];
  /** Lets other pages show the work. */
  tell?(work: Work, reply: unknown): unknown;
  /** For unfinished work that the service keeps, too: called when the page closes. */
  sendDraft?(withChanges: WithChanges, opened: Opened): Promise<unknown>;
  /** Beside "错题解析" in the report. */
  secondaryAction: 'continue' | 'back' | '';
  /** Back leads from the report to the analyses and from there out, in place of the other way round. */
  showsReportOnce?: boolean;
  /** The dialog before the page closes says that the answers will not be kept. */
  discardsOnLeaving?: boolean;
  /** An empty text is not said. */
  texts?: Partial<typeof reexamineTexts & typeof practiceTexts>;
}

export interface ReviewKind extends Kind {
  /** The questions with their answers, and where to begin. */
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
  /** Before a hand-in, unless the phone has kept answers. Empty: the page is left without a question. */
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
