// The links between tutors and their students. A tutor may read the learning data of her own students only.
import { accounts } from '../accounts';
import { calls, refuse, type Call } from '../call';
import { dailyCounts, namedStudent } from '../staff/monitoring';
import { kind, type Stored } from '../records';
import { sampleTutorLinks } from '../samples/planner/tutorLinks';

export interface TutorLink extends Stored {
  /** The tutor. With this field name, the link is deleted with her account too. */
  userOpenid: string;
  stuOpenid: string;
  createTime: string;
}

const tutorLinks = kind<TutorLink>('connectStuTch', sampleTutorLinks, ['userOpenid']);

/** The account id in the request's field `name`. The request is refused unless the caller tutors that student. */
export function tutoredStudent(call: Call, name: string): string {
  const { userOpenid } = call.staff('studyData');
  const link = call.records(tutorLinks).find({ userOpenid, stuOpenid: call.text(name) });
  return link?.stuOpenid ?? refuse('没有权限', 403);
}

export default calls({
  'GET /api/plan/connectStuTch/getStusByTchOpenid/:userOpenid': (call) => {
    call.staff('studyData');
    return call
      .records(tutorLinks)
      .where({ userOpenid: call.owner() })
      .reverse()
      .flatMap(({ stuOpenid }) => call.records(accounts).find({ userOpenid: stuOpenid }) ?? [])
      .map(namedStudent);
  },

  'GET /api/plan/connectStuTch/getMatchedCount': (call) => {
    call.staff('userData');
    return dailyCounts(call, call.records(tutorLinks).where());
  },
});
