// The questions of a certificate paper. They include the solutions, so only a student who has sat the paper gets them.
import { calls, refuse } from '../../call';
import { certificatePaper } from '../../catalogue/exams/certificatePaper';
import { paperRecords } from './paperRecords';
import { sentQuestions } from '../reexamine/reexamineBanks';

export default calls({
  'GET /api/exam/paper/getKzExamQueListById': (call) => {
    const paperId = call.number('paperId');
    if (paperId !== certificatePaper.id) refuse('试卷不存在', 404);
    if (!call.records(paperRecords).find({ userOpenid: call.owner(), paperId }))
      refuse('交卷后才能查看解析', 403);
    return sentQuestions(call, certificatePaper.questions);
  },
});
