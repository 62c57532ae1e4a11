// The state of the dialog layer. The functions in index.ts change it, and DialogLayer.vue draws it.
import { reactive, type FunctionalComponent } from 'vue';

interface Dialog {
  key: number;
  /** The id of the page that the dialog belongs to. The dialog closes together with that page. */
  page: number | undefined;
  title: string;
}

interface OpenModal extends Dialog {
  kind: 'modal';
  content: string;
  confirmText: string;
  cancelText: string;
  showCancel: boolean;
  mustAnswer: boolean;
  costly: boolean;
  answer: (confirmed: boolean) => void;
}

interface OpenSheet extends Dialog {
  kind: 'sheet';
  items: string[];
  answer: (index: number | undefined) => void;
}

interface OpenScreen extends Dialog {
  kind: 'screen';
  content: FunctionalComponent;
  answer: () => void;
}

export type OpenDialog = OpenModal | OpenSheet | OpenScreen;

interface ShownToast {
  key: number;
  text: string;
  icon: 'none' | 'success' | 'error';
}

/** One call of `showLoading` that has not ended. The indicator is visible as long as there is any. */
export interface LoadingHolder {
  key: number;
  title: string;
  mask: boolean;
  /** The id of the page that the indicator belongs to. */
  page: number | undefined;
  onLeft: ((from: 'user' | 'code') => void) | undefined;
}

interface DialogState {
  /** The topmost dialog comes last. */
  dialogs: OpenDialog[];
  toast: ShownToast | null;
  holders: LoadingHolder[];
}

export const state: DialogState = reactive({ dialogs: [], toast: null, holders: [] });

export function dismiss(dialog: OpenDialog): void {
  if (dialog.kind === 'modal') dialog.answer(false);
  else dialog.answer(undefined);
}
