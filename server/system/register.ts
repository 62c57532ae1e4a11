// Creating an account, and a new password for a forgotten one.
import { randomInt } from 'node:crypto';
import { shortestPassword } from '@/features/account/typed';
import { accounts, isPasswordOf, releaseCid, setPassword, signOut } from '../accounts';
import { calls, open, refuse, type Call } from '../call';
import { timeText } from '../time';
import { acceptCode, enter } from './signIn';

/** Two accounts with one id would share all their records. */
function newOpenid(call: Call): string {
  const userOpenid = `qrv${randomInt(1e8, 1e9)}`;
  return call.records(accounts).find({ userOpenid }) ? newOpenid(call) : userOpenid;
}

function newPassword(call: Call): string {
  const password = call.text('password') || refuse('请设置密码');
  return password.length < shortestPassword ? refuse(`密码至少需要${shortestPassword}位`) : password;
}

export default calls({
  'POST /user/code/verRegCodeWithPost': open((call) => {
    const phonenumber = call.text('phone');
    const password = newPassword(call);
    const known = call.records(accounts);
    const accepted = acceptCode(call, '0', call.text('inputCode'));
    const registered = known.find({ phonenumber });
    if (registered && accepted === 'before' && isPasswordOf(call.store, registered, password))
      return enter(call, registered);
    if (registered) refuse('该手机号已注册，请直接登录');
    if (accepted !== 'now') refuse('验证码有误或已过期');
    releaseCid(call.store, call.text('cid'));
    const account = known.add({
      userOpenid: newOpenid(call),
      nickName: `研友${phonenumber.slice(-4)}`,
      avatar: '/static/sample/avatar-0.svg',
      phonenumber,
      userType: 4,
      enterInfo: null,
      cid: call.text('cid') || 'null',
      createTime: timeText(call.now),
    });
    setPassword(call.store, account, password);
    return enter(call, account);
  }),

  'GET /user/code/resetPwd/:phone/:code/:password': open((call) => {
    const password = newPassword(call);
    const account = call.records(accounts).find({ phonenumber: call.text('phone') });
    const accepted = account && acceptCode(call, '2', call.text('code'));
    if (!accepted) return false;
    if (accepted === 'before') return isPasswordOf(call.store, account, password);
    setPassword(call.store, account, password);
    call.passwordFailures.forget(account.userOpenid);
    signOut(call.store, account);
    return true;
  }),
});
