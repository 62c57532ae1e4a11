// The accounts of a new database. All have the password "quorvi-demo".
import type { Account, Password } from '../accounts';
import { atTime, timeText } from '../time';

const people: [phone: string, userOpenid: string, nickName: string, userType: number][] = [
  ['13800000001', 'qrv100001', '林知夏', 4],
  ['13800000002', 'qrv100002', '周老师', 3],
  ['13800000003', 'qrv100003', '值班管理员', 1],
  ['13800000004', 'qrv100004', '陈一鸣', 4],
  ['13800000005', 'qrv100005', '许念安', 4],
  ['13800000006', 'qrv100006', '顾老师', 3],
];

const furtherNames =
  '苏雨桐 赵子谦 何书瑶 陆明远 唐心怡 宋嘉树 韩若溪 郑博文 叶清妍 罗宇航 梁思琪 谢景行 ' +
  '冯语嫣 邓皓然 曹安琪 彭泽楷 蒋悦宁 袁立诚 潘晓棠 杜承恩 钟灵均 田沐阳 方知微 石远舟';

/**
 * The 24 students 13800000101 to 13800000124, who fill the staff's lists. They registered over the last two weeks, the
 * first one earliest. Their account ids begin with the phone number, because staff copy it from there.
 */
export const furtherStudents = furtherNames.split(' ').map((nickName, index, all) => {
  const phonenumber = String(13_800_000_101 + index);
  // The curve brings more registrations on the recent days, so that the daily counts differ.
  const registeredDaysAgo = 1 + Math.floor(13 * (1 - index / (all.length - 1)) ** 1.5);
  return { phonenumber, userOpenid: `${phonenumber}qrv`, nickName, registeredDaysAgo };
});

const everybody = [
  ...people.map(([phonenumber, userOpenid, nickName, userType]) => ({
    phonenumber,
    userOpenid,
    nickName,
    userType,
    registeredDaysAgo: 0,
  })),
  ...furtherStudents.map((student) => ({ ...student, userType: 4 })),
];

const heldElsewhere = '13800000004';

const day = 24 * 3600 * 1000;

const registration = (now: Date, daysAgo: number, index: number) =>
  daysAgo === 0 ? now : atTime(new Date(now.getTime() - daysAgo * day), 8, index * 27);

export const sampleAccounts = (now: Date): Account[] =>
  everybody.map(({ registeredDaysAgo, ...person }, index) => ({
    id: index + 1,
    ...person,
    avatar: `/static/sample/avatar-${(index % 6) + 1}.svg`,
    enterInfo: person.userType === 4 ? { study: '全日制', specialty: '会计', school: '江城大学' } : null,
    cid: 'null',
    createTime: timeText(registration(now, registeredDaysAgo, index)),
  }));

export const samplePasswords = (): Password[] =>
  everybody.map(({ phonenumber, userOpenid }, index) => ({
    id: index + 1,
    userOpenid,
    salt: 'quorvi-sample-salt',
    hash: 'XdlMwoRh4NS__2qYkrN9RSOlwRAlL9rGrdmccv_XVZE',
    heldElsewhere: phonenumber === heldElsewhere,
  }));
