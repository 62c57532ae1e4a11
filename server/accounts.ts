// Accounts with their passwords and tokens.
import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import type { Json } from '@/api/read';
import { Turns } from '@/utils/turns';
import { kind, type RecordStore, type Stored } from './records';
import { sampleAccounts, samplePasswords } from './samples/accounts';

/** The user record. It is sent to the app unchanged, so it must hold no secret. */
export interface Account extends Stored {
  userOpenid: string;
  nickName: string;
  avatar: string;
  phonenumber: string;
  /** 1 and 2 administrators, 3 teachers, 4 students. */
  userType: number;
  enterInfo: Json | null;
  /** The push client id of the account's phone; "null" when there is none. */
  cid: string;
  createTime: string;
}

export interface Password extends Stored {
  userOpenid: string;
  salt: string;
  hash: string;
  /** The account always counts as signed in on another device. One sample has this, to show the app's message. */
  heldElsewhere?: boolean;
}

interface Token extends Stored {
  userOpenid: string;
  hash: string;
  endsAt: number;
}

export interface SignedIn {
  token: string;
  user: Account;
}

const tokenLife = 30 * 24 * 3600 * 1000;

export const accounts = kind<Account>('account', sampleAccounts, ['userOpenid']);
const passwords = kind<Password>('password', samplePasswords);
const tokens = kind<Token>('token', undefined, ['hash']);

/** The name that others see in place of a deleted account's. */
export const formerUser = '已注销用户';

export const isStaff = (account: Account) => account.userType !== 4;

export const hashToken = (token: string) => createHash('sha256').update(token).digest('base64url');

/** Hashing a password takes long on purpose. It leaves threads for the files that everybody else is waiting for. */
const hashing = new Turns(2);

const hashPassword = (password: string, salt: string): Promise<Buffer> =>
  hashing.take(
    () =>
      new Promise((resolve, reject) =>
        scrypt(password, salt, 32, (error, hash) => (error ? reject(error) : resolve(hash))),
      ),
  );

/** Resolves outside the request's transaction. What the handler changes afterwards needs one of its own. */
export async function isPasswordOf(
  store: RecordStore,
  { userOpenid }: Account,
  password: string,
): Promise<boolean> {
  const stored = () => store.of(passwords).find({ userOpenid });
  const known = stored();
  const isRight =
    !!known &&
    timingSafeEqual(await hashPassword(password, known.salt), Buffer.from(known.hash, 'base64url'));
  // Meanwhile, a new password may have replaced this one, or the account may have been deleted.
  return isRight && stored()?.hash === known.hash;
}

/** Prepares a new password, which `setPassword` stores. It resolves outside the request's transaction, too. */
export async function hashedPassword(password: string) {
  const salt = randomBytes(16).toString('base64url');
  return { salt, hash: (await hashPassword(password, salt)).toString('base64url') };
}

export const setPassword = (
  store: RecordStore,
  { userOpenid }: Account,
  hashed: Pick<Password, 'salt' | 'hash'>,
): unknown => store.of(passwords).put({ userOpenid }, { userOpenid, ...hashed });

export const isHeldElsewhere = (store: RecordStore, { userOpenid }: Account) =>
  store.of(passwords).find({ userOpenid })?.heldElsewhere === true;

/** A phone's push id belongs to the account that signed in on it last. */
export function releaseCid(store: RecordStore, cid: string): void {
  if (cid === '' || cid === 'null') return;
  for (const { id } of store.of(accounts).where({ cid })) store.of(accounts).change(id, { cid: 'null' });
}

/** Whoever knows a push id can claim its phone, so only its own account gets to see it. */
export const cidFor = ({ caller }: { caller?: Account }, account: Account | undefined): string =>
  account && account.userOpenid === caller?.userOpenid ? account.cid : '';

export function signIn(store: RecordStore, user: Account, now: Date): SignedIn {
  const token = randomBytes(32).toString('base64url');
  store
    .of(tokens)
    .add({ userOpenid: user.userOpenid, hash: hashToken(token), endsAt: now.getTime() + tokenLife });
  return { token, user };
}

/** Ends the login whose token has this hash or, without one, all logins of the account. */
export function signOut(store: RecordStore, { userOpenid }: Account, hash?: string): void {
  for (const { id } of store.of(tokens).where({ userOpenid, ...(hash !== undefined && { hash }) }))
    store.of(tokens).remove(id);
}

export function accountOf(store: RecordStore, token: string, now: Date): Account | undefined {
  const known = store.of(tokens).find({ hash: hashToken(token) });
  if (!known || known.endsAt <= now.getTime()) return undefined;
  return store.of(accounts).find({ userOpenid: known.userOpenid });
}

/**
 * The fields that name a record's owner, and the student in what staff have sent about her (`attempts.ts`). What others keep
 * of the account's records must name it no more by now.
 */
const ownerMembers = ['userOpenid', 'stuOpenid', 'fromOpenid', 'toOpenid', 'sent.userOpenid'];

/** Deletes an account with all of its records: password, tokens, study data, files and messages. */
export function removeAccount(store: RecordStore, { userOpenid }: Account): void {
  store.erase(ownerMembers, userOpenid);
}
