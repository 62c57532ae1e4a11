import { listen } from '@tests/listen';
import { administrator, openApp, student, teacher, type AppOptions } from '@tests/openApp';
import { expect, it, onTestFinished, vi } from 'vitest';
import { defineComponent, h } from 'vue';
import { forgetLogin } from '@/api/user';
import { routes } from '@/routes';
import { callMember, onLoad, pages } from '@/shell';
import { guardEntry } from './guardEntry';
import { noPermissionText } from './role';

/** Only administrators hold this page's key. */
const at = '/pages/systemBg/checkCorrect/checkCorrect';

/** Opens a stand-in for the page behind the guard. */
async function openTool(options: AppOptions) {
  // `loaded` records the page's load arguments, and `updateEssay` stands for a member that is
  // called from outside.
  const [loaded, updateEssay] = [vi.fn(), vi.fn()];
  const page = defineComponent((_props, { expose }) => {
    onLoad(loaded);
    expose({ updateEssay });
    return () => h('p', '待审核的作业');
  });
  for (const route of routes.filter(({ route }) => route === at)) {
    // The route object is shared by the tests, so its `load` is replaced for one test and restored
    // when that ends.
    const load = vi.spyOn(route, 'load').mockResolvedValue({ default: guardEntry(page, route) });
    onTestFinished(() => load.mockRestore());
  }
  return { ...(await openApp({ at: `${at}?id=7`, ...options })), loaded, updateEssay };
}

// `undefined` opens the app with nobody signed in.
it.each([teacher, student, undefined])('refuses %s and does not load the page', async (signedIn) => {
  const { screen, loaded } = await openTool({ signedIn });
  expect(screen.getByText(noPermissionText)).toBeTruthy();
  expect(loaded).not.toHaveBeenCalled();
});

it('admits a holder of the key who has never opened the back office, and passes arguments and members on', async () => {
  const { loaded, updateEssay } = await openTool({ signedIn: administrator });
  expect(loaded).toHaveBeenCalledExactlyOnceWith({ id: '7' });
  // The top page is the guard's wrapper, so the call arrives only if the guard forwards the
  // members of the page inside.
  callMember(pages().at(-1), 'updateEssay');
  expect(updateEssay).toHaveBeenCalledOnce();
});

it('offers a retry, not the refusal, when the role could not be loaded', async () => {
  // The answer reads this flag at each request, so clearing it lets the retry succeed within the
  // same opened app.
  let isDown = true;
  const { answer } = listen('role/getById', () => (isDown ? new Response('', { status: 502 }) : undefined));
  const { screen, tap } = await openTool({ signedIn: administrator, answer });
  expect(screen.queryByText(noPermissionText)).toBeNull();
  isDown = false;
  await tap('重新加载');
  expect(screen.getByText('待审核的作业')).toBeTruthy();
});

it('keeps the page over an ended login, and closes it for an account without the key', async () => {
  const { screen, settle, switchAccount, loaded } = await openTool({ signedIn: administrator });
  forgetLogin({ hasEnded: true });
  await settle();
  await switchAccount(administrator);
  expect(screen.getByText('待审核的作业')).toBeTruthy();
  // Still one load after signing in again: the page was kept rather than opened anew, so what it
  // held is not lost.
  expect(loaded).toHaveBeenCalledOnce();

  // A different account is judged by its own role, even though the page was already open.
  await switchAccount(teacher);
  expect(screen.getByText(noPermissionText)).toBeTruthy();
});

it.each([student, undefined])('keeps %s out of the back office', async (signedIn) => {
  const { screen } = await openApp({ at: '/pages/systemBg/systemBg', signedIn });
  expect(screen.getByText(noPermissionText)).toBeTruthy();
  expect(screen.queryByText('教师认证')).toBeNull();
});
