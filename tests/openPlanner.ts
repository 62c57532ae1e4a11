// The fixture of the planner's page tests.
import { newUserPlan, type PlanTask } from '@/features/planner/userPlan';
import { userPlans } from '@server/plan/userPlans';
import { openApp, type App, type AppOptions } from './openApp';
import { screenText } from './screenText';

export const owner = { userOpenid: 'qrv100005', nickName: '许念安' };
export const [monday, tuesday] = ['2026/03/09', '2026/03/10'];
export const task = (taskName: string, more: Partial<PlanTask> = {}): PlanTask => ({
  taskName,
  startTime: '08:00',
  continueTime: 30,
  taskType: 0,
  ...more,
});

/** Opens the planner on a Monday, for a student who has only these plans. */
export async function openPlanner(plans: Record<string, PlanTask[]> = {}, options: AppOptions = {}) {
  const rules: { part: string; answer: (request: Request) => Promise<Response> | Response }[] = [];
  const asked: string[] = [];
  const app: App = await openApp({
    at: '/pages/guihua/guihua',
    signedIn: '13800000005',
    records(store) {
      for (const [date, tasks] of Object.entries(plans))
        store.of(userPlans).add(newUserPlan(owner, date, tasks));
    },
    answer(request) {
      asked.push(new URL(request.url).pathname.replace('/plan/api/plan/', ''));
      const index = rules.findIndex(({ part }) => request.url.includes(part));
      return index < 0 ? undefined : rules.splice(index, 1)[0]?.answer(request);
    },
    ...options,
  });
  const stored = (planDate: string) =>
    app.service.store.of(userPlans).where({ stuOpenid: owner.userOpenid, planDate });
  const answerOnce = (part: string, answer: (typeof rules)[number]['answer']) => rules.push({ part, answer });
  return {
    ...app,
    asked,
    answerOnce,
    stored,
    storedNames: (date: string) =>
      stored(date).map(({ stuAllgoal }) => stuAllgoal.map(({ taskName }) => taskName)),
    list: () => screenText(app.screen.getByRole('region', { name: '每日任务' })),
    /** The service handles the next such request at once, but its response arrives only after `ms`. */
    delay: (part: string, ms: number) =>
      answerOnce(part, async (request) => {
        const response = await app.service.fetch(request);
        return new Promise((resolve) => setTimeout(() => resolve(response), ms));
      }),
    lose: (part: string) =>
      answerOnce(part, async (request) => {
        await app.service.fetch(request);
        throw new TypeError('The connection broke.');
      }),
    /** Covers the planner and returns to it, which makes it load again. */
    async leaveAndReturn() {
      await app.shell.push('/pages/taskMould/taskMould');
      await app.userBack();
    },
  };
}
