// The signed-in student, as the login stored it.
import { storage } from '@/platform/storage';
import { parseJson } from '@/utils/json';
import { isRecord, list, number, record, text } from './read';

/** The exam that the student prepares for. */
export interface EnterInfo {
  study: string;
  specialty: string;
  school: string;
}

export interface UserRecord {
  id: number;
  /** The account id that the student types and sees; empty: nobody is signed in. */
  userOpenid: string;
  nickName: string;
  avatar: string;
  phonenumber: string;
  /** 4: student; any other value: staff. */
  userType: number;
  enterInfo: EnterInfo | null;
  /** The push client id that the server holds. */
  cid: string;
  /** Permission keys of the staff role. */
  appAuth: string[];
}

/** The stored record with every field that the server sent, so that a changed copy can be stored again. */
export function readUser(): UserRecord {
  const user = record(parseJson(storage.get('user')));
  return {
    ...user,
    id: number(user.id),
    userOpenid: text(user.userOpenid),
    nickName: text(user.nickName),
    avatar: text(user.avatar),
    phonenumber: text(user.phonenumber),
    userType: number(user.userType),
    enterInfo: isRecord(user.enterInfo) ? readEnterInfo(user.enterInfo) : null,
    cid: text(user.cid),
    appAuth: list(user.appAuth).map(text),
  };
}

const readEnterInfo = (info: Record<string, unknown>): EnterInfo => ({
  ...info,
  study: text(info.study),
  specialty: text(info.specialty),
  school: text(info.school),
});

export const isSignedIn = (): boolean => !!storage.get('token');

/** Ends the login on this phone: after a sign-out, and when the server says that it has expired. */
export function forgetLogin(): void {
  storage.remove('token');
  storage.remove('user');
}
