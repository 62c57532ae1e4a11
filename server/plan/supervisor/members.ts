// The members of the study supervisor. Staff open and close memberships; a member writes only what onboarding collects.
import { readTestReport, type AISupervisorUser } from '@/features/supervisor/member';
import { formatTime2 } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../../call';
import { kind } from '../../records';
import { sampleMembers } from '../../samples/supervisorMembers';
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

const longestNickName = 30;

function intensityOf(call: Call): number {
  const intensity = call.number('studyIntensity');
  return [1, 2, 3].includes(intensity) ? intensity : refuse('没有这种学习强度', 400);
}

function keepOnboarding(call: Call): true {
  const { id } = activeMember(call);
  if (call.number('id') !== id) refuse('没有权限', 403);
  call.records(members).change(id, {
    ...(call.has('nickName') && { nickName: call.text('nickName').slice(0, longestNickName) }),
    ...(call.has('studyIntensity') && { studyIntensity: intensityOf(call) }),
    ...(call.has('learningTestReport') && {
      learningTestReport: readTestReport(call.record('learningTestReport')),
    }),
    ...(call.has('aiAnnualPlanning') && { aiAnnualPlanning: call.text('aiAnnualPlanning') }),
  });
  return true;
}

export default calls({
  'GET /api/aiSupervisor/user/getOneByUserOpenid': (call) => {
    const member = call.records(members).find({ userOpenid: call.owner() });
    return member && sentMember(member, call.now);
  },

  'PUT /api/aiSupervisor/user/updateById': keepOnboarding,
});
