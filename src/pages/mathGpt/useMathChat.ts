// The conversation with the older math assistant. Its host stores both sides of an exchange itself, so the page shows
// a question and its streamed answer only until it has read them back among the stored messages.
import { usePagedList } from '@/api/pages';
import { assistantUrl } from '@/features/chat/assistantUrl';
import { openChatSocket } from '@/features/chat/ChatSocket';
import { oldestFirst } from '@/features/chat/messages/earlierMessages';
import { DONE, HEARTBEAT } from '@/features/chat/frames';
import { computed, ref, watch } from 'vue';
import { fetchMessages, PAGE_SIZE } from './mathApi';

interface Exchange {
  question: string;
  answer: string;
  isOver: boolean;
  /** The id of the newest stored message when the question was sent. */
  after: number;
}

interface Host {
  sessionIds: () => string;
  /** Called once for each question that the assistant has stored and counted. */
  onCounted: () => unknown;
  /** Called for a question that it has not stored, because no use was left or the socket broke. */
  onNotStored: (question: string) => void;
}

export function useMathChat({ sessionIds, onCounted, onNotStored }: Host) {
  const list = usePagedList((page) => fetchMessages(page, sessionIds()), {
    keyOf: ({ id }) => id,
    size: PAGE_SIZE,
  });
  const chatList = computed(() => oldestFirst(list.items.value));
  const exchange = ref<Exchange>();

  const socket = openChatSocket({
    root: assistantUrl('math'),
    beat: { every: 30_000, frame: { content: HEARTBEAT } },
    // After a break the stored answer is complete, whatever has arrived of it.
    onOpen: () => void finish(),
    onText(text) {
      if (text === DONE) void finish();
      else if (exchange.value?.isOver === false) exchange.value.answer += text;
    },
  });

  async function finish(): Promise<void> {
    const finished = exchange.value;
    if (!finished || finished.isOver) return;
    finished.isOver = true;
    await list.refresh();
    const hasArrived = ['partial', 'complete'].includes(list.state.value.phase);
    if (hasArrived && exchange.value === finished && !isStored(finished)) onNotStored(finished.question);
  }

  const isStored = ({ question, after }: Exchange) =>
    chatList.value.some(({ id, content }) => id > after && content === question);

  watch(chatList, () => {
    if (!exchange.value?.isOver || !isStored(exchange.value)) return;
    exchange.value = undefined;
    onCounted();
  });

  /** Gives false when the question could not be sent. */
  function send(question: string): boolean {
    if (!socket.send({ subject: 'math', type: 'text', content: question })) return false;
    exchange.value = { question, answer: '', isOver: false, after: chatList.value.at(-1)?.id ?? 0 };
    return true;
  }

  return { list, chatList, exchange, socket, send };
}
