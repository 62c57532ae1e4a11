// Deleting an account. A new kind of record fails the first test until the student uses it or a list here names it.
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sendOrder } from '@tests/buyer';
import { expect, it, onTestFinished, vi } from 'vitest';
import { list, number, record } from '@/api/read';
import { accounts } from '../accounts';
import { askingAs, type Ask } from '../asking';
import { mathBank } from '../exam/banks/banks';
import { createService, type Service } from '../service';

const student = { id: 1, userOpenid: 'qrv100001', phone: '13800000001', name: '林知夏' };
const teacher = { id: 2, userOpenid: 'qrv100002', phone: '13800000002' };
const administrator = '13800000003';
const classmate = '13800000005';
/**
 * In UTC this is still 13 March, 22:30. The dates that the requests send, 14 March, are those of
 * the +08:00 day.
 */
const now = () => new Date('2026-03-14T06:30:00+08:00');

/** The kinds whose records name no account. */
const impersonal = [
  ...['documentFolder', 'earlyRiser', 'keptPaper', 'mathCheck', 'popUpTap', 'product', 'questionTally'],
  ...['spentTransaction', 'trade'],
];
/** The kinds that only staff have records in. */
const ofStaff = [
  ...['aiGrading', 'correctConfig', 'essayEarning', 'essayPay', 'essayTeacher', 'guessOperateHistory'],
  ...['jobTransfer', 'tutor'],
];
/** The kinds that name their owner in `userOpenid`, and that the sample student cannot reach with a request. */
const outOfReach = ['brokenAnswer', 'endedSubmission', 'examGuessScore'];
/** The kinds that other tests declare. They exist only if the same worker has run those tests before. */
const ofOtherTests = ['diary', 'note', 'openNote'];

/** The stored records that contain one of these texts, by kind. */
function recordsWith({ store }: Service, ...texts: string[]): Record<string, string[]> {
  // Each record is searched as JSON text, so a trace counts in whatever field or depth it stands,
  // and not only in `userOpenid`. Chinese characters stay unescaped there, so a name is found too.
  const found = [...store.all()].map(([name, records]): [string, string[]] => [
    name,
    records
      .where()
      .map((one) => JSON.stringify(one))
      .filter((one) => texts.some((text) => one.includes(text))),
  ]);
  // Kinds without a match are dropped, so a store without traces gives an empty object.
  return Object.fromEntries(found.filter(([, records]) => records.length > 0));
}

/** A picture that also contains the student's name, like every trace that must not stay. */
function picture(): FormData {
  // A PNG signature and the start of its header, 256 by 256 pixels. Latin-1 writes each character
  // as one byte; in UTF-8, the first one would take two.
  const header = '\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x01\0\0\0\x01\0';
  const form = new FormData();
  form.append('file', new File([Buffer.from(header, 'latin1'), student.name], 'photo.png'));
  return form;
}

/** A single pixel. */
const signature =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/** The names and contents of all files in a folder and the folders inside it. */
const contentBelow = (folder: string) =>
  Buffer.concat(
    readdirSync(folder, { recursive: true, withFileTypes: true }).flatMap((entry) => [
      Buffer.from(entry.name),
      entry.isFile() ? readFileSync(join(entry.parentPath, entry.name)) : Buffer.alloc(0),
    ]),
  );

/** Uses the features in which the sample student has no sample records. */
async function useOtherFeatures(ask: Ask): Promise<void> {
  const { userOpenid, phone } = student;
  const dataOf = async (call: string, sent?: object) => (await ask(call, sent)).data;
  const dayTask = 'plan/api/aiSupervisor/dayTask';
  const plan = record(
    record(await dataOf(`GET /${dayTask}/generateDayTask`, { planDate: '2026/03/14' })).dayTask,
  );
  // The id comes after the spread, so that the plan's id replaces the task's own.
  const task = (type: string) => ({
    ...list(plan.taskList)
      .map(record)
      .find(({ taskType }) => taskType === type),
    id: plan.id,
  });
  const { soonPapers } = record(
    await dataOf('GET /exam/api/exam/paper/wechat/getRecPaperByMajor', { soonNum: 1 }),
  );
  const calendar = 'GET /plan/api/teach/courseVideo/liveListByUserOpenid';
  const classes = list(await dataOf(calendar, { userOpenid, dayDate: '2026-03-14' }));
  const passedJob = 3;

  // These two run twice. The first pass is used up by the finish that follows it; the second
  // leaves a stored check, so that the deletion has such a record to remove too.
  const checkCode: [string, object?][] = [
    [`GET /system/user/code/sendCode/4/${phone}`],
    ['POST /system/user/code/veryContractCode', { phone, inputCode: '246810' }],
  ];
  // The requests run in this order, and the finish needs it, coming after a code check. Its field
  // 2 is the signature of a contract that does not confirm the rules, where `linesOf` puts
  // `signatureAuto` first, `signature` second and `date` third.
  const requests: [string, object?][] = [
    ['POST /system/api/uploadImg', picture()],
    ['POST /system/api/school/appFeedback/add', { type: 1, feedback: '很好用', sessionId: 'feedback' }],
    ['POST /system/api/sysUgc/interactiveArea/add?sessionId=wish', { content: '一战上岸' }],
    ['POST /system/api/system/gptNum/add'],
    ['GET /plan/api/teach/courseVideo/getBjyOnDemandToken', { videoId: 'video-201-1-0-0' }],
    ['GET /system/user/login/webStudyLoginAppQrCode', { uuidStr: 'a-web-page' }],
    ...checkCode,
    [
      'POST /system/api/contract/userSignRecord/finishSignContract',
      { signId: 11, fields: [{ id: 2, value: signature }] },
    ],
    ...checkCode,
    ['POST /exam/api/exam/queComments/add', { queId: 310001, content: '谢谢' }],
    ['POST /exam/api/exam/queFeedback/add', { queId: 310001, fkReason: '有误', fkRemark: '选项重复' }],
    ['POST /exam/api/exam/userChapRecord/resetSectionRecord', { queTypeId: mathBank.treeId }],
    ['POST /exam/api/exam/paper/recognizeEduPaperCutUploadImg', picture()],
    ['POST /exam/api/exam/appt/add', { paperId: record(list(soonPapers)[0]).id }],
    ['POST /exam/api/exam/aiAnswerAueFeedback/add', { sessionIds: 'answer-1', score: 5 }],
    ['POST /exam/api/essay/correctEvaluate/add', { jobId: passedJob, profIndex: 5, resIndex: 5 }],
    ['GET /exam/api/essay/correctLimit/createLimitApprovalPDF', { id: passedJob }],
    ['POST /plan/api/teach/videoPush/add', { videoId: record(classes[1]).id }],
    [`POST /${dayTask}/updateLiveData`, task('live')],
    [`POST /${dayTask}/updateNoteData?sessionId=note`, { ...task('note'), useTime: 5 }],
    ['POST /outside/appStore/purchase', { productId: 'coursePackageId156', userName: userOpenid }],
  ];
  // The message is compared with an empty text, so a failed request shows its reason, and `call`
  // says which one it was.
  for (const [call, sent] of requests) expect((await ask(call, sent)).msg || '', call).toBe('');
  const book = { productId: 1, productAttr: '数学精讲 单册', productPrice: 59.8, buyCount: 1 };
  expect((await sendOrder(ask, { item: book, payAmount: 67.8 })).code).toBe(200);
}

/**
 * The account signs in with its own phone and deletes itself.
 */
const deleteAccount = (service: Service, { id, phone }: { id: number; phone: string }) =>
  askingAs(service, phone)(`DELETE /system/api/sys/user/delUserById/${id}`);

it('leaves nothing of a student who has used every feature, in no record and in no file', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const folder = mkdtempSync(join(tmpdir(), 'quorvi-deletion-'));
  // The database is a real file here, because the test later searches its bytes.
  const service = createService({ database: join(folder, 'test.db'), now, smsCode: '246810' });
  // The service is closed first, so that it no longer holds the database open when the folder
  // goes.
  onTestFinished(() => {
    service.close();
    rmSync(folder, { recursive: true });
  });
  const traces = [student.userOpenid, student.phone, student.name];

  await useOtherFeatures(askingAs(service, student.phone));
  const used = Object.keys(recordsWith(service, ...traces));
  // Kinds that hold no trace must match the lists exactly. A listed kind that the student has come
  // to use therefore fails as well, until it is taken off. The kinds of other tests are left out,
  // since they may or may not exist.
  const unused = [...service.store.all().keys()].filter((name) => ![...used, ...ofOtherTests].includes(name));
  expect(unused.sort()).toEqual([...impersonal, ...ofStaff, ...outOfReach].sort());
  // Taken before the deletion, to show afterwards that a classmate's records are unchanged.
  const ofClassmate = recordsWith(service, 'qrv100005');
  // All three traces must be in the files beforehand. Otherwise the empty result after the
  // deletion would prove nothing.
  expect(traces.filter((trace) => contentBelow(folder).includes(trace))).toEqual(traces);

  await deleteAccount(service, student);
  expect(recordsWith(service, ...traces)).toEqual({});
  // This reads raw bytes, so a deleted row whose text stays behind in the database file would
  // fail, though no record shows it any more.
  expect(traces.filter((trace) => contentBelow(folder).includes(trace))).toEqual([]);
  expect(recordsWith(service, 'qrv100005')).toEqual(ofClassmate);
});

it('leaves no record with the id or the number of a teacher, also among samples that nobody had asked for', async () => {
  const service = createService({ now });
  const rating = { jobId: 3, profIndex: 5, resIndex: 5 };
  const rated = await askingAs(service, student.phone)('POST /exam/api/essay/correctEvaluate/add', rating);
  expect(rated.code).toBe(200);
  const transfer = { id: 7, tchOpenid: 'qrv100006' };
  const moved = await askingAs(service, teacher.phone)(
    'POST /exam/api/essay/correctLimit/updateById',
    transfer,
  );
  expect(moved.data).toBe(true);
  await deleteAccount(service, teacher);
  // `store.all()` also gives the kinds that no request here has touched, so their samples are
  // searched too.
  expect(recordsWith(service, teacher.userOpenid, teacher.phone)).toEqual({});
});

it('leaves nothing in what staff have sent about a student', async () => {
  const service = createService({ now });
  const staff = askingAs(service, administrator);
  const [phone, userOpenid] = ['13900000000', 'newcomer'];
  // A new account, copied from a classmate but with its own phone and `userOpenid`. It sends
  // nothing before it deletes itself, so the traces to be removed come from the staff requests.
  const { id } = service.store
    .of(accounts)
    .add({ ...service.signIn(classmate).user, phonenumber: phone, userOpenid });
  const requests: [string, object][] = [
    ['exam/api/essay/correctUser/add', { userOpenid, chineseNum: 1 }],
    ['exam/api/exam/aiAnswerQueAuth/addAuth', { userOpenid, days: 30 }],
    ['plan/api/aiSupervisor/user/addVip', { userOpenid, mathCourseId: 201 }],
    ['plan/api/teach/userEntry/addBatch', [{ userOpenid, courseId: 201 }]],
  ];
  for (const [path, sent] of requests) expect((await staff(`POST /${path}`, sent)).data, path).toBeTruthy();
  await deleteAccount(service, { id, phone });
  expect(recordsWith(service, userOpenid)).toEqual({});
});

it('stores no PDF for a reader who has deleted her account while it was made', async () => {
  const service = createService({ now });
  const exampleJob = 1;
  // There is no `await` here: the request has to be under way while the account is deleted.
  const printed = askingAs(service, student.phone)(
    'GET /exam/api/essay/correctLimit/createLimitApprovalPDF',
    { id: exampleJob },
  );
  await deleteAccount(service, student);
  // Waiting for the request before the search gives a late write its chance to happen. The answer
  // itself is not checked.
  await printed;
  expect(recordsWith(service, student.userOpenid)).toEqual({});
});

it("keeps the replies of others below a deleted student's comment, without her name", async () => {
  const service = createService({ now });
  const queId = 310001;
  const say = async (phone: string, comment: object) =>
    number(
      (await askingAs(service, phone)('POST /exam/api/exam/queComments/add', { queId, ...comment })).data,
    );
  const parentId = await say(student.phone, { content: '怎么做？' });
  // `parentId` stays the top comment throughout, while `replyId` names the comment that is
  // answered. The last reply before the deletion answers one that will be gone.
  const answerId = await say(classmate, { content: '代入就行', parentId, replyId: parentId });
  const thanksId = await say(student.phone, { content: '懂了', parentId, replyId: answerId });
  await say(classmate, { content: '加油', parentId, replyId: thanksId });

  await deleteAccount(service, student);
  // A deleted comment still takes replies below it. This one answers the classmate, so it shows a
  // name and not the placeholder.
  await say(classmate, { content: '还可以画图', parentId, replyId: answerId });
  const { data } = await askingAs(service, classmate)('GET /exam/api/exam/queComments/getByQueId', { queId });
  // The student's top comment keeps its place with a substitute text, as the replies hang from it.
  // Her own reply has to be missing: an array in `toMatchObject` must have the same length, here
  // three.
  expect(list(data)[0]).toMatchObject({
    content: '该评论已删除',
    childCommentsDao: [
      { content: '代入就行', replyName: '已注销用户' },
      { content: '加油', replyName: '已注销用户' },
      { content: '还可以画图', replyName: '许念安' },
    ],
  });
  expect(recordsWith(service, student.name)).toEqual({});
});
