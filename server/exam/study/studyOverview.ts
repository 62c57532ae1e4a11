// The study statistics of an exam category, over all its subjects or for one. Everything follows from the latest answer
// to each question, except the daily counts, which include repeats.
import { chinaDate, DateAddDay, formatTime2, inChina, readDate } from '@/utils/dateUtils';
import { grouped, sum } from '@/utils/lists';
import { calls, refuse, type Call } from '../../call';
import { timeText } from '../../time';
import { banks, economicsBank, mathBank, type Bank, type Question } from '../banks/banks';
import { judgeParts, rightRate, scoreRate, type Answer, type Practice } from '../practice/marking';
import { beaten, rankOf } from '../papers/paperRanks';
import { paperRecords, scoredName, type PaperRecord } from '../papers/paperRecords';
import { withStatistics } from '../banks/questionStatistics';
import { answerCounts, type AnswerCount } from './answerCounts';
import { latestAnswersTo, newestPractices, studyRecords, type LatestAnswers } from './studyData';

/** A question, and the student's latest answer to it. */
interface Task {
  question: Question;
  /**
   * Undefined for a question that was never answered. Such tasks stay in the list, because totals
   * and coverage need them.
   */
  answer: Answer | undefined;
}

/**
 * An undefined answer becomes an empty list, which the flattening removes.
 */
const answered = (tasks: Task[]) => tasks.flatMap(({ answer }) => answer ?? []);
/**
 * A wrong answer has `right` set to false and is judged; only undefined means that there is no
 * judgement.
 */
const isJudged = ({ right }: Answer) => right !== undefined;

/**
 * An empty list gives undefined instead of the NaN of 0 / 0, and `percent` then turns that into
 * null.
 */
const mean = (numbers: number[]) => (numbers.length > 0 ? sum(numbers) / numbers.length : undefined);

/** Rates are sent as percentages, and as null when there are no answers. */
const percent = (share: number | undefined) => (share === undefined ? null : 100 * share);

/**
 * Works on full marks only: a partly right answer lowers this rate like a wrong one.
 */
const rateOf = (given: Answer[]) => percent(rightRate(given));

/** The percentage of right answers from which a topic of the subject counts as mastered. */
export const masteryRateOf = (subject?: string): number => (subject === '逻辑' ? 80 : 60);

/**
 * Returns 0 for not practised, 1 for to be consolidated, and 2 for mastered. Mastery needs four fifths of the questions
 * answered, and enough of those right.
 */
export function stateOf(tasks: Task[]): 0 | 1 | 2 {
  // Answers without a judgement count here too, so written questions help to reach the four
  // fifths.
  const given = answered(tasks);
  if (given.length === 0) return 0;
  // The first task speaks for all of them, so the tasks must share a subject. `points` ensures
  // this by grouping on the subject as well.
  const enough = masteryRateOf(tasks[0]?.question.subject) / 100;
  // Four of five answered is exactly 0.8 and suffices. If three of the four are right, 0.75 gives
  // 2 in most subjects but 1 in 逻辑. When no answer was judged the rate is undefined and taken as
  // 0, so the state remains 1.
  return given.length / tasks.length >= 0.8 && (rightRate(given) ?? 0) >= enough ? 2 : 1;
}

/**
 * The key contains the subject, so points of the same name in two subjects stay apart. Points are
 * formed within the tasks passed in: one that spans two chapters counts once in each chapter's
 * row, but only once in the summary.
 */
const points = (tasks: Task[]) =>
  grouped(tasks, ({ question }) => `${question.subject}/${question.examPoints}`).map(([key, those]) => ({
    key,
    name: those[0].question.examPoints,
    state: stateOf(those),
    rightRate: rateOf(answered(those)),
  }));

const bySubject = (tasks: Task[]) => grouped(tasks, ({ question }) => question.subject);
const byChapter = (tasks: Task[]) => grouped(tasks, ({ question }) => question.chapter);

/**
 * Tasks are grouped by subject before chapter; otherwise chapters of the same name in two subjects
 * would be merged.
 */
const chapterRows = (tasks: Task[]) =>
  bySubject(tasks).flatMap(([subject, ofSubject]) =>
    byChapter(ofSubject).map(([chapter, inChapter]) => {
      const states = points(inChapter).map(({ state }) => state);
      const count = (wanted: number) => states.filter((state) => state === wanted).length;
      const given = answered(inChapter);
      // Two units are mixed in a row. The practised and total figures count questions, while
      // mastered, pending and unpractised count exam points and add up to `totalPoints`.
      // `averageRate` is the mean accuracy over every question in the chapter, answered by this
      // student or not; `rightRate` comes from this student's answers alone.
      return {
        key: `${subject}/${chapter}`,
        subject,
        chapter,
        practiced: given.length,
        totalQuestions: inChapter.length,
        mastered: count(2),
        pending: count(1),
        unpracticed: count(0),
        totalPoints: states.length,
        rightRate: rateOf(given),
        averageRate: percent(mean(inChapter.map(({ question }) => question.accuracy))),
      };
    }),
  );
type ChapterRow = ReturnType<typeof chapterRows>[number];

function summary(tasks: Task[]) {
  const given = answered(tasks);
  // Needed only to split the practised questions into objective and subjective ones; the two
  // always add up to `practiced`.
  const judged = given.filter(isJudged);
  const states = points(tasks).map(({ state }) => state);
  return {
    practiced: given.length,
    totalQuestions: tasks.length,
    objectivePracticed: judged.length,
    subjectivePracticed: given.length - judged.length,
    mastered: states.filter((state) => state === 2).length,
    totalPoints: states.length,
    fullCorrectRate: rateOf(given),
    creditRate: percent(scoreRate(given)),
  };
}

const subjectRows = (tasks: Task[]) =>
  bySubject(tasks).map(([subject, those]) => {
    const sums = summary(those);
    // This is the share of exam points mastered, not of right answers. The division is sound
    // because a subject appears only through its questions, and each question belongs to a point.
    const rate = percent(sums.mastered / sums.totalPoints);
    return { subject, ...sums, rate, rightRate: sums.fullCorrectRate };
  });

/**
 * Keys repeat the whole path from the subject down, since a section name may occur in several
 * chapters.
 */
const tree = (tasks: Task[]) =>
  bySubject(tasks).flatMap(([subject, ofSubject]) =>
    byChapter(ofSubject).map(([chapter, inChapter]) => ({
      key: `${subject}/${chapter}`,
      chapter,
      sections: grouped(inChapter, ({ question }) => question.section).map(([section, inSection]) => ({
        key: `${subject}/${chapter}/${section}`,
        section,
        points: points(inSection),
      })),
    })),
  );

/**
 * A bank takes the subject of its first question, so a bank must not mix subjects. Several banks
 * may share one, as the two of mathematics do.
 */
const subjectOf = new Map(banks.map(({ name, questions }) => [name, questions[0]?.subject]));

/** Seven days up to today. */
function daily(call: Call, userOpenid: string, asked: Bank[]) {
  // Counted down so that the oldest day comes first and today is at index 6.
  return [6, 5, 4, 3, 2, 1, 0].map((ago) => {
    const date = formatTime2(DateAddDay(call.now, -ago));
    // The stored counts are per bank, and only the banks asked for may add to the totals.
    const counts = call
      .records(answerCounts)
      .where({ userOpenid, day: date })
      .filter(({ bank }) => asked.some(({ name }) => name === bank));
    const countIn = (those: AnswerCount[]) => sum(those.map(({ queNum }) => queNum));
    // Adds up all banks of the subject, so both mathematics banks count here, even though only one
    // has its chapters shown.
    const ofSubject = (subject: string) =>
      countIn(counts.filter(({ bank }) => subjectOf.get(bank) === subject));
    const objective = sum(counts.map(({ judged }) => judged));
    const count = countIn(counts);
    // The subjective count is what remains after the judged answers: 10 answers with 7 judged
    // leave 3. A day without records gives zeros and is still listed.
    return {
      date,
      math: ofSubject('数学'),
      logic: ofSubject('逻辑'),
      objective,
      subjective: count - objective,
      count,
    };
  });
}

/** Where a question has sub-questions, the rate counts each of them. */
const questionTypes = (tasks: Task[]) =>
  grouped(
    tasks.filter(({ answer }) => answer && isJudged(answer)),
    ({ question }) => question.queType,
  ).map(([type, those]) => ({
    key: type,
    type,
    practiced: those.length,
    rightRate: percent(
      rightRate(those.flatMap(({ question, answer }) => (answer ? judgeParts(question, answer) : []))),
    ),
  }));

/** The chapters with wrong answers. */
const weakestFirst = (chapters: ChapterRow[]) =>
  chapters
    .filter(({ rightRate }) => rightRate !== null && rightRate < 100)
    .sort((one, other) => (one.rightRate ?? 0) - (other.rightRate ?? 0));

/**
 * Counts questions without an answer; a wrong answer doesn't leave a question open.
 */
const leftIn = ({ totalQuestions, practiced }: ChapterRow) => totalQuestions - practiced;

function adviseOnWeakness(weakest: ChapterRow): string {
  const left = leftIn(weakest);
  // With 5 questions and 3 practised the text names the 2 left; with none left it suggests doing
  // the wrong ones again.
  const next =
    left > 0 ? `还有${left}题没练：先看懂错题的解析，再把它们练完。` : '题目都练过了，把错题再做一遍。';
  return `“${weakest.chapter}”目前最薄弱，正确率${Math.round(weakest.rightRate ?? 0)}%，${next}`;
}

function advise(chapters: ChapterRow[]): string {
  // Wrong answers take precedence over open questions, however many chapters are untouched.
  const [weakest] = weakestFirst(chapters);
  if (weakest) return adviseOnWeakness(weakest);
  const open = chapters.filter((chapter) => leftIn(chapter) > 0);
  // A chapter already begun is finished before a new one is opened; failing that, the first open
  // one in the given order is taken.
  const next = open.find(({ practiced }) => practiced > 0) ?? open[0];
  if (!next) return '题目都练完了，没有错题。去做一套模考，练练速度吧。';
  // The same chapter is named either way; the wording depends on whether anything has been
  // practised at all.
  return chapters.some(({ practiced }) => practiced > 0)
    ? `目前没有错题，继续保持。接下来练“${next.chapter}”，还有${leftIn(next)}题。`
    : `从“${next.chapter}”开始吧：每天一组，先熟悉题型，再求速度。`;
}

/**
 * Needs no request or clock, only the questions and a map of answers by question id.
 */
export function figuresOf(questions: Question[], latest: LatestAnswers) {
  // The lookup starts from the questions, so answers in the map to other questions have no effect.
  const tasks = questions.map((question): Task => ({ question, answer: latest.get(question.id) }));
  const chapters = chapterRows(tasks);
  const subjects = subjectRows(tasks);
  // Chapter and subject rows are each computed once and sent under several names. At most three
  // weak chapters are listed, and when there is one the advice speaks of the first. `weakestFirst`
  // filters before it sorts, which leaves the order of `chapters` untouched.
  return {
    summary: summary(tasks),
    mastery: subjects,
    modules: chapters,
    coverage: chapters,
    weakChapters: weakestFirst(chapters).slice(0, 3),
    tree: tree(tasks),
    subjectsStats: subjects,
    questionTypes: questionTypes(tasks),
    advice: advise(chapters),
  };
}

function exams(call: Call, mocks: PaperRecord[], months: number) {
  const { year, month, day } = inChina(call.now);
  // This limit applies to the trend only; the latest exam is reported however old it is.
  const since = chinaDate(year, month - months, day);
  // Relies on the newest exam coming first. Without exams `latest` and `place` are both undefined
  // and the trend is empty.
  const [latest] = mocks;
  const place = latest && rankOf(call, latest);
  // The trend runs from old to new. Filtering makes a new array first, so reversing it doesn't
  // disturb `mocks`. A beaten share of 0.734 becomes a percentile of 73.
  return {
    latest: latest && {
      id: latest.id,
      title: latest.paperName,
      date: latest.createTime,
      reviewed: latest.isCorrect === 1,
      score: latest.paperScore,
      rank: place?.examRank,
      participants: place?.examUserNums,
    },
    trend: mocks
      .filter(({ createTime }) => readDate(createTime) >= since)
      .reverse()
      .map((exam) => ({
        title: scoredName(exam),
        score: exam.paperScore,
        percentile: Math.round(100 * beaten(call, exam)),
      })),
  };
}

/**
 * A practice without a type counts as type 0. The rate uses the answers stored under that
 * practice, not the latest answer to each question, so a later practice doesn't change it.
 */
const recent = (call: Call, practised: Practice[], classify: string) =>
  practised.map(({ id, recordName, bank, createTime, type = 0 }) => ({
    id,
    kind: classify === '考研初试' ? 'practice' : 'reexamine',
    type: ['章节练习', '扫码答题', '真题套卷'][type],
    subject: bank,
    title: recordName,
    date: createTime,
    rightRate: rateOf(studyRecords(call).answers.where({ practice: id })),
  }));

/** Only one of the two mathematics banks is shown at a time: the one that was practised last. */
function shownMathematics(latest: LatestAnswers): Bank {
  // The greatest answer id stands for the last practice in a bank; 0 stands for no answers.
  const lastIn = ({ name }: Bank) =>
    Math.max(0, ...[...latest.values()].filter(({ bank }) => bank === name).map(({ id }) => id));
  // The comparison is strict, so a student who has practised neither sees `mathBank`.
  return lastIn(economicsBank) > lastIn(mathBank) ? economicsBank : mathBank;
}

function overview(call: Call) {
  const userOpenid = call.owner();
  const classify = call.text('classify');
  const subject = call.text('subject');
  const asked = banks.filter(
    (bank) => bank.classify === classify && (subject === '全科' || subjectOf.get(bank.name) === subject),
  );
  // Reached for an unknown category as well as for a subject that the category doesn't have.
  if (asked.length === 0) refuse('没有这个科目', 404);

  const latest = latestAnswersTo(
    call,
    userOpenid,
    asked.flatMap(({ all }) => all),
  );
  // When no mathematics was asked for, this is still a bank, but it isn't among those asked: it
  // adds no chapters and its name is left out of the reply.
  const mathematics = shownMathematics(latest);
  // The mathematics comes first, whichever bank it is, so that the subjects never swap their places.
  const withChapters = [
    ...asked.filter((bank) => bank === mathematics),
    ...asked.filter((bank) => subjectOf.get(bank.name) !== '数学'),
  ];
  // Other categories get an empty list, and so no latest exam and no trend.
  const mocks = classify === '考研初试' ? call.records(paperRecords).where({ userOpenid, examType: 3 }) : [];
  // The figures cover the shown mathematics bank only, whereas the daily counts and recent
  // practices cover every bank asked for. A missing or zero `months` becomes one month.
  return {
    schemaVersion: 1,
    classify,
    subject,
    updatedAt: timeText(call.now),
    mathBank: asked.includes(mathematics) ? mathematics.name : undefined,
    ...figuresOf(
      withChapters.flatMap(({ questions }) => withStatistics(call, questions)),
      latest,
    ),
    daily: daily(call, userOpenid, asked),
    recent: recent(call, newestPractices(call, userOpenid, asked, 5), classify),
    exam: exams(call, mocks, call.number('months') || 1),
    notes: [],
  };
}

export default calls({ 'GET /api/exam/studyData/overview': overview });
