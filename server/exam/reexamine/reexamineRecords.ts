// Stored practices of the interview round and the certificates: their list, their totals, and questions looked at again.
import { sum } from '@/utils/lists';
import { calls, type Call } from '../../call';
import { reexamineBanks, reexamineQuestion, sentQuestions } from './reexamineBanks';
import { answeredIn, reexamineRecord } from './reexaminePractice';
import { answeredInDraft, draftRecord, isDraftId, paperDrafts } from './schoolPapers';
import { practices, studyRecords } from '../study/studyData';

/** The caller's practices of the requested category and type, newest first. */
function askedPractices(call: Call) {
  // Practices carry the name of a bank and no category here, so the category is turned into its
  // banks first and each bank is looked up for this owner. A practice without a type counts as
  // type 0.
  const userOpenid = call.owner();
  return reexamineBanks
    .filter(({ classify }) => classify === call.text('classify'))
    .flatMap(({ name }) => studyRecords(call).practices.where({ userOpenid, bank: name }))
    .filter(({ type = 0 }) => type === call.number('type'))
    .sort((one, other) => other.id - one.id);
}

/**
 * A stored draft has no category or type of its own. draftRecord takes the category from the paper
 * and sets one fixed type, so it must run before the filter, and a request for another type gets
 * no drafts.
 */
const askedDrafts = (call: Call) =>
  call
    .records(paperDrafts)
    .where({ userOpenid: call.owner() })
    .map(draftRecord)
    .filter(({ classify, type }) => classify === call.text('classify') && type === call.number('type'));

function listed(call: Call) {
  const all = [...askedPractices(call), ...askedDrafts(call)];
  // Draft ids start at 1,000,000,001, above those of practices, so sorting by id would put every
  // draft first. The times are compared as text instead, before the page is cut.
  const page = call.page(all.sort((one, other) => other.createTime.localeCompare(one.createTime)));
  // Only a practice has a bank; a draft was converted before the merge. Clearing userAns
  // afterwards keeps the answers out of the list for both kinds.
  const records = page.records.map((stored) => ({
    ...('bank' in stored ? reexamineRecord(call, stored) : stored),
    userAns: undefined,
  }));
  return { ...page, records };
}

/** A practice of written answers alone has no rate, and does not lower the average. */
function totals(call: Call) {
  const asked = askedPractices(call);
  // A missing rate becomes an empty list and vanishes, while a rate of 0 stays: 0.5, none and 0
  // give an average of 0.25. Without any rate the average is null, not a division by zero.
  const rates = asked.flatMap(({ rate }) => rate ?? []);
  return {
    allQueNum: sum(asked.map(({ reply }) => reply.report.allQueNum)),
    avgQueRate: rates.length > 0 ? Number((sum(rates) / rates.length).toFixed(3)) : null,
  };
}

/**
 * The size of the id alone decides which table is read, so practice ids must stay below the first
 * draft id.
 */
const storedRecord = (call: Call) =>
  isDraftId(call.number('id'))
    ? draftRecord(call.owned(paperDrafts))
    : reexamineRecord(call, call.owned(practices));

const storedQuestions = (call: Call) =>
  isDraftId(call.number('doQueId'))
    ? answeredInDraft(call.owned(paperDrafts, 'doQueId'))
    : answeredIn(call, call.owned(practices, 'doQueId'));

export default calls({
  'GET /api/exam/userDoqueFuShiRecord/pageItems/:page/:size': listed,
  'GET /api/exam/userDoqueFuShiRecord/jsUserQueRateAndNum': totals,
  'GET /api/exam/userDoqueFuShiRecord/getById/:id': storedRecord,

  'GET /api/exam/queSelectReexamination/getQueListByDoQueId': (call) =>
    sentQuestions(call, storedQuestions(call)),

  'GET /api/exam/queSelectReexamination/getQueById': (call) =>
    sentQuestions(call, [reexamineQuestion(call.sent.queId)])[0],
});
