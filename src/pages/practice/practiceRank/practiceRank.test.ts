/*
 * Opens the ranking page and compares the rows of its two boards, by answered questions and by
 * study time, with what the service replied. The tests cover a full board, an empty one, late
 * replies and failed ones. An answer function returns undefined for the requests that it does not
 * handle itself.
 */
import { openApp, student, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';

const openRanks = (answer?: AppOptions['answer']) =>
  openApp({ at: '/pages/practice/practiceRank/practiceRank', signedIn: student, answer });

type Board = '做题量排行榜' | '学习时长排行榜';

/** Returns the texts of a ranking's rows. The last one is the student's own. */
const rows = (board: Board) =>
  [...document.querySelectorAll(`[aria-label="${board}"] tr`)]
    .slice(1)
    .map(({ children }) => [...children].map((cell) => cell.textContent.trim()).join(' '));

/**
 * The values fall from 99 by one per student. `from` changes only the number in the names, so that
 * two rankings can be told apart on the screen.
 */
const others = (count: number, value: string, from = 1) =>
  Array.from({ length: count }, (_, at) => ({
    userOpenid: `u${at}`,
    nickName: `同学${from + at}`,
    [value]: 99 - at,
  }));
const ranked = (data: unknown) => Response.json({ code: 200, data });

it('shows eleven students and the own place', async () => {
  const [first, ...rest] = others(20, 'queNum');
  const { screen } = await openRanks(({ url }) => {
    if (!url.includes('rankToday')) return undefined;
    // Type 1 is the study time. This text instead of a list means that there is no ranking yet, so
    // that board shows a notice and the place as 300+.
    if (url.includes('type=1')) return ranked('当天不存在');
    const me = { userOpenid: 'qrv100001', rank: 57, queNum: 3 };
    // The own entry comes first with its real rank, followed by twenty others in order. A name of
    // six characters stays whole, and one of seven is cut to six plus asterisks.
    return ranked([
      me,
      { ...first, nickName: '一二三四五六' },
      { ...rest[0], nickName: '一二三四五六七' },
      ...rest.slice(1),
    ]);
  });
  const board = rows('做题量排行榜');
  // Eleven others and the own row make twelve. The eleventh student has 99 - 10 = 89.
  expect(board).toHaveLength(12);
  expect([board[0], board[1], board[10], board[11]]).toEqual([
    '1 一二三四五六 99',
    '2 一二三四五六*** 98',
    '11 同学11 89',
    '57 林知夏 3',
  ]);
  expect(rows('学习时长排行榜')).toEqual(['排名更新中', '300+ 林知夏 0']);
  expect(screen.getByRole('img', { name: '第57名' })).toBeTruthy();
});

it('never shows the places of another period', async () => {
  const { tap, pass } = await openRanks(({ url }) => {
    if (url.includes('rank7Days'))
      return new Promise((resolve) =>
        setTimeout(() => resolve(ranked(others(1, 'sevenDaysQueNum', 7))), 1000),
      );
    return url.includes('rankToday') ? ranked(others(1, 'queNum')) : undefined;
  });
  await tap('近7天学习排行榜');
  expect(rows('做题量排行榜')).toEqual(['加载中', '-- 林知夏 --']);
  // Leaves the seven-day board before its reply arrives after 1000 ms. The reply then comes in
  // during the 2000 ms that pass, and must not replace today's rows.
  await tap('今日学习排行榜');
  await pass(2000);
  expect(rows('做题量排行榜')[0]).toBe('1 同学1 99');
  await tap('近7天学习排行榜');
  await pass(2000);
  expect(rows('做题量排行榜')[0]).toBe('1 同学7 99');
});

it.each([
  ['is lost', () => Promise.reject(new Error('lost'))],
  ['is refused', () => Response.json({ code: 500, msg: '加载失败，请重试' })],
])('knows no place on a board whose reply %s, and loads that one again', async (_, fail) => {
  let isLost = true;
  // Only the study time request fails, so the other board has to keep its rows.
  const { tap } = await openRanks(({ url }) => (isLost && url.includes('type=1') ? fail() : undefined));
  expect(rows('做题量排行榜').length).toBeGreaterThan(2);
  expect(rows('学习时长排行榜')).toEqual([expect.stringMatching(/^加载失败/), '-- 林知夏 --']);
  isLost = false;
  await tap('重新加载');
  expect(rows('学习时长排行榜').length).toBeGreaterThan(2);
});
