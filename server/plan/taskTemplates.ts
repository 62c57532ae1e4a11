// What a student makes her tasks from: the fixed templates, her own task history, and the recommended plans.
import { planTaskTypes } from '@/features/planner/planSchedule';
import { readRecommendedPlan, type TaskHistoryEntry } from '@/features/planner/taskTemplate';
import { calls, refuse, type Call } from '../call';
import { recommendedPlans, taskTemplates } from '../catalogue/taskTemplates';
import { counted, kind } from '../records';
import { sampleTaskHistory } from '../samples/planner/planner';

const taskHistory = counted(
  kind<TaskHistoryEntry>('stuTaskHis', sampleTaskHistory, [['stuOpenid', 'taskName', 'taskType']]),
);

/** The history forgets its oldest names, because a search reads all of them. */
const mostEntries = 2000;

/** The page of those tasks whose name contains the searched text. */
const searched = <Entry extends { taskName: string }>(call: Call, entries: Entry[]) =>
  call.page(entries.filter(({ taskName }) => taskName.includes(call.text('taskName').trim())));

export default calls({
  'GET /api/plan/sysTask/page/:page/:size': (call) =>
    searched(
      call,
      taskTemplates.filter(({ taskType }) => taskType === call.number('taskType')),
    ),

  'GET /api/plan/stuTaskHis/page/:page/:size': (call) => {
    const entries = call.records(taskHistory);
    const page = searched(call, entries.pick({ stuOpenid: call.owner('stuOpenid') }, ['taskName']));
    return { ...page, records: entries.whole(page.records) };
  },

  'POST /api/plan/stuTaskHis/add': (call) => {
    const identity = {
      stuOpenid: call.owner('stuOpenid'),
      taskName: call.text('taskName').trim() || refuse('请输入计划名称', 400),
      taskType: call.number('taskType'),
    };
    if (!(identity.taskType in planTaskTypes)) refuse('任务类型有误', 400);
    const entries = call.records(taskHistory);
    // A known entry is stored anew, so that it becomes the newest.
    const known = entries.find(identity);
    if (known) entries.remove(known.id);
    for (const { id } of entries.newest({ stuOpenid: identity.stuOpenid }, 1, mostEntries - 1))
      entries.remove(id);
    return entries.add({ ...identity, taskId: call.number('taskId'), taskIcon: call.text('taskIcon') }).id;
  },

  'DELETE /api/plan/stuTaskHis/removeById/:id': (call) => {
    const entry = call.records(taskHistory).get(call.number('id')) ?? refuse('记录不存在', 404);
    call.mustOwn(entry.stuOpenid);
    return call.records(taskHistory).remove(entry.id);
  },

  'GET /api/plan/xuebaPlan/listWithStatus': () => recommendedPlans.map((plan) => readRecommendedPlan(plan)),

  'GET /api/plan/xuebaPlanDetails/getAllByXbplanId/:id': (call) => {
    const plan = recommendedPlans.find(({ id }) => id === call.number('id')) ?? refuse('计划不存在', 404);
    return plan.days.map((stuAllgoal) => ({ stuAllgoal }));
  },
});
