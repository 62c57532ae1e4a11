/*
 * Checks which callers the service admits: the named student, other students, teachers,
 * administrators and guests. One group of tests asks single requests and looks for status 403. The
 * other runs every route of the service with sample arguments, undoes what each run stores in a
 * transaction, and compares the admitted routes with a list that gives a reason for each. For
 * that, the sign-ins and sample records have to exist before the undoing starts, or they would be
 * undone too. Every test gets its own service, so a store changed by one test does not reach the
 * next.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { askingAs } from './asking';
import { record } from '@/api/read';
import { calls } from './call';
import { kind, type Stored } from './records';
import { sampleRequest, withoutSample } from './sampleArguments';
import { createService, type Service } from './service';

const [student, teacher, administrator] = ['13800000001', '13800000002', '13800000003'];
/**
 * Signs in as a student whom `userOpenid` does not name. The table for `family` below shows the
 * difference: `student` may ask for the data of `userOpenid`, and this one may not.
 */
const otherStudent = '13800000101';
const userOpenid = 'qrv100001';

let service: Service;
beforeEach(() => {
  // The samples follow the calendar, and with them what the listed requests answer.
  service = createService({ now: () => new Date('2026-03-09T06:30+08:00'), smsCode: '246810' });
  // Vitest calls a function that `beforeEach` returns once the test is over, so each service is
  // closed before the next one is made.
  return () => service.close();
});

// Here the administrator is refused like the teacher, although `call.owner` with 'userData' admits
// an administrator in the table below.
it.each([teacher, administrator])("keeps a student's notices from the member of staff %s", async (phone) => {
  const reply = await askingAs(service, phone)('GET /system/api/system/msgCenter/pageItems/1/10', {
    userOpenid,
  });
  expect(reply.code).toBe(403);
});

/**
 * The one sample record has id 1 and belongs to `userOpenid`. The test below sends the same id, so
 * that `call.owned` finds a record whose owner it can compare with the caller.
 */
const diaries = kind<Stored & { userOpenid: string }>('diary', () => [{ id: 1, userOpenid }]);

/**
 * Each handler does nothing but one check of the caller, so the status of the reply depends on
 * that check alone. The last part of each path is the first column of the table below.
 */
const family = calls({
  'GET /owner': (call) => call.owner('userOpenid', 'userData'),
  'GET /owned': (call) => call.owned(diaries, 'id', 'userData', 'studyData'),
  'GET /key': (call) => call.staff('jobCheck'),
  'GET /staff': (call) => call.staff(),
});

// Each row holds the phones that must get through, in the order in which the loop below asks them,
// because `toEqual` compares arrays by position. The other student is in no row: neither naming
// another's `userOpenid` nor naming the id of another's record may admit anyone without a further
// right.
it.each([
  ['owner', [student, administrator]],
  ['owned', [student, teacher, administrator]],
  ['key', [administrator]],
  ['staff', [teacher, administrator]],
])('admits to /%s only %j', async (path, expected) => {
  // This service has `family` as its only family, under the folder name `system`, which is why the
  // requests below start with `/system/`.
  const guarded = createService({ families: { './system/diaries.ts': { default: family } } });
  const admitted = [];
  for (const phone of [student, otherStudent, teacher, administrator]) {
    const { code } = await askingAs(guarded, phone)(`GET /system/${path}`, { userOpenid, id: 1 });
    // Only 403 counts as refused. Any other status, even that of another failure, would put the
    // phone among the admitted.
    if (code !== 403) admitted.push(phone);
  }
  guarded.close();
  expect(admitted).toEqual(expected);
});

/** From now on, every request runs as usual, and is then undone. */
function undoRequests({ store }: Service): void {
  // The original method is kept, bound to its store, because the next statement replaces it.
  // Calling `store.transaction` inside the replacement would call the replacement again without
  // end.
  const transaction = store.transaction.bind(store);
  store.transaction = <Result>(work: () => Result): Result => {
    // The result is carried out in an object, because the transaction ends by throwing and so
    // cannot return it.
    const done: { result?: Result } = {};
    // Made anew for each call and compared by identity, so that no failure of the work itself can
    // be taken for it.
    const undo = new Error('undone');
    try {
      transaction(() => {
        done.result = work();
        // Thrown after the work has succeeded, so that the transaction takes back what the work
        // stored.
        throw undo;
      });
    } catch (failure) {
      // A failure of the work goes on to the caller, so a request that fails in its transaction
      // still answers as it usually does.
      if (failure !== undo) throw failure;
    }
    // Reached only when the work has run to its end, so the result is set, though it may itself be
    // undefined. The cast covers that.
    return done.result as Result;
  };
}

/**
 * Empty are null, undefined, an empty array and a page whose `total` is 0. An object without
 * `total` is not empty, even if it has no fields.
 */
const isEmpty = (data: unknown) =>
  (data ?? null) === null || (Array.isArray(data) && data.length === 0) || record(data).total === 0;

/** Whether the service does what a request asks for. One that reads something, and finds nothing, counts as refused. */
async function isAdmitted({ method, path }: Service['routes'][number], token: string): Promise<boolean> {
  const [address, init] = sampleRequest(method, path);
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined;
  const reply = await service.request(address, { ...init, headers });
  // A failed reply is a refusal. A successful one that is not JSON, such as a PDF, has no
  // `success` or data to look into, so its status decides.
  if (!reply.ok || !reply.headers.get('Content-Type')?.includes('json')) return reply.ok;
  // A stand-in for another host answers with the data alone.
  const answer: unknown = await reply.json();
  // The default applies only when `data` is absent, not when it is null. So `{ success: true,
  // data: null }` is empty, while `{ success: true }` is judged as a whole and is not.
  const { success, data = answer } = record(answer);
  // An empty list refuses a GET but not a POST: `{ success: true, data: [] }` gives false for the
  // first and true for the second. A reply without `success` is not a refusal.
  return success !== false && (method !== 'GET' || !isEmpty(data));
}

async function admittedFor(phones: string[]): Promise<string[]> {
  // An empty phone stays an empty token, with which `isAdmitted` sends no `Authorization` header.
  // That is how a guest asks.
  const tokens = phones.map((phone) => phone && service.signIn(phone).token);
  // The samples are made first, because each request would otherwise make them anew.
  service.store.transaction(() => [...service.store.all().values()].map((records) => records.where()));
  undoRequests(service);
  const found = new Set<string>();
  for (const route of service.routes) {
    for (const token of tokens) {
      const name = `${route.method} ${route.path}`;
      // One admitted caller is enough for a route, so the remaining tokens are not tried on it.
      if (!found.has(name) && (await isAdmitted(route, token))) found.add(name);
    }
  }
  return [...found].sort();
}

/**
 * The requests that are not refused although they name another student's data, with the reasons. A teacher may send all
 * that a student may, and a student all that a guest may. Add a new request only if it can do that student no harm.
 */
const admitted: [who: 'guest' | 'student' | 'teacher', why: string, routes: string[]][] = [
  [
    'guest',
    'is public, such as the shop and the chapters',
    [
      'GET /exam/api/noToken/getCsChapterQueBuild',
      'GET /exam/api/noToken/getFuShiChapterQueBuild',
      'GET /exam/essays/manual.pdf',
      'GET /exam/papers/:id/:name',
      'GET /plan/api/noToken/courseList/getById/:id',
      'GET /plan/api/noToken/courseListMultiple/getByIds/:id',
      'GET /plan/api/noToken/teach/getAppRecommendCourse',
      'GET /plan/api/noToken/teach/getAppTabCourse',
      'GET /store/api/noToken/appPage/:page/:size',
      'GET /store/api/noToken/wxGetProductById/:id',
      'GET /system/api/system/appVersion/getUpdateAppInfo',
      'GET /system/api/noToken/appVersion/paymentConfig',
      'GET /system/api/noToken/appIndexPop/getAppPop',
      'GET /system/api/noToken/config/getById/:id',
      'GET /system/api/noToken/interactiveArea/getListByDesc',
      'POST /outside/appStore/products',
    ],
  ],
  [
    'guest',
    'asks for the password, a signature or a receipt',
    [
      'POST /system/user/login',
      'POST /outside/appStore/finish',
      'POST /outside/asrapi',
      'POST /outside/ocr_formula',
      'POST /outside/ocr_hand_writing',
      'POST /outside/payment/pay',
    ],
  ],
  [
    'guest',
    'names nobody in what it stores, or only sends a code to the phone',
    ['POST /system/api/noToken/appIndexPopData/add', 'GET /system/user/code/sendCode/:purpose/:phone'],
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
      'GET /exam/api/exam/queType/getById/25',
      'GET /exam/api/exam/queType/getById/28',
      'GET /exam/api/exam/queType/getByIds',
      'GET /exam/api/essay/teacher/getByOpenid/:tchOpenid',
      'GET /exam/api/essay/teacher/pageTchByPriority/:page/:size',
      'GET /exam/api/exam/paper/wechat/getRecPaperByMajor',
      'GET /exam/api/exam/paper/wechat/getBefPaperByMajor',
      'GET /exam/api/exam/paperAnswerSettings/:paperId',
      'GET /exam/api/exam/userTest/list50UpDataByPaperId',
      'GET /plan/api/plan/punchClockRank/getCountOfTodayPunch/:dayKey',
      'GET /plan/api/plan/punchClockRank/page/:page/:size',
      'GET /plan/api/teach/courseList/pageByLargeCategory/:page/:size',
      'GET /plan/api/plan/sysTask/page/:page/:size',
      'GET /plan/api/plan/xuebaPlan/listWithStatus',
      'GET /plan/api/plan/xuebaPlanDetails/getAllByXbplanId/:id',
      'GET /store/api/order/returnReason/allReturnReason',
      'GET /store/api/order/pintuan/getPtOrderList/:productId',
      'GET /system/api/school/config/getById/:id',
    ],
  ],
  [
    'student',
    "uses only the caller's own account, whatever it names",
    [
      'POST /exam/api/exam/paper/recognizeEduPaperCutUploadImg',
      'POST /exam/api/exam/paperAnswer/submit',
      'POST /exam/api/exam/practice/submit',
      'POST /exam/api/exam/queComments/add',
      'POST /exam/api/exam/queSelect/updateAccOfErrorQue',
      'POST /exam/api/exam/queSelect/updateAccOfRightQue',
      'POST /exam/api/exam/queSelectLogic/updateById',
      'POST /exam/api/exam/userError/answerAddBatch',
      'POST /exam/api/exam/userPracticeError/answerAddBatch',
      'GET /system/user/logout/:id',
      'GET /system/user/login/webStudyLoginAppQrCode',
      'POST /system/api/chatGpt/recPictureQueByGpt',
      'POST /system/api/uploadFileToDic',
      'POST /system/api/uploadImg',
    ],
  ],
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
      'POST /exam/api/exam/queSelectMath/updateById',
      'GET /exam/api/essay/correctConfig/getById/:id',
      'POST /exam/api/essay/correctLimit/pageByItems/:page/:size',
      'POST /exam/api/essay/simpleCorrect/pageByItems/:page/:size',
      'GET /exam/api/essay/simpleCorrect/pageSimpleJobList/:page/:size',
      'GET /exam/api/essay/correctLimit/listSysAssign',
      'POST /exam/api/essay/correctLimit/listWroksByGrab',
      'GET /exam/api/exam/paper/calMockExamData/:paperId',
      'GET /exam/api/exam/paper/wechat/getMockExamData/:paperId',
      'GET /exam/api/exam/userTest/calPaperRankByOverallIsUp',
      'POST /exam/api/exam/queSelectReexamination/pageByItems/:page/:size',
      'POST /exam/api/exam/queSubjectivityReexamination/pageByItems/:page/:size',
      'GET /plan/api/plan/punchClockRank/getAllWithTec',
      'POST /plan/api/aiSupervisor/user/pageByItems/:page/:size',
      'GET /plan/api/aiSupervisor/user/getUserSubjectList',
      'POST /plan/api/aiSupervisor/user/addSubjectCourse',
      'GET /plan/api/aiSupervisor/user/deleteSubjectCourse',
      'POST /plan/api/aiSupervisor/user/addVip',
      'POST /plan/api/aiSupervisor/user/deleteVipUser',
      'GET /plan/api/aiSupervisor/user/removeVipUser',
      'GET /plan/api/aiSupervisor/user/reOpenVip',
      'GET /plan/api/teach/courseList/getAiCourseList',
      'GET /plan/api/teach/courseVideo/getBjyOnDemandToken',
      'GET /plan/api/teach/courseVideo/getBjyPlayBackToken',
      'GET /plan/api/teach/courseVideo/getRoomCode',
      'GET /system/api/system/role/getById/:userType',
    ],
  ],
  [
    'teacher',
    "changes what is the teacher's own as well",
    ['GET /exam/api/essay/correctJobTransferRecord/revokeJobTransferById'],
  ],
];

/** A request with invalid arguments is refused for them, and a missing check of its caller stays unnoticed. */
it('has valid arguments for every request', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // The last, empty phone is the guest. A route passes as soon as one of the five gets through,
  // whichever it is.
  const accepted = await admittedFor([student, '13800000005', teacher, administrator, '']);
  const known = [...accepted, ...withoutSample.flatMap(([, names]) => names)];
  const refused = service.routes
    .map(({ method, path }) => `${method} ${path}`)
    .filter((name) => !known.includes(name));
  const advice =
    'Every sample account is refused. Add arguments to server/sampleArguments.ts with which one is not.';
  // Comparing the names with an empty list, rather than their number with 0, makes a failure show
  // which routes were refused.
  expect(refused, advice).toEqual([]);
}, 120_000);

it.each([
  ['guest', ''],
  ['student', otherStudent],
  ['teacher', '13800000006'],
] as const)(
  "refuses a %s every request for another's data, but for those that are listed with a reason",
  async (who, phone) => {
    vi.spyOn(console, 'info').mockReturnValue();
    const callers = ['guest', 'student', 'teacher'];
    // Rights add up in the order of `callers`. For a student, at index 1, the rows of 'guest' (0)
    // and 'student' (1) are kept, and those of 'teacher' (2) are left out.
    const expected = admitted
      .filter(([least]) => callers.indexOf(least) <= callers.indexOf(who))
      .flatMap(([, , names]) => names);
    const advice = `A ${who} may do this to somebody else. Check the caller, or list the request with the reason why it does no harm.`;
    // The match is exact in both directions. A route that is admitted but not listed fails the
    // test, and so does a listed one that is refused, or one that is listed twice, since
    // `admittedFor` returns each name once. Both sides are sorted the same way, so the order in
    // the list is free.
    expect(await admittedFor([phone]), advice).toEqual(expected.sort());
  },
  120_000,
);
