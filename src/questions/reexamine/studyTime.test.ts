/*
 * Runs the whole app against a test service with a simulated clock and checks how many minutes of
 * study the service reports for a day. Each test answers questions, lets time pass, and hides,
 * reloads or leaves the page in between. The minutes are then asked of the service directly, not
 * read from the screen. The tests start in the evening, so long breaks run past midnight and show
 * to which day the time is credited.
 */
import { record } from '@/api/read';
import { practiceUrl } from '@/features/supervisor/supervisorPages';
import { push } from '@/shell';
import { readUserPhotoQuestion } from '@/questions/books/ownQuestion';
import { pageUrl } from '@/utils/pageUrl';
import { askingAs } from '@server/asking';
import { errorEntries, fileOwnQuestion } from '@server/exam/books/errorBook';
import { ownQuestions } from '@server/exam/books/ownQuestionRecords';
import { practices } from '@server/exam/study/studyData';
import type { RecordStore } from '@server/records';
import { openApp, student, teacher, type App } from '@tests/openApp';
import { expect, it, vi } from 'vitest';

/**
 * Clicks the buttons in the given order and lets 800 ms pass after each, so that the page can
 * react before the next is looked up. Each name must match exactly one button, because `getByRole`
 * throws otherwise.
 */
async function press(app: App, ...names: (string | RegExp)[]) {
  for (const name of names) {
    app.screen.getByRole('button', { name }).click();
    await app.pass(800);
  }
}

/**
 * Hides the page, lets the hours pass and shows it again. The visibility is replaced before the
 * event is sent, because listeners read it when the event arrives.
 */
async function putAside(app: App, hours: number) {
  const turn = (state: DocumentVisibilityState) => {
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  turn('hidden');
  await app.pass(hours * 3_600_000);
  turn('visible');
}

async function minutesOn({ service }: App, studyDate: string, number = teacher): Promise<unknown> {
  const ask = askingAs(service, number);
  const { data } = await ask('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate });
  return record(data).learnTime;
}

/**
 * With a page size of 2, the first case below answers one question before the break and one after
 * it.
 */
const interview = { queTypeId: 41, pageSize: 2, subject: '财务会计', chapter: '总论' };
const chapter = { ...interview, section: '会计假设与会计基础' };
const collected = [
  { queId: 410001, queType: '单选题' },
  { queId: 410004, queType: '计算分析题' },
];

/** Files a photographed question in the teacher's error book. */
function photograph(store: RecordStore) {
  const book = store.of(errorEntries);
  const question = readUserPhotoQuestion({ subject: '逻辑', question: '见图', rightAnswer: 'D' });
  const stored = store.of(ownQuestions).add({ ...question, userOpenid: 'qrv100002' });
  fileOwnQuestion(book, stored, '2026-03-02 09:00:00');
}

it.each([
  {
    work: 'a practice',
    at: pageUrl('/pages/practiceReexamine/answerQue/answerQue', { queinfo: chapter }),
    begin: [/^A/],
    finish: ['继续练习', /^A/, '交卷'],
    practiceSeconds: 14_400,
  },
  {
    work: "a lesson's exercise",
    at: pageUrl('/pages/teach/classroomDetail/classroomDetail', { id: 301 }),
    begin: [/^课后练习.*存货$/, /^A/, /^A/],
    finish: ['下一题', /^A/, '答题卡', '交卷并查看结果'],
  },
  {
    work: 'a collected question that is answered in words',
    at: pageUrl('/pages/practiceReexamine/answerQueOne/answerQueOne', {
      queinfo: { type: 'collect', records: collected },
    }),
    begin: [/^A/],
    finish: ['继续练习', '下一小题', '交卷'],
  },
  {
    work: 'a photographed question in the error book',
    at: '/pages/userErrorQueList/userErrorQueList' as const,
    begin: [/^练习模式/, /^A/],
    finish: ['继续练习', '答题卡', '交卷并查看结果'],
  },
])(
  'counts the ten minutes of $work on their day, and not the night in which it lay open',
  async ({ at, begin, finish, practiceSeconds }) => {
    // The clock starts at 22:00. Ten minutes of work and nine hours aside lead to about 07:10 on
    // the next day, but the ten minutes belong to 8 March.
    const app = await openApp({
      at: '/pages/practice/searchQue/searchQue',
      signedIn: teacher,
      now: '2026-03-08 22:00',
      records: photograph,
      stored: { InputQueTip1: true },
    });
    await push(at);
    await app.pass(400);
    await press(app, ...begin);
    await app.pass(10 * 60_000);
    await putAside(app, 9);
    // Reloading after the break drops the page's memory, so the practice and its time must come
    // from what was stored.
    await app.reload();
    await press(app, ...finish);
    app.screen.getByText('练习报告');

    expect(await minutesOn(app, '2026-03-08')).toBe(10);
    // The practice's own time is a separate figure: 14,400 seconds are four hours, although only
    // ten minutes of study are counted. The cases without `practiceSeconds` expect undefined here.
    expect(app.service.store.of(practices).find({ userOpenid: 'qrv100002' })?.seconds).toBe(practiceSeconds);
  },
);

it('counts the time of a practice once, however it is left, begun anew or put aside without an answer', async () => {
  const supervised = practiceUrl({
    taskType: 'practice_special',
    subject: '数学',
    courseId: 0,
    userOpenid: 'qrv100001',
    selectedExamPoints: ['等差数列'],
    type: 'AiAnswer',
  });
  const app = await openApp({ at: supervised, signedIn: student, now: '2026-03-08 21:00' });
  // The day may already have minutes for this student, so the test compares increases instead of
  // totals.
  const before = Number(await minutesOn(app, '2026-03-08', student));
  const added = async () => Number(await minutesOn(app, '2026-03-08', student)) - before;
  await press(app, /^A/);
  await app.pass(10 * 60_000);
  await app.userBack();
  expect(await added()).toBe(10);

  await push(supervised);
  await app.pass(800);
  await press(app, '继续练习');
  await app.pass(5 * 60_000);
  await app.reload();
  await press(app, '重新开始', /^A/);
  // Ten minutes from the first visit and five from the continued one. Starting again must neither
  // lose these five nor count the first ten twice.
  expect(await added()).toBe(15);
  await app.pass(4 * 60_000);
  await press(app, '返回', '确定');
  expect(await added()).toBe(19);

  const queinfo = { courseType: '管理类联考', subject: '数学', chapter: '数列', queTypeId: 41, pageSize: 3 };
  await push(pageUrl('/pages/practice/answerQue/answerQue', { queinfo }));
  // No answer is given here. The five open minutes still count and raise 19 to 24, while the hour
  // in the background adds nothing.
  await app.pass(5 * 60_000);
  await putAside(app, 1);
  expect(await added()).toBe(24);
});

it.each([
  {
    work: "a school's paper",
    at: pageUrl('/pages/practiceReexamine/schoolQueList/schoolQueList', { selType: '中级会计' }),
    open: /练习.*中级财务管理/,
    finish: [/^A/, /^A/, '下一题', /^A/, '答题卡', '交卷并查看结果'],
  },
  {
    work: "a lesson's exercise",
    at: pageUrl('/pages/teach/classroomDetail/classroomDetail', { id: 104 }),
    open: /^课后练习.*以偏概全$/,
    finish: [/^A/, /^A/, '答题卡', '交卷并查看结果', '确定'],
  },
])('counts every visit to $work on its day, also one without an answer', async ({ at, open, finish }) => {
  const app = await openApp({ at, signedIn: teacher, now: '2026-03-08 21:00' });
  await press(app, open, /^A/);
  await app.pass(12 * 60_000);
  await press(app, '返回', '确定', open);
  await app.pass(5 * 60_000);
  await press(app, '返回', '确定');
  // The page is put aside after the practice has been left. The clock moves from about 21:17 to
  // 09:17 on the next day, so the last visit falls on 9 March.
  await putAside(app, 12);
  await press(app, open);
  await app.pass(8 * 60_000);
  await press(app, ...finish);
  app.screen.getByText('练习报告');
  // The first two visits give 12 + 5 = 17 minutes on 8 March, the second of them without a new
  // answer. The last gives 8 on 9 March.
  expect([await minutesOn(app, '2026-03-08'), await minutesOn(app, '2026-03-09')]).toEqual([17, 8]);
});
