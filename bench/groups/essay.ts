// The correction editor: how long a teacher waits for it, and how quickly it follows the keyboard in a long essay.
import { storeLogin, teacher, type App } from '../../e2e/browser';
import { median, ms, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';

const desk = '/pages/systemBg/myCorrect/myCorrect';
const waitingJob = 'button.job:has-text("作业ID:s8")';
const editor = '.ProseMirror';

export default { title: 'Correcting an essay', measure } satisfies Group;

/** Runs in the page: the time from the next key until the frame after it has been painted. */
const nextKeyShown = () =>
  new Promise<number>((resolve) => {
    addEventListener(
      'keydown',
      ({ timeStamp }) =>
        requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - timeStamp))),
      { capture: true, once: true },
    );
  });

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([]);
  const { page } = phone;
  await storeLogin(phone, app, teacher);
  await page.goto(`${app.address}/#${desk}`);
  await page.waitForSelector(waitingJob);
  await page.waitForTimeout(2000);
  const opened = await phone.tap(waitingJob, editor);

  await page.locator(editor).first().focus();
  // One paragraph is the worst case, because the browser lays all of it out again for each key.
  await page.keyboard.insertText('及早准备，能够降低决策的成本。'.repeat(200));
  await page.waitForTimeout(1000);
  const keys: number[] = [];
  for (const key of 'essay') {
    const [shown] = await Promise.all([
      page.evaluate(nextKeyShown),
      page.waitForTimeout(300).then(() => page.keyboard.press(key)),
    ]);
    keys.push(shown);
  }
  await phone.close();
  return [
    ms('from the tap on a job to its editors', opened, 2000),
    ms('a typed character shows in an essay of 3,000', median(keys), 50),
  ];
}
