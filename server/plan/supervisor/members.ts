// The members of the study supervisor. Staff open and close memberships (memberAdmin.ts), and a member changes only
// her own settings (memberSettings.ts).
import type { AISupervisorUser, SubjectCourse } from '@/features/supervisor/member';
import { formatTime2 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../../call';
import { kind } from '../../records';
import { sampleMembers } from '../../samples/supervisor/supervisorMembers';
import { stageOn } from './stages';

/** A course that is bound to a member, with her progress in it. */
export interface Binding extends SubjectCourse {
  /** The numbers of the lessons that she has finished before it was their turn. */
  finishedAhead?: number[];
}

export interface Member extends Omit<AISupervisorUser, 'currentStage'> {
  subjectDaos: Binding[];
  /** The Monday of the first plan, such as "2026-03-09". The stages are counted from it. */
  firstMonday?: string;
  /** The id of her newest answer when she handed in the placement test. Only later answers outweigh the test. */
  answersBeforeTest?: number;
  /** Staff have deleted the membership. What she has achieved is kept, and is hers again when they add her again. */
  isDeleted?: boolean;
  /** The courses that were bound before such a deletion but not afterwards, with her progress in them. */
  unboundCourses?: Binding[];
}

export const members = kind<Member>('aiSupervisorUser', sampleMembers, ['userOpenid']);

/** The account's membership, which may be closed. */
export function memberOf(call: Call, userOpenid: string): Member | undefined {
  const member = call.records(members).find({ userOpenid });
  return member?.isDeleted ? undefined : member;
}

/** The calling member. A request about another account, or without an active membership, is refused. */
export function activeMember(call: Call): Member {
  const member = memberOf(call, call.owner());
  return member?.isVip === 1 ? member : refuse('AI督学会员未开通或已关闭', 403);
}

/** The record as the app receives it. */
export const sentMember = (
  { firstMonday, answersBeforeTest, unboundCourses, ...member }: Member,
  now: Date,
): AISupervisorUser => ({
  ...member,
  currentStage: stageOn(firstMonday, formatTime2(now)),
});

export default calls({
  'GET /api/aiSupervisor/user/getOneByUserOpenid': (call) => {
    const member = memberOf(call, call.owner());
    return member && sentMember(member, call.now);
  },
});
