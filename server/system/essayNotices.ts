// The notices that one account sends to others about an essay job. The sender must share a job with each recipient.
import { text } from '@/api/read';
import { transferNotice } from '@/features/essays/transfer';
import { accounts, isStaff, type Account } from '../accounts';
import { calls, refuse, type Call } from '../call';
import { reviewersOf } from '../exam/essays/essayConfig';
import { jobs } from '../exam/essays/essayJobs';
import { notify } from './notices';

/**
 * One match in either kind of job is enough. A party left out of `parties` is not compared, so `{
 * tchOpenid }` alone finds a job of that teacher with whichever student.
 */
const hasJob = (call: Call, parties: { userOpenid?: string; tchOpenid?: string }) =>
  [jobs.fine, jobs.simple].some((ofType) => call.records(ofType).find(parties));

/**
 * A rule is picked by type, title and page together; `allows` then runs once for each known
 * recipient.
 */
interface Rule {
  type: number;
  msgTitle: string;
  toPage: string;
  allows: (call: Call, sender: Account, recipient: Account) => boolean;
}

const desk = '/pages/systemBg/myCorrect/myCorrect';

/**
 * No single field tells the rules apart: all four have type 7, two share the title 作业通知 and two
 * share `desk`. A new rule needs a combination of its own, because `find` takes the first match.
 */
const rules: Rule[] = [
  {
    type: 7,
    msgTitle: '作业通知',
    toPage: desk,
    allows: (call, student, teacher) =>
      hasJob(call, { userOpenid: student.userOpenid, tchOpenid: teacher.userOpenid }),
  },
  {
    type: 7,
    msgTitle: '作业批改完成通知',
    toPage: '/pages/systemBg/checkCorrect/checkCorrect',
    // The job ties only the sender to the essay. The recipient need not be a party to it, but must
    // be among the configured reviewers.
    allows: (call, teacher, { userOpenid }) =>
      hasJob(call, { tchOpenid: teacher.userOpenid }) && reviewersOf(call).includes(userOpenid),
  },
  {
    type: 7,
    msgTitle: '作业审核通知',
    toPage: desk,
    // The sender is not compared with the job here. The permission stands in for that, and the job
    // only shows that the recipient teaches one.
    allows: (call, _, teacher) => call.holds('jobCheck') && hasJob(call, { tchOpenid: teacher.userOpenid }),
  },
  {
    type: 7,
    msgTitle: '作业通知',
    toPage: '/pages/essayCorrect/lookJobs/lookJobs',
    allows: (call, _, { userOpenid }) => call.holds('jobCheck') && hasJob(call, { userOpenid }),
  },
];

const longestText = 200;

export default calls({
  'POST /api/system/msgCenter/pushAndSaveMsgCenter': (call) => {
    const sent = { type: call.number('type'), msgTitle: call.text('msgTitle'), toPage: call.text('toPage') };
    // The app sends a transfer's notice too, but the transfer's own request has already stored it.
    if (sent.type === transferNotice.type) return !!call.staff();
    const { allows } =
      rules.find(
        ({ type, msgTitle, toPage }) =>
          type === sent.type && msgTitle === sent.msgTitle && toPage === sent.toPage,
      ) ?? refuse('不支持该通知', 400);
    // Set only when a student sends, so a notice from staff names no student.
    const stuOpenid = isStaff(call.account) ? undefined : call.account.userOpenid;

    // The Set gives an account listed twice one notice. An unknown id is skipped, while a known
    // recipient whom the rule does not allow ends the request with 403.
    for (const userOpenid of new Set(call.list('userOpenids').map(text))) {
      const recipient = call.records(accounts).find({ userOpenid });
      if (!recipient) continue;
      if (!allows(call, call.account, recipient)) refuse('没有权限', 403);
      notify(call, userOpenid, { ...sent, stuOpenid, msg: call.text('msg').slice(0, longestText) });
    }
    return true;
  },
});
