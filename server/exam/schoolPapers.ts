// The past papers of the interview round and the certificates. A student hands each in once, as a practice; until then
// the service keeps one draft of it, which counts for nothing.
import { list, number, record, type Json } from '@/api/read';
import { reexamineCategory, schoolExamTypes } from '@/questions/bank/reexamineSubjects';
import { parsed } from '@/questions/reexamine/question';
import { calls, refuse, refuseForGood, type Call } from '../call';
import { kind, type Stored } from '../records';
import { schoolPapers, type SchoolPaper } from '../samples/schoolPapers';
import { sentQuestions } from './reexamineBanks';
import { keepReexaminePractice } from './reexaminePractice';
import { studyRecords } from './studyData';

interface PaperDraft extends Stored {
  userOpenid: string;
  schoolExamId: number;
  userAns: Json[];
}

/**
 * Owner and paper together identify a draft or a hand-in. The pair is passed whole as a search
 * condition and spread into new drafts, so a field added here would narrow every lookup.
 */
type Sitting = Pick<PaperDraft, 'userOpenid' | 'schoolExamId'>;

/** The sample student has begun the second paper. */
const samples = (): PaperDraft[] =>
  schoolPapers.slice(1, 2).map(({ id, questions }) => ({
    id: 1,
    userOpenid: 'qrv100001',
    schoolExamId: id,
    userAns: questions
      .slice(0, 2)
      .map(({ id: queId, queType, rightAnswer }) => ({ queId, queType, userAnswer: rightAnswer })),
  }));

export const paperDrafts = kind<PaperDraft>('schoolPaperDraft', samples, ['userOpenid']);

const handedIn = (call: Call, sitting: Sitting) => studyRecords(call).practices.find(sitting);

/**
 * The practice is looked up first, so a hand-in wins over a draft. The id belongs to a practice
 * when isFinish is 2 and to a draft when it is 1; null means that the paper has not been begun.
 */
function recordOf(call: Call, sitting: Sitting) {
  const practice = handedIn(call, sitting);
  if (practice) return { ...sitting, id: practice.id, isFinish: 2 };
  const draft = call.records(paperDrafts).find(sitting);
  return draft ? { ...draft, isFinish: 1 } : null;
}

function listPapers(call: Call) {
  const userOpenid = call.owner();
  const isAsked = ({ classify }: SchoolPaper) =>
    schoolExamTypes[reexamineCategory(classify)] === call.number('examType');
  // The questions are left out of each row, and the student's record of the paper is put in.
  return call.page(
    schoolPapers.filter(isAsked).map(({ questions, ...paper }) => ({
      ...paper,
      doqueRecordReexaminationDao: recordOf(call, { userOpenid, schoolExamId: paper.id }),
    })),
  );
}

function paperQuestions(call: Call) {
  const paper = schoolPapers.find(
    ({ school, year, classify }) =>
      school === call.text('school') && year === call.number('year') && classify === call.text('classify'),
  );
  // A school, year and category that match no paper give an empty list and no refusal.
  return sentQuestions(call, paper?.questions ?? []);
}

/** Whose work a sent record is, on which paper, and its answers. */
function readWork(call: Call, sent: Json): { sitting: Sitting; userAns: Json[] } {
  const { userOpenid } = call.account;
  if (sent.userOpenid !== userOpenid) refuse('没有权限', 403);
  const paper = schoolPapers.find(({ id }) => id === number(sent.schoolExamId)) ?? refuse('试卷不存在', 404);
  const userAns = list(parsed(sent.userAns)).map(record);
  const isOfPaper = ({ queId }: Json) => paper.questions.some(({ id }) => id === number(queId));
  // An empty list passes this check, so a draft without answers is accepted.
  if (!userAns.every(isOfPaper)) refuse('作答记录与试卷不符', 400);
  return { sitting: { userOpenid, schoolExamId: paper.id }, userAns };
}

/** One that comes late leaves the hand-in as it is, and is told its id. */
function keepDraft(call: Call): number {
  const { sitting, userAns } = readWork(call, call.sent);
  const drafts = call.records(paperDrafts);
  const known = recordOf(call, sitting);
  // Only an open draft is changed, and only in its answers: B followed by C leaves one draft with
  // C under the same id. After a hand-in neither branch writes anything, and with nothing known a
  // draft is added.
  if (known?.isFinish === 1) drafts.change(known.id, { userAns });
  return (known ?? drafts.add({ ...sitting, userAns })).id;
}

function keepPaper(call: Call) {
  // The answers are checked here but not used; keepReexaminePractice takes the work from the call
  // itself.
  const { sitting } = readWork(call, call.record('userDoqueRecordReexaminationDao'));
  // This must come before the drafts are removed and the practice is kept, or a second hand-in
  // would be stored beside the first.
  if (handedIn(call, sitting)) refuseForGood('这份试卷已提交，可在做题记录中查看');
  const drafts = call.records(paperDrafts);
  for (const { id } of drafts.where(sitting)) drafts.remove(id);
  return { doqueId: keepReexaminePractice(call).id };
}

/**
 * Handing in runs inside call.once because keepPaper refuses a second run: a phone that repeats
 * its request would otherwise get a refusal for work that was stored. Repeating a draft just
 * writes the same answers again.
 */
export default calls({
  'POST /api/exam/paperExaminationSchoolQue/pageByUserOpenid/:page/:size': listPapers,
  'GET /api/exam/paperExaminationSchoolQue/queryAllQuesByItems': paperQuestions,
  'POST /api/exam/userDoqueFuShiRecord/addSchoolExamRecord': keepDraft,
  'POST /api/exam/userDoqueFuShiRecord/saveBrushSchoolExamData': (call) => call.once(() => keepPaper(call)),
});
