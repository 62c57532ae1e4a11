/*
 * Runs the wish wall in the whole app against the test service, from typing a wish to the rows
 * that show it. The helpers open the page, read the input field and the front wish of each row,
 * and send a wish the way a student does. The tests then check where a wish lands, that a refused
 * one keeps its text, how the field is cut, when the rows move and how the steps are browsed. Each
 * test opens its own app.
 */
import { push } from '@/shell';
import { askingAs } from '@server/asking';
import { fireEvent } from '@testing-library/vue';
import { openApp, student, teacher, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it, vi } from 'vitest';

/**
 * The options come last, so a test can replace the signed-in student, for example with '' for a
 * guest.
 */
const openWall = (options?: AppOptions) =>
  openApp({ at: '/pages/interactiveAreaUGC/interactiveAreaUGC', signedIn: student, ...options });

const fieldOf = ({ screen }: App) => screen.getByLabelText<HTMLInputElement>('我的心愿');
const firstWishes = ({ screen }: App) =>
  screen.getAllByRole('list').map((row) => row.firstElementChild?.textContent);

async function wish(app: App, content: string) {
  await app.type('我的心愿', content);
  await app.tap('一键发送愿望');
}

// The wall starts with 20 wishes, 10 in each row. The first wish makes the rows 11 and 10, so the
// second goes to the other row. The third repeats the first and is not added, which leaves 22.
it("puts a wish at the front of the shorter row once, and shows other people's after a pull-down", async () => {
  const app = await openWall();
  for (const content of ['上岸', '过线', '上岸']) await wish(app, content);
  expect(outcome(app)).toBe('你的心愿已飞往2026！\n已有21位考研人在这里许愿。');
  expect(firstWishes(app)).toEqual(['林知夏 上岸', '林知夏 过线']);
  expect([app.screen.getAllByRole('listitem').length, fieldOf(app).value]).toEqual([22, '']);

  // This goes straight to the service as another user, so the open page learns of it only by
  // loading the list again.
  await askingAs(app.service, teacher)('POST /system/api/sysUgc/interactiveArea/add', {
    content: '全员上岸',
  });
  await app.shell.pullDown();
  await app.settle();
  expect(firstWishes(app)[0]).toBe('周老师 全员上岸');
});

// The columns are name, typed text, message, an optional faked reply and an optional account. The
// default account replaces undefined only, so the guest's '' stays.
it.each<[string, string, string, (() => Response)?, string?]>([
  ['risky', '加微信', '存在敏感内容，请重新输入'],
  ['blank', '  ', '请先输入心愿哦~'],
  ['not saved', '上岸', '保存失败，请稍后再试', () => Response.json({ code: 200, data: 'error' })],
  ['met by a server error', '上岸', '保存失败，请稍后再试', () => Response.json({ code: 500, data: null })],
  ["a guest's", '上岸', '请先登陆哦', undefined, ''],
])('keeps the text of a wish that is %s', async (_, content, said, reply, signedIn = student) => {
  const app = await openWall({
    signedIn,
    answer: ({ url }) => (url.includes('/add?') ? reply?.() : undefined),
  });
  await wish(app, content);
  expect([outcome(app), fieldOf(app).value]).toEqual([said, content]);
  expect(app.screen.getAllByRole('listitem')).toHaveLength(20);
});

// An emoji takes two UTF-16 units, so 14 of them have a length of 28 but count as 14 characters.
// One more fits, and a cut by length would fail here.
it('cuts the text to 15 whole characters, but not while a word is being composed', async () => {
  const app = await openWall();
  const [field, typed] = [fieldOf(app), '🎓'.repeat(14)];
  await fireEvent.update(field, typed);
  await fireEvent.compositionStart(field);
  await fireEvent.update(field, `${typed}shang'an`);
  expect(field.value).toBe(`${typed}shang'an`);
  // The value is set without an input event, so the end of the composition alone has to trigger
  // the cut from 16 characters to 15.
  field.value = `${typed}上岸`;
  await fireEvent.compositionEnd(field);
  expect(field.value).toBe(`${typed}上`);
  await fireEvent.update(field, `${typed}上了`);
  expect(field.value).toBe(`${typed}上`);
});

it('rests while a wish is typed and while the page is covered, and moves on after a refused wish', async () => {
  // The rows get a width to travel over that does not depend on a real layout.
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(4000);
  const app = await openWall();
  const row = app.screen.getAllByRole('list')[0]?.parentElement;
  // Settling first keeps late rendering from being taken for movement. A missing row would give
  // false, which the first expectation would catch.
  async function moves() {
    await app.settle();
    const before = row?.style.transform;
    await app.pass(500);
    return row?.style.transform !== before;
  }
  expect(await moves()).toBe(true);
  await app.type('我的心愿', '代考');
  expect(await moves()).toBe(false);
  await app.tap('一键发送愿望');
  expect(await moves()).toBe(true);
  await push('/pages/courseIntro/courseIntro');
  expect(await moves()).toBe(false);
  await app.userBack();
  expect(await moves()).toBe(true);
});

it('shows the configured steps in place of the built-in ones, and stops at the last', async () => {
  const stepList = [{ title: '第一步' }, { title: '第二步' }];
  const reply = () => Response.json({ code: 200, data: { context: { stepList } } });
  const app = await openWall({ answer: ({ url }) => (url.endsWith('/getById/14') ? reply() : undefined) });
  // The second tap finds no further step. Had it counted on regardless, one step back would show
  // the second step again instead of the first.
  for (const arrow of ['下一步', '下一步']) await app.tap(arrow);
  expect(app.screen.getByText('第二步')).toBeTruthy();
  await app.tap('上一步');
  expect(app.screen.getByText('第一步')).toBeTruthy();
});
