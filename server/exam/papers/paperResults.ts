// The results of a paper: its record, its report, everybody's scores, and its questions for the review.
import { isSubjective } from '@/questions/bank/question';
import { grouped, sum } from '@/utils/lists';
import { accounts } from '../../accounts';
import { calls, refuse, type Call } from '../../call';
import { candidateOf, paperOf } from '../../catalogue/exams/papers';
import { truePaperNamed } from '../../catalogue/exams/truePapers';
import { withCollectionMarks } from '../books/collection';
import { choicePoints } from './mockMarking';
import { described, startedPaper } from './mockPapers';
import { comparedBy, rankOf, standings } from './paperRanks';
import { paperRecords, withoutAnswers, type PaperRecord } from './paperRecords';

/** The record that the request names, or undefined if it was deleted. Another student's record is refused. */
function named(call: Call, name = 'id'): PaperRecord | undefined {
  const sat = call.records(paperRecords).get(call.number(name));
  if (sat) call.mustOwn(sat.userOpenid);
  return sat;
}

function whole({ certificate, ...sat }: PaperRecord) {
  if (!certificate) return sat;
  const { userAns, ...result } = certificate;
  return { ...sat, userAns, answerResult: { ...sat.answerResult, ...result } };
}

const pointsOf = (those: { score: number }[]) => sum(those.map(({ score }) => score));

function report(call: Call, sat: PaperRecord) {
  const paper = paperOf(sat.paperId);
  const rows = sat.userAns.map((answer, queNo) => ({ ...answer, queNo }));
  const written = rows.filter(isSubjective);
  const objective = rows
    .filter((row) => !isSubjective(row))
    .map((row, place) => ({ ...row, isRight: (sat.selData?.[place] ?? row.score) > 0 }));
  const isMarked = sat.isCorrect === 1;
  const { questions, totalScore } = paper ?? truePaperNamed(sat.paperName) ?? { questions: [] };
  const rankByChoices = rankOf(call, sat, 'selectScore');
  return {
    ...withoutAnswers(sat),
    examRank: rankOf(call, sat).examRank,
    selectRank: rankByChoices.examRank,
    // This counts everybody who sat the exam, so that neither rank can exceed it.
    examUserNums: rankByChoices.examUserNums,
    userGetScore: sat.paperScore,
    totalScore: isMarked ? totalScore : choicePoints(questions),
    overallScore: isMarked && written.length > 0 ? pointsOf(written) : null,
    zgtScore: pointsOf(written),
    // Here it tells whether score and rank count the written answers, not whether some were handed in.
    overallIsUp: Number(isMarked),
    ansPdf: paper ? described(paper, call.now).ansPdf : '',
    mathList: objective.filter(({ subject }) => subject === '数学'),
    logicList: objective.filter(({ subject }) => subject !== '数学'),
    writeList: written,
  };
}

/** The national pass mark for accounting, as a share of the full score. */
const passShare = 0.51;

function distribution(call: Call) {
  const sat = named(call, 'testId');
  const paper = sat && paperOf(sat.paperId);
  if (!paper) return undefined;
  const by = comparedBy(sat);
  const scores = standings(call, paper, by)
    .map((one) => one[by])
    .reverse();
  const points = by === 'paperScore' ? paper.totalScore : choicePoints(paper.questions);
  return {
    scatterList: grouped(scores, String).map(([score, those]) => [Number(score), those.length]),
    userScore: sat.paperScore,
    commonPeople: scores.filter((score) => score === sat.paperScore).length,
    aline: Math.round(passShare * points),
  };
}

function faceOf(call: Call, userOpenid: string) {
  const { nickName = '', avatar = '' } = call.records(accounts).find({ userOpenid }) ?? {};
  return { userNickName: nickName, avatar };
}

/** The caller finds the same place here as in her report, so both compare everybody by the same score. */
function ranking(call: Call) {
  const paper = startedPaper(call);
  const { userOpenid } = call.account;
  const own = call.records(paperRecords).find({ userOpenid, paperId: paper.id });
  const by = own ? comparedBy(own) : 'paperScore';
  const hasWritten = paper.questions.some(isSubjective);
  return standings(call, paper, by)
    .slice(0, 50)
    .map((one) => ({
      ...('userOpenid' in one ? faceOf(call, one.userOpenid) : candidateOf(one.sample)),
      paperScore: one[by],
      overallIsUp: hasWritten ? Number(by === 'paperScore') : undefined,
    }));
}

/** The questions include their solutions, so only a student who has sat the paper gets them. */
function reviewedQuestions(call: Call) {
  const userOpenid = call.owner();
  const paper = startedPaper(call);
  if (!call.records(paperRecords).find({ userOpenid, paperId: paper.id })) refuse('交卷后才能查看解析', 403);
  return withCollectionMarks(call, paper.questions);
}

/** The student's record of a paper or, if they have not sat it yet, the paper itself. */
function examInfo(call: Call) {
  const paper = startedPaper(call);
  const sat = call.records(paperRecords).find({ userOpenid: call.owner(), paperId: paper.id });
  if (!sat) return { isAnswerExam: false, paperInfo: described(paper, call.now) };
  return { isAnswerExam: true, examType: sat.examType, testId: sat.id, answerResult: sat.answerResult };
}

export default calls({
  'GET /api/exam/userTest/getUserPaperExamInfo': examInfo,
  'GET /api/exam/userTest/getById/:id': (call) => {
    const sat = named(call);
    return sat && { ...whole(sat), ...rankOf(call, sat) };
  },
  'GET /api/exam/userTest/getUserTestDetailById/:id': (call) => {
    const sat = named(call);
    return sat && report(call, sat);
  },
  'GET /api/exam/userTest/getPaperUserData': distribution,
  'GET /api/exam/userTest/list50UpDataByPaperId': ranking,
  'GET /api/exam/link/getExamQueListById': reviewedQuestions,
});
