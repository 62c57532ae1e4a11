// An answer that is spoken: its words are added to those of the question, or sub-question, that it was spoken for.
// Whatever leads away from there ends it.
import { talkWords, useHoldToTalk, type Talk, type TalkState } from '@/components/voice/useHoldToTalk';
import { removeFile } from '@/platform/files';
import { shallowRef, watch } from 'vue';
import { isObjectiveQuestion, partOf, type ReexamineQuestion } from './question';

/** The practice that the question belongs to. */
interface Host {
  readonly currentQuestion: ReexamineQuestion | undefined;
  readonly locked: boolean;
  isAwaited: () => boolean;
  writeAnswer: (question: ReexamineQuestion, child: number, words: string) => void;
}

const droppedText = '已取消本次识别';

type VoiceState = TalkState['phase'] | 'recognizing';

/** The way back is longer than the way in, so that a trembling finger does not flicker at the edge. */
const isAway = (dx: number, dy: number, wasAway: boolean) =>
  wasAway ? dy < -36 || dx > 45 : dy < -60 || dx > 70;

const appended = (written: string, heard: string) => written + (/\S$/.test(written) ? '\n' : '') + heard;

/** Made while its page is set up. */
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

  /** It listens, or waits for the words. */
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

  /** What was said of the last answer does not hold for the next, unless it is that its words were dropped. */
  private leave(): void {
    this.cancel();
    if (![talkWords.cancelled, droppedText].includes(this.talk.state.message)) this.end('idle', '');
  }

  /** The one on screen, while it takes words. */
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
