// Gets the answers to stored questions over the AI's socket, and stores them. The frames of an answer do not say which
// question they belong to, so only one question is in flight at a time and the others wait.
import { tellWriteFailure } from '@/components/actions/useAction';
import { assistantUrl } from '@/features/chat/assistantUrl';
import { openChatSocket } from '@/features/chat/ChatSocket';
import { messageType, type Subject } from '@/features/chat/conversations';
import { addMessage } from '@/features/chat/conversationsApi';
import { DONE, HEARTBEAT } from '@/features/chat/frames';
import { onUnload } from '@/shell';
import type { Ref } from 'vue';
import { getZwQue, shownSoFar, type Turn } from './turns';

export const sendFailed = '发送失败，请检查网络！';

/** Gives the answer's id, and stores the answer first when an earlier attempt has failed. */
export async function storedId({ answer }: Turn): Promise<number> {
  answer.id ||= await addMessage(answer);
  return answer.id;
}

export function useAnswers(turns: Ref<Turn[]>, subject: Ref<Subject>) {
  /** `received` is the text of this attempt. After a break the earlier text stays on screen until it is replaced. */
  let inFlight: { turn: Turn; received: string; isRepeat: boolean } | undefined;

  const socket = openChatSocket({
    root: assistantUrl('answer'),
    beat: { every: 25_000, frame: { subject: '', type: 'text', content: HEARTBEAT } },
    onOpen: resume,
    onText: receive,
    onSilence() {
      if (inFlight) inFlight.turn.phase = 'cut';
      inFlight = undefined;
    },
  });

  function request(turn: Turn, isRepeat: boolean): void {
    const { type, content } = turn.question;
    const frame = {
      subject: subject.value === 'math' ? 'math_pro' : subject.value,
      type: type === messageType.picture ? 'image' : 'text',
      content,
    };
    const isSent = socket.ask(frame);
    inFlight = isSent ? { turn, received: '', isRepeat } : undefined;
    turn.phase = isSent ? 'answering' : 'queued';
  }

  /** Sends the next queued question when the socket is free. */
  function askNext(): void {
    const next = turns.value.find(({ phase }) => phase === 'queued');
    if (next && !inFlight) request(next, false);
  }

  /** An answer that was under way when the socket broke is asked for once more. */
  function resume(): void {
    if (!inFlight) askNext();
    else if (inFlight.isRepeat) release(inFlight.turn, 'cut');
    else request(inFlight.turn, true);
  }

  function receive(text: string): void {
    if (!inFlight) return;
    if (text === DONE) return finish(inFlight.turn, inFlight.received);
    inFlight.received += text;
    inFlight.turn.answer.content = shownSoFar(inFlight.received, subject.value);
  }

  function finish(turn: Turn, text: string): void {
    const { content, probeQueList } = getZwQue(text, subject.value);
    if (!content.trim()) return release(turn, 'cut');
    Object.assign(turn.answer, { content, remarks: { showPjIcon: true, isShowTip: true, probeQueList } });
    storedId(turn).catch((failure: unknown) => tellWriteFailure(failure, sendFailed));
    release(turn, 'done');
  }

  function release(turn: Turn, phase: 'cut' | 'done'): void {
    turn.phase = phase;
    inFlight = undefined;
    askNext();
  }

  function askAgain(turn: Turn): void {
    turn.phase = 'queued';
    askNext();
  }

  // The student has paid for these answers, so the history gets what has arrived of them.
  onUnload(() => Promise.allSettled(turns.value.filter(({ answer }) => answer.content).map(storedId)));

  return { socket, askNext, askAgain };
}
