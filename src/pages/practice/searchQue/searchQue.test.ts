/*
 * Uses the search page as a student does: choose a bank, type a keyword, search and open a result.
 * The tests check which request each keyword leads to, and which results stay on the screen when
 * replies are late, lost or no longer wanted.
 */
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

const found = (id: number, more: object = {}) =>
  Response.json({
    code: 200,
    data: { records: [{ id, subject: '数学', question: `<p>第${id}题</p>`, ...more }] },
  });

const openSearch = (answer?: AppOptions['answer']) =>
  openApp({ at: '/pages/practice/searchQue/searchQue', signedIn: student, answer });

const field = '题目关键字或题目ID';

// Full-width digits and the wide space around them end up as a normal id. A keyword that begins
// with a digit is cut to its leading whole number, so 12.5 asks for question 12 and 3个人 for
// question 3. Other words are searched as text, and here the bank also needs its course type.
it.each([
  ['1234', '管综逻辑', 'queSelectLogic/pageByItems/1/10', { queId: 1234 }],
  [' １２３４　', '管综逻辑', 'queSelectLogic/pageByItems/1/10', { queId: 1234 }],
  ['12.5', '管综数学', 'queSelectMath/pageByItems/1/8', { queId: 12 }],
  ['3个人', '管综逻辑', 'queSelectLogic/pageByItems/1/10', { queId: 3 }],
  ['极限', '经综数学', 'queSelect/pageByItems/1/10', { question: '极限', courseType: '396经济类联考' }],
])('looks for %s in %s', async (keyword, bank, path, body) => {
  const asked: Request[] = [];
  const { type, tap } = await openSearch((request) => {
    if (!request.url.includes('pageByItems')) return undefined;
    asked.push(request.clone());
    return found(1);
  });
  await tap(bank);
  // Choosing a bank without a keyword sends nothing.
  expect(asked).toEqual([]);
  await type(field, keyword);
  await tap('查找');
  expect(asked.map(({ url }) => url.split('/api/exam/')[1])).toEqual([path]);
  expect(await asked[0]?.json()).toEqual(body);
});

it('shows the results of the bank that was asked last, whatever comes later', async () => {
  const { screen, type, tap, pass } = await openSearch(({ url }) => {
    // This reply comes after 3000 ms, when the mathematics bank has already been asked and has
    // answered. The 4000 ms below let it arrive, and its question 1 must not appear.
    if (url.includes('queSelectLogic'))
      return new Promise((resolve) => setTimeout(() => resolve(found(1)), 3000));
    return url.includes('queSelectMath') ? found(2) : undefined;
  });
  await type(field, '题');
  await tap('查找');
  await tap('管综数学');
  await pass(4000);
  expect(screen.getAllByText(/题目ID/).map((id) => id.textContent)).toEqual(['题目ID：2']);
});

it('keeps the results of another bank when the next one fails, and opens them where they belong', async () => {
  let isLost = false;
  const app = await openSearch(({ url }) => {
    if (!url.includes('pageByItems')) return undefined;
    return isLost ? Promise.reject(new Error('lost')) : found(7, { accuracy: 0.6666 });
  });
  await app.tap('经综数学');
  await app.type(field, '题');
  await app.tap('查找');
  // From here on the requests fail, so the change of bank finds nothing new and the earlier
  // results stay on the screen beside the offer to retry.
  isLost = true;
  await app.tap('管综逻辑');
  await app.pass(3000);
  expect(app.screen.getByText('更新失败，点击重试')).toBeTruthy();

  await app.tap(/题目ID：7/);
  // The subject comes from the question found, not from the bank that is selected now. The
  // accuracy of 0.6666 is passed on as a percentage with one decimal, 66.7.
  const queinfo = {
    queId: 7,
    accuracy: 66.7,
    subject: '数学',
    isUserInput: 0,
    pagePath: 'searchQue',
    examTag: 0,
  };
  expect(outcome(app)).toBe(`pages/examList/easyErrorQue/easyErrorQue queinfo=${JSON.stringify(queinfo)}`);
});

it('asks for a keyword, and never says that nothing was found without one', async () => {
  const { screen, type, tap } = await openSearch(({ url }) =>
    url.includes('pageByItems') ? found(1) : undefined,
  );
  expect(screen.queryByText('暂无题目')).toBeNull();
  await type(field, '题');
  await tap('查找');
  // Deletes the only character, so the change of bank that follows has no keyword and the page
  // shows its hint again.
  await type(field, '{Backspace}');
  await tap('管综数学');
  expect(screen.getByText('输入关键字或题目ID开始查找')).toBeTruthy();
});
