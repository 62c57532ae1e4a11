// Every key of the app's storage with the type of its value. A key that is not listed here does not exist.

type PlainObject = Record<string, unknown>;

export interface StoredValues {
  /** The login token; its presence means "signed in". */
  token: string;
  /** The signed-in user's record as JSON text. */
  user: string;
  /** The push client id. */
  clientid: string;
  /** Set by a registration until the student has told which exam it is. */
  needEnterInfo: true;
  /** The supervisor member's record as JSON text. */
  AISupervisorUser: string;
  msgNavType: unknown;
  /** The practice tab's settings. */
  brushQueSet: PlainObject;
  aiSubject: string;
  contractInfo: unknown;
  /** Unfinished and unconfirmed practices and exams, by owner. */
  [practiceDraft: `qrv:practice:v1:${string}`]: PlainObject;
  [examDraft: `qrv:exam:v1:${string}`]: PlainObject;
  [examTask: `qrv:exam-task:${string}`]: unknown;
  /** The exam category chosen for the study statistics, by account. */
  [studyType: `qrv:study-type:${string}`]: string;
}

export type StorageKey = keyof StoredValues;
