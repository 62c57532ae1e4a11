// A mock exam of 55 questions, half of them full of formulas: how long the student waits for it.
import { signIn, type App } from '../../e2e/browser';
import { pageUrl } from '../../src/utils/pageUrl';
import { ms, type Group, type Row } from '../rows';
import { openSlowPhone, type SlowPhone } from '../slowPhone';

/** A test of mathematics and logic that the sample student has not sat. */
const details = pageUrl('/pages/examList/examDetails/examDetails', { exam: { id: 1012, name: '阶段测试' } });
const sheet = pageUrl('/pages/examList/answerSheet/answerSheet', { exam: { id: 1042 } });

const begin = 'button:text("在线考试")';
export const settled = '.question:not(.settling)';
const first = `[aria-label="第1题"] ${settled}`;
const option = '[aria-label="第1题"] .option';
const chosen = `${option}[aria-pressed="true"]`;
const letter = '[aria-label="第1题，选项B"]';
const bubbled = `${letter}[aria-pressed="true"]`;
const second = '.track[style*="(-100%)"]';

export default { title: 'In a mock exam of 55 questions with formulas', measure } satisfies Group;

/** Signs in and begins the exam. Resolves with the time from the tap to the first question. */
export async function beginExam(phone: SlowPhone, app: App): Promise<number> {
  const { page } = phone;
  await signIn(phone, app);
  await page.evaluate((url) => (location.hash = url), details);
  await page.waitForSelector(begin);
  // A student reads about the paper first.
  await page.waitForTimeout(2000);
  return phone.tap(begin, first);
}

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([chosen, second]);
  const { page } = phone;
  const start = await beginExam(phone, app);

  await page.waitForTimeout(1000);
  const answer = await phone.tap(option, chosen);
  // The answer can be looked at for half a second.
  const next = (await phone.painted(second)) - (await phone.painted(chosen)) - 500;

  await page.evaluate((url) => (location.hash = url), sheet);
  await page.waitForSelector(letter);
  await page.waitForTimeout(1000);
  const bubble = await phone.tap(letter, bubbled);
  await phone.close();
  return [
    ms('from the tap to the first question', start, 2000),
    ms('from a tap to the marked answer', answer, 100),
    ms('until the next question is painted', next, 100),
    ms('until a letter on the bubble sheet is filled', bubble, 100),
  ];
}
