/*
 * Covers the pop-up from its daily count to its dialog. The rule is tested as a plain function
 * over a series of starts, and the rest in the opened app, where no showing is stored beforehand.
 */
import { openApp } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { fireEvent } from '@testing-library/vue';
import { expect, it, vi } from 'vitest';
import { showOnceMore, type Showings } from './popUp';

// The five starts fall on the 9th, twice, then the 10th, 12th and 13th. With a limit of 3 the last
// one rests because 3 < 3 is false; days without a start do not count.
it.each([
  ['without an end', 0, ['shown 0', '-', 'shown 0', 'shown 0', 'shown 0']],
  ['for three days', 3, ['shown 1', '-', 'shown 2', 'shown 3', '-']],
])('shows once a day, %s', (_, showNum, expected) => {
  let showings: Showings | undefined;
  const starts = ['2026-03-09', '2026-03-09', '2026-03-10', '2026-03-12', '2026-03-13'].map((today) => {
    const next = showOnceMore(showings, showNum, today);
    // A refused start leaves the record as it was, just as the app writes to storage only for a
    // showing.
    showings = next ?? showings;
    return next ? `shown ${next.showNum}` : '-';
  });
  expect(starts).toEqual(expected);
});

it('leads to its target, and is gone', async () => {
  const app = await openApp();
  await app.pass(400);
  await vi.dynamicImportSettled();
  // The test reports the picture as loaded by hand before it uses the dialog.
  await fireEvent.load(app.screen.getByAltText('推荐活动'));
  await app.tap('查看活动');
  expect(outcome(app)).toBe('pages/teach/courseMultipleDetail/courseMultipleDetail id=155 showBtn=1');
  await app.userBack();
  expect(app.screen.queryByRole('dialog')).toBeNull();
});

it('is closed by Escape once its picture is there', async () => {
  const { screen, pass } = await openApp();
  await pass(400);
  await vi.dynamicImportSettled();
  await fireEvent.load(screen.getByAltText('推荐活动'));
  await fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(screen.queryByRole('dialog')).toBeNull();
});

it('never writes over what the app itself keeps', async () => {
  // The key "token" belongs to the app, so isPopSign has to refuse it before anything is stored.
  const popUp = { id: 1, popImgUrl: '/a.png', goType: 'kefu', goPath: '#', showNum: 0, popSign: 'token' };
  const app = await openApp({
    answer: ({ url }) => (url.includes('getAppPop') ? Response.json({ code: 200, data: popUp }) : undefined),
  });
  await app.pass(400);
  await vi.dynamicImportSettled();
  expect(app.screen.queryByAltText('推荐活动')).toBeNull();
  await app.tap('规划');
  // Had the showing been written under "token", the student would no longer be asked to log in.
  expect(outcome(app)).toContain('请先登陆');
});
