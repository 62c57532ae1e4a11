// What the app still holds after the student has paged through a mock exam of 55 questions.
import type { App } from '../../e2e/browser';
import { counted, kB, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';
import { beginExam, settled } from './exam';

export default { title: 'From question 10 to question 55 of a mock exam', measure, runs: 1 } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  // The JIT compiler is off, because the code that it compiles over time would count as a leak.
  const phone = await openSlowPhone([], ['--js-flags=--jitless']);
  const { page } = phone;
  await beginExam(phone, app);

  let place = 1;
  const readTo = async (last: number) => {
    for (; place < last; place += 1) {
      await page.keyboard.press('ArrowRight');
      // A locator, because the handle that waitForSelector returns would keep the slide in memory.
      await page.locator(`[aria-label="第${place + 1}题"]:not([inert]) ${settled}`).waitFor();
    }
    await page.waitForTimeout(500);
    return phone.held();
  };
  const before = await readTo(10);
  const after = await readTo(55);
  await phone.close();
  return [
    kB('memory kept', after.bytes - before.bytes, 500),
    counted('elements kept', after.nodes - before.nodes, 0),
  ];
}
