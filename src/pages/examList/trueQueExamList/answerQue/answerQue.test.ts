/*
 * Drives the page for a past paper through the app, from the first answer to the report, and
 * checks both the screen and what the service received. Helpers open the paper, choose answers by
 * key and hand in, while listeners record requests and may replace their replies. Much of it
 * concerns a hand-in whose outcome is uncertain: answers must survive, nothing may be sent twice,
 * and the follow-up writes wait for a confirmed record. Drafts in storage show whether the paper
 * is still open.
 */
import { pageUrl } from '@/utils/pageUrl';
import { errorEntries } from '@server/exam/books/errorBook';
import { paperRecords } from '@server/exam/papers/paperRecords';
import { studyRecords } from '@server/exam/study/studyData';
import { truePaperNamed } from '@server/catalogue/exams/truePapers';
import { listen } from '@tests/listen';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { setDevice } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { expect, it } from 'vitest';

const timuType = '2026年经综逻辑与写作真题';
const questions = truePaperNamed(timuType)?.questions ?? [];
const reply = (data: unknown, code = 200) => Response.json({ code, data, msg: code === 200 ? '' : '忙' });
const onScreen = () => screenText(document.body);

const paperUrl = (paper = { timuType, subject: 'jzLogicActual' }) =>
  pageUrl('/pages/examList/trueQueExamList/answerQue/answerQue', paper);
/**
 * A draft exists as long as a paper has answers that are not known to be recorded, so the tests
 * read an empty list as a finished or restarted paper.
 */
const drafts = () => storage.keys().filter((key) => key.startsWith('qrv:practice:paper:'));

/** Ends the page without a question, as a killed app does. */
async function openAgain({ shell, settle }: App) {
  await shell.relaunch(paperUrl());
  await settle();
}

const openPaper = (answer?: AppOptions['answer'], paper?: Parameters<typeof paperUrl>[0]) =>
  openApp({
    at: paperUrl(paper),
    signedIn: teacher,
    device: { pictures: 'sample' },
    answer,
  });

/** Opens a paper with only its first question. `recorded` answers its hand-ins. */
async function openShort(recorded: () => Response | Promise<Response>, others?: AppOptions['answer']) {
  // A total of one makes the paper complete after a single answer, so a hand-in is not stopped by
  // gaps.
  const pages = listen('getByTimuTypePage', () =>
    reply({ records: questions.slice(0, 1), total: 1, pages: 1 }),
  );
  const records = listen('userTest/record', recorded);
  const app = await openPaper(
    (request) => pages.answer(request) ?? records.answer(request) ?? others?.(request),
  );
  await choose(app, questions[0]?.rightAnswer);
  return { app, sent: records.bodies };
}

/**
 * Answers the question in front through the keyboard. The wait lets the page move on, so repeated
 * calls answer successive questions. An undefined letter becomes A.
 */
async function choose({ pass }: App, letter = 'A') {
  document.dispatchEvent(new KeyboardEvent('keydown', { key: letter }));
  await pass(800);
}

/**
 * The first tap only opens the dialog, and the second one sends the paper.
 */
async function handIn({ tap }: App) {
  await tap('交卷并查看结果');
  await tap('确认交卷');
}

it('fetches each page once, and counts each answer once after the hand-in', async () => {
  const pages = listen('getByTimuTypePage');
  const app = await openPaper(pages.answer);
  const { tap, service, userBack } = app;
  // The first 14 of the 16 questions have options. The one at index 12, the 13th, is answered
  // wrongly on purpose.
  for (const [place, { rightAnswer }] of questions.slice(0, 14).entries()) {
    // Eight answers are in by now and the second page must not have been asked for. It has to come
    // before the 14th answer is given.
    if (place === 8) expect(pages.heard).toHaveLength(1);
    await choose(app, place === 12 ? (rightAnswer === 'A' ? 'B' : 'A') : rightAnswer);
  }
  expect(pages.heard).toHaveLength(2);
  expect(onScreen()).not.toContain('[收藏]');
  await tap(/拍照 \/ 相册/);
  await tap('答题卡');
  await handIn(app);

  // 13 of 14 is 92.86%, shown as 92.9%. The written questions stay out of the rate.
  expect(onScreen()).toMatch(/答对 \| 13 \| 题 \/ 14 题.*92.9%.*第15题，主观题.*主观题不计入正确率/);
  expect(onScreen()).not.toContain('同步');
  expect(drafts()).toEqual([]);
  const own = { userOpenid: service.signIn(teacher).user.userOpenid };
  // Two points for each of the 13 right answers make 26.
  expect(service.store.of(paperRecords).where(own)).toMatchObject([{ paperScore: 26, isCorrect: 0 }]);
  expect(studyRecords(service).answers.where(own)).toHaveLength(14);
  expect(service.store.of(errorEntries).where(own)).toMatchObject([
    { queId: questions[12]?.id, errorNum: 1 },
  ]);

  await tap('错题解析');
  // The review of errors opens at the wrong answer, the 13th question of the whole paper.
  expect(onScreen()).toMatch(/13\/16.*正确答案：.*交流评论/);
  await userBack();
  await userBack();
  expect(outcome(app)).toBe('pages/index/index');
});

it('keeps the answers over a page that fails, and leads a hand-in with gaps to the first one', async () => {
  let isDown = true;
  // The variable is read at each request, so setting it to false later lets the simulated service
  // reply.
  const second = listen('Page/2/', () => (isDown ? reply(null, 500) : undefined));
  const app = await openPaper(second.answer);
  await choose(app);
  await app.tap('答题卡');
  await app.tap('第14题，未作答');
  expect(onScreen()).toMatch(/14\/16 \| 题目ID：—.*忙/);
  // The failed page is not requested again by itself, only by the tap on the reload button.
  expect(second.heard).toHaveLength(1);
  isDown = false;
  await app.tap('重新加载');
  expect(onScreen()).toContain(`题目ID：${questions[13]?.id}`);

  await app.tap('答题卡');
  await app.tap('交卷并查看结果');
  // The first question has an answer, so the first gap is the second question.
  expect(onScreen()).toMatch(/ 2\/16.*第1题，已作答.*请先完成所有题目后再交卷/);
  await app.userBack();
  await app.userBack();
  expect(outcome(app)).toContain('本套尚未交卷，答案已保存在本机');
});

it('lets the student answer on after a refusal, and hands in what stands then', async () => {
  // The reply carries the id of the new record. 0 is no record and counts as a refusal, and 7 is
  // accepted.
  const replies = [0, 7];
  const { app, sent } = await openShort(() => reply(replies.shift()));
  await handIn(app);
  expect(onScreen()).toContain('交卷未成功，请重试');
  await app.userBack();
  await choose(app, questions[0]?.rightAnswer === 'A' ? 'B' : 'A');
  await handIn(app);
  // The answer was changed from right to wrong in between, so the second body must be built anew:
  // its score falls from 2 to 0.
  expect(sent).toMatchObject([{ paperScore: 2 }, { paperScore: 0 }]);
  expect(onScreen()).toContain('练习报告');
});

it('keeps the paper open when the phone had no network to send it over', async () => {
  const { app, sent } = await openShort(() => reply(7));
  setDevice({ network: 'none' });
  await handIn(app);
  expect(onScreen()).toContain('网络未连接，答案还在，请联网后再交卷');
  setDevice({ network: 'wifi' });
  await handIn(app);
  // Only the second attempt reached the service, so the first one stopped before sending.
  expect(sent).toHaveLength(1);
  expect(onScreen()).toContain('练习报告');
});

it('keeps the paper open over a login that has ended', async () => {
  const replies = [reply(null, 28004), reply(7)];
  const { app, sent } = await openShort(() => replies.shift() ?? reply(0));
  await handIn(app);
  expect(onScreen()).toMatch(/登录失效，请重新登录.*重新登录/);
  await app.switchAccount(teacher);
  await handIn(app);
  expect(sent).toHaveLength(2);
  expect(onScreen()).toContain('练习报告');
});

// In these three cases the record may or may not exist, so the paper must not be offered for
// another hand-in, unlike after a plain refusal.
it.each([
  ['a broken connection', () => Promise.reject(new TypeError('failed'))],
  ['a broken service', () => reply(null, 500)],
  ['a reply that says false', () => reply(false)],
])('locks the paper after %s, and leads to the records', async (_, recorded) => {
  const statistics = listen('updateById');
  const { app, sent } = await openShort(recorded, statistics.answer);
  await handIn(app);
  await app.pass(100);
  expect(onScreen()).toContain('提交结果未确认，请先到考试记录核实，避免重复交卷');
  expect(onScreen()).not.toContain('交卷并查看结果');
  await app.tap('查看考试记录');
  expect(outcome(app)).toBe('pages/examRecord/examRecord');
  await app.userBack();
  await app.userBack();
  await app.userBack();
  expect(outcome(app)).toContain('交卷结果未确认，请到考试记录核实');
  // The statistics are not written while the record is unconfirmed.
  expect([sent.length, statistics.heard.length]).toEqual([1, 0]);
});

it('goes on where the paper was left, also into pages that had not come, or begins it anew', async () => {
  const app = await openPaper();
  await choose(app);
  await choose(app);
  await openAgain(app);
  await app.tap('继续练习');
  await app.tap('答题卡');
  expect(onScreen()).toMatch(/ 3\/16.*第2题，已作答.*第3题，未作答/);
  // The 14th question lies on the second page, which had not been loaded before the app was ended.
  await app.tap('第14题，未作答');
  expect(onScreen()).toContain(`题目ID：${questions[13]?.id}`);

  await openAgain(app);
  await app.tap('重新开始');
  expect(onScreen()).toContain(' 1/16');
  expect(drafts()).toEqual([]);
});

it('follows a hand-in that is still under way when the paper is opened again', async () => {
  // The promise below replaces this function once the request is made. Until respond is called,
  // the hand-in stays under way.
  let respond: (response: Response) => void = () => undefined;
  const statistics = listen('updateById');
  const { app, sent } = await openShort(
    () => new Promise((resolve) => (respond = resolve)),
    statistics.answer,
  );
  await handIn(app);
  await openAgain(app);
  expect(onScreen()).toContain('正在交卷…');
  expect(onScreen()).not.toMatch(/没有送达|重新作答/);
  respond(reply(7));
  await app.settle();
  expect(onScreen()).toContain('练习报告');
  // The reopened page finishes the same hand-in: one record, one statistics write and no draft
  // left.
  expect([sent.length, statistics.heard.length, drafts().length]).toEqual([1, 1, 0]);
});

/** Hands in the first question alone, after some time in the dialog, and reloads the app before the response. */
async function cutOff(others?: AppOptions['answer']) {
  let abort: (failure: Error) => void = () => undefined;
  const { app, sent } = await openShort(() => new Promise((_, reject) => (abort = reject)), others);
  await app.tap('交卷并查看结果');
  // These two minutes pass before the paper is sent, so they must not count towards the minute
  // after which a hand-in is called undelivered.
  await app.pass(120_000);
  await app.tap('确认交卷');
  await app.shell.relaunch('/pages/index/index');
  // The request fails only after the page has gone, so that page cannot deal with the failure.
  abort(new TypeError('aborted'));
  await app.settle();
  await openAgain(app);
  return { app, sent };
}

it('shows the report of a hand-in that arrives after a reload, and takes no earlier sitting for it', async () => {
  const records = [{ id: 6, paperName: timuType }];
  const listed = listen('userTest/pageByOpenid', () => reply({ records, current: 1, pages: 1, total: 1 }));
  const given = { userAnswer: questions[0]?.rightAnswer };
  // Record 6 has the same paper name and the same answer, and differs in its answer time. It must
  // not be taken for the new hand-in.
  const earlier = listen('userTest/getById/6', () => reply({ userAns: [{ ...given, answerTime: 60 }] }));
  // The body is read only when record 7 is requested. That happens after cutOff has returned, so
  // sent has its value by then.
  const found = listen('userTest/getById/7', () => reply(sent[0]));
  const { app, sent } = await cutOff(
    (request) => listed.answer(request) ?? earlier.answer(request) ?? found.answer(request),
  );
  expect(onScreen()).toContain('正在交卷…');
  // The list is read again on later requests, so the page finds the new record within the next
  // five seconds.
  records.push({ id: 7, paperName: timuType });
  await app.pass(5000);
  expect(onScreen()).toContain('练习报告');
  expect([sent.length, drafts().length]).toEqual([1, 0]);
});

it('calls a hand-in undelivered a minute after a reload has cut it off', async () => {
  const { app } = await cutOff();
  // The checks at 50 and 65 seconds enclose the limit of one minute.
  await app.pass(50_000);
  expect(onScreen()).toContain('正在交卷…');
  expect(onScreen()).not.toMatch(/没有送达|重新作答/);
  await app.pass(15_000);
  expect(onScreen()).toMatch(/上次交卷没有送达.*重新作答/);
});

it('never sends a hand-in again that has failed, and unlocks the paper with its answers', async () => {
  const { app, sent } = await openShort(() => Promise.reject(new TypeError('failed')));
  await handIn(app);
  await openAgain(app);
  expect(onScreen()).toMatch(/第1题，已作答.*上次交卷没有送达.*查看考试记录/);
  expect(onScreen()).not.toContain('交卷并查看结果');
  await app.tap('重新作答');
  expect(onScreen()).toMatch(/第1题，已作答.*交卷并查看结果/);
  // Unlocking keeps the draft and sends nothing. Only a new hand-in would.
  expect([sent.length, drafts().length]).toEqual([1, 1]);
});

it.each([
  ['is opened again', openAgain],
  ['is to be unlocked', ({ tap }: App) => tap('重新作答')],
  [
    'is in front again after the records',
    async ({ tap, userBack }: App) => {
      await tap('查看考试记录');
      await userBack();
    },
  ],
])(
  'has filed the errors of a hand-in whose reply was lost, and shows its report when the paper %s',
  async (_, goOn) => {
    const app: App = await openPaper((request) =>
      request.url.endsWith('userTest/record')
        ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new TypeError('lost')))
        : undefined,
    );
    for (const [place, { rightAnswer }] of questions.slice(0, 14).entries())
      await choose(app, place === 0 ? (rightAnswer === 'A' ? 'B' : 'A') : rightAnswer);
    await app.tap('答题卡');
    await handIn(app);
    const own = { userOpenid: app.service.signIn(teacher).user.userOpenid };
    const book = () => app.service.store.of(errorEntries).where(own);
    expect(book()).toMatchObject([{ queId: questions[0]?.id, errorNum: 1 }]);
    const corrected = { isCorrect: 1, toldAgain: undefined } as const;
    // The error is marked as corrected before the page learns of the record. Recovery must not
    // file it again, so its count and this mark have to be unchanged at the end.
    for (const { id } of book()) app.service.store.of(errorEntries).change(id, corrected);

    await goOn(app);
    await expect.poll(onScreen).toMatch(/答对 \| 13 \| 题/);
    // The study answers are written only once the record has been found, so the test waits for
    // them.
    await expect.poll(() => studyRecords(app.service).answers.where(own)).toHaveLength(14);
    await app.settle();
    expect([drafts(), book()]).toMatchObject([[], [{ errorNum: 1, isCorrect: 1 }]]);
  },
  30_000,
);

it('sends the other writes when one fails, and says so once', async () => {
  const statistics = listen('updateById', () => reply(null, 500));
  const day = listen('studyRecord/add');
  const { app } = await openShort(
    () => reply(7),
    (request) => statistics.answer(request) ?? day.answer(request),
  );
  await handIn(app);
  expect(onScreen()).toContain('答题记录已保存，部分练习数据同步未确认，请稍后检查');
  expect(statistics.heard).toHaveLength(1);
  // The day's study record is still sent after the statistics have failed.
  expect(day.bodies).toMatchObject([{ studyDate: '2026-03-09', queNum: 1, queRate: 1, learnTime: 0 }]);
  await app.tap('错题解析');
  expect(outcome(app)).toBe('本套客观题全部答对，没有错题');
});

it('shows nothing of the paper to another student', async () => {
  const app = await openPaper();
  await choose(app);
  // The paper stays open beneath the records while the account changes, so it must notice the new
  // owner when it returns to the front.
  await app.shell.push('/pages/examRecord/examRecord');
  await app.switchAccount(student);
  await app.userBack();
  expect(onScreen()).toContain('登录账号已变化，请返回重新进入 | 返回列表');
  expect(onScreen()).not.toContain('题目ID');
});

// The first paper has a valid subject but no questions yet. The second exists, but its subject is
// not one that the page accepts.
it.each([
  [{ timuType: '还没有的卷', subject: 'gzMathActual' }, '该试卷题目还在更新中 | 返回列表'],
  [{ timuType, subject: '逻辑' }, '真题参数无效，请返回列表重新进入 | 返回列表'],
])('offers only the way back from %j', async (paper, words) => {
  await openPaper(undefined, paper);
  expect(onScreen()).toContain(words);
});
