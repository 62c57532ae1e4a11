// The proofreading of the mathematics bank. Its results are records beside the bank, so no response to a student can
// carry a remark.
import { checkStates, withOpinions, type ProofQuestion } from '@/features/staff/proofreading';
import { calls, refuse, versioned, type Call } from '../../call';
import { kind } from '../../records';
import { sampleChecks } from '../../samples/practice/proofreading';
import { mathBook } from './mathBook';
import { plainText } from './plainText';

export interface Check extends Pick<ProofQuestion, 'id' | 'oneCheck' | 'oneRemark'> {
  queId: number;
  /** The attempt that changed the remarks last, and the remarks before it. */
  lastAttempt?: { sessionId: string; oneRemark: string };
}

const checks = kind<Check>('mathCheck', sampleChecks, ['queId']);

/** What a proofreader changes in a question, for `refuseOutdated`. */
const verdictOn = ({ oneCheck, oneRemark }: Pick<ProofQuestion, 'oneCheck' | 'oneRemark'>) =>
  versioned({ oneCheck, oneRemark });

const textFilters = ['pointCode', 'bookQueNo', 'chapter', 'section', 'examPoints'] as const;

function isAskedFor(call: Call, question: ProofQuestion): boolean {
  const contains = (text: string, field: string) =>
    text.toLowerCase().includes(call.text(field).toLowerCase());
  const equals = (value: number | undefined, field: string) =>
    !call.has(field) || value === call.number(field);
  return (
    equals(question.oneCheck, 'oneCheck') &&
    equals(question.id, 'queId') &&
    equals(question.bookPage, 'bookPage') &&
    textFilters.every((field) => contains(question[field], field)) &&
    contains(plainText(question.question), 'question')
  );
}

function pageOfQuestions(call: Call) {
  call.staff('queCheck');
  const checkOf = new Map(
    call
      .records(checks)
      .where()
      .map((check) => [check.queId, check]),
  );
  const all = mathBook.map((question) => {
    const { oneCheck = checkStates.pending, oneRemark = '' } = checkOf.get(question.id) ?? {};
    return { ...question, oneCheck, oneRemark };
  });
  const page = call.page(all.filter((question) => isAskedFor(call, question)));
  return { ...page, records: page.records.map((question) => ({ ...question, ...verdictOn(question) })) };
}

/**
 * Stores a proofreader's verdict. The app sends the remarks as it last read them, extended by the new opinion. Only
 * the opinions that are new here are taken, so a page that was loaded earlier cannot drop somebody else's. A retry
 * replaces the opinion of its first attempt, because the proofreader may have corrected it meanwhile.
 */
export function proofread(call: Call): true {
  call.staff('queCheck');
  const queId = call.number('id');
  const oneCheck = call.number('oneCheck');
  if (!mathBook.some(({ id }) => id === queId)) refuse('题目不存在', 404);
  if (oneCheck !== checkStates.faulty && oneCheck !== checkStates.sound) refuse('没有这种核查状态', 400);
  const records = call.records(checks);
  const before =
    records.find({ queId }) ?? records.add({ queId, oneCheck: checkStates.pending, oneRemark: '' });
  const sessionId = call.text('sessionId');
  const firstAttempt =
    sessionId && before.lastAttempt?.sessionId === sessionId ? before.lastAttempt : undefined;
  if (!firstAttempt) call.refuseOutdated(verdictOn(before));
  const { oneRemark } = firstAttempt ?? before;
  records.change(before.id, {
    oneCheck,
    oneRemark: withOpinions(oneRemark, call.text('oneRemark')),
    lastAttempt: { sessionId, oneRemark },
  });
  return true;
}

export default calls({ 'POST /api/exam/queSelectMath/pageByQueCheck/:page/:size': pageOfQuestions });
