// The questions that a student has bookmarked. The new and the legacy bank use different paths for the same requests.
import { calls, refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { economicsBank, logicBank, mathBank, questionById, type Question } from '../banks/banks';
import { withStatistics } from '../banks/questionStatistics';
import { bookCalls, bankAskedFor, isInChapter, questionsById, type Listed } from './bookPages';

interface Collected extends Stored {
  userOpenid: string;
  queId: number;
}

/** The sample student has kept every third question of the chapters that were practised first. */
const samples = (): Collected[] =>
  [economicsBank, mathBank, logicBank]
    .flatMap(({ questions }) =>
      questions.slice(0, 0.6 * questions.length).filter((_, place) => place % 3 === 2),
    )
    .map(({ id }, place) => ({ id: place + 1, userOpenid: 'qrv100001', queId: id }));

export const collection = kind<Collected>('collected', samples, ['userOpenid']);

const named = (call: Call) => ({ userOpenid: call.owner(), queId: call.number('queId') });

/** Gives each question its current statistics, and says whether the caller has collected it. */
export function withCollectionMarks<Asked extends Question>(call: Call, questions: Asked[]) {
  const own = call.records(collection).where({ userOpenid: call.owner() });
  const collectedIds = new Set(own.map(({ queId }) => queId));
  return withStatistics(call, questions).map((question) => ({
    ...question,
    userCollectQue: collectedIds.has(question.id),
  }));
}

function collect(call: Call): number {
  const wanted = named(call);
  if (!questionById(wanted.queId)) refuse('题目不存在', 404);
  return (call.records(collection).find(wanted) ?? call.records(collection).add(wanted)).id;
}

function release(call: Call): true {
  const known = call.records(collection).find(named(call));
  if (known) call.records(collection).remove(known.id);
  return true;
}

/** What was collected last comes first. */
function collected(call: Call): Listed[] {
  const questions = questionsById(call, bankAskedFor(call));
  return call
    .records(collection)
    .where({ userOpenid: call.owner() })
    .flatMap(({ queId }) => questions.get(queId) ?? [])
    .filter((question) => isInChapter(call, question));
}

export default calls({
  ...bookCalls('userPracticeCollect', collected),
  ...bookCalls('userCollect', collected),
  'POST /api/exam/userPracticeCollect/collectAdd': collect,
  'POST /api/exam/userCollect/collectAdd': collect,
  'GET /api/exam/userPracticeCollect/removeByQueId': release,
  'DELETE /api/exam/userCollect/removeByQueId/:userOpenid/:queId': release,
});
