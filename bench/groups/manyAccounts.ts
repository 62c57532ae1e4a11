// The requests that take a service with many accounts the longest. It answers one request at a time, so everybody
// else waits meanwhile. The accounts are written into the database, so this service runs in the same process.
import { asking } from '../../server/asking';
import { mathBank } from '../../server/exam/banks/banks';
import { createService } from '../../server/service';
import { paperRecords } from '../../server/exam/papers/paperRecords';
import { fillWithManyAccounts, phoneOf, sitters } from '../manyAccounts';
import { formatTime1, formatTime2 } from '../../src/utils/dateUtils';
import { median, ms, type Group, type Row } from '../rows';

/**
 * Requests are sent straight to a service in this process, and the processor time that each one
 * takes is measured. `measure` fills the store, then runs three groups through its inner `time`:
 * the heavy requests of tutors and administrators, the report of an exam, and the daily requests
 * of a diligent student. The deletion of accounts comes last. Each row is the median of three
 * requests, and all of them share one clock, which `time` moves forward.
 */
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
];

/**
 * Taken from the bank itself, so that the chapter exists there and has at least one question.
 */
const chapter = { subject: '数学', courseType: '管理类联考', chapter: mathBank.questions[0]?.chapter };
const answers = mathBank.questions
  .slice(0, 10)
  .map(({ id }) => ({ queId: id, userAnswer: 'A', answerTime: 60 }));

/** What a student asks for every day. This one has 70,000 answers. */
const everyday: [name: string, request: string, sent?: object][] = [
  ['the chapter tree', 'GET /exam/api/exam/queType/app/getCsChapterQueBuild', chapter],
  ['a batch of questions', 'POST /exam/api/exam/queSelect/brushQueApp', chapter],
  ['a hand-in', 'POST /exam/api/exam/practice/submit', { answers }],
  [
    'today’s figures',
    'GET /exam/api/exam/studyRecord/getByStudyDate',
    { studyDate: formatTime2(new Date()) },
  ],
  ['the list of practices', 'GET /exam/api/exam/userDoqueRecord/page/1/15'],
  [
    'the study statistics',
    'GET /exam/api/exam/studyData/overview',
    { classify: '考研初试', subject: '全科' },
  ],
  ['the number of answers', 'GET /exam/api/exam/userChapData/getAccumulateDoQue'],
  ['the rank of the last seven days', 'GET /exam/api/exam/studyRecord/getUserStudyRecord'],
  [
    'the ranking of the last seven days',
    'GET /exam/api/exam/studyRecord/rank7DaysLearnTimeOrQueNum',
    { type: 1 },
  ],
  [
    'the supervisor’s plan of today',
    'GET /plan/api/aiSupervisor/dayTask/generateDayTask',
    { planDate: formatTime1(new Date()) },
  ],
  ['the supervisor’s current stage', 'GET /plan/api/aiSupervisor/dayTask/stage/getUserCurrentStageData'],
  [
    'a past stage of the supervisor',
    'GET /plan/api/aiSupervisor/dayTask/stage/getUserHistoryStageData',
    { stage: 'A' },
  ],
  [
    'the knowledge graph',
    'GET /plan/api/aiSupervisor/knowGraphOriginal/getUserKnowledgeGraph',
    { courseId: 201 },
  ],
];

/** The processor time of this process, in ms. Other work on the computer hardly changes it. */
function processorTime(): number {
  // `cpuUsage` counts microseconds: 1,500 of user time and 500 of system time give 2 ms.
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
}

export default {
  title: 'Processor time in a service with 2,000 students and 470,000 answers',
  measure,
  runs: 1,
} satisfies Group;

async function measure(): Promise<Row[]> {
  // The service gets a function that reads this variable, so a new value set in `time` changes its
  // idea of the present at once.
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
    // The list of phones also sets the number of samples: the same phone three times means three
    // requests of one account.
    for (const phone of phones) {
      // Rankings are kept for a minute, which would hide how long they take.
      now = new Date(now.getTime() + 120_000);
      // The sign-in comes after the clock has moved and before the start is taken, so its own cost
      // is not in the result.
      const { token, user } = service.signIn(phone);
      const start = processorTime();
      const { code, msg } = await asking(service, token)(requestOf(user.id), sent);
      times.push(processorTime() - start);
      // A refused request is often quick and would look like a good time, so it ends the whole
      // run.
      if (code !== 200) throw new Error(`${name}: ${msg}`);
    }
    return ms(name, median(times), most);
  }

  const rows: Row[] = [];
  for (const [name, phone, request, sent] of requests)
    rows.push(await time(name, [phone, phone, phone], () => request, sent));
  // Any exam that student-0 has sat will do. Without one the address would end in "undefined".
  const [sat] = service.store.of(paperRecords).where({ userOpenid: 'student-0' });
  const sitter = [phoneOf(0), phoneOf(0), phoneOf(0)];
  const report = () => `GET /exam/api/exam/userTest/getUserTestDetailById/${sat?.id}`;
  rows.push(await time(`the report of an exam with ${sitters} sitters`, sitter, report, undefined, 20));
  for (const [name, request, sent] of everyday) {
    // Each hand-in is another one.
    const requestOf = () => (request.endsWith('submit') ? `${request}?sessionId=${now.getTime()}` : request);
    rows.push(await time(`a diligent student: ${name}`, [student, student, student], requestOf, sent, 100));
  }
  // Three different accounts, because each can be deleted only once, and each deletes itself: the
  // id is that of the user who has just signed in. This has to stay last, since account 0 is also
  // the sitter whose report is measured above.
  const deletion = (id: number) => `DELETE /system/api/sys/user/delUserById/${id}`;
  rows.push(await time('the deletion of an account', [0, 1, 2].map(phoneOf), deletion));
  service.close();
  return rows;
}
