// The conversation with the older math assistant. Its host stores both sides of an exchange itself, so the page shows
// a question and its streamed answer only until it has read them back among the stored messages.
import { usePagedList } from '@/api/pages';
import { maybe, number, shape, text } from '@/api/read';
import { assistantUrl } from '@/features/chat/assistantUrl';
import { openChatSocket } from '@/features/chat/ChatSocket';
import { oldestFirst } from '@/features/chat/messages/earlierMessages';
import { DONE, HEARTBEAT } from '@/features/chat/frames';
import { computed, watch } from 'vue';
import { fetchMessages, PAGE_SIZE } from './mathApi';

/**
 * An answer is "over" when it has ended, broken off or fallen silent, or when the page was reloaded. The stored messages
 * then tell whether the question was stored and counted. If it is not among them, it is "lost".
 */
type Phase = 'answering' | 'over' | 'lost';

const readExchange = shape({
  question: text,
  answer: text,
  phase: (value): Phase => (value === 'lost' ? 'lost' : 'over'),
  /** The id of the newest stored message when the question was sent. */
  after: number,
});

/** What the phone keeps of the chat: the typed text, and the question that is not known to be stored. */
export const readMathDraft = shape({ text, exchange: maybe(readExchange) });
type MathDraft = ReturnType<typeof readMathDraft>;

interface Host {
  draft: MathDraft;
  sessionIds: () => string;
  /** Called once for each question that the assistant has stored and counted. */
  onCounted: () => unknown;
  /** Called for a question that it has not stored, because no use was left or the socket broke. */
  onNotStored: (question: string) => void;
}

export function useMathChat({ draft, sessionIds, onCounted, onNotStored }: Host) {
  const list = usePagedList((page) => fetchMessages(page, sessionIds()), {
    keyOf: ({ id }) => id,
    size: PAGE_SIZE,
  });
  const chatList = computed(() => oldestFirst(list.items.value));
  if (draft.exchange?.phase === 'lost') draft.exchange = undefined;

  const socket = openChatSocket({
    root: assistantUrl('math'),
    beat: { every: 30_000, frame: { content: HEARTBEAT } },
    // After a break the stored answer is complete, whatever has arrived of it.
    onOpen: finish,
    onText(frame) {
      if (frame === DONE) finish();
      else if (draft.exchange?.phase === 'answering') draft.exchange.answer += frame;
    },
  });

  function finish(): void {
    if (!draft.exchange || draft.exchange.phase === 'lost') return;
    draft.exchange.phase = 'over';
    void list.refresh();
  }

  const isStored = ({ question, after }: ReturnType<typeof readExchange>) =>
    chatList.value.some(({ id, content }) => id > after && content === question);

  // Only the newest page tells what has become of a question. Another window may be asking it while earlier ones load here.
  watch(list.state, (now, before) => {
    const asked = draft.exchange;
    const isReadAnew = 'anew' in before && before.anew && !('anew' in now);
    if (asked?.phase !== 'over' || !isReadAnew) return;
    if (isStored(asked)) {
      draft.exchange = undefined;
      onCounted();
    } else {
      asked.phase = 'lost';
      onNotStored(asked.question);
    }
  });

  /** Gives false when the question could not be sent. */
  function send(question: string): boolean {
    if (!socket.ask({ subject: 'math', type: 'text', content: question })) return false;
    draft.exchange = { question, answer: '', phase: 'answering', after: chatList.value.at(-1)?.id ?? 0 };
    return true;
  }

  return { list, chatList, socket, send };
}
