// The requests that change the error book and the collection of the interview round and the certificates. The errors
// are stored together with those of the other banks. The answers of a redo count like those of any practice.
import { list, number, record } from '@/api/read';
import { calls, refuse, type Call } from '../../call';
import { refuseRepeats, secondsOfAnswer } from '../../limits';
import { timeText } from '../../time';
import { errorEntries, fileToldVerdict } from '../books/errorBook';
import { countedOnce, keepAnswers } from '../practice/keepAnswers';
import { isRight } from '../practice/marking';
import { answerIn, reexamineCollection, reexamineQuestion } from './reexamineBanks';

/** The service judges each answer itself, and ignores the verdict in the entry. */
function answersIn(call: Call) {
  const { userOpenid } = call.account;
  const entries = list(call.body).map(record);
  refuseRepeats(entries.map(({ queId }) => number(queId)));
  return entries.map((entry, place) => {
    if (entry.userOpenid !== userOpenid) refuse('没有权限', 403);
    const question = reexamineQuestion(entry.queId);
    const letter = answerIn(entry);
    const seconds = secondsOfAnswer(call.number('useTime'), entries.length, place);
    return {
      userOpenid,
      queId: question.id,
      question,
      letter,
      seconds,
      right: isRight({ question, letter }),
    };
  });
}

function fileErrors(call: Call): true {
  const answers = answersIn(call);
  // Entries with a session id are the answers of a redo. Others repeat the errors of a hand-in that is stored already.
  if (call.has('sessionId')) keepAnswers(call, answers);
  else
    for (const answer of answers)
      fileToldVerdict(call.records(errorEntries), { ...answer, time: timeText(call.now) });
  return true;
}

/**
 * A question that was removed from the collection in the meantime is not added again. A written answer stays as it was
 * collected, because the new one may be blank.
 */
function updateCollected(call: Call): true {
  const answers = answersIn(call);
  keepAnswers(call, answers);
  const collection = call.records(reexamineCollection);
  for (const { userOpenid, queId, letter, right } of answers) {
    const known = right === undefined ? undefined : collection.find({ userOpenid, queId });
    if (known) collection.change(known.id, { myAnswer: letter, errorNum: right ? 0 : known.errorNum + 1 });
  }
  return true;
}

const named = (call: Call) => ({ userOpenid: call.owner(), queId: call.number('queId') });

export default calls({
  'POST /api/exam/userFuShiPracticeError/answerAddBatch': countedOnce(fileErrors),
  'POST /api/exam/userFuShiPracticeCollect/updateCollectQue': countedOnce(updateCollected),

  'GET /api/exam/userFuShiPracticeError/removeByQueId': (call) => {
    const book = call.records(errorEntries);
    const known = book.find({ userOpenid: call.owner(), queId: reexamineQuestion(call.sent.queId).id });
    if (known) book.remove(known.id);
    return true;
  },

  /** The answer is 1 when the question was added, and 2 when it was there already. */
  'POST /api/exam/userFuShiPracticeCollect/collectAdd': (call) => {
    const collection = call.records(reexamineCollection);
    if (collection.find(named(call))) return 2;
    const bank = reexamineQuestion(call.sent.queId).subject;
    collection.add({
      ...named(call),
      bank,
      myAnswer: answerIn(call.sent),
      errorNum: 0,
      createTime: timeText(call.now),
    });
    return 1;
  },

  'GET /api/exam/userFuShiPracticeCollect/removeByQueId': (call) => {
    const collection = call.records(reexamineCollection);
    const known = collection.find(named(call));
    if (known) collection.remove(known.id);
    return true;
  },
});
