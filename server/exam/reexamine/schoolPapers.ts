// The past papers of the interview round and the certificates. A student hands each in once, as a practice; until then
// the service keeps one draft of it, which is listed among the records and counts for nothing.
import { list, number, record, type Json } from '@/api/read';
import { reexamineCategory, schoolExamTypes } from '@/questions/bank/reexamineSubjects';
import { userAns } from '@/questions/reexamine/handedIn';
import { courseMarking, markAnswers } from '@/questions/reexamine/marking';
import { alignReexamineAnswers, readReexamineQuestion } from '@/questions/reexamine/question';
import { REEXAMINE_RECORD_TYPES } from '@/questions/reexamine/records';
import { nested } from '@/utils/json';
import { calls, refuse, refuseForGood, versioned, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { schoolPapers, type SchoolPaper } from '../../catalogue/exams/schoolPapers';
import { timeText } from '../../time';
import { sentQuestions } from './reexamineBanks';
import { keepReexaminePractice } from './reexaminePractice';
import { studyRecords } from '../study/studyData';

interface PaperDraft extends Stored {
  userOpenid: string;
  schoolExamId: number;
  userAns: Json[];
  /** When it was last left. */
  createTime: string;
}

type Sitting = Pick<PaperDraft, 'userOpenid' | 'schoolExamId'>;

/**
 * Drafts and practices are read by the same requests, so their ids must differ. New drafts continue from the sample's
 * id.
 */
const firstDraftId = 1_000_000_001;

export const isDraftId = (id: number): boolean => id >= firstDraftId;

/** The sample student has begun the second paper. */
const samples = (now: Date): PaperDraft[] =>
  schoolPapers.slice(1, 2).map(({ id, questions }) => ({
    id: firstDraftId,
    createTime: timeText(now),
    userOpenid: 'qrv100001',
    schoolExamId: id,
    userAns: questions
      .slice(0, 2)
      .map(({ id: queId, queType, rightAnswer }) => ({ queId, queType, userAnswer: rightAnswer })),
  }));

export const paperDrafts = kind<PaperDraft>('schoolPaperDraft', samples, ['userOpenid']);

const paperOf = (schoolExamId: number) =>
  schoolPapers.find(({ id }) => id === schoolExamId) ?? refuse('试卷不存在', 404);

/** The questions of the draft's paper, each with the `userAnswer` that it has so far. */
export function answeredInDraft(draft: PaperDraft) {
  const { questions } = paperOf(draft.schoolExamId);
  const answered = alignReexamineAnswers(questions.map(readReexamineQuestion), draft.userAns);
  return questions.map((question, place) => ({ ...question, userAnswer: answered[place]?.userAnswer }));
}

/** A draft as the record pages read it: without a time and a result. */
export function draftRecord(draft: PaperDraft) {
  const { paperName, classify, questions } = paperOf(draft.schoolExamId);
  return {
    ...draft,
    recordName: paperName,
    subject: questions[0]?.subject,
    classify,
    type: REEXAMINE_RECORD_TYPES.真题套卷,
    isFinish: 1,
    userAns: userAns(markAnswers(answeredInDraft(draft).map(readReexamineQuestion), courseMarking.rule)),
    queNum: questions.length,
    queRate: 0,
  };
}

const handedIn = (call: Call, sitting: Sitting) => studyRecords(call).practices.find(sitting);

const listedDraft = (draft: PaperDraft) => versioned({ ...draft, isFinish: 1 });

function recordOf(call: Call, sitting: Sitting) {
  const practice = handedIn(call, sitting);
  if (practice) return { ...sitting, id: practice.id, isFinish: 2 };
  const draft = call.records(paperDrafts).find(sitting);
  return draft ? listedDraft(draft) : null;
}

function listPapers(call: Call) {
  const userOpenid = call.owner();
  const isAsked = ({ classify }: SchoolPaper) =>
    schoolExamTypes[reexamineCategory(classify)] === call.number('examType');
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
  return sentQuestions(call, paper?.questions ?? []);
}

/** Reads the owner, the paper and the answers from a sent record, and checks them. */
function readWork(call: Call, sent: Json): { sitting: Sitting; answers: Json[] } {
  const { userOpenid } = call.account;
  if (sent.userOpenid !== userOpenid) refuse('没有权限', 403);
  const paper = paperOf(number(sent.schoolExamId));
  const answers = list(nested(sent.userAns)).map(record);
  const isOfPaper = ({ queId }: Json) => paper.questions.some(({ id }) => id === number(queId));
  if (!answers.every(isOfPaper)) refuse('作答记录与试卷不符', 400);
  return { sitting: { userOpenid, schoolExamId: paper.id }, answers };
}

/** Nothing replaces a hand-in, and a phone that has other answers must know that they are not stored. */
function refuseHandedIn(call: Call, sitting: Sitting): void {
  const before = handedIn(call, sitting);
  if (before)
    refuseForGood('这份试卷已在别处提交，本机的答案没有包括在内', { stored: { doqueId: before.id } });
}

function keepDraft(call: Call): number {
  const { sitting, answers } = readWork(call, call.sent);
  refuseHandedIn(call, sitting);
  const news = { userAns: answers, createTime: timeText(call.now) };
  const drafts = call.records(paperDrafts);
  const known = drafts.find(sitting);
  if (!known) return drafts.add({ ...sitting, ...news }).id;
  call.refuseOutdated(listedDraft(known));
  drafts.change(known.id, news);
  return known.id;
}

function keepPaper(call: Call) {
  const { sitting } = readWork(call, call.record('userDoqueRecordReexaminationDao'));
  refuseHandedIn(call, sitting);
  const drafts = call.records(paperDrafts);
  for (const { id } of drafts.where(sitting)) drafts.remove(id);
  return { doqueId: keepReexaminePractice(call).id };
}

export default calls({
  'POST /api/exam/paperExaminationSchoolQue/pageByUserOpenid/:page/:size': listPapers,
  'GET /api/exam/paperExaminationSchoolQue/queryAllQuesByItems': paperQuestions,
  'POST /api/exam/userDoqueFuShiRecord/addSchoolExamRecord': keepDraft,
  'POST /api/exam/userDoqueFuShiRecord/saveBrushSchoolExamData': (call) => call.once(() => keepPaper(call)),
});
