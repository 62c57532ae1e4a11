// The study supervisor: how long the service takes to make today's plan for a member who has studied for a year.
// The year has to be written into the database, so this group runs a service of its own in the same process.
import { askingAs } from '../../server/asking';
import { bankOfQuestion } from '../../server/exam/banks/banks';
import { studyRecords } from '../../server/exam/study/studyData';
import { dayPlans } from '../../server/plan/supervisor/plans';
import { createService } from '../../server/service';
import { DateAddDay, formatTime1, formatTime2 } from '../../src/utils/dateUtils';
import { ms, type Group, type Row } from '../rows';

export default { title: 'The study supervisor', measure } satisfies Group;

async function measure(): Promise<Row[]> {
  const now = new Date();
  const service = createService({ now: () => now });
  const { store } = service;
  store.transaction(() => {
    store.all();
    const [plans, { answers }] = [store.of(dayPlans), studyRecords(service)];
    const samples = plans.where();
    const year = Array.from({ length: 365 }, (_, index) => samples[index % samples.length] ?? []).flat();
    for (const [index, plan] of year.entries()) {
      const day = formatTime2(DateAddDay(now, index - 365));
      plans.add({ ...plan, day });
      for (const queId of plan.tasks.flatMap(({ queIds }) => queIds)) {
        const bank = bankOfQuestion(queId)?.name ?? '';
        answers.add({
          userOpenid: plan.userOpenid,
          bank,
          queId,
          letter: 'A',
          right: false,
          seconds: 60,
          day,
          arrivedOn: day,
        });
      }
    }
  });
  const ask = askingAs(service, '13800000001');
  const start = performance.now();
  const { data } = await ask('GET /plan/api/aiSupervisor/dayTask/generateDayTask', {
    planDate: formatTime1(now),
  });
  const time = performance.now() - start;
  store.close();
  if (!data) throw new Error('The service made no plan.');
  return [ms('making today’s plan after a year of study', time, 100)];
}
