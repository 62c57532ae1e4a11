// A mock exam's statistics for staff. They are calculated from the standings for every request.
import type { PaperStatistics } from '@/features/staff/staffViews';
import { isSubjective } from '@/questions/bank/question';
import { sum } from '@/utils/lists';
import { calls, type Call } from '../../call';
import { startedPaper } from './mockPapers';
import { standings } from './paperRanks';
import { paperRecords } from './paperRecords';

function statistics(call: Call): PaperStatistics {
  call.staff('examData');
  const paper = startedPaper(call);
  const takers = standings(call, paper, 'selectScore');
  const scores = standings(call, paper, 'paperScore').map(({ paperScore }) => paperScore);
  const choices = paper.questions.filter((question) => !isSubjective(question));

  // The sample candidates have scores but no answers. Their points are spread over the questions by accuracy.
  const samples = takers.filter((taker) => 'sample' in taker);
  const expectedScore = sum(choices.map(({ accuracy, score }) => accuracy * score));
  const scale = sum(samples.map(({ selectScore }) => selectScore)) / expectedScore;
  const rightAnswers = call
    .records(paperRecords)
    .where({ paperId: paper.id })
    .flatMap(({ userAns }) => userAns)
    .filter(({ score }) => score > 0);

  return {
    testCount: takers.length,
    maxScore: scores.at(0),
    minScore: scores.at(-1),
    avgScore: scores.length > 0 ? Math.round((10 * sum(scores)) / scores.length) / 10 : undefined,
    selData: choices.map(
      ({ key, accuracy }) =>
        Math.min(samples.length, Math.round(accuracy * scale)) +
        rightAnswers.filter((answer) => answer.key === key).length,
    ),
  };
}

/** Neither ranks nor statistics are stored, so there is nothing to do but to check the right and the paper. */
function recompute(call: Call): true {
  call.staff('examData');
  startedPaper(call);
  return true;
}

export default calls({
  'GET /api/exam/paper/wechat/getMockExamData/:paperId': statistics,
  'GET /api/exam/paper/calMockExamData/:paperId': recompute,
  'GET /api/exam/userTest/calPaperRankByOverallIsUp': recompute,
});
