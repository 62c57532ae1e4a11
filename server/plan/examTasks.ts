// Exams that the study supervisor's day plan asked for: the app reports each once it is handed in.
import { calls, refuse } from '../call';
import { paperRecords } from '../exam/papers/paperRecords';
import { kind, type Stored } from '../records';

interface ExamTask extends Stored {
  userOpenid: string;
  /** The day plan, and the task's place in it. */
  dayTask: number;
  sort: number;
  taskType: string;
  /** In minutes. */
  useTime: number;
  queNum: number;
  /** From 0 to 1. */
  rightRate: number;
  doqueRecordId: number;
}

const examTasks = kind<ExamTask>('examTask');

export default calls({
  'POST /api/aiSupervisor/dayTask/updateExamTaskData': (call) => {
    const { userOpenid } = call.account;
    const task = {
      userOpenid,
      dayTask: call.number('id') || refuse('任务不存在', 404),
      sort: call.number('sort'),
    };
    const doqueRecordId = call.number('doqueRecordId');
    if (doqueRecordId && call.records(paperRecords).get(doqueRecordId)?.userOpenid !== userOpenid) {
      refuse('考试记录不存在', 404);
    }
    const result = {
      taskType: call.text('taskType'),
      useTime: call.number('useTime'),
      queNum: call.number('queNum'),
      rightRate: call.number('rightRate'),
      doqueRecordId,
    };
    const known = call.records(examTasks).find(task);
    if (known) call.records(examTasks).change(known.id, result);
    else call.records(examTasks).add({ ...task, ...result });
    return true;
  },
});
