import { beforeEach, expect, it, vi } from 'vitest';
import { askingAs } from './asking';
import { number, record } from '@/api/read';
import { calls } from './call';
import { kind, type Stored } from './records';
import { createService, type Service } from './service';

const [student, teacher, administrator] = ['13800000001', '13800000002', '13800000003'];
const otherStudent = '13800000101';
const userOpenid = 'qrv100001';

let service: Service;
beforeEach(() => {
  // The samples follow the calendar, and with them what the listed requests answer.
  service = createService({ now: () => new Date('2026-03-09T13:00+08:00') });
  return () => service.close();
});

it.each([teacher, administrator])("keeps a student's notices from the member of staff %s", async (phone) => {
  const reply = await askingAs(service, phone)('GET /system/api/system/msgCenter/pageItems/1/10', {
    userOpenid,
  });
  expect(reply.code).toBe(403);
});

const diaries = kind<Stored & { userOpenid: string }>('diary', () => [{ id: 1, userOpenid }]);

const family = calls({
  'GET /owner': (call) => call.owner('userOpenid', 'userData'),
  'GET /owned': (call) => call.owned(diaries, 'id', 'userData', 'studyData'),
  'GET /key': (call) => call.staff('jobCheck'),
  'GET /staff': (call) => call.staff(),
});

it.each([
  ['owner', [student, administrator]],
  ['owned', [student, teacher, administrator]],
  ['key', [administrator]],
  ['staff', [teacher, administrator]],
])('admits to /%s only %j', async (path, expected) => {
  const guarded = createService({ families: { './system/diaries.ts': { default: family } } });
  const admitted = [];
  for (const phone of [student, otherStudent, teacher, administrator]) {
    const { code } = await askingAs(guarded, phone)(`GET /system/${path}`, { userOpenid, id: 1 });
    if (code !== 403) admitted.push(phone);
  }
  guarded.close();
  expect(admitted).toEqual(expected);
});

const accountFields = [
  'userOpenid',
  'stuOpenid',
  'fromOpenid',
  'toOpenid',
  'recordOpenid',
  'tchOpenid',
  'openid',
];
const idFields = ['id', 'signId', 'paperId', 'testId', 'courseId', 'planId', 'limitId', 'recordId', 'queId'];

/** Names the sample student's account in every field that may hold one, and the low ids of her samples in the others. */
const naming = (id: number): Record<string, string> =>
  Object.fromEntries([
    ...accountFields.map((name) => [name, userOpenid]),
    ...idFields.map((name) => [name, String(id)]),
  ]) as Record<string, string>;

const addressOf = (path: string, id: number) =>
  path.replace(/:(\w+)/g, (_, name: string) =>
    /openid/i.test(name) ? userOpenid : name === 'page' || name === 'size' ? '1' : String(id),
  );

type Route = Service['routes'][number];

async function codeOf({ method, path }: Route, id: number, phone: string, asList: boolean): Promise<number> {
  const sent = naming(id);
  const inQuery = method === 'GET';
  const reply = await service.request(
    addressOf(path, id) + (inQuery ? `?${new URLSearchParams(sent).toString()}` : ''),
    {
      method,
      headers: phone ? { Authorization: `Bearer ${service.signIn(phone).token}` } : {},
      body: inQuery ? undefined : JSON.stringify(asList ? [sent] : sent),
    },
  );
  const isJson = reply.headers.get('Content-Type')?.includes('json');
  return isJson ? number(record(await reply.json()).code) : reply.status;
}

/** A handler that reads a list ignores a record, so a body is sent in both forms, and both must be accepted. */
async function isAdmitted(route: Route, phone: string): Promise<boolean> {
  for (const id of [1, 2]) {
    const isAccepted = (await codeOf(route, id, phone, false)) === 200;
    if (isAccepted && (route.method === 'GET' || (await codeOf(route, id, phone, true)) === 200)) return true;
  }
  return false;
}

/**
 * The requests that are not refused although they name another student's data, with the reasons. A teacher may send all
 * that a student may, and a student all that a guest may. Add a new handler only if it can do that student no harm.
 */
const admitted: [who: 'guest' | 'student' | 'teacher', why: string, routes: string[]][] = [
  [
    'guest',
    'is public, such as the shop and the example essay',
    [
      'GET /exam/api/essay/correctLimit/getById/:id',
      'GET /exam/api/essay/correctLimitLink/getByLimitId/:id',
      'GET /exam/essays/manual.pdf',
      'GET /plan/api/noToken/teach/getAppRecommendCourse',
      'GET /plan/api/noToken/teach/getAppTabCourse',
      'GET /store/api/noToken/appPage/:page/:size',
      'GET /store/api/noToken/wxGetProductById/:id',
      'GET /system/api/system/appVersion/getUpdateAppInfo',
      'GET /system/api/noToken/appVersion/paymentConfig',
      'GET /system/api/noToken/appIndexPop/getAppPop',
      'GET /system/user/code/sendCode/:purpose/:phone',
      'GET /system/api/noToken/interactiveArea/getListByDesc',
    ],
  ],
  [
    'student',
    'is the same for every student',
    [
      'GET /exam/api/exam/aiAnswerQueTeacher/getRandomSubjectOne',
      'GET /exam/api/exam/aiAnswerQueTeacher/getByOpenidAndSubject',
      'GET /exam/api/exam/pointsKnowledgeLink/getBySubjectAndExamPoints',
      'GET /exam/api/exam/queComments/getByQueId',
      'POST /exam/api/exam/queSelectLogic/pageByItems/:page/:size',
      'POST /exam/api/exam/queSelectMath/pageByItems/:page/:size',
      'POST /exam/api/exam/queSelect/pageByItems/:page/:size',
      'GET /exam/api/exam/queType/getById/12',
      'GET /exam/api/exam/queType/getById/13',
      'GET /exam/api/exam/queType/getById/14',
      'GET /exam/api/exam/queType/getById/19',
      'GET /exam/api/exam/queType/getByIds',
      'GET /exam/api/essay/correctConfig/getById/:id',
      'GET /exam/api/essay/teacher/pageTchByPriority/:page/:size',
      'GET /exam/api/exam/paper/wechat/getRecPaperByMajor',
      'GET /exam/api/exam/paper/wechat/getBefPaperByMajor',
      'GET /exam/api/exam/paperAnswerSettings/:paperId',
      'GET /exam/api/exam/queWriteLogic/getById/:id',
      'GET /exam/api/exam/queType/getById/25',
      'GET /exam/api/exam/queType/getById/28',
      'GET /plan/api/plan/punchClockRank/getCountOfTodayPunch/:dayKey',
      'GET /plan/api/plan/punchClockRank/page/:page/:size',
      'GET /plan/api/teach/courseList/pageByLargeCategory/:page/:size',
      'GET /plan/api/plan/sysTask/page/:page/:size',
      'GET /plan/api/plan/xuebaPlan/listWithStatus',
      'GET /plan/api/plan/xuebaPlanDetails/getAllByXbplanId/:id',
      'GET /plan/api/teach/courseVideo/getBjyPlayBackToken',
      'GET /plan/api/teach/courseVideo/getBjyOnDemandToken',
      'GET /store/api/order/returnReason/allReturnReason',
      'GET /store/api/order/pintuan/getPtOrderList/:productId',
      'GET /system/api/school/config/getById/:id',
    ],
  ],
  [
    'student',
    "answers with the caller's own data only, or with nothing",
    [
      'GET /exam/api/exam/queSelectUserPhotoInput/getById/:id',
      'GET /exam/api/essay/correctLimit/getUserRecord',
      'GET /exam/api/essay/teacher/getByOpenid/:tchOpenid',
      'GET /plan/api/teach/courseList/getUserCourseById',
      'GET /system/api/system/chatgptDetail/sessionIdByPage/:page/:size',
      'GET /system/user/logout/:id',
      'GET /system/user/login/webStudyLoginAppQrCode',
    ],
  ],
  ['student', 'prints the example essay', ['GET /exam/api/essay/correctLimit/createLimitApprovalPDF']],
  [
    'student',
    'changes nothing',
    [
      'POST /exam/api/essay/teacher/updateById',
      'POST /exam/api/exam/userFuShiChapRecord/updateQueRateAndUserChapData',
      'POST /system/api/system/msgCenter/pushAndSaveMsgCenter',
    ],
  ],
  ['student', "shows a chat partner's name and picture", ['GET /system/api/sys/user/getCidByOpenid/:openid']],
  [
    'teacher',
    'is open to teachers by their role',
    [
      'POST /exam/api/exam/queSelectMath/pageByQueCheck/:page/:size',
      'POST /exam/api/essay/correctLimit/pageByItems/:page/:size',
      'POST /exam/api/essay/simpleCorrect/pageByItems/:page/:size',
      'GET /exam/api/essay/simpleCorrect/pageSimpleJobList/:page/:size',
      'GET /exam/api/essay/correctLimit/listSysAssign',
      'POST /exam/api/essay/correctLimit/listWroksByGrab',
      'POST /exam/api/exam/queSelectReexamination/pageByItems/:page/:size',
      'POST /exam/api/exam/queSubjectivityReexamination/pageByItems/:page/:size',
      'GET /plan/api/plan/punchClockRank/getAllWithTec',
      'POST /plan/api/aiSupervisor/user/pageByItems/:page/:size',
      'GET /plan/api/aiSupervisor/user/getUserSubjectList',
      'GET /plan/api/aiSupervisor/user/deleteSubjectCourse',
      'GET /plan/api/aiSupervisor/user/removeVipUser',
      'GET /plan/api/aiSupervisor/user/reOpenVip',
      'GET /plan/api/teach/courseList/getAiCourseList',
      'GET /system/api/system/role/getById/:userType',
    ],
  ],
  [
    'teacher',
    "changes only what is the teacher's own as well",
    [
      'GET /exam/api/essay/correctJobTransferRecord/receiveJobTransferById',
      'GET /exam/api/essay/correctJobTransferRecord/revokeJobTransferById',
      'DELETE /system/api/system/chatSession/removeById/:id',
      'POST /system/api/system/chatDetail/updateDetailById',
    ],
  ],
];

it("refuses every request for another student's data, but for those that are listed with a reason", async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const expected: string[] = [];
  const callers = { guest: '', student: otherStudent, teacher: '13800000006' };
  for (const [who, phone] of Object.entries(callers)) {
    expected.push(...admitted.filter(([admits]) => admits === who).flatMap(([, , routes]) => routes));
    const found = [];
    for (const route of service.routes)
      if (await isAdmitted(route, phone)) found.push(`${route.method} ${route.path}`);
    expect(found.sort(), `as a ${who}`).toEqual(expected.toSorted());
  }
}, 120_000);
