// What the dialog layer shows at this moment. The functions in index.ts change it, DialogLayer.vue draws it.
import { reactive } from 'vue';

export interface OpenModal {
  kind: 'modal';
  key: number;
  title: string;
  content: string;
  confirmText: string;
  cancelText: string;
  showCancel: boolean;
  answer: (confirmed: boolean) => void;
}

export interface OpenSheet {
  kind: 'sheet';
  key: number;
  title: string;
  items: string[];
  answer: (index: number | undefined) => void;
}

export interface ShownToast {
  key: number;
  text: string;
  icon: 'none' | 'success' | 'error';
}

/** One caller that wants the loading indicator. */
export interface LoadingHolder {
  key: number;
  title: string;
  mask: boolean;
}

interface DialogState {
  /** The last one lies on top. */
  dialogs: (OpenModal | OpenSheet)[];
  toast: ShownToast | null;
  holders: LoadingHolder[];
}

export const state: DialogState = reactive({ dialogs: [], toast: null, holders: [] });
