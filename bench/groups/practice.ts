// A practice of a hundred questions, each with formulas: how long the student waits for it.
import { practiceUrl } from '../../e2e/steps/practiceUrl';
import { signIn, type App } from '../../e2e/browser';
import { median, ms, type Group, type Row } from '../rows';
import { openSlowPhone, type SlowPhone } from '../slowPhone';

const practice = practiceUrl(100);

const questions = Array.from({ length: 100 }, (_, at) => ({
  id: 900_001 + at,
  subject: '数学',
  queType: '单选题',
  question: String.raw`<p>设数列 $\{a_n\}$ 满足 $a_1=${at}$，$a_{n+1}=\frac{2a_n+${at}}{3}$，$S_n=\sum_{k=1}^{n}a_k$，求 $\lim_{n\to\infty}\frac{S_n}{n}$。</p>`,
  selectA: String.raw`$\frac{${at}}{2}$`,
  selectB: String.raw`$\sqrt{${at}}$`,
  selectC: String.raw`$${at}+\ln 2$`,
  selectD: String.raw`$\frac{a^{${at}}}{b+1}$`,
  selectE: '以上均不对',
}));

const answers = 5;

const option = (number: number) => `.slide[aria-label="第${number}题"] .option`;
const slideAfter = (number: number) => `.track[style*="(-${number}00%)"]`;
const restored = `[aria-label="第${answers + 1}题"] .question:not(.settling)`;
const card = '[role="dialog"] .cells';
const goOn = '.dialog-confirm';

export default { title: 'In a practice of 100 questions with formulas', measure } satisfies Group;

async function measure(app: App): Promise<Row[]> {
  const phone = await openSlowPhone([option(1), card, goOn, restored]);
  const { page } = phone;
  await page.addInitScript(answerBatch, questions);
  await signIn(phone, app);
  await page.evaluate((url) => (location.hash = url), practice);
  await phone.painted(option(1));
  await page.waitForTimeout(1000);

  const times = [];
  for (let number = 1; number <= answers; number += 1) times.push(await answerQuestion(phone, number));
  const openCard = await phone.tap('[aria-label="答题卡"]', card);

  // The browser keeps compiled scripts only once it has started the app from its files.
  await page.reload();
  await phone.painted(goOn);
  await page.reload();
  const asked = await phone.painted(goOn);
  const shown = await phone.tap(goOn, restored);
  await phone.close();
  return [
    ms('from a tap to the marked answer', median(times.map(({ marked }) => marked)), 50),
    ms('until the next question is painted', median(times.map(({ next }) => next)), 100),
    ms('from a tap to the answer card', openCard, 100),
    ms('from a start of the app to the resumed question', asked + shown, 2000),
  ];
}

/**
 * Runs in the page, and answers the request for the questions. While Playwright answers requests, the browser keeps no files, but a
 * phone that has the app has its files too.
 */
function answerBatch(data: object[]): void {
  const fetch = window.fetch.bind(window);
  window.fetch = (input, init) =>
    input instanceof Request && input.url.endsWith('/brushQueApp')
      ? Promise.resolve(Response.json({ code: 200, data }))
      : fetch(input, init);
}

async function answerQuestion(phone: SlowPhone, number: number) {
  const chosen = `${option(number)}[aria-pressed="true"]`;
  await phone.page.evaluate((wanted) => window.notes.lookFor(wanted), slideAfter(number));
  const marked = await phone.tap(option(number), chosen);
  const tapped = (await phone.painted(chosen)) - marked;
  // The answer can be looked at for half a second.
  const next = (await phone.painted(slideAfter(number))) - tapped - 500;
  await phone.page.waitForTimeout(1000);
  return { marked, next };
}
