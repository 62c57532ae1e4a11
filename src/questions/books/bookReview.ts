// The session in which a book is practised or recited, batch after batch. The phone judges the answers and reports
// each of them to the service once. Until then, the answers are kept in a draft on the phone.
import { isRecord, list, number, record, text, type Json } from '@/api/read';
import { CannotOpen, failureText, lacksLogin } from '@/api/refusal';
import { isSignedIn } from '@/api/user';
import { isOffline } from '@/platform/device';
import { ownedKey } from '@/utils/ownedKey';
import { randomId } from '@/utils/randomId';
import { letterAnswers, type AnswerForm } from '../answers/answerForms';
import { AnswerRecords, type Recorded } from '../answers/answerRecords';
import { isOptionLetter } from '../bank/question';
import type { PracticeReportData } from '../bank/report';
import { QuestionBodies } from '../session/questionBodies';
import { PhoneDraft } from '../session/phoneDraft';
import {
  QuestionSession,
  sessionTexts,
  type LeavingQuestion,
  type SessionPhone,
} from '../session/questionSession';
import type { SessionState } from '../session/sessionState';
import { readBookQuestion, shuffledBookIds, type BookQuestion } from './bookQuestionKit';
import { errorReviewReport, invalidParameters, readPaging, type Paging } from './errorReviewKit';
import type { OpenBook, ReviewedBook } from './reviewedBooks';

/** The options of an own question may be in its photo, so an option without a text can be chosen, too. */
const bookAnswers: AnswerForm<BookQuestion> = {
  ...letterAnswers,
  choose(question, letter) {
    if (!question.isUserInput || !isOptionLetter(letter)) return letterAnswers.choose(question, letter);
    letterAnswers.restore(question, letter);
    return 'settled';
  },
};

interface BookPhone extends SessionPhone<BookQuestion> {
  tellList: (route: PageRoute, member: 'updateQuePage' | 'updateQueInfo', queinfo: Json) => unknown;
}

export type BookState = SessionState<BookQuestion, never, PracticeReportData> & {
  /** The book that the page's argument names. */
  book?: ReviewedBook;
  /** Whether the next batch is being loaded. */
  continuing?: boolean;
  /** The reason why the answers of this batch are not confirmed. */
  syncNotice?: string;
};

interface Batch {
  queinfo: Json & Paging;
  questions: BookQuestion[];
  /** These three fields are set only for a batch that was restored from this phone. */
  session?: string;
  index?: number;
  isHandedIn?: boolean;
}

/** Drafts outlive versions of the app, so a change to their format needs a new version number. */
const draftVersion = 1;

const isBookDraft = (stored: unknown): stored is Json =>
  record(stored).version === draftVersion && list(record(stored).questions).length > 0;

const isUnsent = ({ syncState }: BookQuestion) => syncState === 'idle' || syncState === 'pending';

/** The time in ms until answers that could not be sent are tried again. */
const untilNextTry = 5000;

/** The phone was offline, so no request was made. */
class NotSent extends Error {}

export class BookReview extends QuestionSession<BookQuestion, never, PracticeReportData> {
  declare drafts: PhoneDraft | undefined;
  protected override readonly answers = bookAnswers;
  protected override readonly hidesWorkFromOthers = true;
  protected override readonly texts = {
    ...sessionTexts,
    guest: '请登录后再刷题',
    allRight: '本组全部答对，没有错题',
  };
  protected override readonly bodies: QuestionBodies<BookQuestion> = new QuestionBodies(this, (entries) =>
    Promise.all(entries.map((entry) => this.book.fetchBody(entry))),
  );
  protected override judgesEachTap = true;

  private readonly records = new AnswerRecords<BookQuestion>(
    async (answered) => {
      if (await isOffline()) throw new NotSent('网络未连接，作答尚未记录，联网后自动补记');
      return this.book.record(answered);
    },
    (recorded) => this.recorded(recorded),
  );
  private queinfo: Batch['queinfo'] = { current: 1, pages: 1 };
  private readonly seen = new Set<string>();
  /** Whether a removal may have moved later questions into the place of this batch. */
  private mayHaveShifted = false;
  private nextTry: ReturnType<typeof setTimeout> | undefined;

  constructor(
    override readonly state: BookState,
    protected override readonly phone: BookPhone,
    private readonly openBook: OpenBook,
  ) {
    super(state, phone);
  }

  private get book(): ReviewedBook {
    if (!this.state.book) throw new Error(invalidParameters);
    return this.state.book;
  }

  protected override keyOf({ bookKey }: BookQuestion): string {
    return bookKey;
  }

  /** Only answers that were not reported yet need a draft. */
  override get hasWork(): boolean {
    return this.state.questionList.some((question) => this.answers.isGiven(question) && isUnsent(question));
  }

  override get isOver(): boolean {
    return super.isOver && !this.hasWork;
  }

  protected override async load(): Promise<() => unknown> {
    const { book, questions } = this.opened(this.query.queinfo);
    const drafts = (this.drafts ??= this.openDrafts(book));
    const draft = await drafts.resume(
      () => drafts.read(isBookDraft),
      () => false,
    );
    return () => {
      if (draft) this.restoreDraft(draft);
      else this.begins(book, { queinfo: book.queinfo, questions });
    };
  }

  private opened(queinfo: string | undefined) {
    try {
      const book = this.openBook(queinfo, this.user.userOpenid);
      return { book, questions: book.questionsOf(book.queinfo.queIdList) };
    } catch (failure) {
      throw new CannotOpen(failureText(failure, invalidParameters));
    }
  }

  private openDrafts({ place }: ReviewedBook): PhoneDraft {
    const key = ownedKey('practice:book', this.user.userOpenid, place);
    const draft = () => ({
      version: draftVersion,
      session: this.state.session,
      queinfo: this.queinfo,
      index: this.queIndex,
      questions: this.state.questionList,
      isHandedIn: this.marked !== undefined,
    });
    return new PhoneDraft(this, key, draft, '本机进度保存失败，请勿关闭页面');
  }

  /** The batch is restored with its own filter, because the list's filter may have changed since. */
  private restoreDraft({ session, queinfo, index, questions, isHandedIn }: Json): void {
    const { book } = this.opened(JSON.stringify(queinfo));
    const isReload = this.drafts?.confirmed !== undefined;
    this.begins(book, {
      queinfo: { ...record(queinfo), ...readPaging(record(queinfo)) },
      questions: list(questions).map(readBookQuestion),
      session: text(session),
      index: number(index),
      isHandedIn: isHandedIn === true,
    });
    if (isReload) this.drafts?.keepCopy();
    else this.toast('已恢复上次答题进度');
    this.recordFinalAnswers();
  }

  private begins(book: ReviewedBook, batch: Batch): void {
    this.state.book = book;
    this.judgesEachTap = !book.isHandedIn;
    this.adopt(batch);
  }

  private adopt({ queinfo, questions, session, index, isHandedIn }: Batch): void {
    for (const key of list(queinfo.shown)) this.seen.add(text(key));
    for (const { bookKey } of questions) this.seen.add(bookKey);
    this.queinfo = { ...queinfo, shown: [...this.seen] };
    this.mayHaveShifted = false;
    this.state.syncNotice = '';
    this.begin(questions, session || randomId(), index);
    if (isHandedIn) this.showResult();
    void this.saveDraft();
  }

  private showResult(): void {
    const marked = errorReviewReport(this.state.questionList);
    this.state.stage = { phase: 'marked', marked, showReport: true };
  }

  override activate(): void {
    super.activate();
    if (this.isOwner() && isSignedIn()) this.recordFinalAnswers();
  }

  override dispose(): void {
    if (!this.disposed && isSignedIn() && this.isOwner()) this.recordFinalAnswers();
    if (!this.disposed && this.state.book?.corrects) this.tellList('updateQuePage');
    super.dispose();
  }

  private tellList(member: 'updateQuePage' | 'updateQueInfo'): void {
    if (this.isOwner()) this.phone.tellList(this.book.list, member, this.queinfo);
  }

  protected override answerGiven(given: { question: BookQuestion; isSettled: boolean }): void {
    super.answerGiven(given);
    this.recordFinalAnswers();
  }

  private get unsent(): BookQuestion[] {
    return this.state.questionList.filter((one) => this.isReviewed(one) && one.syncState === 'idle');
  }

  private recordFinalAnswers(): void {
    clearTimeout(this.nextTry);
    if (this.unsent.length > 0) void this.records.record(this.unsent);
  }

  private recorded(recorded: Recorded<BookQuestion>): void {
    const isNotSent = recorded.state === 'uncertain' && recorded.failure instanceof NotSent;
    this.state.syncNotice = '';
    if (recorded.state === 'uncertain') {
      // Nothing was stored, so these answers are sent again after the next sign-in or when the network is back.
      if (lacksLogin(recorded.failure) || isNotSent)
        for (const question of recorded.questions) question.syncState = 'idle';
      this.state.syncNotice = failureText(recorded.failure, this.book.texts.unconfirmed);
    }
    if (this.hasWork) void this.saveDraft();
    else this.drafts?.remove();
    if (!isNotSent) this.drafts?.keepCopy();
    if (isNotSent)
      this.nextTry = setTimeout(() => this.isAwaited() && this.recordFinalAnswers(), untilNextTry);
    else if (recorded.state === 'done' || this.book.corrects) this.tellList('updateQuePage');
  }

  /** Returns the reason why the answer to a judged question is not recorded, or an empty text. */
  noticeOf(question: BookQuestion): string {
    if (question.syncState === 'uncertain') return this.book.texts.unconfirmed;
    const isRecorded = question.syncState === 'done' || !this.isReviewed(question);
    return isRecorded ? '' : (this.state.syncNotice ?? '');
  }

  /**
   * Shows the report at once, even if the answers are not recorded yet. Without a network, the batch stays open
   * instead.
   */
  async handIn(): Promise<void> {
    const { state } = this;
    const hasNoNetwork = await isOffline();
    if (this.locked || state.busy || !this.book.isHandedIn || !this.mayAct()) return;
    const hasGap = !state.questionList.every((question) => this.answers.isGiven(question));
    if (hasGap || hasNoNetwork) {
      const submissionError = hasGap ? '请先完成所有题目后再交卷' : '网络未连接，答案还在，请联网后再交卷';
      state.stage = { phase: 'answering', submissionError };
      return this.toast(submissionError);
    }
    this.rest();
    this.showResult();
    this.drafts?.keepCopy();
    state.panel = null;
    this.recordFinalAnswers();
  }

  /** The question can't be removed while its answer is being sent, because the removal might arrive first. */
  get mayRemove(): boolean {
    const question = this.currentQuestion;
    return question !== undefined && !question.removed && question.syncState !== 'pending';
  }

  async removeQuestion(): Promise<void> {
    const question = this.currentQuestion;
    if (!question || !this.mayRemove || !this.mayAct()) return;
    await this.alone(async () => {
      if (!(await this.ask(this.book.removalQuestion)) || !this.isAwaited()) return;
      if (!(await this.book.remove(question))) throw new Error();
      this.mayHaveShifted = true;
      this.tellList('updateQuePage');
      if (!this.isAwaited()) return;
      this.toast('移除成功');
      if (this.marked) question.removed = true;
      else await this.dropFromBatch(question);
    }, '移除失败，请重试');
  }

  private async dropFromBatch(question: BookQuestion): Promise<void> {
    const left = this.state.questionList.filter((other) => other !== question);
    this.takeQuestions(left, this.state.session, this.queIndex);
    if (left.length === 0) await this.phone.leave();
  }

  async continueAnswer(): Promise<void> {
    const { state, book } = this;
    if (!this.mayAct()) return;
    this.recordFinalAnswers();
    if (book.corrects && state.questionList.some(({ syncState }) => syncState === 'pending')) {
      return this.toast('作答记录正在同步，请稍后');
    }
    await this.alone(async () => {
      const unanswered = state.questionList.filter((question) => !this.answers.isGiven(question)).length;
      if ((unanswered > 0 && !(await this.ask(book.skipQuestion(unanswered)))) || !this.isAwaited()) return;
      state.continuing = true;
      const batch = await (book.isRandom ? this.anyBatch() : this.nextUnseen()).finally(
        () => (state.continuing = false),
      );
      if (!this.isAwaited()) return;
      if (!batch?.questions.length) return this.toast('暂时没有更多题目了');
      this.adopt(batch);
      this.tellList('updateQueInfo');
    }, '下一组加载失败，请重试');
  }

  private async anyBatch(): Promise<Batch> {
    const queinfo = await this.fetchBatch(1 + Math.floor(Math.random() * this.queinfo.pages));
    return { queinfo, questions: this.book.questionsOf(shuffledBookIds(queinfo.queIdList)) };
  }

  private async nextUnseen(): Promise<Batch | undefined> {
    const { current } = this.queinfo;
    let { pages } = this.queinfo;
    // In a book whose entries are corrected by answers, the next questions are always chosen from the whole filter, so
    // there is only one request.
    const first = this.book.corrects ? 1 : current + Number(!this.mayHaveShifted);
    for (let batch = first; batch <= pages; batch++) {
      const queinfo = await this.fetchBatch(batch);
      const questions = this.book
        .questionsOf(queinfo.queIdList)
        .filter(({ bookKey }) => !this.seen.has(bookKey));
      if (questions.length > 0) return { queinfo, questions };
      pages = queinfo.pages;
    }
    return undefined;
  }

  private async fetchBatch(current: number): Promise<Batch['queinfo']> {
    const reply = await this.book.fetchBatch(current, this.seen);
    const isBatch = isRecord(reply) && (reply.queIdList === null || Array.isArray(reply.queIdList));
    if (!isBatch) throw new Error(this.book.texts.brokenBatch);
    return { ...this.queinfo, ...reply, current, pages: number(reply.pages) };
  }

  protected override leavingQuestion(): LeavingQuestion | undefined {
    const title = '返回列表';
    if (this.unsent.length > 0) {
      const reason = isSignedIn() ? '' : '登录已失效，';
      const content = `${reason}${this.unsent.length}道题的作答尚未记录，已保存在本机，下次进入可继续。确定返回吗？`;
      return { title, content };
    }
    if (!this.state.book?.isHandedIn || this.marked || !this.hasWork) return undefined;
    return { title, content: '本组尚未交卷，返回后不会保留本次答案，确定返回吗？', givesUp: true };
  }
}
