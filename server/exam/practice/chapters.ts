// The chapter trees of the practice tab, with the student's progress and rating for each chapter and section.
import { grouped } from '@/utils/lists';
import { calls, refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { bankOfTree, type Bank, type Question } from '../banks/banks';
import { bankAskedFor } from '../books/bookPages';
import { scoreRate } from './marking';
import { latestAnswersTo, studyRecords, type LatestAnswers } from '../study/studyData';

/** Records that a student has reset a section. The answers up to `lastAnswer` no longer count as its progress. */
interface FreshStart extends Stored {
  userOpenid: string;
  bank: string;
  chapter: string;
  section: string;
  /**
   * An upper bound on answer ids, not a time. It works because later answers get greater ids.
   */
  lastAnswer: number;
}

const freshStarts = kind<FreshStart>('freshStart', undefined, [['userOpenid', 'bank']]);

/** The student's latest answers in the chapter practices of a bank, without those from before a section was reset. */
export function progressIn(call: Call, bank: Bank, userOpenid: string): LatestAnswers {
  // Answers from exams, papers and scanned sheets lack `movesTree`, so they are left out here.
  const given = latestAnswersTo(call, userOpenid, bank.all, { movesTree: true });
  for (const fresh of call.records(freshStarts).where({ userOpenid, bank: bank.name })) {
    for (const { id, chapter, section } of bank.questions) {
      const answer = given.get(id);
      // The map holds one answer for each question, the latest. With a `lastAnswer` of 40, answer
      // 40 is dropped and 41 stays, so a question that is answered again after the reset counts
      // again.
      const before = answer && answer.id <= fresh.lastAnswer;
      if (before && chapter === fresh.chapter && section === fresh.section) given.delete(id);
    }
  }
  return given;
}

/**
 * The rate is the mean over the answered questions alone, so untouched ones do not lower it. A
 * mean of 0.73 becomes 7.3, is rounded to 7 and shows as 3.5 stars. Without a judged answer it is
 * 0.
 */
function countIn(questions: Question[], given: LatestAnswers) {
  const answered = questions.flatMap(({ id }) => given.get(id) ?? []);
  return {
    queNo: answered.length,
    quenum: questions.length,
    /** Up to five stars, in halves. */
    rate: Math.round((scoreRate(answered) ?? 0) * 10) / 2,
  };
}

function chapterTree(bank: Bank, questions: Question[], given: LatestAnswers) {
  const chapterOf = new Map(questions.map(({ id, chapter }) => [id, chapter]));
  // Sorted by id, since the map need not be in the order of answering. Answers to questions
  // outside `questions`, as when only the frequent ones are shown, find no chapter and are passed
  // over.
  const newest = [...given.values()].sort((one, other) => other.id - one.id);
  const lastChapter = newest.map(({ queId }) => chapterOf.get(queId)).find(Boolean);

  const chapters = grouped(questions, ({ chapter }) => chapter).map(([chapter, inChapter]) => ({
    chapter,
    ...countIn(inChapter, given),
    /** The chapter that the student practised last is shown expanded. */
    t: chapter === lastChapter ? 1 : 0,
    context: grouped(inChapter, ({ section }) => section).map(([section, inSection]) => ({
      section,
      ...countIn(inSection, given),
    })),
  }));
  // Without any progress the first chapter is offered, and `ifNew` is true. If there are no
  // questions at all, `newAnswer` is null.
  const at = chapters.find(({ chapter }) => chapter === lastChapter) ?? chapters[0];
  return {
    muluList: { id: bank.treeId, queType: chapters },
    newAnswer: at ? { ...at, ifNew: lastChapter === undefined } : null,
  };
}

export const onlyFrequent = ({ questions, examPoints }: Bank) =>
  questions.filter((question) => examPoints[question.examPoints]?.frequent);

/**
 * The progress is passed as a function because the bank is known only once the request has been
 * read.
 */
function tree(call: Call, given: (bank: Bank) => LatestAnswers) {
  const bank = bankAskedFor(call);
  const questions = call.text('remark') === '高频考点' ? onlyFrequent(bank) : bank.questions;
  return chapterTree(bank, questions, given(bank));
}

/**
 * An empty map makes all counts and rates 0, and no owner is asked for.
 */
const publicTree = (call: Call) => tree(call, () => new Map());
const ownTree = (call: Call) => tree(call, (bank) => progressIn(call, bank, call.owner()));

/**
 * The answers themselves stay stored; only the bound moves, and `progressIn` applies it at the
 * next reading. The bound is looked up among the answers of all students, not just the caller's.
 */
function beginAnew(call: Call, chapter: string, section: string) {
  const bank = bankOfTree(call.number('queTypeId')) ?? refuse('没有这个科目', 404);
  const lastAnswer = studyRecords(call).answers.find({})?.id ?? 0;
  const begun = { userOpenid: call.owner(), bank: bank.name, chapter, section };
  call.records(freshStarts).put(begun, { ...begun, lastAnswer });
  return true;
}

/**
 * The two reset routes differ only in the names of the fields that carry the chapter and the
 * section.
 */
export default calls({
  'GET /api/noToken/getCsChapterQueBuild': publicTree,
  'GET /api/noToken/getFuShiChapterQueBuild': publicTree,
  'GET /api/exam/queType/app/getCsChapterQueBuild': ownTree,
  'GET /api/exam/queType/app/getFuShiChapterQueBuild': ownTree,

  'POST /api/exam/userChapRecord/resetSectionRecord': (call) =>
    beginAnew(call, call.text('chapterMark'), call.text('sectionMark')),
  'POST /api/exam/userFuShiChapRecord/resetNum': (call) =>
    beginAnew(call, call.text('chapter'), call.text('section')),
});
