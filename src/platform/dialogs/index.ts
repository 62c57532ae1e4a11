// Shows toasts, modals, action sheets and the loading indicator over the page. The back key closes the topmost dialog.
import { createApp, effectScope, shallowReactive, type VNodeChild } from 'vue';
import { followBackKey } from './backKey';
import DialogLayer from './DialogLayer.vue';
import { dismiss, state, type LoadingHolder } from './state';

export interface ToastOptions {
  /** "none" shows the text alone. */
  icon?: 'none' | 'success' | 'error';
  /** The time in ms for which the toast is shown; 1500 by default. */
  duration?: number;
}

export interface ModalOptions {
  title?: string;
  content?: string;
  /** "确定" by default. */
  confirmText?: string;
  /** "取消" by default. */
  cancelText?: string;
  /** With false, the dialog has only the confirm button. */
  showCancel?: boolean;
  /** The back key does not close the dialog. This is for questions whose "no" discards something. */
  mustAnswer?: boolean;
  /** The confirm button pays, hands in, or deletes the account. `doubleTap.ts` keeps a stray tap from it for longer. */
  costly?: boolean;
  /** The dialog belongs to the app, so it stays open when the page below it closes. */
  outlivesPage?: boolean;
}

let lastKey = 0;
let pageOnTop: number | undefined;
let layer: HTMLElement | undefined;
/** The functions that close the open sheets and panels of the page in front; the topmost comes last. */
const closers = shallowReactive(new Set<() => void>());

/** Whether the back key would go to a dialog, sheet or panel instead of the page. The answer is reactive. */
export const hasOpenDialog = (): boolean => state.dialogs.length + closers.size > 0;

let listensIn: Document | undefined;

function listenForBackKey(): void {
  if (listensIn === document) return;
  listensIn = document;
  // In a detached scope, the watcher outlives the component that happened to need it first.
  effectScope(true).run(() => followBackKey(hasOpenDialog, closeTopDialog));
}

/** The layer is not part of the app's root element, so it works before the first page and outlives every page. */
function mountLayer(): void {
  if (layer?.ownerDocument !== document) {
    layer = document.createElement('div');
    createApp(DialogLayer).mount(layer);
    listenForBackKey();
  }
  if (!layer.isConnected) document.body.append(layer);
}

function nextKey(): number {
  mountLayer();
  lastKey += 1;
  return lastKey;
}

function close(key: number): void {
  state.dialogs = state.dialogs.filter((dialog) => dialog.key !== key);
}

let endToast = () => {};

/** Resolves when the toast has disappeared. A newer toast replaces it at once. */
export function toast(text: string, { icon = 'none', duration = 1500 }: ToastOptions = {}): Promise<void> {
  const key = nextKey();
  endToast();
  state.toast = { key, text, icon };
  return new Promise((resolve) => {
    const timer = setTimeout(() => endToast(), duration);
    endToast = () => {
      clearTimeout(timer);
      if (state.toast?.key === key) state.toast = null;
      resolve();
    };
  });
}

/** Removes the toast with this text, for a screen that now shows the same text itself. */
export function withdrawToast(text: string): void {
  if (state.toast?.text === text) endToast();
}

/** Resolves with true for the confirm button, and with false for the cancel button and the back key. */
export function modal(options: ModalOptions): Promise<boolean> {
  const key = nextKey();
  return new Promise((resolve) => {
    state.dialogs.push({
      kind: 'modal',
      key,
      page: options.outlivesPage ? undefined : pageOnTop,
      title: options.title ?? '',
      content: options.content ?? '',
      confirmText: options.confirmText ?? '确定',
      cancelText: options.cancelText ?? '取消',
      showCancel: options.showCancel ?? true,
      mustAnswer: options.mustAnswer ?? false,
      costly: options.costly ?? false,
      answer(confirmed) {
        close(key);
        resolve(confirmed);
      },
    });
  });
}

/** Resolves with the index of the tapped item, or with undefined when the student cancels. */
export function actionSheet(
  items: string[],
  { title = '' }: { title?: string } = {},
): Promise<number | undefined> {
  const key = nextKey();
  return new Promise((resolve) => {
    state.dialogs.push({
      kind: 'sheet',
      key,
      page: pageOnTop,
      title,
      items,
      answer(index) {
        close(key);
        resolve(index);
      },
    });
  });
}

/**
 * Covers the app with a screen that is not a page, such as the scanner, a picture or another app. The content that
 * `draw` returns closes the screen by calling `answer`, and the promise resolves with that value. The back key closes
 * it with undefined.
 */
export function openScreen<Answer>(
  title: string,
  draw: (answer: (value?: Answer) => void) => VNodeChild,
): Promise<Answer | undefined> {
  const key = nextKey();
  return new Promise((resolve) => {
    const answer = (value?: Answer) => {
      close(key);
      resolve(value);
    };
    state.dialogs.push({
      kind: 'screen',
      key,
      page: pageOnTop,
      title,
      content: () => draw(answer),
      answer: () => answer(),
    });
  });
}

interface LoadingOptions {
  /** The content of the page takes no taps meanwhile. The ways out of the page always do. */
  mask?: boolean;
  /** The time in ms after which the indicator appears. */
  delay?: number;
  /**
   * Called when the page is left before the end. "user" stands for a tap on a way out or the back key, "code" for any other
   * navigation, such as the one that the awaited work itself ends with.
   */
  onLeft?: LoadingHolder['onLeft'];
}

let showsLoading = true;

/**
 * Shows the loading indicator until the returned function is called. The indicator belongs to the page in front, and
 * disappears when that page is left or covered.
 */
export function showLoading(
  title: string,
  { mask = false, delay = 0, onLeft }: LoadingOptions = {},
): () => void {
  if (!showsLoading) return () => undefined;
  const holder = { key: nextKey(), title, mask, page: pageOnTop, onLeft };
  let timer: ReturnType<typeof setTimeout> | undefined;
  function show(): void {
    if (holder.page === pageOnTop) state.holders.push(holder);
  }
  if (delay) timer = setTimeout(show, delay);
  else show();
  return () => {
    clearTimeout(timer);
    state.holders = state.holders.filter(({ key }) => key !== holder.key);
  };
}

/** Runs what the app begins by itself. Nobody waits for that, so it shows no loading indicator. */
export function withoutLoading(begin: () => unknown): void {
  showsLoading = false;
  try {
    begin();
  } finally {
    showsLoading = true;
  }
}

/** Whether a loading indicator keeps taps from the content of this page. The answer is reactive. */
export const isMasked = (page: number): boolean =>
  state.holders.some((holder) => holder.mask && holder.page === page);

function leaveHolders(left: LoadingHolder[], from: 'user' | 'code'): void {
  state.holders = state.holders.filter((holder) => !left.includes(holder));
  for (const { onLeft } of left) onLeft?.(from);
}

/** Call this when the student leaves the page or a sheet. What she has waited for goes on unseen. */
export const stopWaiting = (): void => leaveHolders(state.holders, 'user');

/** The back key and Escape call `close` instead of leaving the page, until the returned function is called. */
export function catchBackKey(close: () => void): () => void {
  listenForBackKey();
  closers.add(close);
  return () => closers.delete(close);
}

/** Closes the topmost dialog, sheet or panel, as the back key does. Returns false if none was open. */
export function closeTopDialog(): boolean {
  const top = state.dialogs.at(-1);
  const closer = [...closers].at(-1);
  if (!top) closer?.();
  else if (!(top.kind === 'modal' && top.mustAnswer)) dismiss(top);
  return (top ?? closer) !== undefined;
}

/**
 * The page stack calls this when another page comes to the front. Dialogs and loading indicators that appear from now on
 * belong to that page.
 */
export function giveDialogsTo(page: number | undefined): void {
  pageOnTop = page;
  leaveHolders(
    state.holders.filter((holder) => holder.page !== page),
    'code',
  );
}

/** The page stack calls this when a page closes. The page's open dialogs close too, as if they were cancelled. */
export function endDialogsOf(page: number): void {
  for (const dialog of state.dialogs.toReversed()) if (dialog.page === page) dismiss(dialog);
}

/** Removes all dialogs, the toast and the loading indicator. The open dialogs end as if they were cancelled. */
export function clearDialogs(): void {
  for (const dialog of state.dialogs.toReversed()) dismiss(dialog);
  endToast();
  state.holders = [];
}
