// The user record: what an account changes about itself, and what chat partners see of it.
import { accounts, cidFor, releaseCid, removeAccount, type Account } from '../accounts';
import { record } from '@/api/read';
import { calls, refuse, versioned, type Call } from '../call';
import { leaveStudents } from '../exam/answering/tutorLeavers';
import { leaveEssayJobs } from '../exam/essays/essayLeavers';
import { forgetBuyer } from '../outside/appStore';
import { endedSocketCookie } from '../sockets';
import { leaveStore } from '../store/orderSteps';
import { leaveChats } from './chat';
import { knownPicture } from './uploads';

const longestName = 20;
/** The exam, the way of studying and the school need a tenth of it. */
const longestEnterInfo = 1000;

/** Returns the caller's account. The request must name it by its numeric id. */
function self(call: Call, name = 'id'): Account {
  return call.number(name) === call.account.id ? call.account : refuse('没有权限', 403);
}

export default calls({
  'PUT /api/sys/user/updateById': (call) => {
    const { id, enterInfo } = self(call);
    call.refuseOutdated(versioned(record(enterInfo)));
    if (JSON.stringify(call.record('enterInfo')).length > longestEnterInfo)
      refuse('报考信息过长，请精简后再保存', 413);
    call.records(accounts).change(id, {
      ...(call.has('enterInfo') && { enterInfo: call.record('enterInfo') }),
      ...(call.text('avatar') && { avatar: knownPicture(call, call.text('avatar')) }),
    });
    return true;
  },

  'POST /api/sys/user/updateUserInfo': (call) => {
    const { id, avatar, nickName } = self(call, 'userId');
    const newName = call.text('nickName').trim();
    if (Array.from(newName).length > longestName) refuse(`昵称不能超过${longestName}个字`, 400);
    call.records(accounts).change(id, {
      avatar: call.text('avatar') ? knownPicture(call, call.text('avatar')) : avatar,
      nickName: newName || nickName,
    });
    return true;
  },

  'GET /api/sys/user/addCidById/:id/:cid': (call) => {
    const { id } = self(call);
    releaseCid(call.store, call.text('cid'));
    call.records(accounts).change(id, { cid: call.text('cid') });
    return true;
  },

  'GET /api/sys/user/getCidByOpenid/:openid': (call) => {
    const partner = call.records(accounts).find({ userOpenid: call.text('openid') });
    if (!partner) return null;
    const { userOpenid, nickName, avatar } = partner;
    return { userOpenid, nickName, avatar, cid: cidFor(call, partner) };
  },

  'DELETE /api/sys/user/delUserById/:id': (call) => {
    const account = self(call);
    leaveEssayJobs(call, account.userOpenid);
    leaveStore(call, account.userOpenid);
    leaveStudents(call, account.userOpenid);
    leaveChats(call, account);
    forgetBuyer(call, account.userOpenid);
    removeAccount(call.store, account);
    call.signedOut.add(account.userOpenid);
    // The app cannot reach the cookie, nor the uploaded pictures in the browser's cache.
    call.replyHeaders['Set-Cookie'] = endedSocketCookie;
    call.replyHeaders['Clear-Site-Data'] = '"cache"';
    return true;
  },
});
