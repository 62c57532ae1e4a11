// Opens a conversation with a tutor from the message centre. A member can write in it; anybody else gets its transcript.
import { useLoaded } from '@/api/loaded';
import { Refusal, refusalText } from '@/api/refusal';
import { readUser } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { tellFailure } from '@/components/actions/checkLogin';
import { isVip } from '@/features/chat/allowance';
import { fetchSettledAllowance } from '@/features/chat/allowanceApi';
import type { AnswerSession, Subject } from '@/features/chat/conversations';
import { addTutorSession } from '@/features/chat/conversationsApi';
import { openTranscript, openTutorChat } from '@/features/chat/openConversation';
import { drawTutor, type Tutor } from '@/features/chat/tutors';
import { toast } from '@/platform/dialogs';

const beginFailed = refusalText('发起聊天失败，请稍后再试！');

/** `reloadList` is called when a conversation may have been created, but its page did not open. */
export function useTutors(reloadList: () => Promise<void>) {
  const aiQueAuth = useLoaded(fetchSettledAllowance);
  const loadAllowance = () => void aiQueAuth.load();

  async function hasMembership(): Promise<boolean> {
    // While the allowance has not arrived, or has failed to load, a member must not be told that she has no membership.
    return isVip(aiQueAuth.value.value ?? (await fetchSettledAllowance()));
  }

  async function beginChat(tutor: Tutor, subject: Subject, isWanted: () => boolean): Promise<unknown> {
    try {
      const session = await addTutorSession(tutor, subject);
      return await (isWanted() ? openTutorChat(session, { ifShow: tutor.ifShow }) : reloadList());
    } catch (failure) {
      tellFailure(failure, beginFailed(failure));
      // Without a response the conversation may exist all the same, and the next tap would create a second one.
      return failure instanceof Refusal ? undefined : reloadList();
    }
  }

  async function openAnswerChat(session: AnswerSession): Promise<unknown> {
    const isWanted = beginNavigation();
    if (session.endChat === 1) return openTranscript(session);
    const isPlaceholder = session.id === 0;
    const isMember = await hasMembership();
    if (isPlaceholder && !isMember) return toast('抱歉TAT，您暂时还没有人工答疑的权限哦');
    const tutor = await drawTutor(session.subject);
    if (!isWanted()) return undefined;
    if (!tutor) void toast('暂时还没有该类型的教师');
    if (isPlaceholder) return tutor && beginChat(tutor, session.subject, isWanted);
    const mayTalk = tutor && (isMember || tutor.tchOpenid === readUser().userOpenid);
    return mayTalk ? openTutorChat(session) : openTranscript(session);
  }

  return { loadAllowance, openAnswerChat };
}
