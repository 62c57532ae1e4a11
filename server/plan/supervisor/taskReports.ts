// The reports that the app sends when a task has been worked on. Results come from the service's own records, never
// from the figures in a report.
import { questionTypes } from '@/features/supervisor/dayTask';
import { calls, refuse } from '../../call';
import { paperRecords } from '../../exam/papers/paperRecords';
import { latestAnswersTo, mainDayOf } from '../../exam/study/studyData';
import { finishTask, taskOf } from './plans';

export default calls({
  // The hand-in has finished the task already, so this report only learns whether that is so.
  'POST /api/aiSupervisor/dayTask/updateQueTaskData': (call) =>
    taskOf(call, call.number('id'), call.number('sort'), questionTypes).result !== undefined,

  'POST /api/aiSupervisor/dayTask/updateExamTaskData': (call) => {
    const [planId, sort] = [call.number('id'), call.number('sort')];
    const { paperId = 0, result } = taskOf(call, planId, sort, ['mock_exam']);
    if (result) return true;
    const sat = call.records(paperRecords).find({ userOpenid: call.owner(), paperId });
    const { id, userOpenid, userAns, answerResult } = sat ?? refuse('考试记录不存在', 404);
    const sitting = {
      useTime: Math.round(answerResult.elapsedSeconds / 60),
      queNum: answerResult.answeredNum,
      rightNum: answerResult.rightNum,
      doqueRecordId: id,
    };
    // The exam may have been handed in later than it was taken, and this report may come later still.
    const questions = userAns.map(({ queId }) => ({ id: queId }));
    const given = latestAnswersTo(call, userOpenid, questions);
    finishTask(call, planId, sort, sitting, mainDayOf([...given.values()]));
    return true;
  },
});
