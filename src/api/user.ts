// The signed-in student, as the login stored it. Templates and computed values that read it here follow its changes.
import { storage } from '@/platform/storage';
import { parseJson } from '@/utils/json';
import { customRef, watch } from 'vue';
import { isRecord, listOf, number, shape, text, withRest } from './read';

/** The exam that the student prepares for. */
const readEnterInfo = withRest(shape({ study: text, specialty: text, school: text }));
export type EnterInfo = ReturnType<typeof readEnterInfo>;

const readUserRecord = withRest(
  shape({
    id: number,
    /** The account id that the student types and sees; empty: nobody is signed in. */
    userOpenid: text,
    nickName: text,
    avatar: text,
    phonenumber: text,
    /** 4: student; any other value: staff. */
    userType: number,
    enterInfo: (info) => (isRecord(info) ? readEnterInfo(info) : null),
    /** The push client id that the server holds. */
    cid: text,
    /** Permission keys of the staff role. */
    appAuth: listOf(text),
  }),
);
export type UserRecord = ReturnType<typeof readUserRecord>;

/** The storage tells Vue nothing: this does, for the keys of the login. */
const login = customRef((track, trigger) => ({
  get() {
    track();
    return storage;
  },
  set: trigger,
}));

/** To be called by whoever has written "token" or "user". */
export const loginChanged = (): void => void (login.value = storage);

/** The stored record with every field that the server sent, so that a changed copy can be stored again. */
export const readUser = (): UserRecord => readUserRecord(parseJson(login.value.get('user')));

/** Changes these fields of the stored record, unless its account has been signed out meanwhile. */
export function changeUser(userOpenid: string, change: Partial<UserRecord>): void {
  const user = readUser();
  if (!userOpenid || user.userOpenid !== userOpenid) return;
  storage.set('user', JSON.stringify({ ...user, ...change }));
  loginChanged();
}

export const isSignedIn = (): boolean => !!login.value.get('token');

export const isStudent = (): boolean => readUser().userType === 4;

/** The service has ended the login, and nobody has signed in since: screens offer the way back in. */
export const hasLoginEnded = (): boolean => !isSignedIn() && !!storage.get('lastLogin')?.hasEnded;

/** Whose work the open pages hold: the signed-in student's, or that of the one whose login has ended. Else empty. */
export const currentOwner = (): string =>
  hasLoginEnded() ? text(storage.get('lastLogin')?.userOpenid) : readUser().userOpenid;

/** Whether what was begun for this account may go on. An ended login stops its calls, but not its work. */
export const isOwner = (ownerId: string): boolean => ownerId !== '' && currentOwner() === ownerId;

/** Calls back, as long as the calling component lives, when the student whose login had ended has signed in again. */
export function onLoginBack(listener: () => unknown): void {
  watch([hasLoginEnded, currentOwner], ([, owner], [hadEnded, ownerBefore]) =>
    hadEnded && isSignedIn() && owner === ownerBefore ? listener() : undefined,
  );
}

/** Ends the login on this phone: after a sign-out, and when the service says that it `hasEnded`. */
export function forgetLogin({ hasEnded = false } = {}): void {
  const userOpenid = currentOwner();
  if (userOpenid) storage.set('lastLogin', { userOpenid, hasEnded });
  storage.remove('token');
  storage.remove('user');
  loginChanged();
}
