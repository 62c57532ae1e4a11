// The two kinds of lesson exercises in courses for the interview round and for certificates.
import type { Json } from '@/api/read';
import { isOwner } from '@/api/user';
import { toast } from '@/platform/dialogs';
import { errorEntries, recordDao, type Opened, type Work } from '@/questions/reexamine/handedIn';
import type { PracticeKind, WithChanges } from '@/questions/reexamine/kinds';
import {
  certificateMarking,
  hundredths,
  interviewMarking,
  scored,
  type Marking,
  type ScoredQuestion,
} from '@/questions/reexamine/marking';
import {
  alignReexamineAnswers,
  hasReexamineAnswer,
  isListAnswered,
  isObjectiveQuestion,
  normalizeReexamineQuestions,
  sameReexamineQuestions,
  type ReexamineQuestion,
} from '@/questions/reexamine/question';
import { addBatchErrorQue } from '@/questions/reexamine/reexamineApi';
import { readReportSummary } from '@/questions/reexamine/report';
import { exercisePlace, queListOf, readExerciseParam } from './exercise';
import {
  addExercise,
  addExerciseDraft,
  addStudyRecord,
  fetchExercise,
  type FetchedExercise,
} from './exerciseApi';

const questionsCall = 'getExerciseFsOrKzQueList';

/**
 * Loads the exercise. If the lesson's questions have changed since the hand-in, the student continues with the answers
 * of that time, but no draft may replace that hand-in.
 */
async function draw({ asked, user }: Opened) {
  // `asked` is the page's raw argument. It is parsed again here, in `place`, in `submit` and in
  // `sendDraft`, so none of them depends on `draw` having run first.
  const param = readExerciseParam(asked);
  const fetched = await fetchExercise(questionsCall, param, user.userOpenid);
  const { current } = fetched;
  const { isCorrect, userAns, answerResult } = current.exerciseRecord;
  // A hand-in of other questions gives false here but still sets `draftStaysOnPhone` below: the
  // student gets the questions without a report, and the stored hand-in stays as it is.
  const isDone = isCorrect === 1 && sameReexamineQuestions(userAns, queListOf(current.exerciseList));
  return {
    questions: answeredIn(fetched),
    result: isDone ? readReportSummary(answerResult) : undefined,
    draftStaysOnPhone: isCorrect === 1,
  };
}

/**
 * Used for the first load and again before a draft is saved, so `withChanges` gets questions
 * aligned in the same way both times.
 */
function answeredIn({ current, sent }: FetchedExercise): ReexamineQuestion[] {
  try {
    return alignReexamineAnswers(normalizeReexamineQuestions(sent), current.exerciseRecord.userAns);
  } catch (failure) {
    // The student sees one plain message whichever step fails, and `cause` keeps the original
    // error.
    throw new Error('题目加载失败，请重试', { cause: failure });
  }
}

/**
 * A question's `id` is stored as `queId`, the name that the lesson's own question list uses,
 * because `draw` compares the two lists.
 */
const entryOf = ({ queType, id, userAnswer, subject }: ReexamineQuestion) => ({
  queType,
  queId: id,
  userAnswer,
  subject,
});

/**
 * Gives an empty object for an essay or a question answered by a list, so spreading it adds no
 * `rightAnswer`.
 */
const withLetters = (question: ReexamineQuestion) =>
  isObjectiveQuestion(question) && !isListAnswered(question) ? { rightAnswer: question.rightAnswer } : {};

/**
 * The filter runs after the phone's changes are merged in, so an answer that was removed loses its
 * entry. If none is left, `addExerciseDraft` sends the empty list to erase a stored draft.
 */
const sendDraft = (withChanges: WithChanges, { asked, user }: Opened) =>
  addExerciseDraft(questionsCall, readExerciseParam(asked), user.userOpenid, (fetched) =>
    withChanges(answeredIn(fetched))
      .filter(({ userAnswer }) => hasReexamineAnswer(userAnswer))
      .map((question) => ({ ...entryOf(question), ...withLetters(question) })),
  );

function follow(work: Work) {
  const { userOpenid } = work.user;
  const tellNotCounted = async () => {
    // The failure may arrive after another account has signed in, and that student shouldn't be
    // told about it.
    if (isOwner(userOpenid)) await toast('答题记录已保存，学习统计同步失败');
  };
  return [
    addBatchErrorQue(errorEntries(work), userOpenid),
    addStudyRecord(recordDao(work)).catch(tellNotCounted),
  ];
}

/** `verdictOf` returns the fields that the entry of an objective question has besides its answer. */
const exerciseKind = (marking: Marking, verdictOf: (one: ScoredQuestion) => Json): PracticeKind => ({
  argument: 'param',
  marking,
  place: (asked) => exercisePlace(readExerciseParam(asked)),
  draw,
  // The test against undefined keeps the verdict of a question that scored 0. Unscored questions
  // stay in `userAns` but not in `selData`, so the two lists can differ in length and don't match
  // by index.
  body: ({ marked, result }) => ({
    isCorrect: 1,
    userAns: marked.map(({ question, score }) => ({
      ...entryOf(question),
      ...(score !== undefined && verdictOf({ question, score })),
    })),
    selData: scored(marked).map(({ score }) => score),
    answerResult: result,
  }),
  // A hand-in passes no version, unlike a draft, which names the one it replaces.
  submit: (body, owner, asked) => addExercise(readExerciseParam(asked), body, owner),
  follow,
  sendDraft,
  secondaryAction: '',
  texts: { submitted: '', notSubmitted: '提交失败，请重试', leaving: '确定结束课后练习吗？' },
});

export const interviewExercise = exerciseKind(interviewMarking, ({ question }) => withLetters(question));

/**
 * `selData` keeps the exact share while `ifRight` is rounded: one of three right letters gives 1/3
 * there and 0.33 here.
 */
export const certificateExercise = exerciseKind(certificateMarking, ({ score }) => ({
  ifRight: hundredths(score),
}));
