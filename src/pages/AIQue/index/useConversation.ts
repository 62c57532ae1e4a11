// One conversation with the AI about a picture: opens it, and stores the student's questions, each exactly once.
import { useLoaded } from '@/api/loaded';
import { lacksLogin, Refusal } from '@/api/refusal';
import { tellFailure } from '@/components/actions/checkLogin';
import { NO_USES_LEFT } from '@/features/chat/allowance';
import {
  messageType,
  READ,
  readAnswerMessage,
  readSubject,
  WITH_AI,
  type AnswerMessage,
  type AnswerSession,
} from '@/features/chat/conversations';
import { addAiSession, addMessage, fetchMessages } from '@/features/chat/conversationsApi';
import { storage } from '@/platform/storage';
import { computed, reactive, ref, watch } from 'vue';
import { emptyAnswer, turnsOf, type Turn } from './turns';
import { sendFailed, useAnswers } from './useAnswers';

interface Uses {
  mayAsk: () => boolean;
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
  /** The questions, by their content, whose request has failed. The service may have stored them all the same. */
  const unconfirmed = new Map<string, AnswerMessage>();

  function newQuestion(about: AnswerSession, type: number, content: string): AnswerMessage {
    const { sessionIds, fromOpenid, fromName, toOpenid, toName } = about;
    // A question and its answer take two consecutive times, and no two messages may share one.
    const earlier = [...turns.value.map(({ question }) => question), ...unconfirmed.values()];
    const createTimer = Math.max(Date.now(), ...earlier.map((question) => question.createTimer + 2));
    const sides = { sessionIds, fromOpenid, fromName, toOpenid, toName };
    return readAnswerMessage({ ...sides, type, content, createTimer, chatType: WITH_AI, isRead: READ });
  }

  /** Gives whether the question was stored. A retry sends the same message, which the service counts once. */
  async function store(type: number, content: string): Promise<boolean> {
    if (!session.value) return false;
    const question = unconfirmed.get(content) ?? newQuestion(session.value, type, content);
    const turn = reactive<Turn>({ question, answer: emptyAnswer(question), phase: 'storing' });
    turns.value.push(turn);
    try {
      turn.question.id = await addMessage(question);
    } catch (failure) {
      turns.value = turns.value.filter((other) => other !== turn);
      if (failure instanceof Refusal && failure.code === NO_USES_LEFT) uses.tellNoneLeft();
      else tellFailure(failure, sendFailed);
      unconfirmed.set(content, question);
      return false;
    }
    unconfirmed.delete(content);
    turn.phase = 'queued';
    answers.askNext();
    uses.count();
    return true;
  }

  const firstSend = () => store(messageType.picture, opened.value.value?.queImg ?? '');

  /** Asks a follow-up question and gives whether it was stored. */
  async function ask(text: string): Promise<boolean> {
    const unanswered = turns.value.find(
      ({ question, phase }) => question.content === text && phase !== 'done',
    );
    if (unanswered?.phase === 'cut') {
      answers.askAgain(unanswered);
      return true;
    }
    // The same question while it still waits for its answer is a double tap, and must not cost a second use.
    if (unanswered) return false;
    if (uses.mayAsk() || unconfirmed.has(text)) return store(messageType.text, text);
    uses.tellNoneLeft();
    return false;
  }

  watch(opened.value, async (conversation) => {
    turns.value = turnsOf(conversation?.messages ?? []);
    if (turns.value.length > 0) answers.askNext();
    else await firstSend();
  });

  return { opened, session, turns, socket: answers.socket, askAgain: answers.askAgain, firstSend, ask };
}
