// The members of the study supervisor. Staff open and close memberships (memberAdmin.ts), and a member changes only
// her own settings (memberSettings.ts).
import type { AISupervisorUser } from '@/features/supervisor/member';
import { formatTime2 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../../call';
import { kind } from '../../records';
import { sampleMembers } from '../../samples/supervisor/supervisorMembers';
import { stageOn } from './stages';

export interface Member extends Omit<AISupervisorUser, 'currentStage'> {
  /** The Monday of the first plan, such as "2026-03-09". The stages are counted from it. */
  firstMonday?: string;
}

export const members = kind<Member>('aiSupervisorUser', sampleMembers, ['userOpenid']);

/** The calling member. A request about another account, or without an active membership, is refused. */
export function activeMember(call: Call): Member {
  const member = call.records(members).find({ userOpenid: call.owner() });
  return member?.isVip === 1 ? member : refuse('AI督学会员未开通或已关闭', 403);
}

/** The record as the app receives it. */
export const sentMember = ({ firstMonday, ...member }: Member, now: Date): AISupervisorUser => ({
  ...member,
  currentStage: stageOn(firstMonday, formatTime2(now)),
});

export default calls({
  'GET /api/aiSupervisor/user/getOneByUserOpenid': (call) => {
    const member = call.records(members).find({ userOpenid: call.owner() });
    return member && sentMember(member, call.now);
  },
});
