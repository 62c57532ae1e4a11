/*
 * Times five ranking requests over 10,000 stored answers, then one direct read of the same
 * answers. It reports the milliseconds by throwing, so the test fails on every run.
 */
import { it } from 'vitest';
import { askingAs } from '../asking';
import { createService } from '../service';
import { kind } from '../records';
it('times', async () => {
  const service = createService({ now: () => new Date('2026-03-09T13:00+08:00') });
  const ask = askingAs(service, '13800000001');
  const go = () =>
    ask('GET /exam/api/exam/studyRecord/rankTodayLearnTimeOrQueNum', { type: 1, studyDate: '2026-03-09' });
  // Untimed and before the answers exist, so that what only a first request does stays out of the
  // times.
  await go();
  const a = service.store.of(kind<any>('answer'));
  // Answer 200 goes to the first user again, which gives 200 users 50 answers each.
  for (let i = 0; i < 10000; i++)
    a.add({
      userOpenid: 'qrv1000' + (i % 200),
      practice: i,
      bank: '逻辑',
      queId: i % 333,
      letter: 'A',
      right: true,
      seconds: 30,
      day: '2026-03-09',
    });
  const t = [];
  for (let i = 0; i < 5; i++) {
    const s = performance.now();
    await go();
    t.push(performance.now() - s);
  }
  const s = performance.now();
  a.where({ day: '2026-03-09' });
  throw new Error('TIMES ' + t.map(Math.round) + ' reading all: ' + (performance.now() - s));
});
