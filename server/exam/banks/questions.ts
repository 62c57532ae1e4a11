// The requests that look up a single question, search for questions, and report a mistake in one.
import { addOnce } from '../../attempts';
import { calls, refuse, type Call, type Handler } from '../../call';
import { counted, kind, type Stored } from '../../records';
import { timeText } from '../../time';
import { economicsBank, logicBank, mathBank, type Bank } from './banks';
import { withCollectionMarks } from '../books/collection';
import { plainText } from './plainText';
import { withStatistics } from './questionStatistics';

interface Feedback extends Stored {
  userOpenid: string;
  queId: number;
  subject: string;
  fkReason: string;
  fkRemark: string;
  createTime: string;
}

export const feedback = counted(kind<Feedback>('questionFeedback'));

/** A record can name a withdrawn question, so that one is sent as well. */
function body(call: Call, { all }: Bank) {
  // An id that this bank does not hold gives an empty list, so the result is undefined and not a
  // refusal.
  const named = all.filter(({ id }) => id === call.number('queId'));
  return withCollectionMarks(call, named)[0];
}

/**
 * An id in the request takes precedence over the words. Withdrawn questions are not found here,
 * unlike in the lookup by id.
 */
function search(call: Call, { questions }: Bank) {
  const words = call.text('question').trim().toLowerCase();
  // Every text includes the empty string, so without the check for blank words an empty search
  // would return the whole bank. Tags are stripped first, so words match only what a reader sees.
  const found = call.has('queId')
    ? questions.filter(({ id }) => id === call.number('queId'))
    : questions.filter(({ question }) => words !== '' && plainText(question).toLowerCase().includes(words));
  // The statistics are added before the fields are picked, because accuracy has to count the
  // answers judged since the samples.
  return call.page(
    withStatistics(call, found).map(({ id, subject, question, accuracy }) => ({
      id,
      subject,
      question,
      accuracy,
    })),
  );
}

const initialBanks = { queSelectLogic: logicBank, queSelectMath: mathBank, queSelect: economicsBank };

/**
 * Each handler is bound to its own bank, so an id from another bank is not found under this path.
 */
const ofEachBank = Object.entries(initialBanks).flatMap(([path, bank]): [string, Handler][] => [
  [`GET /api/exam/${path}/getQueById`, (call) => body(call, bank)],
  [`GET /api/exam/${path}/getById/:queId`, (call) => body(call, bank)],
  [`POST /api/exam/${path}/pageByItems/:page/:size`, (call) => search(call, bank)],
]);

/**
 * The additional logic path shares the lookup of the logic bank and has no search.
 */
export default calls({
  ...Object.fromEntries(ofEachBank),
  'GET /api/exam/queSelectLogicNew/getById/:queId': (call) => body(call, logicBank),

  'POST /api/exam/queFeedback/add': (call) => {
    const fkReason = call.text('fkReason');
    const fkRemark = call.text('fkRemark');
    // Both texts are required, and the refusal comes before anything is stored.
    if (!fkReason || !fkRemark) refuse('请将反馈内容填写完整哦~', 400);
    const about = { queId: call.number('queId'), subject: call.text('subject') };
    const userOpenid = call.owner();
    const createTime = timeText(call.now);
    // The record is built inside the callback, so addOnce decides whether it is written; the reply
    // is the id of the record it returns.
    return addOnce(call, feedback, { fkRemark, fkReason }, () =>
      call.records(feedback).add({ userOpenid, ...about, fkReason, fkRemark, createTime }),
    ).id;
  },
});
