// Messages over the page: toast, modal, action sheet and the one loading indicator. The back key closes the topmost.
import { createApp, effectScope, shallowReactive, type VNodeChild } from 'vue';
import { followBackKey } from './backKey';
import DialogLayer from './DialogLayer.vue';
import { dismiss, state } from './state';

export interface ToastOptions {
  /** "none" shows the text alone. */
  icon?: 'none' | 'success' | 'error';
  /** ms; 1500 when absent. */
  duration?: number;
}

export interface ModalOptions {
  title?: string;
  content?: string;
  /** "确定" when absent. */
  confirmText?: string;
  /** "取消" when absent. */
  cancelText?: string;
  /** False leaves the confirm button alone. */
  showCancel?: boolean;
  /** The back key gives no answer: for a question whose "no" throws something away. */
  mustAnswer?: boolean;
  /** The app itself asks, not the page that happens to be on top. */
  outlivesPage?: boolean;
}

let lastKey = 0;
let pageOnTop: number | undefined;
let layer: HTMLElement | undefined;
/** What closes the sheets and panels of the page in front, bottom to top. Dialogs lie above them all. */
const closers = shallowReactive(new Set<() => void>());

/** Whether the back key would go to a dialog, sheet or panel instead of the page. The answer is reactive. */
export const hasOpenDialog = (): boolean => state.dialogs.length + closers.size > 0;

let listensIn: Document | undefined;

function listenForBackKey(): void {
  if (listensIn === document) return;
  listensIn = document;
  // The scope is detached, so that the listening outlives a component that was the first to ask for it.
  effectScope(true).run(() => followBackKey(hasOpenDialog, closeTopDialog));
}

/** The layer lies beside the app in the document, so that it works before any page and survives all of them. */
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

/** Resolves when the toast is gone. A newer toast takes its place at once. */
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

/** Takes the toast with these words away, when the screen has come to say them itself. */
export function withdrawToast(text: string): void {
  if (state.toast?.text === text) endToast();
}

/** True for the confirm button; false for cancel and for the back key. */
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
      answer(confirmed) {
        close(key);
        resolve(confirmed);
      },
    });
  });
}

/** The index of the tapped item, undefined when cancelled. */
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
 * Covers the app with a screen of the phone's own: the scanner, a picture, another app. What `draw` returns calls
 * `answer` to close it; the back key answers undefined.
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

/** Shows the indicator until the returned function is called; `mask` blocks taps meanwhile. */
export function showLoading(title: string, { mask = false }: { mask?: boolean } = {}): () => void {
  const key = nextKey();
  state.holders.push({ key, title, mask });
  return () => {
    state.holders = state.holders.filter((holder) => holder.key !== key);
  };
}

/** Until the returned function is called, the back key and Escape call `close` in place of leaving the page. */
export function catchBackKey(close: () => void): () => void {
  listenForBackKey();
  closers.add(close);
  return () => closers.delete(close);
}

/** Closes what lies on top, as the back key does; false when there was nothing to close. */
export function closeTopDialog(): boolean {
  const top = state.dialogs.at(-1);
  const closer = [...closers].at(-1);
  if (!top) closer?.();
  else if (!(top.kind === 'modal' && top.mustAnswer)) dismiss(top);
  return (top ?? closer) !== undefined;
}

/** For the page stack: what opens from now on belongs to this page. */
export function giveDialogsTo(page: number | undefined): void {
  pageOnTop = page;
}

/** For the page stack: what a page asked ends with it, as if cancelled. */
export function endDialogsOf(page: number): void {
  for (const dialog of state.dialogs.toReversed()) if (dialog.page === page) dismiss(dialog);
}

/** Takes everything off the screen, as a restart of the app does; open dialogs answer as if cancelled. */
export function clearDialogs(): void {
  for (const dialog of state.dialogs.toReversed()) dismiss(dialog);
  endToast();
  state.holders = [];
}
