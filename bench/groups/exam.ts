// A mock exam of sixty questions, half of them full of formulas: how long the student waits for it.
import { signIn, type App } from '../../e2e/browser';
import { pageUrl } from '../../src/utils/pageUrl';
import { counted, kB, ms, type Group, type Row } from '../rows';
import { openSlowPhone } from '../slowPhone';

/** A test of mathematics and logic that the sample student has not sat. */
const details = pageUrl('/pages/examList/examDetails/examDetails', { exam: { id: 1012, name: '阶段测试' } });
const sheet = pageUrl('/pages/examList/answerSheet/answerSheet', { exam: { id: 1042 } });
const count = 60;

const begin = 'button:text("在线考试")';
const settled = '.question:not(.settling)';
const first = `[aria-label="第1题"] ${settled}`;
const option = '[aria-label="第1题"] .option';
const chosen = `${option}[aria-pressed="true"]`;
const letter = '[aria-label="第1题，选项B"]';
const bubbled = `${letter}[aria-pressed="true"]`;
const second = '.track[style*="(-100%)"]';

export default { title: 'In a mock exam of 60 questions with formulas', measure } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([chosen, second]);
  const { page } = phone;
  await signIn(phone, app);
  await page.evaluate((url) => (location.hash = url), details);
  await page.waitForSelector(begin);
  // A student reads about the paper first.
  await page.waitForTimeout(2000);
  const start = await phone.tap(begin, first);

  await page.waitForTimeout(1000);
  const answer = await phone.tap(option, chosen);
  // The answer can be looked at for half a second.
  const next = (await phone.painted(second)) - (await phone.painted(chosen)) - 500;

  const readTo = async (last: number) => {
    for (let at = await place(); at < last; at += 1) {
      await page.keyboard.press('ArrowRight');
      // A locator, because the handle that waitForSelector returns would keep the slide in memory.
      await page.locator(`[aria-label="第${at + 1}题"]:not([inert]) ${settled}`).waitFor();
    }
    await page.waitForTimeout(500);
    return phone.held();
  };
  const place = async () => Number(/ (\d+)\//.exec((await page.textContent('span.place')) ?? '')?.[1]);
  const before = await readTo(10);
  const after = await readTo(count);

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
    kB('memory kept from question 10 to question 60', after.bytes - before.bytes, 500),
    counted('elements kept from question 10 to question 60', after.nodes - before.nodes, 0),
  ];
}
