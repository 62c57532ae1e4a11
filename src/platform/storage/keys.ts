// Every key of the app's storage with the type of its value. A key that is not listed here does not exist.

type PlainObject = Record<string, unknown>;

declare const popSign: unique symbol;
/** The key under which the home tab keeps the showings of a pop-up. The server chooses it, so `isPopSign` looks first. */
type PopSign = string & { readonly [popSign]: true };

export interface StoredValues {
  /** The login token; its presence means "signed in". */
  token: string;
  /** The signed-in user's record as JSON text. */
  user: string;
  /** Who was signed in last, while nobody is; `hasEnded`: it was the service that ended the login. */
  lastLogin: { userOpenid: string; hasEnded: boolean };
  /** The error book has shown where own questions are added. */
  InputQueTip1: boolean;
  /** The student has confirmed the tip of the planner's focus timer. */
  CountdownTip: true;
  /** The push client id. */
  clientid: string;
  /** Set by a registration until the student has told which exam it is. */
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
  /** When the classroom's open study period began, in ms. */
  coursePlayStartTime: number;
  /** The unfinished downloads, as JSON text. */
  download_tasks_cache: string;
  /** There are lessons on the phone: the home tab leads to them when it finds no network. */
  hasDownloads: true;
  /** Unfinished work. A list that begins with its owner makes a key outlast other accounts (accountsOnPhone.ts). */
  [practiceDraft: `qrv:practice:${string}`]: PlainObject;
  [essayDraft: `qrv:essay:${string}`]: object;
  /** The content of a form that the service does not hold yet. */
  [keptForm: `qrv:form:${string}`]: object;
  [examDraft: `qrv:exam:v1:${string}`]: PlainObject;
  /** Changes to the planner's tasks of one date that go to the service with that day's next save. */
  [planChanges: `qrv:plan-changes:${string}`]: object;
  /** An order that a checkout has sent, until the buyer has seen what became of it. */
  [sentOrder: `qrv:checkout:${string}`]: PlainObject;
  /** The order that an in-app purchase pays, until the store has answered about its receipt. */
  [purchasedOrder: `qrv:in-app-purchase:${string}`]: PlainObject;
  [lessonPositions: `qrv:lesson-positions:${string}`]: unknown[];
  /** The second at which a video was left in the vendor's own player. */
  [breakPoint: `qrv:break-point:${string}`]: number;
  /** Tenths of a minute in lessons of which the service has not heard yet. */
  [unsentStudyTime: `qrv:study-time:${string}`]: number;
  /** The ids of the downloaded courses that an account uses. */
  [downloadedCourses: `qrv:downloads:${string}`]: number[];
  [examTask: `qrv:exam-task:${string}`]: unknown;
  /** The exam category chosen for the study statistics, by account. */
  [studyType: `qrv:study-type:${string}`]: string;
  /** JSON text. */
  [popUp: PopSign]: string;
}

export type StorageKey = keyof StoredValues;

type NamedKey = keyof { [Key in StorageKey as object extends Record<Key, 1> ? never : Key]: 1 };

/** The keys that are no patterns; the compiler asks for each new one. */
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
  coursePlayStartTime: true,
  download_tasks_cache: true,
  hasDownloads: true,
};

/** Whether a key that came from outside may be written: it must not be one of the app's own. */
export const isPopSign = (key: string): key is PopSign =>
  key !== '' && !key.startsWith('qrv:') && !(key in namedKeys);
