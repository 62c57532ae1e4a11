/*
 * Drives `useLoaded` inside a rendered component, with a fake `fetch` whose promises the tests
 * settle by hand and in whatever order they choose. Each call of `fetch` adds a function to
 * `replies`, and `reply` settles the call at that index. The load started before each test is
 * therefore call 0.
 */
import { PlatformFailure } from '@/platform/failure';
import { storage } from '@/platform/storage';
import { render } from '@testing-library/vue';
import { nextTick, ref } from 'vue';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useLoaded } from './loaded';
import { Refusal } from './refusal';

let loaded: ReturnType<typeof useLoaded<string>>;
let replies: ((outcome: string | Error) => void)[];
let account: string;
const tab = ref('');

const fetch = () =>
  new Promise<string>((resolve, reject) => {
    replies.push((outcome) => (outcome instanceof Error ? reject(outcome) : resolve(outcome)));
  });

async function reply(call: number, outcome: string | Error) {
  replies[call]?.(outcome);
  // Lets `load` continue after its `await` before the test looks at the result.
  await nextTick();
}

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  [replies, account, tab.value] = [[], 'u1', '推荐'];
  vi.spyOn(storage, 'get').mockImplementation((key) =>
    key === 'user' ? JSON.stringify({ userOpenid: account }) : undefined,
  );
  render({
    setup() {
      loaded = useLoaded(fetch, '加载失败', { key: () => tab.value });
      return () => null;
    },
  });
  void loaded.load();
});

afterEach(() => void vi.restoreAllMocks());

it('takes only the newest reply, and gives it to the key that it was asked for', async () => {
  void loaded.load();
  tab.value = '数学';
  await reply(1, 'new');
  await reply(0, 'old');
  // The reply went to the tab that was chosen when `load` began, so the new tab still has no slot
  // and counts as loading.
  expect(loaded.shown.value).toEqual({ phase: 'loading' });
  tab.value = '推荐';
  expect(loaded.value.value).toBe('new');
});

// Both the code and the words decide. A 404 with its own message rules out a retry, but with an
// empty one the screen's words are shown, and the button stays. A message that contains "重试" keeps
// it too.
it.each([
  [new PlatformFailure('request:fail'), { because: '加载失败', recovery: 'retry' }],
  [new Refusal('正在维护', { code: 500 }), { because: '正在维护', recovery: 'retry' }],
  [new Refusal('记录不存在', { code: 404 }), { because: '记录不存在', recovery: 'none' }],
  [new Refusal('', { code: 404 }), { because: '加载失败', recovery: 'retry' }],
  [new Refusal('系统繁忙，请重试', { code: 400 }), { because: '系统繁忙，请重试', recovery: 'retry' }],
  [new Refusal('请先登录', { code: 28004 }), { because: '请先登录', recovery: 'signIn' }],
])('keeps the last good value beside %s', async (error, failure) => {
  await reply(0, 'good');
  void loaded.load();
  await reply(1, error);
  expect([loaded.value.value, loaded.failure.value, loaded.loading.value]).toEqual(['good', failure, false]);
});

it('shows nothing of one account to the next, and asks again for that one', async () => {
  await reply(0, 'first');
  void loaded.load();
  // Nothing announces this switch. `load` finds it when reply 1 arrives, drops that reply and asks
  // again, which is call 2.
  account = 'u2';
  await reply(1, 'first, late');
  expect(loaded.value.value).toBeUndefined();
  await reply(2, 'second');
  expect(loaded.value.value).toBe('second');
});
