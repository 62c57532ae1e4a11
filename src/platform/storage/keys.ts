// Every key of the app's storage with the type of its value. A key that is not listed here does not exist.

type PlainObject = Record<string, unknown>;

declare const popSign: unique symbol;
/** The key under which the home tab counts how often it has shown a pop-up. The server chooses it: see `isPopSign`. */
type PopSign = string & { readonly [popSign]: true };

export interface StoredValues {
  /** The login token. The student is signed in as long as there is one. */
  token: string;
  /** The signed-in user's record as JSON text. */
  user: string;
  /** The last account, while nobody is signed in. With `hasEnded`, the service has ended that login. */
  lastLogin: { userOpenid: string; hasEnded: boolean };
  /** The error book has shown where own questions are added. */
  InputQueTip1: boolean;
  /** The student has confirmed the tip of the planner's focus timer. */
  CountdownTip: true;
  /** The push client id. */
  clientid: string;
  /** Set after a registration, until the student has chosen her exam. */
  needEnterInfo: true;
  /** The supervisor member's record as JSON text. */
  AISupervisorUser: string;
  /** When the member last answered the daily plan's pop-ups about the day and the week, in ms. */
  todayVisible: number;
  weekVisible: number;
  /** The date on which the summary of a finished stage was last requested, such as "2026/03/09". */
  stageVisible: string;
  msgNavType: unknown;
  /** The practice tab's settings. */
  brushQueSet: PlainObject;
  aiSubject: string;
  /** The end of the day on which the essay tab's pop-up was last closed, in ms. */
  essayShowTime: number;
  /** The contract that is being signed, as JSON text. */
  contractInfo: unknown;
  /** The catalogue that the classroom hands to the player. */
  courseMulu: unknown;
  /** The unfinished downloads, as JSON text. */
  download_tasks_cache: string;
  /** Set while there are downloaded lessons. Without a network, the home tab then offers them. */
  hasDownloads: true;
  /**
   * Unfinished work. A key that contains a list which begins with the owner is kept when another account signs in
   * (accountsOnPhone.ts).
   */
  [practiceDraft: `qrv:practice:${string}`]: PlainObject;
  [essayDraft: `qrv:essay:${string}`]: object;
  /** The content of a form that the service does not hold yet. */
  [keptForm: `qrv:form:${string}`]: object;
  [examDraft: `qrv:exam:v1:${string}`]: PlainObject;
  /** Changes to the planner's tasks of one date, which are sent with the next save of that day. */
  [planChanges: `qrv:plan-changes:${string}`]: object;
  /** An order that a checkout has sent, until the buyer has seen its outcome. */
  [sentOrder: `qrv:checkout:${string}`]: PlainObject;
  /** The order that belongs to an in-app purchase, until the store service has answered to the receipt. */
  [purchasedOrder: `qrv:in-app-purchase:${string}`]: PlainObject;
  [lessonPositions: `qrv:lesson-positions:${string}`]: unknown[];
  /** The second at which a video was left in the vendor's own player. */
  [breakPoint: `qrv:break-point:${string}`]: number;
  /** Study time in lessons that has not been sent to the service yet, in tenths of a minute. */
  [unsentStudyTime: `qrv:study-time:${string}`]: number;
  /** The ids of the downloaded courses that an account uses. */
  [downloadedCourses: `qrv:downloads:${string}`]: number[];
  [examTask: `qrv:exam-task:${string}`]: unknown;
  /** The exam category chosen for the study statistics, by account. */
  [studyType: `qrv:study-type:${string}`]: string;
  /** How often a pop-up was shown, as JSON text. */
  [popUp: PopSign]: string;
}

export type StorageKey = keyof StoredValues;

type NamedKey = keyof { [Key in StorageKey as object extends Record<Key, 1> ? never : Key]: 1 };

/** All keys with a fixed name. The compiler reports a key that is missing here. */
const namedKeys: Record<NamedKey, true> = {
  token: true,
  user: true,
  lastLogin: true,
  InputQueTip1: true,
  CountdownTip: true,
  clientid: true,
  needEnterInfo: true,
  AISupervisorUser: true,
  todayVisible: true,
  weekVisible: true,
  stageVisible: true,
  msgNavType: true,
  brushQueSet: true,
  aiSubject: true,
  essayShowTime: true,
  contractInfo: true,
  courseMulu: true,
  download_tasks_cache: true,
  hasDownloads: true,
};

/** Checks a key that came from the server, because it must not overwrite one of the app's own keys. */
export const isPopSign = (key: string): key is PopSign =>
  key !== '' && !key.startsWith('qrv:') && !(key in namedKeys);
