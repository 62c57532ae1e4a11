// Signing in and out, SMS codes.
import {
  accounts,
  isHeldElsewhere,
  isPasswordOf,
  signIn,
  signOut,
  type Account,
  type SignedIn,
} from '../accounts';
import { calls, open, refuse, versioned, type Call } from '../call';
import { kind, type Stored } from '../records';
import { roleOf } from '../roles';
import { socketCookie } from '../sockets';

/**
 * The reply carries the role's permission keys. The message centre needs them to open a staff notice, and would
 * otherwise have them only after a visit to the back office.
 */
export function enter(call: Call, account: Account): SignedIn {
  const { token } = signIn(call.store, account, call.now);
  call.replyHeaders['Set-Cookie'] = socketCookie(token);
  const user = {
    ...account,
    enterInfo: account.enterInfo && versioned(account.enterInfo),
    appAuth: roleOf(account.userType)?.appAuth ?? [],
  };
  return { token, user };
}

function enterUnlessHeld(call: Call, account: Account): SignedIn {
  if (isHeldElsewhere(call.store, account)) refuse('该账户已在其他设备上登录', 888);
  return enter(call, account);
}

/** While the password login is paused, the right password is refused too: a guesser must learn nothing. */
async function acceptsPassword(call: Call, account: Account): Promise<boolean> {
  const { passwordFailures, address, now } = call;
  const minutes = passwordFailures.minutesToWait(account.userOpenid, address, now);
  if (minutes > 0) refuse(`密码错误次数过多，请${minutes}分钟后再试，或使用验证码登录`, 429);
  // A try counts from its start, so that many at once are not more than one after the other.
  passwordFailures.add(account.userOpenid, address, now);
  const isRight = await isPasswordOf(call.store, account, call.text('password'));
  if (isRight) passwordFailures.forget(account.userOpenid, address);
  return isRight;
}

/** Checks the SMS code with which the request proves that the phone number is the student's own. */
export const acceptCode = (call: Call, purpose: string, code: string) =>
  call.smsCodes.accept(purpose, call.text('phone'), code, call.address, call.now, call.text('sessionId'));

interface WebSignIn extends Stored {
  uuid: string;
  userOpenid: string;
}

const webSignIns = kind<WebSignIn>('webSignIn');

const byPhone = (call: Call) => call.records(accounts).find({ phonenumber: call.text('phone') });

/** The reason why no code for this purpose may be sent to the phone, or undefined if one may. */
function noCode(call: Call): string | undefined {
  if (!/^1\d{10}$/.test(call.text('phone'))) return '请输入正确的手机号';
  const known = byPhone(call) !== undefined;
  switch (call.text('purpose')) {
    case '0':
      return known ? '该手机号已注册，请直接登录' : undefined;
    case '1':
    case '2':
      return known ? undefined : '该手机号尚未注册';
    case '4':
      return call.text('phone') === call.account.phonenumber ? undefined : '请使用账号绑定的手机号';
    default:
      return '验证码类型有误';
  }
}

export default calls({
  'POST /user/login': open(async (call) => {
    const phonenumber = call.text('phonenumber');
    const account = call
      .records(accounts)
      .find(phonenumber ? { phonenumber } : { userOpenid: call.text('userOpenid') });
    if (!account || !(await acceptsPassword(call, account))) return refuse('账号或密码有误', 401);
    return call.store.transaction(() => enterUnlessHeld(call, account));
  }),

  'GET /user/code/sendCode/:purpose/:phone': open(
    (call) =>
      noCode(call) ??
      (call.smsCodes.send(call.text('purpose'), call.text('phone'), call.address, call.now)
        ? 'OK'
        : '发送过于频繁，请稍后再试'),
  ),

  'POST /user/code/verLogCode/:phone/:code': open((call) => {
    const account = byPhone(call);
    if (!account || !acceptCode(call, '1', call.text('code'))) return refuse('验证码有误或已过期', 401);
    return enterUnlessHeld(call, account);
  }),

  'GET /user/logout/:id': (call) => {
    signOut(call.store, call.account, call.login);
    call.signedOut.add(call.account.userOpenid);
    call.smsCodes.endRetries(call.account.phonenumber);
    return true;
  },

  'GET /user/login/webStudyLoginAppQrCode': (call) => {
    const uuid = call.text('uuidStr');
    const known = call.records(webSignIns);
    // A QR code on a web page signs one account in, and only once.
    if (uuid === '' || known.find({ uuid })) return null;
    return known.add({ uuid, userOpenid: call.account.userOpenid }).id;
  },
});
