// The way to a tutor. Members talk to one; the others may read what was said.
import { useLoaded } from '@/api/loaded';
import { Refusal } from '@/api/refusal';
import { readUser } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { tellFailure } from '@/components/actions/checkLogin';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { isMath, type AnswerSession } from './messageItems';
import {
  addAnswerSession,
  drawTutor,
  endMembership,
  fetchAllowance,
  ownSide,
  type Tutor,
} from './messagesApi';

const MEMBERSHIP = 1;

async function settledAllowance() {
  const allowance = await fetchAllowance();
  if (allowance.type === MEMBERSHIP && allowance.endTimer < Date.now())
    endMembership(allowance.id).catch((failure: unknown) => console.info('会员状态未能更新', failure));
  return allowance;
}

const openChat = (session: object, ifShow: number) =>
  push(
    pageUrl('/pages/AIQue/stuChat/stuChat', {
      sessionInfo: { ...session, ifShow, role: 'stu', ifNew: false },
    }),
  );

const continueChat = ({ id, toOpenid, toName, toAvatar, subject, sessionIds, isTopic }: AnswerSession) =>
  openChat({ id, ...ownSide(), toOpenid, toName, toAvatar, chatType: 1, subject, sessionIds, isTopic }, 0);

function openTranscript(session: AnswerSession) {
  const { sessionIds, fromOpenid, toOpenid, isTopic, toName, toAvatar, chatType, subject } = session;
  const session_info = { sessionIds, fromOpenid, toOpenid, isTopic, toName, toAvatar, chatType, subject };
  return push(pageUrl('/pages/AIQue/chatDetailHistory/chatDetailHistory', { session_info }));
}

/** `reloadList`: a conversation was made, but its page did not open. */
export function useTutors(reloadList: () => Promise<void>) {
  const aiQueAuth = useLoaded(settledAllowance);
  let loading: Promise<unknown> | undefined;

  const loadAllowance = () => void (loading = aiQueAuth.load());

  async function isVip(): Promise<boolean> {
    // A member who taps before the first reply is no stranger.
    if (!aiQueAuth.value.value) await loading;
    const allowance = aiQueAuth.value.value;
    return allowance?.type === MEMBERSHIP && allowance.endTimer > Date.now();
  }

  async function beginChat(tutor: Tutor, subject: string, isWanted: () => boolean): Promise<unknown> {
    try {
      const session = await addAnswerSession(tutor, subject);
      return await (isWanted() ? openChat(session, tutor.ifShow) : reloadList());
    } catch (failure) {
      tellFailure(failure, '发起聊天失败，请稍后再试！');
      // Without a reply it may have been made all the same, and the next tap would make a second one.
      return failure instanceof Refusal ? undefined : reloadList();
    }
  }

  async function openAnswerChat(session: AnswerSession): Promise<unknown> {
    const isWanted = beginNavigation();
    const isPlaceholder = session.id === 0;
    const isMember = await isVip();
    if (isPlaceholder && !isMember) return toast('抱歉TAT，您暂时还没有人工答疑的权限哦');
    const tutor = await drawTutor(isMath(session) ? '数学' : '逻辑');
    if (!isWanted()) return undefined;
    if (!tutor) void toast('暂时还没有该类型的教师');
    if (isPlaceholder) return tutor && beginChat(tutor, session.subject, isWanted);
    const mayTalk = tutor && (isMember || tutor.tchOpenid === readUser().userOpenid);
    return mayTalk ? continueChat(session) : openTranscript(session);
  }

  return { loadAllowance, openAnswerChat };
}
