// The tutor's online state, and the automatic reply that a student gets once while the tutor is away.
import {
  AWAY,
  awayNote,
  awayNoteEnd,
  messageType,
  ONLINE,
  READ,
  readAnswerMessage,
  WITH_TUTOR,
  type AnswerSession,
  type Message,
} from '@/features/chat/conversations';
import { addMessage } from '@/features/chat/conversationsApi';
import type { Chat } from '@/features/chat/panel/useChat';
import { fetchTutor } from '@/features/chat/tutors';
import { ref, type Ref } from 'vue';

export function useAwayNote(session: Ref<AnswerSession>) {
  const ifShow = ref(ONLINE);
  let hasHeardTutor = false;
  let isStoredOrOnItsWay = false;

  const isAway = () => ifShow.value === AWAY;
  const isNote = ({ fromOpenid, content }: Message) =>
    fromOpenid === session.value.toOpenid && content.endsWith(awayNoteEnd);

  async function checkTutor(): Promise<void> {
    try {
      const tutor = await fetchTutor(session.value.toOpenid, session.value.subject);
      if (tutor && !hasHeardTutor) ifShow.value = tutor.ifShow;
    } catch (failure) {
      console.info('老师的在线状态加载失败', failure);
    }
  }

  function heardTutor(): void {
    hasHeardTutor = true;
    ifShow.value = ONLINE;
  }

  function newNote(createTimer: number) {
    const { sessionIds, fromOpenid, fromName, toOpenid, toName } = session.value;
    const sides = { fromOpenid: toOpenid, fromName: toName, toOpenid: fromOpenid, toName: fromName };
    const said = { type: messageType.text, content: awayNote(toName), chatType: WITH_TUTOR };
    return readAnswerMessage({ sessionIds, ...sides, ...said, isRead: READ, createTimer });
  }

  /** The service stores one note for each conversation, and answers a further request with that one. */
  async function replyIfAway(chat: Chat): Promise<void> {
    const { all, isLoaded, hasEarlier, add, remove } = chat.thread;
    const shown = all.value.find(isNote);
    if (!isAway() || isStoredOrOnItsWay || shown?.id) return;
    isStoredOrOnItsWay = true;
    const note = newNote(shown?.createTimer ?? chat.nextTime());
    // A note from an earlier visit may be on a page that has not been loaded.
    if (isLoaded.value && !hasEarlier.value) add(note);
    try {
      await addMessage(note);
      await chat.catchUp();
    } catch (failure) {
      console.info('自动回复未能保存', failure);
      isStoredOrOnItsWay = false;
      // The service refuses the note when the tutor has come online meanwhile.
      await checkTutor();
      if (!isAway()) remove(note);
    }
  }

  return { ifShow, isNote, checkTutor, heardTutor, replyIfAway };
}
