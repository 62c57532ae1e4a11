// Questions that a student has collected. The two banks' calls differ in form only.
import { calls, refuse, type Call } from '../call';
import { kind, type Stored } from '../records';
import { bankOfQuestion } from './banks';

interface Collected extends Stored {
  userOpenid: string;
  queId: number;
}

const collection = kind<Collected>('collected', undefined, ['userOpenid']);

/**
 * Both `collect` and `release` find a record by this pair, so they agree on which one is meant.
 */
const named = (call: Call) => ({ userOpenid: call.owner(), queId: call.number('queId') });

export const isCollected = (call: Call, userOpenid: string, queId: number) =>
  call.records(collection).find({ userOpenid, queId }) !== undefined;

function collect(call: Call): number {
  const wanted = named(call);
  // The question must exist in its bank before it is stored. An id without a bank gives undefined
  // here and is refused too.
  if (!bankOfQuestion(wanted.queId)?.all.some(({ id }) => id === wanted.queId)) refuse('题目不存在', 404);
  // Collecting again returns the id of the record that is already there, so a pair is not stored
  // twice.
  return (call.records(collection).find(wanted) ?? call.records(collection).add(wanted)).id;
}

function release(call: Call): true {
  const known = call.records(collection).find(named(call));
  // A question that is not collected is no error, so a repeated release also answers true.
  if (known) call.records(collection).remove(known.id);
  return true;
}

export default calls({
  'POST /api/exam/userPracticeCollect/collectAdd': collect,
  'POST /api/exam/userCollect/collectAdd': collect,
  'GET /api/exam/userPracticeCollect/removeByQueId': release,
  'DELETE /api/exam/userCollect/removeByQueId/:userOpenid/:queId': release,
});
