/*
 * Plays visits to lesson exercises in the running app and checks what the screen shows, what was
 * sent to `addExercise` and which drafts remain on the phone. Apart from the test of faulty page
 * arguments, the tests start in the classroom through `openClassroom`, whose `enter` and `leave`
 * make one visit. `stored` prepares what the service already has, and an `answer` function makes
 * requests fail, hang or come late. Time passes through `app.pass`, so the waits between steps
 * decide whether a reply arrives before or after a page closes.
 */
import { storage } from '@/platform/storage';
import { back, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { errorEntries } from '@server/exam/books/errorBook';
import { studyRecords } from '@server/exam/study/studyData';
import { lessonExercises } from '@server/plan/exercises';
import type { RecordStore } from '@server/records';
import { exerciseOf } from '@server/catalogue/courses/exercises';
import { listen } from '@tests/listen';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { describe, expect, it, vi } from 'vitest';

/** Lessons with their positions in the catalogue. The sample teacher can enter each course and has answered nothing. */
const writing = { courseId: 104, name: '以偏概全', oneMulu: -1, twoMulu: 0, threeMulu: 1 };
const interview = { courseId: 301, name: '存货', oneMulu: 0, twoMulu: 0, threeMulu: 0 };
const certificate = { courseId: 401, name: '借贷记账法', oneMulu: 0, twoMulu: 0, threeMulu: 1 };
type Lesson = typeof writing;

/**
 * Prepared records are filed under this id, so it has to be that of the teacher whom
 * `openClassroom` signs in.
 */
const me = { userOpenid: 'qrv100002' };
const onScreen = () => screenText(document.body);
const draftsOnPhone = () => storage.keys().filter((key) => key.startsWith('qrv:practice'));
const questionsOf = ({ courseId, name }: Lesson) => exerciseOf(courseId, name);
/**
 * Gives B when A is right and A otherwise, also when there is no right letter.
 */
const wrongLetter = (right = '') => (right === 'A' ? 'B' : 'A');

/**
 * `options` is spread over the defaults, so a test can replace the account or the device. `answer`
 * comes after the spread because the two answer functions have to be combined.
 */
async function openClassroom(lesson: Lesson, options: AppOptions = {}) {
  const saved = listen('addExercise');
  const app = await openApp({
    at: `/pages/teach/classroomDetail/classroomDetail?id=${lesson.courseId}`,
    signedIn: teacher,
    device: { pictures: 'sample' },
    ...options,
    // The recorder is asked first, so `saved` also holds the bodies of requests that the test's
    // own `answer` then fails or delays.
    answer: (request) => saved.answer(request) ?? options.answer?.(request),
  });
  // Looked up anew at each call, since the row's text changes with the progress. The pattern
  // leaves room for that progress between the label and the lesson's name.
  const row = () => app.screen.getByRole('button', { name: new RegExp(`^课后练习.*${lesson.name}$`) });
  return {
    ...app,
    saved: saved.bodies,
    progress: () => row().textContent.replace('课后练习', ''),
    async enter() {
      row().click();
      await app.pass(400);
    },
    async leave() {
      await back();
      await app.pass(400);
    },
  };
}

/** Types single letters, and taps the buttons with all other names. */
async function press(app: App, ...names: (string | RegExp)[]) {
  // Each press is followed by 800 ms, which also counts towards delayed replies and the exercise's
  // clock.
  for (const name of names) {
    if (typeof name === 'string' && name.length === 1)
      document.dispatchEvent(new KeyboardEvent('keydown', { key: name }));
    else app.screen.getByRole('button', { name }).click();
    await app.pass(800);
  }
}

/**
 * Returns a function of the store, so that it serves both as the `records` option before the app
 * opens and as a direct call while it runs.
 */
const stored =
  ({ name: _, ...lesson }: Lesson, isCorrect: number, userAns: object[]) =>
  (store: RecordStore) =>
    store.of(lessonExercises).add({ ...me, ...lesson, isCorrect, exerciseRecord: { isCorrect, userAns } });

/**
 * Tests slice this list to choose which questions count as answered: `slice(0, 2)` leaves the last
 * two of four open.
 */
const rightEntries = (lesson: Lesson) =>
  questionsOf(lesson).map(({ id, queType, rightAnswer }) => ({
    queId: id,
    queType,
    userAnswer: rightAnswer,
  }));

/**
 * Drafts and hand-ins go to the same address, so this matches both.
 */
const isSave = ({ url }: Request) => url.endsWith('addExercise');

describe('a first-exam exercise', () => {
  const [first, second, third, essay] = questionsOf(writing);

  it('goes from a draft with a photo to the report, and opens there again', async () => {
    const app = await openClassroom(writing);
    await app.enter();
    // One of the three choice questions is answered, so the hand-in is refused and question 2, the
    // first open one, is on screen.
    await press(app, wrongLetter(first?.rightAnswer), '答题卡', '交卷并查看结果');
    expect(outcome(app)).toBe('您还有选择题未作答，请先完成后再提交！');
    expect(onScreen()).toContain('2/4');
    await press(app, '答题卡', /^第4题/);
    await press(app, /拍照 \/ 相册/);
    await press(app, '返回', '确定');

    // The pattern is anchored at both ends, so the answer must consist of exactly one uploaded
    // photo in this markup.
    const userAnswer: unknown = expect.stringMatching(
      /^<img src='http[^']+' class='wscnph' alt='' width='auto' height='auto' \/><br \/>$/,
    );
    const photo = { userAnswer, queId: essay?.id, subject: '写作写作', remark: '' };
    const address = { ...me, courseId: 104, oneMulu: -1, twoMulu: 0, threeMulu: 1, muluNum: 2 };
    expect(app.saved).toMatchObject([
      { ...address, exerciseRecord: { isCorrect: 0, userAns: [{ queId: first?.id, score: 0 }, photo] } },
    ]);
    // Progress counts answered questions, right or wrong: the wrong letter and the photo make 2 of
    // 4. Once the service has the draft, the phone keeps none.
    expect([app.progress(), draftsOnPhone()]).toEqual(['已完成2/4', []]);

    await app.enter();
    await press(app, '答题卡', /^第2题/, second?.rightAnswer ?? '', third?.rightAnswer ?? '');
    await press(app, '答题卡', '交卷并查看结果', '确定');
    // The first answer comes from the stored draft and is wrong, the next two are right. That
    // makes 2 of 3 objective questions, written as 0.667 for the whole and as 66.7 in the section.
    // The essay counts in `allQueNum` but has no entry in `selData`.
    expect(app.saved[1]).toMatchObject({
      exerciseRecord: {
        ...{ isCorrect: 1, totalScore: 6, paperScore: 4, selData: [0, 1, 1], userAns: [{}, {}, {}, photo] },
        answerResult: {
          allQueNum: 4,
          objectiveNum: 3,
          rightNum: 2,
          rightRate: 0.667,
          sectionList: [{ rightRate: 66.7 }],
        },
      },
    });
    expect(app.service.store.of(errorEntries).where(me)).toMatchObject([{ queId: first?.id, errorNum: 1 }]);

    await press(app, '返回');
    await app.enter();
    expect(onScreen()).toMatch(/答对 \| 2 \| 题 \/ 3 题.*66.7%/);
    await press(app, /^第4题/);
    expect(document.querySelector('.written img')).toBeTruthy();
    await app.leave();
    // Still two saves, the draft and the hand-in: looking at the report sends nothing.
    expect([app.progress(), app.saved.length]).toEqual(['已完成4/4', 2]);
  });

  it('is not handed in while a photo is uploading', async () => {
    // This promise never settles, so the upload stays pending for the whole test.
    const uploads = listen('upload', () => new Promise(() => {}));
    const app = await openClassroom(writing, { answer: uploads.answer });
    await app.enter();
    // All three choice questions are answered, so the photo is the one thing left to stop the
    // hand-in.
    await press(app, 'A', 'A', 'A', /拍照 \/ 相册/);
    await press(app, '答题卡', '交卷并查看结果');
    expect([outcome(app), app.saved]).toEqual(['图片正在上传，请稍候再交卷', []]);
  });

  // In the first case the phone holds an unsaved draft and meets the newer answers on entering. In
  // the second the page has been open all along and meets them when it saves.
  describe.each(['left offline', 'still open'])('that was %s', (exercise) => {
    const staysOpen = exercise === 'still open';
    const entries = (...letters: string[]) =>
      letters.map((userAnswer, place) => ({ queId: questionsOf(writing)[place]?.id, userAnswer }));

    /** The student answers B in place of A while another phone saves these letters. */
    async function meetOtherPhone(...letters: string[]) {
      let isDown = true;
      const app = await openClassroom(writing, {
        records: stored(writing, 0, entries('A', 'A')),
        answer: (request) => (isDown && isSave(request) ? Response.json({ code: 500 }) : undefined),
      });
      await app.enter();
      await press(app, '答题卡', /^第1题/, 'B');
      if (!staysOpen) await press(app, '返回', '确定');
      const exercises = app.service.store.of(lessonExercises);
      // Changes the record directly in the store, so no request of the other phone shows up in
      // `app.saved`.
      for (const { id } of exercises.where(me))
        exercises.change(id, { exerciseRecord: { isCorrect: 0, userAns: entries(...letters) } });
      isDown = false;
      if (!staysOpen) await app.enter();
      return app;
    }

    it('takes the answers that another phone has changed since, and saves its own', async () => {
      // Both start from A, A. This phone changes the first answer to B and the other one the
      // second to C, so the two changes merge into B, C.
      const app = await meetOtherPhone('A', 'C');
      await press(app, '返回', '确定');
      expect(app.saved.at(-1)).toMatchObject({ exerciseRecord: { userAns: entries('B', 'C') } });
    });

    it('does not undo a newer answer to the same question, and offers its own', async () => {
      // Now both phones have changed question 1, from A to B here and to C there, so the student
      // has to choose.
      const app = await meetOtherPhone('C', 'A');
      // The open page learns of the conflict when its draft is saved, so the choice is offered on
      // the next visit.
      if (staysOpen) {
        await press(app, '返回', '确定');
        expect(outcome(app)).toContain('部分答案已在别处修改，本机的答案已另行保留');
        await app.enter();
      }
      expect(onScreen()).toMatch(/第1题 \| 本机的答案（03\/09 08:05） \| B \| 现在的答案 \| C/);
      await press(app, '改用本机答案', '替换', '返回', '确定');
      // Taking the phone's answer replaces question 1 alone; the A of question 2 stays.
      expect(app.saved.at(-1)).toMatchObject({ exerciseRecord: { userAns: entries('B', 'A') } });
      expect(draftsOnPhone()).toEqual([]);
    });
  });

  it('uploads a photo on the next visit that could not be uploaded on the last one', async () => {
    let isDown = false;
    const app = await openClassroom(writing, {
      answer: ({ url }) => (isDown && url.endsWith('uploadImg') ? Response.json({ code: 500 }) : undefined),
    });
    await app.enter();
    await press(app, '答题卡', /^第4题/);
    await press(app, /拍照 \/ 相册/);
    // The first photo is already uploaded, so the draft can be saved with one image while the
    // second waits on the phone.
    isDown = true;
    await press(app, /拍照 \/ 相册/);
    await app.screen.findByText('上传失败，重试');
    await press(app, '返回', '确定');
    isDown = false;
    await app.enter();
    await press(app, '返回', '确定');
    // Counts the images in each saved body: one from the first visit, and two after the second has
    // uploaded the waiting photo.
    const photos = app.saved.map((body) => JSON.stringify(body).match(/<img/g)?.length);
    expect([photos, draftsOnPhone()]).toEqual([[1, 2], []]);
  });

  it('erases the stored draft when its only photo is removed', async () => {
    const app = await openClassroom(writing, {
      records: stored(writing, 0, [
        { queId: essay?.id, userAnswer: '<img src="https://files.example/a.jpg">' },
      ]),
    });
    await app.enter();
    await press(app, '答题卡', /^第4题/, /删除/, '返回', '确定');
    // The empty list is sent because the service still has a draft with an entry; without one, no
    // request would be needed.
    expect(app.saved).toMatchObject([{ exerciseRecord: { userAns: [] } }]);
  });

  it('counts no time under the answer card and the scratch paper', async () => {
    const app = await openClassroom(writing);
    await app.enter();
    // Each round spends 2 seconds on the question and 60 under the tool. The clock may show the 4
    // seconds of both rounds, with one to spare, but not the two minutes.
    for (const tool of ['答题卡', '草稿纸']) {
      await app.pass(2000);
      await app.tap(tool);
      await app.pass(60_000);
      await app.userBack();
    }
    expect(onScreen()).toMatch(/00:0[45]/);
  });

  it('tells questions with one id apart by their subject, and takes only web addresses for photos', async () => {
    // All three share id 7, and the second keeps the subject of `first`. The stored entries must
    // reach the second and third questions, even though one has its id as a string.
    const questions = [
      { ...first, id: 7, subject: '数学' },
      { ...first, id: 7 },
      { ...essay, id: 7 },
    ];
    const html = `<img src="javascript:alert(1)"><img alt='' src="https://files.example/a.jpg">`;
    const app = await openClassroom(writing, {
      answer: listen('getExerciseQueList', () => Response.json({ code: 200, data: questions })).answer,
      records: stored(writing, 0, [
        { queId: 7, subject: '逻辑', userAnswer: 'C' },
        { queId: '7', subject: '写作写作', userAnswer: html },
      ]),
    });
    await app.enter();
    await press(app, '答题卡');
    expect(onScreen()).toMatch(/第1题，未作答.*第2题，已作答.*第3题，已作答/);
    await press(app, /^第3题/);
    // Of the two images in the stored answer, the one with the `javascript:` address is dropped,
    // so one delete button remains.
    expect(app.screen.getAllByRole('button', { name: /^删除/ })).toHaveLength(1);
  });

  it('locks the answers when the reply is lost, and counts the hand-in once from the next visit', async () => {
    let losesReply = true;
    // The type is written out because `app` is used inside its own initializer, where TypeScript
    // can't infer it.
    const app: Awaited<ReturnType<typeof openClassroom>> = await openClassroom(writing, {
      answer: (request) =>
        losesReply && isSave(request)
          ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new TypeError('lost')))
          : undefined,
    });
    await app.enter();
    await press(app, 'A', 'A', 'A', '答题卡', '交卷并查看结果', '确定');
    expect((await app.screen.findByRole('alert')).textContent).toBe('交卷尚未确认，请重试');
    await app.leave();
    losesReply = false;
    await app.enter();
    await press(app, '重试交卷');
    expect(onScreen()).toContain('练习报告');
    // The retry sends the same body as the first attempt. Both reach the service, yet the three
    // objective answers are counted once, as 3 and not 6.
    expect(app.saved).toEqual([app.saved[0], app.saved[0]]);
    expect(studyRecords(app.service).answers.where(me)).toHaveLength(3);
  });

  it('says so when a hand-in fails after its page has closed', async () => {
    // The reply takes 3000 ms. The last press and `leave` use 1200, so the page closes first;
    // another 2200 bring the failure, and the answers are still on the phone.
    const late = () =>
      new Promise<Response>((reply) => setTimeout(reply, 3000, Response.json({ code: 500 })));
    const app = await openClassroom(writing, { answer: listen('addExercise', late).answer });
    await app.enter();
    await press(app, 'A', 'A', 'A', '答题卡', '交卷并查看结果', '确定');
    await app.leave();
    await app.pass(2200);
    expect([outcome(app), app.saved.length, draftsOnPhone().length]).toEqual(['提交失败，请重试', 1, 1]);
  });

  // The first argument lacks the lesson's position and can't be read. The second is complete, but
  // its lesson has no questions.
  it.each([
    [{ courseId: 104 }, '练习参数异常，请返回重新进入'],
    [{ exerciseList: {}, courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu: 1 }, '暂无练习题目 | 重新加载'],
  ])('says why %j has no questions', async (param, words) => {
    await openApp({ at: pageUrl('/pages/teach/answerQue/answerQue', { param }), signedIn: student });
    expect(onScreen()).toContain(words);
  });
});

it('hands in an interview-round exercise with whole marks and the right letters', async () => {
  const [single, several, other] = questionsOf(interview);
  const day = listen('studyRecord/add', () => Response.json({ code: 500 }));
  // The third question is already answered right in the draft, so the test has to answer just the
  // first two.
  const app = await openClassroom(interview, {
    answer: day.answer,
    records: stored(interview, 0, rightEntries(interview).slice(2, 3)),
  });
  await app.enter();
  await press(app, '答题卡', /^单选题第1题/);
  // The second question gets one of its right letters. This marking gives no share for that, hence
  // the 0 in `selData` below.
  await press(app, single?.rightAnswer ?? '', several?.rightAnswer[0] ?? '', '答题卡', '交卷并查看结果');
  const entries = [single, several, other].map((one) => ({ queId: one?.id, rightAnswer: one?.rightAnswer }));
  expect(app.saved).toMatchObject([
    { muluNum: 3, exerciseRecord: { selData: [1, 0, 1], userAns: [...entries, { userAnswer: '' }] } },
  ]);
  // `queNum` includes the essay, while `queRate` is 2 right of the 3 objective questions.
  expect(day.bodies).toMatchObject([{ queNum: 4, queRate: 0.667, learnTime: 0 }]);
  // The study record fails, but the hand-in is stored: the message says so, and the next visit
  // opens the report.
  expect(outcome(app)).toBe('答题记录已保存，学习统计同步失败');
  await press(app, '返回', '确定');
  await app.enter();
  expect(onScreen()).toMatch(/练习报告.*66.7%/);
});

it('gives a certificate exercise its share for some of the right letters', async () => {
  const [several, judged, parted] = questionsOf(certificate);
  // A question with parts is answered by a list, with one `answerText` for each part.
  const subAnswers = parted?.subproblem?.map(({ rightAnswer }) => ({ answerText: rightAnswer }));
  const filed = listen('answerAddBatch');
  const app = await openClassroom(certificate, {
    answer: filed.answer,
    records: stored(certificate, 0, [
      { queId: judged?.id, queType: '判断题', userAnswer: judged?.rightAnswer },
      { queId: parted?.id, queType: '不定项选择题', userAnswer: subAnswers },
    ]),
  });
  await app.enter();
  await press(app, '答题卡', /^多选题第1题/);
  await press(app, several?.rightAnswer[0] ?? '', '答题卡', '交卷并查看结果');
  expect(several?.rightAnswer).toHaveLength(3);
  // One of three right letters earns a third, kept exact in `selData` and rounded to 0.33 in
  // `ifRight`. The question still enters the error book, as `partial`.
  expect(app.saved).toMatchObject([
    {
      exerciseRecord: {
        selData: [1 / 3, 1, 1],
        userAns: [{ ifRight: 0.33 }, { ifRight: 1 }, { ifRight: 1 }],
      },
    },
  ]);
  expect(filed.bodies).toMatchObject([[{ queId: several?.id, errorType: 'partial' }]]);
});

describe.each([
  ['first-exam', writing],
  ['interview-round', interview],
])('the draft of a %s exercise', (_, lesson) => {
  it('is not saved over a hand-in that was only looked at, however often, after the questions changed', async () => {
    // The hand-in names two of the four questions, so it doesn't match the lesson's list, and the
    // exercise opens with its answers instead of the report.
    const app = await openClassroom(lesson, { records: stored(lesson, 1, rightEntries(lesson).slice(0, 2)) });
    for (let visit = 0; visit < 2; visit += 1) {
      await app.enter();
      await app.pass(6000);
      await press(app, '答题卡');
      expect(onScreen()).toMatch(/已作答.*已作答.*未作答.*交卷并查看结果/);
      await app.leave();
    }
    expect([app.saved, draftsOnPhone()]).toEqual([[], []]);
  });

  it('stays on the phone where it would replace a hand-in of other questions', async () => {
    // Questions 2 and 3 come from the hand-in and B answers the first, which makes the three
    // answered ones below. B may not replace the hand-in, so it stays on the phone.
    const app = await openClassroom(lesson, { records: stored(lesson, 1, rightEntries(lesson).slice(1, 3)) });
    await app.enter();
    await press(app, 'B');
    await app.leave();
    await app.enter();
    await press(app, '答题卡');
    expect(onScreen().match(/题，已作答/g)).toHaveLength(3);
    await app.leave();
    expect([app.saved, draftsOnPhone().length]).toEqual([[], 1]);
  });

  it('waits on the phone while the service does not take it', async () => {
    let isDown = true;
    const app = await openClassroom(lesson, {
      answer: (request) => (isDown && isSave(request) ? Response.json({ code: 500 }) : undefined),
    });
    await app.enter();
    await press(app, 'B');
    await app.leave();
    // Progress stays at 0 because the classroom is updated after the service has stored a draft,
    // not before.
    expect([outcome(app), app.progress()]).toEqual(['草稿保存失败，请检查网络', '已完成0/4']);
    isDown = false;
    // Nothing new is answered on this visit; entering and leaving is enough to send the waiting
    // draft.
    await app.enter();
    await app.leave();
    expect([app.progress(), draftsOnPhone()]).toEqual(['已完成1/4', []]);
  });

  it.each([
    ['a new answer', 0],
    ['a changed answer', 1],
  ])(
    'gives way, with %s, to what was handed in elsewhere, and stays until it is deleted',
    async (_, kept) => {
      const app = await openClassroom(lesson, {
        records: stored(lesson, 0, rightEntries(lesson).slice(0, kept)),
        answer: listen('addExercise', () => Response.json({ code: 500 })).answer,
      });
      await app.enter();
      // With `kept` 0 this letter is a new answer, with 1 it changes the stored right one. Being
      // wrong, it differs from what is handed in below in both cases.
      const letter = wrongLetter(questionsOf(lesson)[0]?.rightAnswer);
      // The interview exercise puts the question type before the number in its labels, the
      // first-exam one doesn't.
      await press(app, '答题卡', /^(单选题)?第1题/, letter);
      await app.leave();
      const exercises = app.service.store.of(lessonExercises);
      // The draft's record is removed first, so the hand-in from elsewhere is the student's one
      // record for this lesson.
      for (const { id } of exercises.where(me)) exercises.remove(id);
      stored(lesson, 1, rightEntries(lesson))(app.service.store);
      await app.enter();
      expect(onScreen()).toMatch(/练习报告.*下面的答案没有包括在已提交的作答里/);
      expect(onScreen()).toContain(`本机的答案（03/09 08:05） | ${letter} | 现在的答案`);
      await press(app, '删除本机答案', '删除');
      await app.leave();
      expect([app.progress(), draftsOnPhone()]).toEqual(['已完成4/4', []]);
    },
  );

  it('is waited for when the exercise is opened again at once', async () => {
    const app: Awaited<ReturnType<typeof openClassroom>> = await openClassroom(lesson, {
      answer: (request) =>
        isSave(request)
          ? new Promise((reply) => setTimeout(() => reply(app.service.fetch(request)), 3000))
          : undefined,
    });
    await app.enter();
    await press(app, 'B');
    await app.leave();
    await app.enter();
    // Leaving and entering take 800 ms of the 3000, so the save is still under way and the
    // classroom holds the exercise back.
    expect(onScreen()).toContain('正在保存…');
    await app.pass(3000);
    // Tries again until the exercise has opened and has its answer card.
    await vi.waitFor(() => app.tap('答题卡'));
    expect(onScreen()).toMatch(/第1题，已作答/);
  });

  it('is continued from the phone when the reply hangs, and the late request changes nothing newer', async () => {
    const held: (() => void)[] = [];
    const app: Awaited<ReturnType<typeof openClassroom>> = await openClassroom(lesson, {
      answer: (request) =>
        isSave(request) && held.length === 0
          ? new Promise((reply) => held.push(() => reply(app.service.fetch(request))))
          : undefined,
    });
    await app.enter();
    await press(app, 'B');
    await app.leave();
    await app.enter();
    // After 5 seconds the classroom stops waiting for the save, and the exercise opens with the
    // answer kept on the phone.
    await app.pass(5000);
    await vi.waitFor(() => app.tap('答题卡'));
    expect(onScreen()).toMatch(/第1题，已作答/);
    await press(app, /第1题，已作答/, 'A');
    await app.leave();
    // The held request reaches the service only now, after A was saved. Its older draft with B has
    // to be refused, so the record keeps A.
    held[0]?.();
    await app.settle();
    expect(app.service.store.of(lessonExercises).where({ ...me })).toMatchObject([
      { exerciseRecord: { userAns: [{ userAnswer: 'A' }] } },
    ]);
  });

  it('is neither shown to another student nor sent in that name', async () => {
    const app = await openClassroom(lesson);
    await app.enter();
    await press(app, 'B');
    await push('/pages/teach/myCourse/myCourse');
    await app.switchAccount(student);
    // Leads back to the exercise page that the teacher had left open, now with the student signed
    // in; it may not show the questions.
    await app.leave();
    expect(onScreen()).not.toContain('题目ID');
    await app.leave();
    // Closing that page sends nothing, and the teacher's draft stays on the phone.
    expect([app.saved.length, draftsOnPhone().length]).toEqual([0, 1]);
  });
});
