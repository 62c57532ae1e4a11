// The study statistics of an exam category, over all its subjects or for one. Everything follows from the latest answer
// to each question.
import { DateAddDay, formatTime2, readDate } from '@/utils/dateUtils';
import { calls, refuse, type Call } from '../call';
import { grouped } from '../grouped';
import { timeText } from '../time';
import { banks, economicsBank, mathBank, type Bank, type Question } from './banks';
import { rightRate, type Answer, type Practice } from './marking';
import { paperRecords, type PaperRecord } from './paperRecords';
import { latestOf, studyRecords } from './studyData';

/** A question, and the student's latest answer to it. */
interface Task {
  /**
   * Comes from the first question of the bank, so all tasks of one bank share it, whatever their
   * own questions say.
   */
  subject: string;
  question: Question;
  /**
   * Undefined until the student has answered the question; such tasks stay in the list because
   * they make up the totals.
   */
  answer: Answer | undefined;
}

/**
 * flatMap drops the empty array that stands in for a missing answer, so the result can be shorter
 * than the tasks.
 */
const answered = (tasks: Task[]) => tasks.flatMap(({ answer }) => answer ?? []);
/**
 * An answer without a verdict has `right` undefined, which differs from false: it counts as
 * practised, but not as objective.
 */
const isJudged = ({ right }: Answer) => right !== undefined;

const total = (numbers: number[]) => numbers.reduce((sum, one) => sum + one, 0);

/** Rates are percentages, and null when there is nothing to tell of. */
const percent = (share: number | undefined) => (share === undefined ? null : 100 * share);

const rateOf = (given: Answer[]) => percent(rightRate(given));

/** 0 not practised, 1 to consolidate, 2 mastered: four fifths of it done, and enough of that right. */
function stateOf(tasks: Task[]): 0 | 1 | 2 {
  // With 10 logic questions on a point, 7 answers give 0.7 and state 1, however good they are.
  // With 8 answers the share is 0.8, and 7 right (0.875) reach state 2, while 6 right (0.75) stay
  // at 1.
  const given = answered(tasks);
  if (given.length === 0) return 0;
  // The first task speaks for all, so callers must pass tasks of a single subject. They do,
  // because they group by subject before they group by point.
  const enough = tasks[0]?.subject === '逻辑' ? 0.8 : 0.6;
  return given.length / tasks.length >= 0.8 && (rightRate(given) ?? 0) >= enough ? 2 : 1;
}

/**
 * Points are told apart by name within the tasks passed in. A point that occurs in two sections is
 * therefore one point in a chapter row, but appears under both sections in the tree.
 */
const points = (tasks: Task[]) =>
  grouped(tasks, ({ question }) => question.examPoints).map(([name, those]) => ({
    key: `${those[0]?.question.id}`,
    name,
    state: stateOf(those),
    rightRate: rateOf(answered(those)),
  }));

/**
 * Mixes two units: `practiced` and `totalQuestions` count questions, while `mastered`, `pending`
 * and `unpracticed` count exam points and add up to `totalPoints`. `averageRate` comes from the
 * accuracy stored with the questions and doesn't depend on this student.
 */
function chapterRow(subject: string, chapter: string, tasks: Task[]) {
  const states = points(tasks).map(({ state }) => state);
  const count = (wanted: number) => states.filter((state) => state === wanted).length;
  const given = answered(tasks);
  return {
    key: `${subject}/${chapter}`,
    subject,
    chapter,
    practiced: given.length,
    totalQuestions: tasks.length,
    mastered: count(2),
    pending: count(1),
    unpracticed: count(0),
    totalPoints: states.length,
    rightRate: rateOf(given),
    averageRate: percent(total(tasks.map(({ question }) => question.accuracy)) / tasks.length),
  };
}
type ChapterRow = ReturnType<typeof chapterRow>;

/**
 * Grouping by subject first keeps chapters apart that have the same name in two subjects.
 */
const chapterRows = (tasks: Task[]) =>
  grouped(tasks, ({ subject }) => subject).flatMap(([subject, ofSubject]) =>
    grouped(ofSubject, ({ question }) => question.chapter).map(([chapter, those]) =>
      chapterRow(subject, chapter, those),
    ),
  );

/**
 * The chapters must be the rows of exactly these tasks, since the point counts are summed from
 * them and the rest is counted from the tasks.
 */
function summary(tasks: Task[], chapters: ChapterRow[]) {
  const given = answered(tasks);
  const judged = given.filter(isJudged);
  // A right answer earns 1 and a wrong one its credit, or 0 without any. One right, one wrong with
  // credit 0.5 and one wrong without make 1.5 of 3, a `creditRate` of 50.
  const earned = total(judged.map(({ right, credit = 0 }) => (right ? 1 : credit)));
  return {
    practiced: given.length,
    totalQuestions: tasks.length,
    objectivePracticed: judged.length,
    subjectivePracticed: given.length - judged.length,
    mastered: total(chapters.map(({ mastered }) => mastered)),
    totalPoints: total(chapters.map(({ totalPoints }) => totalPoints)),
    fullCorrectRate: rateOf(given),
    creditRate: judged.length > 0 ? (100 * earned) / judged.length : null,
  };
}

function bySubject(tasks: Task[], chapters: ChapterRow[]) {
  return grouped(tasks, ({ subject }) => subject).map(([subject, those]) => {
    const sums = summary(
      those,
      chapters.filter((row) => row.subject === subject),
    );
    // `rate` is the share of points mastered, not of answers right: 6 of 24 points give 25. A
    // subject here has at least one task and so at least one point, which keeps the divisor above
    // zero.
    return {
      subject,
      ...sums,
      rate: percent(sums.mastered / sums.totalPoints),
      rightRate: sums.fullCorrectRate,
    };
  });
}

/**
 * The chapter key is built like the one in chapterRow, so a branch of the tree and its chapter row
 * can be matched by key.
 */
const tree = (tasks: Task[]) =>
  grouped(tasks, ({ subject, question }) => `${subject}/${question.chapter}`).map(([key, inChapter]) => ({
    key,
    chapter: inChapter[0]?.question.chapter,
    sections: grouped(inChapter, ({ question }) => question.section).map(([section, inSection]) => ({
      key: `${key}/${section}`,
      section,
      points: points(inSection),
    })),
  }));

/** Seven days up to today. */
function daily(tasks: Task[], given: Answer[], now: Date) {
  // Answers name only their question, so its subject is looked up here. The map is keyed by
  // question id alone, which requires ids to be unique across the banks in use.
  const taskOf = new Map(tasks.map((task) => [task.question.id, task]));
  // Counting down from 6 puts the oldest day first and today last. A day without answers stays in
  // the list with zeros.
  return [6, 5, 4, 3, 2, 1, 0].map((ago) => {
    const date = formatTime2(DateAddDay(now, -ago));
    // Repeats are removed within each day, not over the whole week: a question answered twice on
    // Monday and once on Wednesday counts once on each. That is why this function needs all
    // answers and not just the latest ones.
    const those = [...latestOf(given.filter(({ day }) => day === date)).values()];
    const count = (subject: string) =>
      those.filter(({ queId }) => taskOf.get(queId)?.subject === subject).length;
    // Questions of subjects other than the two named below are still included in this figure and
    // in `count`.
    const objective = those.filter(isJudged).length;
    return {
      date,
      math: count('数学'),
      logic: count('逻辑'),
      objective,
      subjective: those.length - objective,
      count: those.length,
    };
  });
}

/**
 * A type appears only once it has a judged answer, and `practiced` counts just those.
 */
const questionTypes = (tasks: Task[]) =>
  grouped(
    tasks.filter(({ answer }) => answer && isJudged(answer)),
    ({ question }) => question.queType,
  ).map(([type, those]) => ({
    key: type,
    type,
    practiced: those.length,
    rightRate: rateOf(answered(those)),
  }));

/**
 * filter makes a new array, so sorting it leaves the order of the caller's chapters alone.
 * Chapters without a rate drop out instead of ranking as 0%.
 */
const weakestFirst = (chapters: ChapterRow[]) =>
  chapters
    .filter(({ rightRate }) => rightRate !== null)
    .sort((one, other) => (one.rightRate ?? 0) - (other.rightRate ?? 0));

/**
 * Names the chapter with the lowest rate, or the first chapter while none has a rate. With 12 of
 * 20 questions practised it mentions the 8 that are left.
 */
export function advise(chapters: ChapterRow[]): string {
  const [weakest] = weakestFirst(chapters);
  if (!weakest) return `从“${chapters[0]?.chapter}”开始吧：每天一组，先熟悉题型，再求速度。`;
  const { chapter, rightRate, practiced, totalQuestions } = weakest;
  const left = totalQuestions - practiced;
  const next =
    left > 0 ? `还有${left}题没练：先看懂错题的解析，再把它们练完。` : '题目都练过了，把错题再做一遍。';
  return `“${chapter}”目前最薄弱，正确率${Math.round(rightRate ?? 0)}%，${next}`;
}

/**
 * Relies on papers that come with the newest first: the first one is the latest, and the trend is
 * reversed to run from old to new. The latest may still await its review, but the trend takes only
 * reviewed papers.
 */
function exams(sat: PaperRecord[], months: number, now: Date) {
  // setMonth changes the date in place, so it works on a copy and leaves the caller's `now`
  // untouched.
  const since = new Date(now);
  since.setMonth(since.getMonth() - months);
  const mock = sat.filter(({ examType }) => examType === 3);
  const [latest] = mock;
  // Rank 20 among 100 participants gives 0.8, a percentile of 80; the last rank gives 0.
  const beaten = ({ examRank, examUserNums }: PaperRecord) => 1 - examRank / examUserNums;
  return {
    latest: latest && {
      id: latest.id,
      title: latest.paperName,
      date: latest.createTime,
      reviewed: latest.isCorrect === 1,
      score: latest.paperScore,
      rank: latest.examRank,
      participants: latest.examUserNums,
    },
    trend: mock
      .filter(({ isCorrect, createTime }) => isCorrect === 1 && readDate(createTime) >= since)
      .reverse()
      .map((exam) => ({
        title: exam.paperName,
        score: exam.paperScore,
        percentile: Math.round(100 * beaten(exam)),
      })),
  };
}

/**
 * Takes the first five as they come, so the practices must be passed with the newest first.
 */
const recent = (practised: Practice[], classify: string) =>
  practised.slice(0, 5).map(({ id, recordName, bank, createTime, reply }) => ({
    id,
    kind: classify === '考研初试' ? 'practice' : 'reexamine',
    type: '章节练习',
    subject: bank,
    title: recordName,
    date: createTime,
    rightRate: percent(reply.report.rightRate),
  }));

/** Nobody prepares for both examinations in mathematics: the bank that the student works with more counts. */
function banksOf(classify: string, given: Answer[]): Bank[] {
  // Counts every stored answer, repeats included. On a tie, and so for a student without answers,
  // the economics bank is left out.
  const answersIn = ({ name }: Bank) => given.filter(({ bank }) => bank === name).length;
  const unused = answersIn(economicsBank) > answersIn(mathBank) ? mathBank : economicsBank;
  return banks.filter((bank) => bank.classify === classify && bank !== unused);
}

function overview(call: Call) {
  const userOpenid = call.owner();
  const classify = call.text('classify');
  const subject = call.text('subject');
  const { practices, answers } = studyRecords(call);
  const all = answers.where({ userOpenid });

  // The bank choice needs the answers from all banks, so it comes before they are narrowed to the
  // requested subject.
  const asked = banksOf(classify, all)
    .map((bank) => ({ bank, subject: bank.questions[0]?.subject ?? '' }))
    .filter((one) => subject === '全科' || one.subject === subject);
  if (asked.length === 0) refuse('没有这个科目', 404);
  const names = asked.map(({ bank }) => bank.name);
  const given = all.filter(({ bank }) => names.includes(bank));
  const latest = latestOf(given);
  // Starts from the questions, not the answers, so that unanswered ones count in the totals. An
  // answer whose question is no longer in its bank gets no task.
  const tasks = asked.flatMap(({ bank, subject }) =>
    bank.questions.map((question): Task => ({ subject, question, answer: latest.get(question.id) })),
  );
  // Computed once and shared by the summary, the subjects, the weak chapters and the advice, which
  // therefore agree with each other.
  const chapters = chapterRows(tasks);
  const subjects = bySubject(tasks, chapters);

  // Some lists are sent under two names: `mastery` with `subjectsStats`, and `modules` with
  // `coverage`. A `months` of 0 becomes 1.
  return {
    schemaVersion: 1,
    classify,
    subject,
    updatedAt: timeText(call.now),
    summary: summary(tasks, chapters),
    mastery: subjects,
    daily: daily(tasks, given, call.now),
    modules: chapters,
    coverage: chapters,
    weakChapters: weakestFirst(chapters).slice(0, 3),
    tree: tree(tasks),
    subjectsStats: subjects,
    questionTypes: questionTypes(tasks),
    recent: recent(
      practices.where({ userOpenid }).filter(({ bank }) => names.includes(bank)),
      classify,
    ),
    exam: exams(
      classify === '考研初试' ? call.records(paperRecords).where({ userOpenid }) : [],
      call.number('months') || 1,
      call.now,
    ),
    advice: advise(chapters),
    notes: [],
  };
}

export default calls({ 'GET /api/exam/studyData/overview': overview });
