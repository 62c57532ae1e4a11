import type { Component } from 'vue';
import type { Json } from '@/api/read';

/** One declared page. Only declared routes can be opened. */
export interface Route {
  /** "/pages/practice/searchQue/searchQue" */
  route: string;
  /** The title bar's text. Without it, the page shows no title. */
  title?: string;
  /** A tab page: its text in the tab bar and the name of its icons. */
  tab?: { text: string; icon: string };
  /** The page draws its own title bar. */
  ownBar?: boolean;
  pullDown?: 'light' | 'dark';
  /** "#F8F8F8" when absent. */
  barColour?: string;
  background?: string;
  /** Set this to false for a page that does not scroll as a whole. */
  scroll?: boolean;
  /** The distance from the bottom, in px, at which `onReachBottom` fires; 50 by default. */
  reachBottom?: number;
  /** With false, a swipe from the left edge does not close the page. */
  swipeBack?: boolean;
  keyboard?: 'pan' | 'resize';
  /** How the page appears. By default it slides in. */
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
  /** Shows that the student has booked a reminder of this live class. */
  markBooked: (liveId: number) => void;
  nextPageUpdate: () => void;
  updateAuth: (allowance: object) => void;
  /** Takes the subject as it stood in the address of the practice page. */
  updateBatchQueType: (subject: unknown) => Promise<void>;
  updateCorrectNum: () => unknown;
  updateEssay: () => unknown;
  /** Takes the lesson's position and its exercise record, in the form that the service returns. */
  updateExercise: (lessonRecord: unknown) => void;
  updateFormatTime: (progress: object) => void;
  updateList: () => unknown;
  /** Takes an own question as it was saved after an edit. */
  updateOwnQuestion: (question: object) => void;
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
  /** The page's route, without the leading "/". */
  readonly route: string;
  readonly query: Record<string, string>;
  readonly exposed: Partial<PageMember> | null;
}

/** Where the address of the page on top is shown: the browser's history, or memory for tests. */
export interface Address {
  /** The addresses of the pages that were below the first one before a reload, bottom to top. */
  readonly below: string[];
  /** "/pages/index/index?id=1", "" at a plain start. */
  read(): string;
  write(entry: { url: string; key: number }, how: 'push' | 'replace'): void;
  /** Goes back to the entry with this key. */
  returnTo(key: number): Promise<void>;
  /** While `wanted`, the first page has a spare copy of its entry, so that the back button stays inside the app. */
  keepSpareEntry(wanted: boolean): Promise<void>;
  /** Goes back from the spare entry, if that is the current one. */
  dropSpareEntry(): Promise<void>;
  /** Called when the user (not the shell) has moved in the history. */
  onUserMove(listener: (move: UserMove) => void): () => void;
}

/** Where the user has gone in the history. */
export interface UserMove {
  /** The entry's key. An address that the user typed has none. */
  key: number | undefined;
  url: string;
  /** Present when the user went back from the spare entry and is still on the same page. It takes one more step back. */
  leaveApp?: () => void;
}

/** The hooks of the app as a whole. */
export interface AppLifecycle {
  /** Runs when the app starts or comes to the front, before the top page's `onShow`. */
  onShow?: () => void;
  /** Runs when the app goes to the background, after the top page's `onHide`. */
  onHide?: () => void;
}

export interface AppEvents {
  updateTchSession: unknown;
  updateEssayCorrect: unknown;
  updateAllSession: unknown;
  updateGptNum: unknown;
  /** A comment was stored on the question with this key. */
  commented: string;
  /** The signature pad was confirmed. `base64` is the picture as a PNG data URL. */
  signatureDone: { fieldId: string; base64: string };
  /** A mock exam was handed in. */
  updateExamReport: unknown;
  /** A lesson has been downloaded, and its course is listed among the downloads. */
  downloadCompleted: unknown;
}

export interface GlobalData {
  /** Set by the home page once its network gate has passed; true until the app's process ends. */
  netGatePassed: boolean;
}
