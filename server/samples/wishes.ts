// The wishes that are on the wish wall from the start.
import type { StoredWish } from '../system/wishes';
import { classmatesOn } from '../catalogue/classmates';

/**
 * Matched to classmates by position; the length of this list caps the number of wishes.
 */
const contents = [
  '一战成硕，顺利上岸',
  '数学选择全对',
  '愿所有早起都有回报',
  '复试稳稳发挥',
  '江城大学等我',
  '逻辑六十分拿满',
  '和室友一起上岸',
  '英语二冲八十',
  '写作不跑题',
  '九月去新学校报到',
  '考的都会，蒙的都对',
  '给爸妈一个好消息',
  '坚持到最后一场',
  '总分二百四',
  '在职也能上岸',
  '查分那天笑出声',
  '错过的题不再错',
  '拿到录取通知书',
  '考完去看海',
  '成为更好的自己',
];

/**
 * Fewer classmates than texts would leave the last texts unused. The six avatars repeat, so the
 * seventh wish has `avatar-1.svg` again.
 */
export function sampleWishes(): StoredWish[] {
  return classmatesOn([])
    .slice(0, contents.length)
    .map(({ userOpenid, nickName }, index) => ({
      id: index + 1,
      userOpenid,
      nickName,
      avatar: `/static/sample/avatar-${(index % 6) + 1}.svg`,
      content: contents[index] ?? '',
    }));
}
