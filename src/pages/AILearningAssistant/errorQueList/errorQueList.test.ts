/*
 * Checks the list of wrongly answered questions: removing a row, loading further pages and opening
 * a question. The tests act on the page as the signed-in student and compare it with the error
 * book in the service's store, which one test also changes behind the page's back.
 */
import { errorEntries } from '@server/exam/books/errorBook';
import userEvent from '@testing-library/user-event';
import { openApp, student, type App } from '@tests/openApp';
import { expect, it } from 'vitest';
import { pages } from '@/shell';

const open = () => openApp({ at: '/pages/AILearningAssistant/errorQueList/errorQueList', signedIn: student });

async function tapFirst({ screen, settle }: App, text: string | RegExp) {
  // Many rows carry the same text, so the first match is used. `getAllByText` throws when there is
  // none.
  const [first] = screen.getAllByText(text);
  if (first) await userEvent.setup({ delay: null }).click(first);
  await settle();
}

it('skips no question on the next pages after one was removed, and corrects the total', async () => {
  const app = await open();
  const { screen, service } = app;
  const total = () => Number.parseInt(screen.getByText('错题').nextElementSibling?.textContent ?? '');
  const before = total();
  await tapFirst(app, '移除题目');
  expect(total()).toBe(before - 1);
  // The removal moves the later entries up by one. Pages counted from the old position would miss
  // an entry, and the comparison with the store below would fail.
  while (screen.queryByText('加载更多')) await tapFirst(app, '加载更多');
  const entries = service.store.of(errorEntries).where({ userOpenid: 'qrv100001', bank: '逻辑' });
  expect(screen.getAllByText(/^错误：/)).toHaveLength(
    entries.filter(({ isUserInput }) => !isUserInput).length,
  );
});

it('leaves a row that another phone has removed, and says so', async () => {
  const app = await open();
  // The entries disappear from the store without the page knowing, so its next removal finds
  // nothing to remove.
  app.service.store.of(errorEntries).removeNaming(['userOpenid'], 'qrv100001');
  await tapFirst(app, '移除题目');
  expect(app.screen.getByText('该题目已经移除')).toBeTruthy();
  expect(app.screen.getAllByText(/^错误：/)).toHaveLength(10);
});

it.each([
  ['管综逻辑', '新逻辑'],
  ['管综数学', '数学'],
])(
  'opens a question of %s with its rate as a percentage, and leads to the feedback',
  async (tab, subject) => {
    const app = await open();
    await app.tap(tab);
    await tapFirst(app, /^错误：/);
    // Two digits are required before the sign, so a rate left as a fraction, such as 0.85, does
    // not match.
    expect(app.screen.getByRole('dialog').textContent).toMatch(/正确率：\d\d(\.\d)?%/);
    await app.tap('题目/解析反馈');
    expect(pages().at(-1)?.query.subject).toBe(subject);
  },
);
