// The wish wall. Everybody may read it, and a signed-in user may add a wish that passes the screening.
import { cutToWish, longestWish, readWish, type Wish } from '@/features/wishes/wish';
import { addOnce } from '../attempts';
import { calls, refuse, type Call } from '../call';
import { kind, type Stored } from '../records';
import { sampleWishes } from '../samples/wishes';

export interface StoredWish extends Stored, Wish {
  userOpenid: string;
}

export const wishes = kind<StoredWish>('wish', sampleWishes, ['userOpenid']);

const shownWishes = 50;
const shownOfOne = 3;
const mostOfOne = 100;

/** These few words stand in for a real screening service. */
const riskyWords = { high: ['代考', '替考', '卖答案'], medium: ['加微信', '加QQ', '包过'] };

function riskOf(content: string): string | undefined {
  const joined = content.replace(/\s/g, '').toUpperCase();
  return Object.entries(riskyWords).find(([, words]) => words.some((word) => joined.includes(word)))?.[0];
}

function addWish(call: Call) {
  const userOpenid = call.owner();
  const content = call.text('content').trim();
  if (!content || content !== cutToWish(content)) refuse(`心愿需为1到${longestWish}个字`, 400);
  const riskLevel = riskOf(content);
  if (riskLevel) return { riskLevel };

  const records = call.records(wishes);
  const { nickName, avatar } = call.account;
  if (!records.find({ userOpenid, content }))
    addOnce(call, wishes, { content }, () => {
      const [own] = records.tally({ userOpenid }, { by: 'userOpenid', sum: 'id' });
      if (own && own.count >= mostOfOne) refuse(`您已有${mostOfOne}个心愿，无法继续添加`, 409);
      return records.add({ userOpenid, nickName, avatar, content });
    });
  return { riskLevel: 'none', sendNum: records.tally({}, { by: 'userOpenid', sum: 'id' }).length };
}

/** The newest wishes, with a few of each account, so that nobody fills the wall alone. */
function shown(call: Call): StoredWish[] {
  const counts = new Map<string, number>();
  const records = call.records(wishes);
  const listed = records
    .pick({}, ['userOpenid'])
    .filter(({ userOpenid }) => {
      const count = (counts.get(userOpenid) ?? 0) + 1;
      counts.set(userOpenid, count);
      return count <= shownOfOne;
    })
    .slice(0, shownWishes);
  return records.whole(listed);
}

export default calls({
  // The list is public, so `readWish` leaves out the account ids.
  'GET /api/noToken/interactiveArea/getListByDesc': (call) => shown(call).map(readWish),

  'POST /api/sysUgc/interactiveArea/add': addWish,
});
