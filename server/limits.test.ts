/*
 * Sends requests to a service made anew for each test and checks where it draws the line: on
 * failed logins, reported times, page sizes, long or nested input, repeated questions, avatars,
 * and what a student may see. Requests go through `ask`, which is signed in as one student, unless
 * a test needs another account or none. The clock is the shared variable `now`, so a test moves
 * time by assigning to it. Refusals are read from the `code` in the reply.
 */
import { beforeEach, expect, it } from 'vitest';
import { asking, askingAs, type Ask } from './asking';
import { writingBank, type Question } from './exam/banks/banks';
import { studyRecords } from './exam/study/studyData';
import { exerciseOf, isInExercise } from './catalogue/courses/exercises';
import { createService, type Service } from './service';

const exam = '/exam/api/exam';
const userOpenid = 'qrv100005';

let now: Date;
let service: Service;
let ask: Ask;

beforeEach(() => {
  // The service gets a function that reads `now` at each call, so a later assignment reaches a
  // service that is already running.
  now = new Date('2026-03-09T13:00+08:00');
  service = createService({ now: () => now });
  ask = askingAs(service, '13800000005');
  // Vitest runs a function returned from `beforeEach` after the test, which closes that test's
  // service.
  return () => service.close();
});

it("pauses one account's password login for ten minutes after ten failures", async () => {
  const signIn = (password: string, phonenumber = '13800000003') =>
    asking(service)('POST /system/user/login', { phonenumber, password });
  for (let tried = 0; tried < 10; tried += 1) expect((await signIn('wrong')).code).toBe(401);

  // Even the right password is refused now, so a correct guess during the pause reveals nothing.
  expect(await signIn('quorvi-demo')).toMatchObject({
    code: 429,
    msg: '密码错误次数过多，请10分钟后再试，或使用验证码登录',
  });
  expect((await signIn('quorvi-demo', '13800000124')).code).toBe(200);
  // Exactly ten minutes after the failures, so the pause must already be over at its last instant.
  now = new Date('2026-03-09T13:10+08:00');
  expect((await signIn('quorvi-demo')).code).toBe(200);
});

it('caps the time of a hand-in, so that the rankings can still add it up', async () => {
  const answers = [320_001, 320_002].map((queId) => ({ queId, userAnswer: 'A', answerTime: 9e18 }));
  await ask(`POST ${exam}/practice/submit`, { sessionId: 'long', answers });
  // The two times add up to 14,400 seconds, which is `longestExam`, however much the phone
  // reports. Matching a list also checks its length, so exactly two answers are stored.
  expect(studyRecords(service).answers.where({ userOpenid })).toMatchObject([
    { seconds: 7200 },
    { seconds: 7200 },
  ]);
  expect((await ask(`GET ${exam}/studyRecord/rankTodayLearnTimeOrQueNum`, { type: 1 })).code).toBe(200);
});

/**
 * The rows all name one question. With 501 of them the length must be checked before the repeats,
 * or the reply would be 400 instead of 413.
 */
const repeated = (count: number, queId: number) =>
  Array.from({ length: count }, () => ({ userOpenid, queId, userAnswer: 'A', myAnswer: 'A' }));

/**
 * `userAns` may be a list or JSON text that holds one, and limits have to apply to both.
 */
const handIn = (userAns: unknown) => ({ userDoqueRecordReexaminationDao: { userOpenid, userAns } });

it.each(['0.5', '1e308', '-1'])('lists practices in pages of the impossible size %s', async (size) => {
  expect(await ask(`GET ${exam}/userDoqueRecord/page/1/${size}`)).toMatchObject({ code: 200 });
});

it('keeps what an account says about its exam short', async () => {
  // These 1200 characters are far below the 50,000 that `checkLimits` allows a field called
  // `study`, so a narrower limit on `enterInfo` has to refuse them.
  const enterInfo = { study: '全日制'.repeat(400), specialty: '会计', school: '江城大学' };
  const saved = await ask('PUT /system/api/sys/user/updateById', { id: 5, enterInfo });
  expect(saved).toMatchObject({ code: 413, msg: '报考信息过长，请精简后再保存' });
});

// 501 is one more than `longestList`. The nested remark has 2400 characters, within the 5000 for
// remarks, so its depth is what gets it refused, with 400 and not 413.
it.each<[string, string, object, number]>([
  ['a long list', 'link/getExerciseQueList', { queList: repeated(501, 320_001) }, 413],
  ['a record of countless fields', 'link/getExerciseQueList', Object.assign({}, repeated(501, 0)), 413],
  ['a long list as the body', 'queSelectUserPhotoInput/addBatch', repeated(501, 0), 413],
  [
    'a long list inside JSON text',
    'userFuShiChapRecord/saveBrushQueData',
    handIn(JSON.stringify(repeated(501, 410_001))),
    413,
  ],
  [
    'a question twice in a hand-in',
    'userFuShiChapRecord/saveBrushQueData',
    handIn(repeated(2, 410_001)),
    400,
  ],
  ['a question twice among errors', 'userPracticeError/answerAddBatch', repeated(2, 320_001), 400],
  [
    'deep nesting',
    'queFeedback/add',
    { fkReason: '有误', fkRemark: '['.repeat(1200) + ']'.repeat(1200) },
    400,
  ],
])('refuses %s', async (_, path, sent, code) => {
  expect((await ask(`POST ${exam}/${path}`, sent)).code).toBe(code);
});

it.each<[string, string, object]>([
  ['an administrator', '/exam/api/essay/correctUser/getByOpenidAndType/qrv100001/1', {}],
  ['an administrator', '/exam/api/exam/aiAnswerQueAuth/getByOpenid/qrv100001', {}],
])('tells a student nothing of %s who has changed %s', async (_, path, sent) => {
  const { data } = await askingAs(service, '13800000001')(`GET ${path}`, sent);
  // Searching the reply as text finds the field at any depth, and it must be there, either empty
  // or `system`.
  expect(JSON.stringify(data)).toMatch(/"handleOpenid":"(system)?"/);
});

it('gives the solutions of a lesson by question id, but not those of an exam', async () => {
  const idOf = (question: Question | undefined) => ({ queId: question?.id });
  const [inLesson] = exerciseOf(201, '整除与余数');
  const inExam = writingBank.questions.find(({ id }) => !isInExercise(id));
  const queList = [inLesson, inExam].map(idOf);
  // Both questions are asked for, and the list must have one entry, so the exam's question is left
  // out without failing the request.
  expect((await ask(`POST ${exam}/link/getExerciseQueList`, { queList })).data).toMatchObject([
    { id: inLesson?.id },
  ]);
});

it('knows no paper of a week that is not announced yet', async () => {
  expect(await ask(`GET ${exam}/paperAnswer/questions`, { paperId: 999_991 })).toMatchObject({ code: 404 });
});

// The last path starts like a sample picture, but its `..` leads out of that folder.
it.each([
  'https://other.test/a.png',
  'data:image/png;base64,AAAA',
  '/system/files/1/a.png',
  '/static/sample/../a.svg',
])('refuses %s as an avatar', async (avatar) => {
  // Two routes can change an avatar, so each address is tried on both.
  const replies = [
    await ask('PUT /system/api/sys/user/updateById', { id: 5, avatar }),
    await ask('POST /system/api/sys/user/updateUserInfo', { userId: 5, avatar }),
  ];
  expect(replies.map(({ code }) => code)).toEqual([400, 400]);
});
