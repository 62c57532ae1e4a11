// What a reload shows after a hand-in, on every road to a report.
import type { ExamPointPick } from '@/features/supervisor/dayTask';
import { dailyPlanRoute, practiceUrl } from '@/features/supervisor/supervisorPages';
import { installStore, openStore } from '@/platform/storage';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { greeted } from '@tests/greeted';
import { openApp, student, teacher, type App } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { expect, it, onTestFinished, vi } from 'vitest';
import { keepCopy, readCopy } from './reloadCopy';

/** Letters are typed, all else is tapped. */
async function press(app: App, ...names: (string | RegExp)[]) {
  for (const name of names) {
    // A name of one character goes out as a keydown on the document; a longer name or a pattern
    // has to match a button. So 'A' is typed, while '交卷' with its two characters is looked up by
    // its role.
    if (typeof name === 'string' && name.length === 1)
      document.dispatchEvent(new KeyboardEvent('keydown', { key: name }));
    else app.screen.getByRole('button', { name }).click();
    // The wait follows each press, so the page can change before the next name is looked up.
    await app.pass(800);
  }
}

const submit = '交卷并查看结果';
/**
 * The page size is two, and the roads built on this type two letters before the hand-in. The
 * fields of `place` are spread last, so they would win over the ones before them.
 */
const chapterOf = (queTypeId: number, place: object) => ({ queinfo: { queTypeId, pageSize: 2, ...place } });
const reexamine = '/pages/practiceReexamine';

const firstExam = { courseType: '管理类联考', subject: '逻辑', chapter: '形式逻辑', section: '' };
const interview = { subject: '财务会计', chapter: '总论', section: '会计假设与会计基础' };
const certificate = { subject: '初级实务', chapter: '概述', section: '' };
const sheet = { queType: '章节练习', subject: '财务会计', chapter: '存货与长期资产' };
const missed = [
  { queId: 410001, queType: '单选题' },
  { queId: 410002, queType: '判断题' },
];
const point: ExamPointPick = {
  taskType: 'practice_special',
  subject: '数学',
  courseId: 0,
  userOpenid: 'qrv100001',
  selectedExamPoints: ['等差数列'],
  type: 'AiAnswer',
};

const truePaper = { timuType: '2026年经综逻辑与写作真题', subject: 'jzLogicActual' };

const classroom = (id: number) => pageUrl('/pages/teach/classroomDetail/classroomDetail', { id });

interface Road {
  /**
   * The page that is pushed on top of the search page, not the one the app opens with.
   */
  at: PageUrl;
  steps: (string | RegExp)[];
  as?: string;
  /** The way from the report to an analysis. */
  analysis?: string | RegExp;
}

it.each<[string, Road]>([
  [
    'a practice of the first exam',
    {
      at: pageUrl('/pages/practice/answerQue/answerQue', chapterOf(1, firstExam)),
      steps: ['A', 'B', submit],
    },
  ],
  [
    'a practice of the interview round',
    { at: pageUrl(`${reexamine}/answerQue/answerQue`, chapterOf(41, interview)), steps: ['A', 'A', '交卷'] },
  ],
  [
    'a practice for a certificate',
    {
      at: pageUrl(`${reexamine}/answerQueKz/answerQueKz`, chapterOf(45, certificate)),
      steps: ['A', 'A', '交卷'],
    },
  ],
  [
    'a past paper',
    {
      at: pageUrl('/pages/examList/trueQueExamList/answerQue/answerQue', truePaper),
      steps: [...Array<string>(14).fill('A'), '答题卡', submit, '确认交卷'],
      analysis: '全部解析',
    },
  ],
  [
    "a school's paper",
    {
      at: `${reexamine}/schoolQueList/schoolQueList?selType=中级会计`,
      steps: [/^开始练习.*中级财务管理/, 'A', 'A', 'A', '下一题', 'A', '答题卡', submit],
    },
  ],
  [
    'a redo of the error book',
    {
      at: pageUrl(`${reexamine}/answerQueOne/answerQueOne`, { queinfo: { type: 'error', records: missed } }),
      steps: ['A', 'A', '交卷'],
    },
  ],
  [
    'a practice of the error book',
    {
      at: '/pages/userErrorQueList/userErrorQueList',
      as: student,
      steps: [/^练习模式/, 'E', 'E', 'E', 'E', 'E', submit],
    },
  ],
  [
    'the answer sheet of a printed book',
    {
      at: pageUrl(`${reexamine}/answerSheet/answerSheet`, { queinfo: sheet }),
      steps: ['单选题第1题，选项A', '多选题第1题，选项A', '判断题第1题，对', '交卷', '确定'],
    },
  ],
  [
    "a lesson's exercise",
    { at: classroom(104), steps: [/^课后练习.*以偏概全$/, 'A', 'A', 'A', '答题卡', submit, '确定'] },
  ],
  [
    "a lesson's exercise for the interview round",
    {
      at: classroom(301),
      steps: [/^课后练习.*存货$/, 'A', 'A', '下一题', 'A', '下一题', 'A', '答题卡', submit],
    },
  ],
  [
    "the supervisor's practice",
    { at: practiceUrl(point), as: student, steps: ['A', 'A', 'A', 'A', '提交练习'], analysis: '全部解析' },
  ],
  [
    "the supervisor's practice of a chapter, which begins with a preview",
    {
      at: dailyPlanRoute,
      as: student,
      steps: ['逻辑章节练习，去学习', '进入练习', 'A', 'A', 'A', 'A', 'A', 'A', '提交练习'],
      analysis: '全部解析',
    },
  ],
])('shows the report and the analysis of %s again', async (_, { at, steps, as, analysis = '错题解析' }) => {
  const app = await openApp({
    at: '/pages/practice/searchQue/searchQue',
    signedIn: as ?? teacher,
    stored: { InputQueTip1: true, ...greeted('2026/03/09') },
  });
  await push(at);
  await app.pass(400);
  await press(app, ...steps);
  // The toast about the hand-in goes.
  await app.pass(3000);
  // The first round presses nothing and checks the report. The second opens the analysis from the
  // report that has just been reloaded, so the restored report must still respond to its button.
  for (const next of [[], [analysis]]) {
    await press(app, ...next);
    const shown = screenText(document.body);
    // Without this check, two equal screens would pass even if neither showed a report, such as
    // the same error before and after the reload.
    expect(shown).toContain(next.length > 0 ? '正确答案' : '练习报告');
    await app.reload();
    await app.pass(800);
    expect(screenText(document.body)).toBe(shown);
  }
});

it('goes on from a report that was loaded again, and shows the new questions after the next reload', async () => {
  const at = pageUrl('/pages/practice/answerQue/answerQue', chapterOf(1, firstExam));
  const app = await openApp({ at, signedIn: teacher });
  const places = () => app.screen.queryAllByText(/^题目ID：/).map(({ textContent }) => textContent);
  await press(app, 'A', 'B', submit);
  await app.reload();
  await press(app, '继续答题', '继续练习');
  const next = places();
  // Exactly one id with a digit at its end must be on screen. Otherwise two empty lists would
  // count as equal in the last check.
  expect(next).toEqual([expect.stringMatching(/\d$/)]);
  // By now the address has to lead to the new questions, or this reload would bring the old report
  // back.
  await app.reload();
  expect(places()).toEqual(next);
});

it('starts nothing in place of a report that the phone no longer has', async () => {
  // No copy is kept under this name, yet the address also carries a full chapter. The page must
  // show the message instead of beginning that chapter.
  const at = pageUrl('/pages/practice/answerQue/answerQue', { ...chapterOf(1, firstExam), copy: 'gone' });
  const { screen } = await openApp({ at, signedIn: teacher });
  expect(screen.getByText('本机已没有这次练习的报告，请返回查看做题记录')).toBeTruthy();
});

it('keeps the last five copies, also when the oldest is updated', async () => {
  // A new store under a random name keeps other copies out of the count.
  installStore(await openStore(crypto.randomUUID()));
  // `keepCopy` stamps each copy with Date.now(), so the date alone is faked and timers stay real.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  // The second 'a' finds its key in the store, so nothing is removed and its time moves from 0 to
  // 5000. At 'f' there are five copies, newest first a, e, d, c, b. The four newest stay, b goes,
  // and f makes five again.
  for (const [second, id] of ['a', 'b', 'c', 'd', 'e', 'a', 'f'].entries()) {
    vi.setSystemTime(1000 * second);
    keepCopy('u1', id, { id });
  }
  // The filter keeps the order of this list, so the result shows which copies are left, not when
  // they were saved.
  expect(['a', 'b', 'c', 'd', 'e', 'f'].filter((id) => readCopy('u1', id)).join('')).toBe('acdef');
});
