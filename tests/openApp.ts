// Opens a page as a student has it: the real shell, the local service in process, a storage of its own, a clock to turn.
//
//   const { screen, tap, pass } = await openApp({ at: '/pages/practice/searchQue/searchQue', signedIn: student });
//   await tap('搜索');
//   expect(screen.getByText('没有找到相关题目')).toBeTruthy();
//
// Every function waits until nothing is loading any more, so a test needs no waiting of its own.
import type { RecordStore } from '@server/records';
import { createService, isServiceAddress, type Service } from '@server/service';
import { render } from '@testing-library/vue';
import { isInaccessible, screen } from '@testing-library/dom';
import userEvent from '@testing-library/user-event';
import { onTestFinished, vi } from 'vitest';
import { loginChanged } from '@/api/user';
import { clearDialogs } from '@/platform/dialogs';
import { useTransport } from '@/platform/http';
import { beforeRestart } from '@/platform/runtime';
import { resetDevice, setDevice } from '@/platform/simulated/device';
import { useSocketTransport } from '@/platform/sockets';
import { installStore, openStore, withExpiry, type StorageKey, type StoredValues } from '@/platform/storage';
import { routes } from '@/routes';
import { createShell, memoryAddress, type Shell } from '@/shell';
import { readDate } from '@/utils/dateUtils';
import { diskWork } from './disk';
import { socketsTo } from './sockets';

export const student = '13800000001';
export const teacher = '13800000002';
export const administrator = '13800000003';

/** What the service takes as SMS code in tests. */
export const smsCode = '246810';

export interface AppOptions {
  /** The page's address with its arguments; the home tab when left out. */
  at?: string;
  /** The addresses of the pages that were open below that one when the student reloaded it. */
  below?: string[];
  /** The phone's and the service's time at the start, in China: "2026-03-09 08:05". */
  now?: string;
  /** What the storage holds before the app starts. */
  stored?: Partial<StoredValues>;
  /** Changes what the service holds, its samples, before the app starts: (store) => store.of(notices).add({ … }). */
  records?: (store: RecordStore) => unknown;
  /** The phone number of a sample account. */
  signedIn?: string;
  /** What is different on this phone: { network: 'none' }, { permissions: { camera: 'refused' } }. */
  device?: Parameters<typeof setDevice>[0];
  /**
   * Answers a call in the service's place; undefined leaves it to the service. A promise is a reply that comes later, or
   * never: nothing waits for it, so let the time go by that it takes.
   */
  answer?: (request: Request) => Response | Promise<Response> | undefined;
}

export interface App {
  screen: typeof screen;
  shell: Shell;
  service: Service;
  /** `openStore(storeName)` is the storage as a second window has it. */
  storeName: string;
  /** Lets the time go by, in ms, for at most 24 days. */
  pass: (ms: number) => Promise<void>;
  /** Taps the control with this name, or else this text. */
  tap: (name: string | RegExp) => Promise<void>;
  /** Types into the field with this label, in place of what stands there. */
  type: (label: string | RegExp, text: string) => Promise<void>;
  /** Presses the phone's back key. */
  userBack: () => Promise<void>;
  /** Replaces the login with that of this sample account while the pages stay open, as a second window can. */
  switchAccount: (phone: string) => Promise<void>;
  /** Ends every page and opens what the address bar shows, as a reload does. */
  reload: () => Promise<void>;
  /** Breaks every open socket, as a tunnel does. */
  dropSockets: () => Promise<void>;
  /** Makes the line of every open socket dead without closing it, as a change from Wi-Fi to mobile data can. */
  killSockets: () => void;
  /** Whether the app has started itself anew; a test's window can't, so the old pages stay. */
  restarted: () => boolean;
  /** Waits until no page, chunk or reply is on its way and the disk has nothing to do. */
  settle: () => Promise<void>;
}

export async function openApp({
  at,
  below,
  now = '2026-03-09 08:05',
  stored = {},
  records,
  signedIn,
  device = {},
  answer,
}: AppOptions = {}): Promise<App> {
  // The rest stays real: the storage's disk would stand still with faked immediates.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
    now: readDate(now),
  });

  setDevice(device);

  const service = createService({ smsCode });
  service.store.transaction(() => records?.(service.store));

  let running = 0;
  let ended = 0;
  async function underWay<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    running += 1;
    try {
      return await Promise.resolve().then(work);
    } finally {
      running -= 1;
      ended += 1;
    }
  }

  // Every request to the service passes here, also one that a test has held back and sends itself. A page may hide a
  // failed request, so one without a handler is logged as an error, which fails the test.
  const { fetch } = service;
  service.fetch = (request) =>
    underWay(async () => {
      const response = await fetch(request);
      const { pathname } = new URL(request.url);
      // A missing file is answered with 404 too, but not with JSON.
      const isJson = response.headers.get('Content-Type')?.includes('json');
      if (response.status === 404 && isJson && isServiceAddress(pathname))
        console.error(`The service has no handler for ${request.method} ${pathname}.`);
      return response;
    });

  useTransport(async (request) => {
    const given = answer?.(request);
    return given instanceof Promise ? given : underWay(() => given ?? service.fetch(request));
  });

  let restarted = false;
  beforeRestart(() => {
    restarted = true;
    return new Promise(() => {});
  });

  const storeName = crypto.randomUUID();
  const store = withExpiry(await openStore(storeName));
  installStore(store);
  const session = signedIn ? service.signIn(signedIn) : undefined;
  const values: Partial<StoredValues> = {
    ...(session && { token: session.token, user: JSON.stringify(session.user) }),
    ...stored,
  };
  for (const key of Object.keys(values) as StorageKey[]) {
    const value = values[key];
    if (value !== undefined) store.set(key, value);
  }

  const sockets = socketsTo(
    service,
    () => store.get('token') ?? '',
    (act) => void underWay(act),
  );
  useSocketTransport(sockets.open);

  const address = memoryAddress(at, below);
  const shell = createShell({ routes, address });
  render(shell.root);

  // A response may open a page, which loads its code and sends requests. So this waits for a round without activity.
  async function settle() {
    const endedWork = () => ended + diskWork.ended;
    let before;
    do {
      before = { ended: endedWork(), stack: shell.stack.value };
      await shell.idle();
      await new Promise(setImmediate);
    } while (
      running + diskWork.running > 0 ||
      endedWork() > before.ended ||
      shell.stack.value !== before.stack
    );
  }

  onTestFinished(async () => {
    await shell.stop();
    clearDialogs();
    resetDevice();
    await settle();
    await store.close();
    service.close();
    vi.useRealTimers();
  });

  const user = userEvent.setup({ delay: null, pointerEventsCheck: 0 });
  await settle();

  return {
    screen,
    shell,
    service,
    storeName,
    settle,
    restarted: () => restarted,
    async reload() {
      await shell.relaunch(address.read());
      await settle();
    },
    async pass(ms) {
      await settle();
      const onEnd = vi.fn();
      setTimeout(onEnd, ms);
      // The clock stands still while a reply is on its way, because what it brings may start the next timer.
      while (!onEnd.mock.lastCall) {
        await vi.advanceTimersToNextTimerAsync();
        await settle();
      }
    },
    async tap(name) {
      await user.click(control(name));
      await settle();
    },
    async type(label, text) {
      const field = screen.getByLabelText(label);
      await user.clear(field);
      await user.type(field, text);
      await settle();
    },
    async switchAccount(phone) {
      const { token, user } = service.signIn(phone);
      store.set('token', token);
      store.set('user', JSON.stringify(user));
      loginChanged();
      await settle();
    },
    async dropSockets() {
      sockets.dropAll();
      await settle();
    },
    killSockets: sockets.killAll,
    async userBack() {
      await shell.userBack();
      await settle();
    },
  };
}

function control(name: string | RegExp): HTMLElement {
  // jsdom works for seconds on the names of all controls of a big page; most are called what stands in them.
  const written = screen
    .queryAllByText(name)
    .filter((text) => text.closest('button') && !isInaccessible(text));
  if (written.length === 1 && written[0]) return written[0];
  const named = screen.queryAllByRole('button', { name });
  return named.length === 1 && named[0] ? named[0] : screen.getByText(name);
}
