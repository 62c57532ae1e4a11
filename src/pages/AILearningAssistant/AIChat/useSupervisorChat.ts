// The conversation with the supervisor. The frames of an answer do not name their question, so only one question is on
// the socket at a time. Later ones wait in the list until the answers before them are complete.
import { systemUrl } from '@/api/roots';
import { openChatSocket } from '@/features/chat/ChatSocket';
import { DONE, HEARTBEAT } from '@/features/chat/frames';
import { ref, watch } from 'vue';

export interface Exchange {
  /** The member's text on screen. The greeting has none. */
  question?: string;
  /** The text that is sent, which for a task review differs from the one on screen. */
  content: string;
  /** The answer as it has arrived so far, with its tags. */
  answer: string;
  phase: 'waiting' | 'asked' | 'finished' | 'broken';
  /** How many more times the question is repeated by itself when the socket breaks during its answer. */
  repeats: number;
}

const greeting = '我是Nerilo，你的智能督学伙伴，有什么可以帮你的吗？';

/** `taskReview` returns the figures of the practice that the supervisor should comment on, if there is one. */
export function useSupervisorChat(taskReview: () => object | undefined) {
  const exchanges = ref<Exchange[]>([]);
  const oldest = (phase: Exchange['phase']) => exchanges.value.find((one) => one.phase === phase);

  const socket = openChatSocket({
    root: `${systemUrl}/api/noToken/aiSupervisorChat`,
    beat: { every: 25_000, frame: { content: HEARTBEAT } },
    onOpen: open,
    onText: receive,
    onSilence() {
      const asked = oldest('asked');
      if (asked) asked.phase = 'broken';
    },
  });

  function askNext(): void {
    const next = oldest('asked') ? undefined : oldest('waiting');
    if (next && socket.ask({ content: next.content })) Object.assign(next, { phase: 'asked', answer: '' });
  }

  function open(isReplacement: boolean): void {
    // The member does not notice a replacement, and a review that has fallen silent must not be asked for forever.
    if (!isReplacement) exchanges.value.push(opening());
    askNext();
  }

  function opening(): Exchange {
    const figures = taskReview();
    if (!figures) return { content: '', answer: greeting, phase: 'finished', repeats: 0 };
    // The connection that follows a break asks for the review, so it needs no repeat of its own.
    return {
      question: '点评任务情况',
      content: JSON.stringify(figures),
      answer: '',
      phase: 'waiting',
      repeats: 0,
    };
  }

  function receive(frame: string): void {
    const asked = oldest('asked');
    if (!asked) return;
    if (frame !== DONE) return void (asked.answer += frame);
    asked.phase = 'finished';
    askNext();
  }

  function breakOff(): void {
    const asked = oldest('asked');
    if (asked) asked.phase = asked.repeats-- > 0 ? 'waiting' : 'broken';
  }
  watch(socket.linked, (isLinked) => isLinked || breakOff(), { flush: 'sync' });

  /** Returns false, and adds nothing, while there is no connection. */
  function sendMessage(text: string): boolean {
    if (!socket.linked.value) return false;
    // The service would take this exact text for a heartbeat and never answer it.
    const content = text === HEARTBEAT ? `${text} ` : text;
    exchanges.value.push({ question: text, content, answer: '', phase: 'waiting', repeats: 1 });
    askNext();
    return true;
  }

  function askAgain(exchange: Exchange): void {
    exchange.phase = 'waiting';
    askNext();
  }

  return { exchanges, socket, sendMessage, askAgain };
}
