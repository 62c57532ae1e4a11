// Records a spoken answer and appends its words to the text of the question or sub-question. The recording is
// cancelled when the student moves on to another one.
import { talkWords, useHoldToTalk, type Talk, type TalkState } from '@/components/voice/useHoldToTalk';
import { removeFile } from '@/platform/files';
import { shallowRef, watch } from 'vue';
import { isObjectiveQuestion, partOf, type ReexamineQuestion } from './question';

/** The session to which the question belongs. */
interface Host {
  readonly currentQuestion: ReexamineQuestion | undefined;
  readonly locked: boolean;
  isAwaited: () => boolean;
  writeAnswer: (question: ReexamineQuestion, child: number, words: string) => void;
}

const droppedText = '已取消本次识别';

type VoiceState = TalkState['phase'] | 'recognizing';

/** A finger that has moved away counts as back only when it is clearly closer. Otherwise the state would flicker. */
const isAway = (dx: number, dy: number, wasAway: boolean) =>
  wasAway ? dy < -36 || dx > 45 : dy < -60 || dx > 70;

const appended = (written: string, heard: string) => written + (/\S$/.test(written) ? '\n' : '') + heard;

/** Create the object during the setup of its page, because it uses Vue's watchers. */
export class VoiceAnswer {
  readonly talk: Talk;
  private readonly recognition = shallowRef<AbortController>();

  constructor(
    private readonly host: Host,
    private readonly recognise: (path: string, signal: AbortSignal) => Promise<string>,
  ) {
    this.talk = useHoldToTalk({
      isAway,
      mayTalk: () => !this.recognition.value && this.openQuestion !== undefined,
      take: (path) => this.writeDown(path).finally(() => removeFile(path)),
      words: talkWords,
    });
    watch([() => host.currentQuestion, () => host.currentQuestion?.tab, () => host.locked], () =>
      this.leave(),
    );
  }

  get state(): VoiceState {
    return this.recognition.value ? 'recognizing' : this.talk.state.phase;
  }

  /** Whether it is recording or waiting for the words. */
  get isBusy(): boolean {
    return this.state !== 'idle' && this.state !== 'error';
  }

  get isTalking(): boolean {
    return this.state === 'recording';
  }

  cancel(): void {
    this.talk.cancel();
    if (this.recognition.value) this.end('idle', droppedText);
  }

  /**
   * Clears the message about the last answer when another question is shown, except the message that the recording was
   * cancelled.
   */
  private leave(): void {
    this.cancel();
    if (![talkWords.cancelled, droppedText].includes(this.talk.state.message)) this.end('idle', '');
  }

  /** The question on screen, if it accepts words at the moment. */
  private get openQuestion(): ReexamineQuestion | undefined {
    const { host } = this;
    const question = host.currentQuestion;
    return question && !isObjectiveQuestion(question) && !host.locked && host.isAwaited()
      ? question
      : undefined;
  }

  private end(phase: 'idle' | 'error', message: string): void {
    this.recognition.value?.abort();
    this.recognition.value = undefined;
    Object.assign(this.talk.state, { phase, message });
  }

  private async writeDown(path: string): Promise<void> {
    const question = this.openQuestion;
    if (!question) return;
    const { tab } = question;
    const recognition = new AbortController();
    this.recognition.value = recognition;
    try {
      const heard = await this.recognise(path, recognition.signal);
      if (recognition.signal.aborted) return;
      if (this.openQuestion !== question || question.tab !== tab) return this.cancel();
      this.host.writeAnswer(question, tab, appended(partOf(question, tab).given, heard));
      this.end('idle', '已填入答案');
    } catch (failure) {
      if (recognition.signal.aborted) return;
      this.end('error', (failure instanceof Error && failure.message) || '语音识别失败，请重试');
    }
  }
}
