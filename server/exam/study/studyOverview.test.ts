/*
 * Checks the study statistics at two levels. The first group passes made-up questions and answers
 * straight to the calculation, so every rate can be worked out by hand from a string of signs. The
 * later tests go through a service with a fixed clock: they hand in answers by request and then
 * read the overview, so the result also depends on what was stored and in which order. The sample
 * student and a new account show the filled and the empty result.
 */
import { describe, expect, it } from 'vitest';
import { askingAs } from '../../asking';
import { createService } from '../../service';
import { banks, economicsBank, mathBank, type Question } from '../banks/banks';
import type { Answer } from '../practice/marking';
import { reexamineBank } from '../reexamine/reexamineBanks';
import { latestOf } from './studyData';
import { figuresOf } from './studyOverview';

/**
 * The offset fixes the day as 9 March in China, whatever time zone the tests run in. Only the
 * tests that create a service use this clock.
 */
const now = new Date('2026-03-09T13:00:00+08:00');

/** Five questions on one exam point. */
function questions(subject: string, chapter: string, types: string[] = []): Question[] {
  // A real question serves as the template, so fields that a test doesn't care about still hold
  // valid values. The fields below are then overwritten.
  const [any] = banks.flatMap((bank) => bank.questions);
  if (!any) throw new Error('There is no question.');
  // Ids come from the length of the chapter name: “数列” gives 2000 to 2004 and “概率论” gives 3000 to
  // 3004. Two chapters used in one test therefore need names of different lengths, or their
  // questions would share ids and so their answers.
  const id = 1000 * chapter.length;
  return Array.from({ length: 5 }, (_, index) => ({
    ...any,
    id: id + index,
    subject,
    chapter,
    section: '节',
    examPoints: `${chapter}的考点`,
    queType: types[index] ?? '单选题',
  }));
}

/** One answer a sign, to the questions in order: right, wrong, or one that nobody judges. */
const answers = (to: Question[], signs: string): Answer[] =>
  signs.split('').map((sign, index) => ({
    id: index,
    userOpenid: 'me',
    practice: 1,
    bank: '数学',
    queId: to[index]?.id ?? 0,
    letter: 'A',
    right: sign === '?' ? undefined : sign === '+',
    credit: sign === '~' ? 0.5 : undefined,
    seconds: 60,
    day: '2026-03-09',
    arrivedOn: '2026-03-09',
  }));

describe('the study statistics', () => {
  // With five questions, four answers are the least that can reach mastery. Three right ones stay
  // at state 1 despite a rate of 100, and five answers with two right fail on the rate. The same
  // 75% passes in 数学, which needs 60, and fails in 逻辑, which needs 80; exactly 80 is enough.
  it.each([
    { subject: '数学', signs: '', state: 0, rate: null },
    { subject: '数学', signs: '+++', state: 1, rate: 100 },
    { subject: '数学', signs: '++-+', state: 2, rate: 75 },
    { subject: '数学', signs: '++---', state: 1, rate: 40 },
    { subject: '逻辑', signs: '++-+', state: 1, rate: 75 },
    { subject: '逻辑', signs: '++++-', state: 2, rate: 80 },
  ])('take $subject answered $signs for state $state', ({ subject, signs, state, rate }) => {
    const asked = questions(subject, '章');
    const { tree, modules } = figuresOf(asked, latestOf(answers(asked, signs)));
    // All five questions share one subject and one exam point, so the tree holds a single point.
    expect(tree[0]?.sections[0]?.points).toMatchObject([{ name: '章的考点', state, rightRate: rate }]);
    // Practised questions are counted one by one, but mastery is counted in exam points, so it is
    // 1 at most here although four or five questions were answered.
    expect(modules).toMatchObject([
      { practiced: signs.length, totalQuestions: 5, mastered: state === 2 ? 1 : 0, rightRate: rate },
    ]);
  });

  it('count partly right answers in the points only, and written ones in neither rate', () => {
    const asked = questions('审计', '章', ['多选题', '单选题', '简答题']);
    // The signs give one half-credited wrong answer, one right answer and one without a judgement.
    // The full rate is 1 of 2, or 50; the credit rate is (0.5 + 1) / 2, or 75. The third answer
    // raises only the practised and subjective counts.
    const { summary, questionTypes } = figuresOf(asked, latestOf(answers(asked, '~+?')));
    expect(summary).toMatchObject({
      practiced: 3,
      objectivePracticed: 2,
      subjectivePracticed: 1,
      fullCorrectRate: 50,
      creditRate: 75,
    });
    // An array must match in length too, so this also proves that the written type gets no row.
    expect(questionTypes).toMatchObject([
      { type: '多选题', rightRate: 0 },
      { type: '单选题', rightRate: 100 },
    ]);
  });

  it('count each sub-question in the rate of its type', () => {
    const asked = reexamineBank('初级实务').questions.filter(({ queType }) => queType === '不定项选择题');
    // The first sub-question is set apart because it alone will be answered rightly.
    const [first, ...others] = asked[0]?.subproblem ?? [];
    // The answer to such a question is a JSON list with one entry for each sub-question, in their
    // order. The empty objects keep the places of those left open.
    const letter = JSON.stringify([{ answerText: first?.rightAnswer }, ...others.map(() => ({}))]);
    // The stored judgement stays wrong as a whole. A rate above zero can therefore only come from
    // judging the parts in the letter again.
    const given = answers(asked, '~').map((answer) => ({ ...answer, letter }));
    // One part is right out of all of them: with four sub-questions this would be 25, where
    // counting whole questions would give 0.
    const rightRate = 100 / (1 + others.length);
    expect(figuresOf(asked, latestOf(given)).questionTypes).toMatchObject([{ rightRate }]);
  });

  it('advise on the weakest practised chapter, and on a beginning when there is none', () => {
    const strong = questions('数学', '数列');
    const weak = questions('数学', '概率论');
    // One right answer of three gives 33% after rounding, and two of the five questions are left.
    // The other chapter has no wrong answer, so it can't be the weakest although it has a question
    // left too.
    const given = [...answers(strong, '++++'), ...answers(weak, '+--')];
    const all = [...strong, ...weak];
    expect(figuresOf(all, latestOf(given)).advice).toContain('“概率论”目前最薄弱，正确率33%，还有2题没练');
    // Now the finished chapter has a rate of 100 and the other has none at all. Neither counts as
    // weak, so the advice moves on to the chapter with open questions.
    const faultless = figuresOf(all, latestOf(answers(strong, '+++++')));
    expect(faultless).toMatchObject({
      advice: '目前没有错题，继续保持。接下来练“概率论”，还有5题。',
      weakChapters: [],
    });
    // Without any answers both chapters are open and neither is begun, so the first in the list is
    // proposed.
    expect(figuresOf(all, latestOf([])).advice).toContain('从“数列”开始');
  });
});

it('counts the days of both kinds of mathematics, and shows the chapters of the latest', async () => {
  const ask = askingAs(createService({ now: () => now }), '13800000005');
  // The order matters: the single economics answer is handed in last, which makes that bank the
  // one to show, although the other has more answers.
  for (const asked of [mathBank.questions.slice(0, 3), economicsBank.questions.slice(0, 1)]) {
    const given = asked.map(({ id }) => ({ queId: id, userAnswer: 'A', answerTime: 5 }));
    await ask('POST /exam/api/exam/practice/submit', { sessionId: `of ${asked.length}`, answers: given });
  }
  const { data } = await ask('GET /exam/api/exam/studyData/overview', {
    classify: '考研初试',
    subject: '数学',
  });
  // The last of the seven days is today. Its count adds 3 and 1 because both banks belong to 数学,
  // even though the chapters of only one are shown.
  expect(data).toHaveProperty('daily.6.math', 4);
  expect(data).toHaveProperty('mathBank', '经综数学');
  expect(data).toHaveProperty('modules.0.chapter', economicsBank.questions[0]?.chapter);
  // For all subjects together the two banks still make a single row for 数学, and it stands before
  // 逻辑.
  const whole = await ask('GET /exam/api/exam/studyData/overview', { classify: '考研初试', subject: '全科' });
  expect(whole.data).toMatchObject({ mastery: [{ subject: '数学' }, { subject: '逻辑' }] });
});

// Both ways of answering a question again take the same entries, so one test serves for the two
// requests.
it.each(['userFuShiPracticeError/answerAddBatch', 'userFuShiPracticeCollect/updateCollectQue'])(
  'counts a partly right certificate question as missed, until %s brings the right answer',
  async (redo) => {
    const service = createService({ now: () => now });
    const { userOpenid } = service.signIn('13800000005').user;
    const ask = askingAs(service, '13800000005');
    const asked = { classify: '初级会计', subject: '全科' };
    // A function, because the figures are read once before and once after the second answer.
    const figures = async () => (await ask('GET /exam/api/exam/studyData/overview', asked)).data;
    /** The right letters are ABD. */
    const queId = reexamineBank('初级实务').questions[1]?.id;

    // “AB” lacks one of the three right letters and has no wrong one, so it is partly right.
    const practice = { userOpenid, useTime: 60, userAns: [{ queId, userAnswer: 'AB' }] };
    const handedIn = { userDoqueRecordReexaminationDao: practice };
    await ask('POST /exam/api/exam/userFuShiChapRecord/saveBrushQueData', handedIn);
    // The rate is 0 and not null: the answer was judged, and part of the credit doesn't count as
    // right here.
    expect(await figures()).toMatchObject({
      summary: { fullCorrectRate: 0 },
      weakChapters: [{ rightRate: 0 }],
      recent: [{ rightRate: 0 }],
    });

    const entries = [{ userOpenid, queId, myAnswer: 'ABD' }];
    await ask(`POST /exam/api/exam/${redo}?sessionId=redo&useTime=30`, entries);
    // The second answer replaces the first in the rates, so one question is practised and no
    // chapter is weak. The daily count still includes both answers.
    expect(await figures()).toMatchObject({
      summary: { practiced: 1, fullCorrectRate: 100 },
      weakChapters: [],
      daily: { 6: { count: 2 } },
    });
    service.close();
  },
);

it.each(['考研初试', '考研复试', '初级会计', '中级会计', '税务师'])(
  'has something to say about %s for the sample student, and a beginning for a new one',
  async (classify) => {
    const service = createService({ now: () => now });
    const path = 'GET /exam/api/exam/studyData/overview';
    const asked = { classify, subject: '全科', months: 3, refresh: true };
    const sample = await askingAs(service, '13800000001')(path, asked);
    expect(sample.data).toMatchObject({ classify, subject: '全科', schemaVersion: 1 });
    // Only the type is checked, so the sample answers can change without breaking this test.
    expect(sample.data).toHaveProperty('summary.practiced', expect.any(Number));
    const fresh = await askingAs(service, '13800000005')(path, asked);
    // A rate without answers is null, which keeps “nothing practised” apart from “everything
    // wrong”.
    expect(fresh.data).toMatchObject({ summary: { practiced: 0, fullCorrectRate: null }, recent: [] });
    service.close();
  },
);
