// Creating an account, and a new password for a forgotten one.
import { randomInt } from 'node:crypto';
import { shortestPassword } from '@/features/account/typed';
import {
  accounts,
  hashedPassword,
  isPasswordOf,
  releaseCid,
  setPassword,
  signOut,
  type Account,
  type SignedIn,
} from '../accounts';
import { calls, open, refuse, type Call } from '../call';
import { timeText } from '../time';
import { acceptCode, enter } from './signIn';

/** Two accounts with one id would share all their records. */
function newOpenid(call: Call): string {
  // The upper bound is exclusive, so the number has nine digits, from 100000000 to 999999999. An
  // id already taken leads to another draw.
  const userOpenid = `qrv${randomInt(1e8, 1e9)}`;
  return call.records(accounts).find({ userOpenid }) ? newOpenid(call) : userOpenid;
}

function newPassword(call: Call): string {
  // An empty password gets its own message before the length is looked at.
  const password = call.text('password') || refuse('请设置密码');
  return password.length < shortestPassword ? refuse(`密码至少需要${shortestPassword}位`) : password;
}

const registeredAs = (call: Call, phonenumber: string) => call.records(accounts).find({ phonenumber });

/**
 * Hashing is awaited before the transaction, whose callback runs without a pause. The check for
 * the number, the new account, its password and the sign-in therefore belong to one step.
 */
async function register(call: Call, phonenumber: string, password: string): Promise<SignedIn> {
  const hashed = await hashedPassword(password);
  return call.store.transaction(() => {
    // Another phone may have registered the number while the password was being hashed.
    if (registeredAs(call, phonenumber)) refuse('该手机号已注册，请直接登录');
    releaseCid(call.store, call.text('cid'));
    // The nickname ends in the phone's last four digits: 13800000001 becomes 研友0001. A missing
    // `cid` is stored as the text 'null'.
    const account = call.records(accounts).add({
      userOpenid: newOpenid(call),
      nickName: `研友${phonenumber.slice(-4)}`,
      avatar: '/static/sample/avatar-0.svg',
      phonenumber,
      userType: 4,
      enterInfo: null,
      cid: call.text('cid') || 'null',
      createTime: timeText(call.now),
    });
    setPassword(call.store, account, hashed);
    return enter(call, account);
  });
}

/** The response to the registration was lost, and the same phone sends it again. */
async function enterAgain(call: Call, account: Account, password: string): Promise<SignedIn> {
  // The password must match the one already stored. Otherwise the reply is the same as for a
  // number that is simply taken.
  if (!(await isPasswordOf(call.store, account, password))) refuse('该手机号已注册，请直接登录');
  return call.store.transaction(() => enter(call, account));
}

/**
 * Unlike registration, this does not sign the account in: it ends with a sign-out and answers
 * true. Forgetting the failed tries matters because `acceptsPassword` would otherwise make even
 * the new password wait.
 */
async function resetPassword(call: Call, account: Account, password: string): Promise<boolean> {
  const hashed = await hashedPassword(password);
  return call.store.transaction(() => {
    setPassword(call.store, account, hashed);
    call.passwordFailures.forget(account.userOpenid, call.address);
    signOut(call.store, account);
    call.signedOut.add(account.userOpenid);
    return true;
  });
}

export default calls({
  'POST /user/code/verRegCodeWithPost': open((call) => {
    const phonenumber = call.text('phone');
    const password = newPassword(call);
    // The password is checked first, so one that is too short is refused before the code is tried.
    // 'now' permits a new account; 'before' marks a repeated request and only helps if the account
    // already exists.
    const accepted = acceptCode(call, '0', call.text('inputCode'));
    const registered = registeredAs(call, phonenumber);
    if (registered && accepted === 'before') return enterAgain(call, registered, password);
    if (registered) return refuse('该手机号已注册，请直接登录');
    return accepted === 'now' ? register(call, phonenumber, password) : refuse('验证码有误或已过期');
  }),

  'GET /user/code/resetPwd/:phone/:code/:password': open((call) => {
    const password = newPassword(call);
    const account = registeredAs(call, call.text('phone'));
    // Without an account the code is not tried, and the answer is a plain false, as for a wrong
    // code.
    const accepted = account && acceptCode(call, '2', call.text('code'));
    if (!accepted) return false;
    // A repeated request changes nothing. It answers true if the password it carries is the one
    // now stored, so a lost reply can be asked for again.
    return accepted === 'before'
      ? isPasswordOf(call.store, account, password)
      : resetPassword(call, account, password);
  }),
});
