// A practice of a hundred questions, each with formulas: how long the student waits for it.
import { pageUrl } from '../src/utils/pageUrl';
import { signIn, type App } from '../e2e/browser';
import { openSlowPhone } from './slowPhone';

const practice = pageUrl('/pages/practice/answerQue/answerQue', {
  queinfo: {
    courseType: '管理类联考',
    subject: '数学',
    chapter: '数列',
    section: '',
    queTypeId: 41,
    pageSize: 100,
  },
});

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

const first = '.slide[aria-label="第1题"] .option';
const chosen = `${first}[aria-pressed="true"]`;
const second = '.track[style*="(-100%)"]';
const restored = '[aria-label="第2题"] .question:not(.settling)';
const card = '[role="dialog"] .cells';
const goOn = '.dialog-confirm';

export async function measurePractice(app: App) {
  const phone = await openSlowPhone([first, chosen, second, card, goOn, restored]);
  const { page } = phone;
  await signIn(phone, app);
  await page.route('**/brushQueApp', (route) => route.fulfill({ json: { code: 200, data: questions } }));
  await page.evaluate((url) => (location.hash = url), practice);
  await phone.painted(first);
  await page.waitForTimeout(1000);

  const answer = await phone.tap(first, chosen);
  const tapped = (await phone.painted(chosen)) - answer;
  // The answer can be looked at for half a second.
  const next = (await phone.painted(second)) - tapped - 500;
  await page.waitForTimeout(1000);
  const openCard = await phone.tap('[aria-label="答题卡"]', card);

  // While requests are answered here, the browser keeps no files; the app's own are on a phone that has it.
  await page.unrouteAll();
  await page.reload();
  await phone.painted(goOn);
  await page.reload();
  const asked = await phone.painted(goOn);
  const shown = await phone.tap(goOn, restored);
  await phone.close();
  return { answer, next, card: openCard, start: asked + shown };
}
