// The signed-in user, as stored at sign-in. Templates and computed values that use these functions update by
// themselves.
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

/** The storage is not reactive. This ref makes Vue track reads of the keys "token" and "user". */
const login = customRef((track, trigger) => ({
  get() {
    track();
    return storage;
  },
  set: trigger,
}));

/** Call this after writing the storage keys "token" or "user". */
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

/** Whether the service has ended the login and nobody has signed in since. Screens then offer the sign-in. */
export const hasLoginEnded = (): boolean => !isSignedIn() && !!storage.get('lastLogin')?.hasEnded;

/** The account whose work the open pages hold: the signed-in one, or the one whose login has ended. Otherwise empty. */
export const currentOwner = (): string =>
  hasLoginEnded() ? text(storage.get('lastLogin')?.userOpenid) : readUser().userOpenid;

/** The options of a request that is made for the current owner, and must not be sent under another login. */
export const asOwner = () => ({ owner: currentOwner() });

/** Whether work that was begun for this account may continue. An ended login stops requests, but not the work. */
export const isOwner = (ownerId: string): boolean => ownerId !== '' && currentOwner() === ownerId;

/** Calls `listener` when the student whose login had ended signs in again, for as long as the component is mounted. */
export function onLoginBack(listener: () => unknown): void {
  watch([hasLoginEnded, currentOwner], ([, owner], [hadEnded, ownerBefore]) =>
    hadEnded && isSignedIn() && owner === ownerBefore ? listener() : undefined,
  );
}

/** Clears the login on this phone, after a sign-out or when the service reports that the login `hasEnded`. */
export function forgetLogin({ hasEnded = false } = {}): void {
  const userOpenid = currentOwner();
  if (userOpenid) storage.set('lastLogin', { userOpenid, hasEnded });
  storage.remove('token');
  storage.remove('user');
  loginChanged();
}
