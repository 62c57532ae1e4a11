// The requests that take a service with many accounts the longest. It answers one request at a time, so everybody
// else waits meanwhile. The accounts are written into the database, so this service runs in the same process.
import { asking } from '../../server/asking';
import { createService } from '../../server/service';
import { paperRecords } from '../../server/exam/papers/paperRecords';
import { fillWithManyAccounts, phoneOf, sitters } from '../manyAccounts';
import { median, ms, type Group, type Row } from '../rows';

const [student, tutor, administrator] = ['13800000001', '13800000002', '13800000003'];

const requests: [name: string, phone: string, request: string, sent?: object][] = [
  ['a tutor’s conversations', tutor, 'POST /exam/api/exam/aiAnswerAueChatSession/pageByTchFrom/1/15'],
  [
    'a tutor’s conversations with one student',
    tutor,
    'GET /exam/api/exam/aiAnswerAueChatSession/getListByFromAndToOpenId',
    { toOpenid: 'qrv100001' },
  ],
  ['a tutor’s figures', tutor, 'GET /exam/api/exam/aiAnswerQueTeacher/getTchByOpenid/qrv100002'],
  ['all students’ answers', administrator, 'GET /exam/api/exam/userChapRecord/getInterExerciseData'],
  ['all students’ study times', administrator, 'GET /plan/api/plan/userPlan/getStudyTimeOfTD'],
  [
    'a year’s study statistics',
    student,
    'GET /exam/api/exam/studyData/overview',
    { classify: '考研初试', subject: '全科' },
  ],
  ['a year’s number of answers', student, 'GET /exam/api/exam/userChapData/getAccumulateDoQue'],
  ['the rank of the last seven days', student, 'GET /exam/api/exam/studyRecord/getUserStudyRecord'],
  [
    'the supervisor’s current stage',
    student,
    'GET /plan/api/aiSupervisor/dayTask/stage/getUserCurrentStageData',
    { mathCourseId: 201, logicCourseId: 203 },
  ],
];

/** The processor time of this process, in ms. Other work on the computer hardly changes it. */
function processorTime(): number {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
}

export default {
  title: 'Processor time in a service with 2,000 students and 419,000 answers',
  measure,
  runs: 1,
} satisfies Group;

async function measure(): Promise<Row[]> {
  let now = new Date();
  const service = createService({ now: () => now });
  fillWithManyAccounts(service.store, now);

  /** Sends the request once for each of these accounts, and returns the median time. */
  async function time(
    name: string,
    phones: string[],
    requestOf: (id: number) => string,
    sent?: object,
    most = 300,
  ) {
    const times: number[] = [];
    for (const phone of phones) {
      // Rankings are kept for a minute, which would hide how long they take.
      now = new Date(now.getTime() + 120_000);
      const { token, user } = service.signIn(phone);
      const start = processorTime();
      const { code, msg } = await asking(service, token)(requestOf(user.id), sent);
      times.push(processorTime() - start);
      if (code !== 200) throw new Error(`${name}: ${msg}`);
    }
    return ms(name, median(times), most);
  }

  const rows: Row[] = [];
  for (const [name, phone, request, sent] of requests)
    rows.push(await time(name, [phone, phone, phone], () => request, sent));
  const [sat] = service.store.of(paperRecords).where({ userOpenid: 'student-0' });
  const sitter = [phoneOf(0), phoneOf(0), phoneOf(0)];
  const report = () => `GET /exam/api/exam/userTest/getUserTestDetailById/${sat?.id}`;
  rows.push(await time(`the report of an exam with ${sitters} sitters`, sitter, report, undefined, 20));
  const deletion = (id: number) => `DELETE /system/api/sys/user/delUserById/${id}`;
  rows.push(await time('the deletion of an account', [0, 1, 2].map(phoneOf), deletion));
  service.close();
  return rows;
}
