import type { Component } from 'vue';
import type { Json } from '@/api/read';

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

/**
 * The functions that a page may expose to the pages above it, which call them with `callMember`. The shell knows no
 * domain, so a record is an `object` here, and the page that receives it reads it with the record's `shape`.
 */
export interface PageMember {
  /** Tells the classroom that an exercise is being saved. */
  expectExercise: (saving: Promise<unknown>) => void;
  nextPageUpdate: () => void;
  updateAddGoal: (task: object) => unknown;
  updateAuth: (allowance: object) => void;
  /** Takes the subject as it stood in the address of the practice page. */
  updateBatchQueType: (subject: unknown) => Promise<void>;
  updateCorrectNum: () => unknown;
  updateEssay: () => unknown;
  /** Takes the lesson's position and its exercise record, in the form that the service returns. */
  updateExercise: (lessonRecord: unknown) => void;
  updateFormatTime: (progress: object) => void;
  updateList: () => unknown;
  updatePage: () => unknown;
  updatePageList: () => unknown;
  updatePages: () => unknown;
  updateQueInfo: (queinfo: Json) => unknown;
  updateQuePage: () => unknown;
  updateUserCourseStatus: (courseId: number) => void;
  /** Sets the delivery address of a checkout page. */
  userAddress: (address: object) => void;
}

/** A page on the stack as other pages see it. */
export interface PageEntry {
  /** Without the leading "/". */
  readonly route: string;
  readonly query: Record<string, string>;
  readonly exposed: Partial<PageMember> | null;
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
