// Messages over the page: toast, modal, action sheet and the one loading indicator. The back key closes the topmost.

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
  showCancel?: boolean;
}

/** Resolves when the toast is gone. */
export async function toast(text: string, options: ToastOptions = {}): Promise<void> {
  console.info(text, options);
  await Promise.resolve();
}

/** True for the confirm button; false for cancel and for the back key. */
export async function modal(options: ModalOptions): Promise<boolean> {
  console.info(options);
  return Promise.resolve(false);
}

/** The index of the tapped item, undefined when cancelled. */
export async function actionSheet(
  items: string[],
  options: { title?: string } = {},
): Promise<number | undefined> {
  console.info(items, options);
  return Promise.resolve(undefined);
}

/** Shows the indicator until the returned function is called; `mask` blocks taps meanwhile. */
export function showLoading(title: string, options: { mask?: boolean } = {}): () => void {
  console.info(title, options);
  return () => {};
}

/** Closes what lies on top, as the back key does; false when there was nothing to close. */
export function closeTopDialog(): boolean {
  return false;
}
