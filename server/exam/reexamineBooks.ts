// The error book and the collection of the interview round and the certificates. The errors lie with those of all banks.
import { list, record } from '@/api/read';
import { calls, refuse, type Call } from '../call';
import { timeText } from '../time';
import { errorEntries, fileVerdict } from './errorBook';
import { isRight } from './marking';
import { answerIn, reexamineCollection, reexamineQuestion } from './reexamineBanks';

/** Each answer is judged here, whatever its entry says of it. */
function fileErrors(call: Call): true {
  const { userOpenid } = call.account;
  for (const entry of list(call.body).map(record)) {
    if (entry.userOpenid !== userOpenid) refuse('没有权限', 403);
    const question = reexamineQuestion(entry.queId);
    const letter = answerIn(entry);
    const verdict = { queId: question.id, letter, right: isRight({ question, letter }) };
    fileVerdict(call.records(errorEntries), { userOpenid, ...verdict, time: timeText(call.now) });
  }
  return true;
}

const named = (call: Call) => ({ userOpenid: call.owner(), queId: call.number('queId') });

export default calls({
  'POST /api/exam/userFuShiPracticeError/answerAddBatch': fileErrors,

  /** 1: added; 2: it was there already. */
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
