// The exercise of a lesson in a first-exam course. It is answered with letters and photos, scored on this phone, and
// handed in once. Unfinished answers are sent to the service when the page closes, and stay on the phone until then.
import { isRecord, listOf, maybe, record, text, type Json } from '@/api/read';
import { CannotOpen, isFinalRefusal } from '@/api/refusal';
import { isUploadPending, type Photo } from '@/components/photos/photos';
import type { ModalOptions } from '@/platform/dialogs';
import { isUploaded, photographedAnswers, type AnswerForm } from '@/questions/answers/answerForms';
import { AnswerImages } from '@/questions/answers/answerImages';
import { exerciseDraftKey } from '@/questions/bank/practiceDrafts';
import { isSubjective } from '@/questions/bank/question';
import type { PracticeReportData } from '@/questions/bank/report';
import { studiedPeriods } from '@/questions/bank/timing';
import { addErrorEntries } from '@/questions/books/bookApi';
import { HandIn } from '@/questions/session/handIn';
import { LeavingDraft } from '@/questions/session/leavingDraft';
import { PhoneDraft } from '@/questions/session/phoneDraft';
import { QuestionSession, sessionTexts } from '@/questions/session/questionSession';
import { formatTime2 } from '@/utils/dateUtils';
import { jsonArg } from '@/utils/json';
import { exercisePlace, readExerciseParam, type ExerciseParam } from '../exercise';
import {
  addExercise,
  addExerciseDraft,
  addStudyRecord,
  fetchExercise,
  type FetchedExercise,
} from '../exerciseApi';
import {
  answeredQuestions,
  draftEntries,
  entryFor,
  isDone,
  reportOf,
  submissionOf,
  type ExerciseQuestion,
} from './exerciseAnswers';
import { exerciseDraft, isExerciseDraft, readExerciseDraft, type ExerciseDraft } from './exerciseDraft';

interface HandedIn {
  report: PracticeReportData;
  userAns: Json[];
}

export class LessonExercise extends QuestionSession<ExerciseQuestion, Json, HandedIn> {
  declare drafts: PhoneDraft | undefined;
  readonly images: AnswerImages = new AnswerImages(this, {
    aPick: 1,
    inAll: Infinity,
    keeps: true,
    changed: () => this.serviceDraft.changed(),
  });

  protected override readonly answers: AnswerForm<ExerciseQuestion> = photographedAnswers;
  protected override readonly hidesWorkFromOthers = true;
  protected override readonly texts = {
    ...sessionTexts,
    guest: '请登录后重新进入练习',
    accountChanged: '请登录后重新进入练习',
    notLoaded: '题目加载失败，请重试',
    allRight: '恭喜你，回答全部正确，没有错题哦',
    notCollected: '收藏操作失败，请重试',
  };

  private readonly handIn: HandIn<Json, HandedIn> = new HandIn(this, {
    submit: (submission) => addExercise(this.param, submission, this.user.userOpenid),
    accept: (_, submission) => this.handedIn(submission),
    confirmed: () => this.followUp(),
    isKeptByService: true,
    recovery: (failure) => (isFinalRefusal(failure) ? 'answer' : 'again'),
    unconfirmedText: '交卷尚未确认，请重试',
    failedText: '提交失败，请重试',
  });
  private readonly serviceDraft: LeavingDraft<ExerciseQuestion> = new LeavingDraft(this, this.handIn, () =>
    this.sendDraft(),
  );
  private picturesComing = 0;
  /** Set while the service has a hand-in, which no draft may replace. */
  private draftStaysOnPhone = false;

  /** An erased answer counts as work too, even if it was the only one. */
  override get hasWork(): boolean {
    return super.hasWork || this.serviceDraft.hasChanges;
  }

  private get photos(): Photo[] {
    return this.state.questionList.flatMap(({ attachments }) => attachments);
  }

  private get param(): ExerciseParam {
    const asked = record(jsonArg(this.query.param));
    if (!isRecord(asked.exerciseList)) throw new CannotOpen('练习参数异常，请返回重新进入');
    return readExerciseParam(asked);
  }

  /** The answer that was handed in to a written question, as HTML. */
  writtenAnswer(question: ExerciseQuestion): string {
    return text(entryFor(question, this.state.questionList, this.marked?.userAns ?? [])?.userAnswer);
  }

  protected override async load(): Promise<() => unknown> {
    const { param, user } = this;
    // The previous visit may still be saving its draft. When the service has it, the draft is removed from the phone,
    // but the response to this request may not contain it yet. So the draft is read before the request.
    const earlier = this.draftOnPhone();
    const fetched = await fetchExercise('getExerciseQueList', param, user.userOpenid);
    // The hand-in of the previous visit was confirmed meanwhile, which this response may not show yet.
    if (earlier?.pendingSubmission && !this.draftOnPhone()) return this.load();
    const questions = this.answeredIn(fetched);
    return () => this.open(fetched.current, questions, this.draftOnPhone() ?? earlier);
  }

  private answeredIn({ current, sent }: FetchedExercise): ExerciseQuestion[] {
    if (!Array.isArray(sent)) throw new Error(this.texts.notLoaded);
    return answeredQuestions(sent, current.exerciseRecord.userAns);
  }

  private draft() {
    return exerciseDraft(
      this.state.questionList,
      this.queIndex,
      this.serviceDraft.basis,
      this.pendingSubmission,
    );
  }

  /** If the lesson's questions have changed since the hand-in, the student continues with the answers of that time. */
  private open(param: ExerciseParam, questions: ExerciseQuestion[], draft: ExerciseDraft | undefined): void {
    this.images.end();
    this.serviceDraft.startFrom(questions);
    this.draftStaysOnPhone = param.exerciseRecord.isCorrect === 1;
    if (draft) this.takeDraft(param, questions, draft);
    if (draft && (draft.pendingSubmission || !isDone(param))) return this.goOn(questions, draft);
    this.begin(questions, 'exercise');
    if (!this.draftStaysOnPhone) this.goOnAfterAnswers();
    if (!isDone(param) || questions.length === 0) return;
    this.state.stage = { phase: 'marked', marked: this.handedIn(param.exerciseRecord), showReport: true };
    this.drafts?.remove(draft?.answers.flatMap(({ attachments }) => attachments));
  }

  /** Gives each question its time from the draft, and also its answer, unless that was changed elsewhere. */
  private takeDraft(param: ExerciseParam, questions: ExerciseQuestion[], draft: ExerciseDraft): void {
    const answers = this.answersIn(draft.answers);
    if (draft.pendingSubmission) this.giveAnswers(questions, answers);
    else this.serviceDraft.layOver(questions, { ...draft, answers }, isDone(param));
    const left = new Map(draft.answers.map((question) => [this.keyOf(question), question]));
    for (const question of questions) {
      const { elapsedMs = 0, studied } = left.get(this.keyOf(question)) ?? {};
      Object.assign(question, { elapsedMs, studied });
    }
  }

  private draftOnPhone(): ExerciseDraft | undefined {
    this.drafts ??= new PhoneDraft(
      this,
      exerciseDraftKey(this.user.userOpenid, exercisePlace(this.param)),
      () => this.draft(),
      '本机进度保存失败，请勿关闭页面',
      () => this.serviceDraft.hasNews,
    );
    return maybe(readExerciseDraft)(this.drafts.read(isExerciseDraft));
  }

  private goOn(questions: ExerciseQuestion[], draft: ExerciseDraft): void {
    const { index, pendingSubmission } = draft;
    this.begin(questions, 'exercise', index);
    this.serviceDraft.changed();
    if (pendingSubmission) this.handIn.hold(pendingSubmission, '上次交卷尚未确认，答案已保存，请重试');
    else this.toast('已恢复上次答题进度');
    for (const question of this.state.questionList) {
      for (const photo of question.attachments)
        if (!isUploaded(photo)) void this.images.upload(question, photo);
    }
  }

  private handedIn({ userAns, answerResult }: Json): HandedIn {
    return {
      report: reportOf(this.state.questionList, record(answerResult)),
      userAns: listOf(record)(userAns),
    };
  }

  /** The clock rests while a panel covers the question and while pictures are chosen. */
  override startClock(): void {
    if (this.state.panel === null && this.picturesComing === 0) super.startClock();
  }

  async addImages(question: ExerciseQuestion): Promise<void> {
    this.picturesComing += 1;
    this.rest();
    try {
      await this.images.add(question);
    } finally {
      this.picturesComing -= 1;
      this.startClock();
    }
  }

  protected override answerGiven(given: { question: ExerciseQuestion; isSettled: boolean }): void {
    super.answerGiven(given);
    this.serviceDraft.changed();
  }

  override dispose(): void {
    if (this.disposed) return;
    this.images.end();
    super.dispose();
    this.serviceDraft.end();
  }

  /** Once the service has the draft, it is removed from the phone, unless a photo or the study time has not arrived. */
  private async sendDraft(): Promise<void> {
    if (this.draftStaysOnPhone || this.state.elsewhere) return;
    await addExerciseDraft('getExerciseQueList', this.param, this.user.userOpenid, (fetched) => {
      const questions = this.answeredIn(fetched);
      this.serviceDraft.layOver(questions);
      return draftEntries(questions);
    });
    if (this.photos.every(isUploaded) && (await this.timeCounted) !== false) this.drafts?.remove(this.photos);
  }

  /** Hands the exercise in. A hand-in that is still unconfirmed is sent once more with the same content. */
  override async finishAnswer(): Promise<void> {
    if (this.state.questionList.length === 0 || !this.handIn.maySend()) return;
    if (this.pendingSubmission) return this.handIn.send(this.pendingSubmission);
    const obstacle = this.firstObstacle();
    if (obstacle) {
      this.toast(obstacle.reason);
      return this.showFailedPhoto(obstacle.index);
    }
    await this.alone(async () => {
      const isSure = await this.ask({ title: '温馨提示', content: '确定提交课后练习吗？' });
      if (!isSure || !this.isAwaited()) return;
      const { questionList } = this.state;
      const studied = studiedPeriods(questionList);
      await this.handIn.send({ ...submissionOf(questionList, this.timeData), studied });
    });
  }

  /** The first reason why the exercise cannot be handed in yet, and the question that causes it. */
  private firstObstacle(): { reason: string; index: number } | undefined {
    const { questionList } = this.state;
    return [
      {
        reason: '您还有选择题未作答，请先完成后再提交！',
        index: questionList.findIndex(
          (question) => !isSubjective(question) && !this.answers.isGiven(question),
        ),
      },
      {
        reason: '图片正在上传，请稍候再交卷',
        index: questionList.findIndex(({ attachments }) => attachments.some(isUploadPending)),
      },
      {
        reason: '请先重试或删除上传失败的图片',
        index: questionList.findIndex(({ attachments }) => !attachments.every(isUploaded)),
      },
    ].find(({ index }) => index >= 0);
  }

  /** Reports the wrong answers and the day's figures. If that fails, the hand-in itself is stored all the same. */
  private async followUp(): Promise<void> {
    const { questionList } = this.state;
    const { userOpenid, nickName } = this.user;
    const wrong = questionList.filter((question) => this.answers.isRight(question) === false);
    const day = {
      nickName,
      userOpenid,
      studyDate: formatTime2(new Date()),
      queNum: questionList.length,
      queRate: this.marked?.report.rightRate,
      learnTime: 0,
    };
    this.drafts?.remove(this.photos);
    await Promise.allSettled([
      wrong.length > 0 && addErrorEntries('new', wrong, userOpenid),
      addStudyRecord(day),
    ]);
  }

  protected override leavingQuestion(): ModalOptions | undefined {
    return this.hasWork && !this.marked ? { title: '温馨提示', content: '确定结束课后练习吗？' } : undefined;
  }
}
