import type { Component } from 'vue';

/** One declared page. Only declared routes can be opened. */
export interface Route {
  /** "/pages/practice/searchQue/searchQue" */
  route: string;
  /** The title bar's text; absent: the page shows no title at all. */
  title?: string;
  /** A tab page: its text in the tab bar and the name of its icons. */
  tab?: { text: string; icon: string };
  /** The page draws its own title bar. */
  ownBar?: boolean;
  pullDown?: 'light' | 'dark';
  /** "#F8F8F8" when absent. */
  barColour?: string;
  background?: string;
  /** False: the page does not scroll as a whole. */
  scroll?: boolean;
  /** px before the bottom at which `onReachBottom` fires; 50 when absent. */
  reachBottom?: number;
  /** False: the swipe from the left edge does not close the page. */
  swipeBack?: boolean;
  keyboard?: 'pan' | 'resize';
  /** How the page appears; a push slides when absent. */
  appear?: 'fade';
  load: () => Promise<{ default: Component }>;
}

/** What a page may expose for the pages above it, which know it by these names alone. */
export type PageMember =
  | 'expectExercise'
  | 'nextPageUpdate'
  | 'updateAddGoal'
  | 'updateAuth'
  | 'updateBatchQueType'
  | 'updateCorrectNum'
  | 'updateEssay'
  | 'updateExercise'
  | 'updateFormatTime'
  | 'updateList'
  | 'updatePageList'
  | 'updatePage'
  | 'updatePages'
  | 'updateQueInfo'
  | 'updateQuePage'
  | 'updateUserCourseStatus'
  | 'userAddress';

/** A page on the stack as other pages see it. */
export interface PageEntry {
  /** Without the leading "/". */
  readonly route: string;
  readonly query: Record<string, string>;
  /** To be read, called and set. */
  readonly exposed: Partial<Record<PageMember, unknown>> | null;
}

/** Where the address of the page on top is shown: the browser's history, or memory for tests. */
export interface Address {
  /** "/pages/index/index?id=1", "" at a plain start. */
  read(): string;
  write(entry: { url: string; key: number }, how: 'push' | 'replace'): void;
  /** Goes back to the entry with this key. */
  returnTo(key: number): Promise<void>;
  /** Called when the user (not the shell) has moved in the history. */
  onUserMove(listener: (key: number | undefined, url: string) => void): () => void;
}

/** The application object: hears what happens to the app as a whole. */
export interface AppLifecycle {
  /** The app has started or comes back to the front; the page on top hears it afterwards. */
  onShow?: () => void;
  /** The app has left the screen; the page on top has heard it already. */
  onHide?: () => void;
}

export interface AppEvents {
  updateTchSession: unknown;
  updateEssayCorrect: unknown;
  updateAllSession: unknown;
  updateGptNum: unknown;
  signatureDone: unknown;
  /** A mock exam was handed in. */
  updateExamReport: unknown;
  /** A lesson is on the phone, and its course among the downloads. */
  downloadCompleted: unknown;
}

export interface GlobalData {
  /** Set by the home page once its network gate has passed; true until the app's process ends. */
  netGatePassed: boolean;
}
