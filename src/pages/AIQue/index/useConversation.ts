// One conversation with the AI about a picture: opens it, and stores the student's questions, each exactly once.
import { useLoaded } from '@/api/loaded';
import { lacksLogin, Refusal, refusalText } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import { NO_USES_LEFT } from '@/features/chat/allowance';
import {
  messageType,
  READ,
  readAnswerMessage,
  readSubject,
  WITH_AI,
  type AnswerMessage,
} from '@/features/chat/conversations';
import { addAiSession, addMessage, fetchMessages } from '@/features/chat/conversationsApi';
import { storage } from '@/platform/storage';
import { computed, reactive, ref, watch } from 'vue';
import { emptyAnswer, nextTime, turnsOf, type Turn } from './turns';
import { sendFailed, useAnswers } from './useAnswers';

interface Uses {
  /** Called after a question has been stored. */
  count: () => void;
  /** Called when a question is refused because no use is left. */
  tellNoneLeft: () => void;
}

async function fetchAllMessages(sessionIds: string, page = 1): Promise<AnswerMessage[]> {
  const { records, pages } = await fetchMessages(page, sessionIds, 100);
  return page < pages ? [...records, ...(await fetchAllMessages(sessionIds, page + 1))] : records;
}

/** After a reload the picture's conversation exists already, and has messages. */
async function openConversation(queImg: string) {
  try {
    const session = await addAiSession(readSubject(storage.get('aiSubject')), queImg);
    return { session, queImg, messages: session.detailDao ? await fetchAllMessages(session.sessionIds) : [] };
  } catch (failure) {
    throw lacksLogin(failure) ? failure : new Error('发起聊天失败，请稍后再试！');
  }
}

export function useConversation(uses: Uses) {
  const opened = useLoaded(openConversation);
  const session = computed(() => opened.value.value?.session);
  const turns = ref<Turn[]>([]);
  const answers = useAnswers(
    turns,
    computed(() => readSubject(session.value?.subject)),
  );
  /** When the questions that are not known to be stored were first sent, by their content. */
  const attempts = new Map<string, number>();

  /** Gives true when the question was stored. The service stores and counts one for each `createTimer`. */
  const { run: store } = useAction(
    async (
      type: number,
      content: string,
      createTimer: number = attempts.get(content) ?? nextTime(turns.value),
    ) => {
      if (!session.value) return false;
      const { sessionIds, fromOpenid, fromName, toOpenid, toName } = session.value;
      const sides = { sessionIds, fromOpenid, fromName, toOpenid, toName };
      const said = { type, content, createTimer, chatType: WITH_AI, isRead: READ };
      const question = readAnswerMessage({ ...sides, ...said });
      const turn = reactive<Turn>({ question, answer: emptyAnswer(question), phase: 'storing' });
      turns.value.push(turn);
      attempts.set(content, createTimer);
      try {
        turn.question.id = await addMessage(question);
      } catch (failure) {
        turns.value = turns.value.filter((other) => other !== turn);
        if (!(failure instanceof Refusal && failure.code === NO_USES_LEFT)) throw failure;
        attempts.delete(content);
        uses.tellNoneLeft();
        return false;
      }
      attempts.delete(content);
      turn.phase = 'queued';
      answers.askNext();
      uses.count();
      return true;
    },
    { failed: refusalText(sendFailed), recheck: readAgain, key: (_, content) => content },
  );

  /** Shows the questions that were stored although no response came. */
  async function readAgain(): Promise<void> {
    const stored = await fetchAllMessages(session.value?.sessionIds ?? '').catch(() => []);
    const known = new Set(turns.value.map(({ question }) => question.createTimer));
    const found = turnsOf(stored).filter(({ question }) => !known.has(question.createTimer));
    if (found.length === 0) return;
    turns.value.push(...found);
    answers.askNext();
    uses.count();
  }

  const firstSend = () => store(messageType.picture, opened.value.value?.queImg ?? '');

  /** Asks a follow-up question, and gives true when the service has it. A retry names the time of the first attempt. */
  async function ask(text: string, createTimer?: number): Promise<boolean | undefined> {
    const unanswered = turns.value.find(
      ({ question, phase }) =>
        phase !== 'done' && (question.content === text || question.createTimer === createTimer),
    );
    if (unanswered?.phase === 'cut') {
      answers.askAgain(unanswered);
      return true;
    }
    // A second tap, also after a change, must not cost a second use while the question is on its way to its answer.
    return unanswered ? false : store(messageType.text, text, createTimer);
  }

  watch(answers.socket.linked, (isLinked) => isLinked && attempts.size > 0 && readAgain());

  watch(opened.value, async (conversation) => {
    turns.value = turnsOf(conversation?.messages ?? []);
    if (turns.value.length > 0) answers.askNext();
    else await firstSend();
  });

  return { opened, session, turns, socket: answers.socket, askAgain: answers.askAgain, firstSend, ask };
}
