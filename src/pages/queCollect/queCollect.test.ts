/*
 * Runs the collection list, the review that it opens and the plain error book against a store
 * filled for one new user. open() collects the first questions of a fixed list, so ids serves as
 * the expected order on screen and in the batches. A batch holds up to ten questions and reaches
 * the review page in its queinfo argument, from which openedIds reads it back. Several tests
 * remove questions midway, because list, count and batch position must then still agree.
 */
import { collection } from '@server/exam/books/collection';
import { fireEvent } from '@testing-library/dom';
import {
  answer,
  answersIn,
  entriesIn,
  listedRows,
  logicQuestions,
  miss,
  newcomer,
  removeButtons,
  shownId,
} from '@tests/books';
import { listen } from '@tests/listen';
import { openApp, type App, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';
import { withArguments } from '@/utils/pageUrl';

const ids = logicQuestions(45).map(({ id }) => id);

/**
 * The given options are spread last, so a test can replace the page, the records or, with an
 * explicit undefined, the signed-in user.
 */
const open = (count: number, options: AppOptions = {}) =>
  openApp({
    at: '/pages/queCollect/queCollect',
    signedIn: newcomer.phone,
    records(store) {
      // The list shows the latest addition first. Adding in reverse puts ids[0] on top, so the
      // rows follow the order of ids.
      for (const queId of ids.slice(0, count).reverse())
        store.of(collection).add({ userOpenid: newcomer.userOpenid, queId });
    },
    ...options,
  });

const openedIds = ({ shell }: App) => shell.stack.value.at(-1)?.query.queinfo?.match(/\d{6}/g)?.map(Number);

it('opens one batch after the other, shuffled only within itself', async () => {
  const app = await open(12);
  const opened = [];
  for (const way of ['顺序练习', '顺序练习', '随机练习']) {
    await app.tap(way);
    // A shuffled batch has no foreseeable order, so it is sorted before the comparison. sort()
    // compares as text, which is harmless for numbers of equal length.
    opened.push(way === '随机练习' ? openedIds(app)?.sort() : openedIds(app));
    await app.userBack();
  }
  // Twelve questions make batches of 10 and 2; the third opening starts over with the first ten.
  expect(opened).toEqual([ids.slice(0, 10), ids.slice(10, 12), ids.slice(0, 10).sort()]);
});

it('keeps count, rows and batches true through removals', async () => {
  const app = await open(45);
  for (let removed = 0; removed < 30; removed++) {
    // The next rows are fetched while one is still listed, so the loop does not run out of buttons
    // before 30 removals.
    if (removeButtons().length === 1) await app.tap('加载更多');
    fireEvent.click(removeButtons()[0] ?? document);
    await app.settle();
    await app.tap('移除');
  }
  while (app.screen.queryByText('加载更多')) await app.tap('加载更多');
  expect(app.screen.getByText('共 15 题')).toBeTruthy();
  expect(listedRows()).toEqual(ids.slice(30).map((id) => `题目${id}`));
  await app.tap('顺序练习');
  expect(openedIds(app)).toEqual(ids.slice(30, 40));
});

it('records each tap at once; a wrong one enters the error book, a right one corrects nothing', async () => {
  const app = await open(2);
  // Puts the first question into the error book beforehand. Answering it correctly must leave that
  // entry at errorNum 1 and isCorrect 0.
  app.service.store.transaction(() => miss(app.service.store, logicQuestions(1)));
  await app.tap('顺序练习');
  await answer(app, 'right');
  expect(app.screen.getByText('交流评论')).toBeTruthy();
  fireEvent.keyDown(document, { key: 'ArrowRight' });
  await app.pass(500);
  await answer(app, 'wrong');
  await app.userBack();
  expect(answersIn(app).map(({ right }) => right)).toEqual([true, false]);
  expect(entriesIn(app)).toMatchObject(
    [ids[1], ids[0]].map((queId) => ({ queId, errorNum: 1, isCorrect: 0 })),
  );
});

it('goes on with the question that has moved up after a removal in the review', async () => {
  const app = await open(12);
  for (const name of ['顺序练习', '取消收藏', '确定', '答题卡', '继续练习']) await app.tap(name);
  // One of the ten in the batch was removed, which leaves 9. The other questions move up by one,
  // so ids[10] now stands at index 9; going on from index 10 would skip it.
  expect(app.screen.getByText('本组还有 9 题未作答，确定切换到下一组吗？')).toBeTruthy();
  // The page and the dialog can both have a button of this name; the last one belongs to the
  // dialog.
  fireEvent.click(app.screen.getAllByRole('button', { name: '继续练习' }).at(-1) ?? document);
  await app.settle();
  expect(shownId()).toBe(ids[10]);
  await app.userBack();
  expect(app.screen.getByText('共 11 题')).toBeTruthy();
});

it('no longer lists or counts a question that was released on its own page', async () => {
  const app = await open(2);
  fireEvent.click(app.screen.getByText(`ID ${ids[0]}`));
  await app.settle();
  await app.tap('取消收藏');
  await app.userBack();
  expect(app.screen.getByText('共 1 题')).toBeTruthy();
  expect(listedRows()).toEqual([`题目${ids[1]}`]);
});

it('leads from an empty chapter back to all', async () => {
  const { screen, tap } = await open(1);
  for (const name of ['全部章节', '综合推理']) await tap(name);
  expect(screen.getByText('该章节暂无收藏')).toBeTruthy();
  await tap('查看全部收藏');
  expect(screen.getByText('共 1 题')).toBeTruthy();
});

it('asks a guest to sign in', async () => {
  const { screen } = await open(0, { signedIn: undefined });
  expect(screen.getByText('登录后查看收藏')).toBeTruthy();
});

it.each([
  ['answerQue', { subject: '数学', type: 'quecollect' }],
  ['answerNewQue', { subject: '经综数学', type: 'quecollect' }],
  ['answerNewQue', { subject: '数学', type: 'notes' }],
])('%s refuses %o', async (page, queinfo) => {
  const { screen } = await open(0, { at: withArguments(`/pages/errorBook/${page}/${page}`, { queinfo }) });
  expect(screen.getByText('刷题参数无效，请返回列表重新进入')).toBeTruthy();
});

it('the plain error book keeps its order over the tabs and hands it to the review', async () => {
  const { bodies, answer } = listen('quePage');
  const app = await open(0, {
    at: '/pages/errorBook/errorBook',
    records: (store) => miss(store, logicQuestions(2)),
    answer,
  });
  for (const name of ['排序', '排序', '经综数学', '顺序练习']) await app.tap(name);
  // The four requests come from opening, two taps on 排序 and the change of tab, which keeps 'Asc'.
  // The empty tab has nothing to review, so 顺序练习 adds no fifth.
  expect(bodies).toMatchObject(['', 'Desc', 'Asc', 'Asc'].map((isRank) => ({ isRank })));
  expect(app.screen.getByText('暂时没有错题哦')).toBeTruthy();
  for (const name of ['管综逻辑', '顺序练习']) await app.tap(name);
  expect(app.screen.getByText('错题刷题')).toBeTruthy();
  expect(app.shell.stack.value.at(-1)?.query.queinfo).toContain('"isRank":"Asc"');
});
