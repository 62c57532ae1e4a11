// The session that reviews stored answers of the interview round or a certificate.
import { QuestionSession, type SessionPhone } from '../session/questionSession';
import type { SessionState } from '../session/sessionState';
import { askedOf, noQuestionsText, reexamineTexts, type ReviewKind } from './kinds';
import { reexamineQuestionKey, type ReexamineQuestion } from './question';
import { reexamineAnswers } from './reexamineAnswers';

export class ReexamineReview extends QuestionSession<ReexamineQuestion> {
  protected override readonly answers = reexamineAnswers;
  protected override readonly texts = reexamineTexts;

  constructor(
    state: SessionState<ReexamineQuestion>,
    phone: SessionPhone<ReexamineQuestion>,
    private readonly kind: ReviewKind,
  ) {
    super(state, phone);
  }

  protected override keyOf(question: ReexamineQuestion): string {
    return reexamineQuestionKey(question);
  }

  /**
   * Prepares the opening position before it returns the step that shows the questions. An index
   * outside the list falls back to the first question, and an empty list is an error.
   */
  protected override async load(): Promise<() => unknown> {
    const opened = { asked: askedOf(this.kind, this.query), user: this.user };
    const { questions, index = 0, child = 0, lookQue } = await this.kind.draw(opened);
    const first = questions[index] ?? questions[0];
    if (!first) throw new Error(noQuestionsText);
    // Keeps the tab within the sub-questions. With three of them, 5 becomes 2, 1.7 becomes 1 and
    // -1 becomes 0; with none, the upper limit is -1 and the result is 0.
    first.tab = Math.max(0, Math.min(Math.trunc(child), first.subproblem.length - 1));
    return () => {
      this.takeQuestions(questions, 'record', questions.indexOf(first), lookQue);
      // The slides may leave out the question that was asked for. The first one shown is then
      // opened instead.
      const shown = this.swiperQuestions.map((slide) => slide.index);
      if (!shown.includes(this.queIndex)) this.moveTo(shown[0] ?? 0);
    };
  }
}
