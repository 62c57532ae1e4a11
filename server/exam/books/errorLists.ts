// The requests that list, correct and remove the error book's entries for the first exam. The new and the legacy bank
// use different paths for the same requests.
import { list, number, record, text, type Json } from '@/api/read';
import { calls, refuse, type Call, type Handler } from '../../call';
import { refuseRepeats } from '../../limits';
import { timeText } from '../../time';
import { questionById, type Bank } from '../banks/banks';
import { bankAskedFor, batchOf, bookCalls, isInChapter, questionsById } from './bookPages';
import { errorEntries, fileToldVerdict, fileVerdict, type ErrorEntry } from './errorBook';
import { ownQuestions } from './ownQuestionRecords';
import { addSentTime, countedOnce } from '../practice/keepAnswers';

/** The photographed questions have no text here, because reading all of them takes too long. */
function rowsIn(call: Call, bank: Bank) {
  // The entries are read for this one user and bank, and the same `userOpenid` picks the
  // photographed questions below.
  const userOpenid = call.owner();
  const ofBank = questionsById(call, bank);
  const photographed = call
    .records(ownQuestions)
    .pick({ userOpenid }, ['subject', 'chapter', 'section', 'examPoints']);
  // Photographed and bank questions are looked up in separate maps, and `isUserInput` picks the
  // map, so an equal id in both cannot mix them up. The blank `question` gives these rows the
  // member that `pageOfRows` fills in later.
  const own = new Map(photographed.map((filed) => [filed.id, Object.assign(filed, { question: '' })]));
  return call
    .records(errorEntries)
    .where({ userOpenid, bank: bank.name })
    .flatMap(({ id: errorId, queId, isUserInput = 0, myAnswer, errorNum, errorTime, isCorrect }) => {
      // An entry stored without `isUserInput` gets 0 and is looked up among the bank's questions.
      const question = (isUserInput ? own : ofBank).get(queId);
      const entry = {
        errorId,
        isUserInput,
        errorNum,
        errorTime,
        isCorrect,
        userErrorSelect: myAnswer || null,
      };
      // The question's fields are laid over the new `entry` object, so the row's `id` is that of
      // the question, while `errorId` keeps that of the entry. An entry whose question is not
      // found yields no row.
      return question ? Object.assign(entry, question) : [];
    });
}

type Row = ReturnType<typeof rowsIn>[number];
type Order = (one: Row, other: Row) => number;

/**
 * Times are compared as text, which needs time strings whose text order is also their order in
 * time.
 */
const latestFirst: Order = (one, other) => other.errorTime.localeCompare(one.errorTime);
const mostErrorsFirst: Order = (one, other) => other.errorNum - one.errorNum;
/**
 * Swapping the arguments turns the order round but still gives 0 for equal rows. The sort is
 * stable, so ties keep their stored order in both directions.
 */
const reversed =
  (order: Order): Order =>
  (one, other) =>
    order(other, one);

/** By default the entries keep their stored order, so that answering a question does not move it to another batch. */
function orderOf(call: Call, bank: Bank): Order {
  const points = Object.keys(bank.examPoints);
  const orders: Record<string, Order> = {
    0: latestFirst,
    1: reversed(latestFirst),
    2: mostErrorsFirst,
    3: reversed(mostErrorsFirst),
    // Exam points follow their order in the bank. A name that the bank does not have gets -1 from
    // `indexOf` and so sorts before the known ones.
    4: (one, other) => points.indexOf(one.examPoints) - points.indexOf(other.examPoints),
    Desc: mostErrorsFirst,
    Asc: reversed(mostErrorsFirst),
  };
  const asked = call.text('rank') || call.text('isRank');
  // The own-property check keeps a sent name such as "constructor" from finding an inherited
  // member. An unknown or missing name gets a comparison that returns 0 for any two rows, which
  // leaves them as they are.
  return (Object.hasOwn(orders, asked) && orders[asked]) || (() => 0);
}

function rows(call: Call): Row[] {
  const bank = bankAskedFor(call);
  // A flag filters just when the request carries it. If it is absent, rows with either value stay
  // in.
  const asked = (['isUserInput', 'isCorrect'] as const).filter((name) => call.has(name));
  return rowsIn(call, bank)
    .filter((row) => isInChapter(call, row) && asked.every((name) => row[name] === call.number(name)))
    .sort(orderOf(call, bank));
}

function pageOfRows(call: Call) {
  const { records, ...paging } = call.page(rows(call));
  // Texts are looked up after paging, so one page of rows costs at most one lookup for each of its
  // rows. A missing question gives an empty text.
  const textOf = ({ id }: Row) => call.records(ownQuestions).get(id)?.question ?? '';
  return {
    ...paging,
    records: records.map((row) => (row.isUserInput ? { ...row, question: textOf(row) } : row)),
  };
}

const entries = (call: Call) =>
  rows(call).map(({ id, errorId, isUserInput, errorNum }) => ({ queId: id, errorId, isUserInput, errorNum }));

/** The entries of a batch. No two of them may have the same value in the member `key`. */
function sentEntries(call: Call, key: 'queId' | 'id'): Json[] {
  const sent = list(call.body).map(record);
  // Repeats are refused before the callers file their first entry.
  refuseRepeats(sent.map((entry) => number(entry[key])));
  return sent;
}

/**
 * The service judges the letter itself and ignores the app's verdict. A separate request counts the answer in the
 * statistics.
 */
function file(
  call: Call,
  queId: number,
  letter: string,
  question: { rightAnswer: string } | undefined,
  into = fileVerdict,
): void {
  // An unknown question ends the request with 404 here, before anything is filed for it.
  const right = letter === (question ?? refuse('题目不存在', 404)).rightAnswer;
  const { userOpenid } = call.account;
  into(call.records(errorEntries), { userOpenid, queId, letter, right, time: timeText(call.now) });
}

function addEntries(call: Call): true {
  for (const { queId, myAnswer } of sentEntries(call, 'queId')) {
    file(call, number(queId), text(myAnswer), questionById(number(queId)), fileToldVerdict);
  }
  return true;
}

function correctEntries(call: Call): true {
  for (const { id, myAnswer } of sentEntries(call, 'id')) {
    const entry = call.records(errorEntries).get(number(id));
    // An entry that was removed in the meantime is not added again.
    if (!entry) continue;
    const { userOpenid, queId, isUserInput } = entry;
    // Ownership is checked against the stored entry, because the request names it just by its id.
    if (userOpenid !== call.account.userOpenid) refuse('没有权限', 403);
    file(
      call,
      queId,
      text(myAnswer),
      isUserInput ? call.records(ownQuestions).get(queId) : questionById(queId),
    );
  }
  addSentTime(call);
  return true;
}

function remove(call: Call, entry: ErrorEntry | undefined): true {
  // Removing an entry that is already gone also answers true, so a repeated request succeeds.
  if (entry) call.records(errorEntries).remove(entry.id);
  return true;
}

function removeQuestion(call: Call): true {
  const named = { userOpenid: call.owner(), queId: call.number('queId') };
  // The flag is compared here and not in `where`, so that an entry stored without it counts as 0.
  const isNamed = ({ isUserInput = 0 }) => isUserInput === call.number('isUserInput');
  return remove(call, call.records(errorEntries).where(named).find(isNamed));
}

const callsOf = (book: string): Record<string, Handler> => ({
  ...bookCalls(book, (call) => rows(call).filter(({ isUserInput }) => !isUserInput)),
  [`POST /api/exam/${book}/pageByItems/:page/:size`]: pageOfRows,
  // The whole list is asked for as a single batch. For an empty list the size is 1, which keeps it
  // from being 0.
  [`POST /api/exam/${book}/getAllQueIdsByItems`]: (call) => {
    const all = entries(call);
    return batchOf(call, all, all.length || 1);
  },
  [`POST /api/exam/${book}/answerAddBatch`]: countedOnce(addEntries),
  [`POST /api/exam/${book}/updateErrorQueList`]: countedOnce(correctEntries),
});

export default calls({
  ...callsOf('userPracticeError'),
  ...callsOf('userError'),
  'GET /api/exam/userPracticeError/removeByQueId': removeQuestion,
  'GET /api/exam/userPracticeError/removeByQueIdOrUserInputId': removeQuestion,
  'DELETE /api/exam/userError/removeByQueId/:userOpenid/:queId': removeQuestion,
  'DELETE /api/exam/userError/removeById/:id': (call) => remove(call, call.owned(errorEntries)),
});
