// The accounts of a new database. All have the password "quorvi-demo".
import type { Account, Password } from '../accounts';
import { timeText } from '../time';

const people: [phone: string, userOpenid: string, nickName: string, userType: number][] = [
  ['13800000001', 'qrv100001', '林知夏', 4],
  ['13800000002', 'qrv100002', '周老师', 3],
  ['13800000003', 'qrv100003', '值班管理员', 1],
  ['13800000004', 'qrv100004', '陈一鸣', 4],
  ['13800000005', 'qrv100005', '许念安', 4],
  ['13800000006', 'qrv100006', '顾老师', 3],
];

export const heldElsewhere = '13800000004';

export const sampleAccounts = (now: Date): Account[] =>
  people.map(([phonenumber, userOpenid, nickName, userType], index) => ({
    id: index + 1,
    userOpenid,
    nickName,
    avatar: `/static/sample/avatar-${index + 1}.svg`,
    phonenumber,
    userType,
    enterInfo: userType === 4 ? { study: '全日制', specialty: '会计', school: '江城大学' } : null,
    cid: 'null',
    createTime: timeText(now),
  }));

export const samplePasswords = (): Password[] =>
  people.map(([phonenumber, userOpenid], index) => ({
    id: index + 1,
    userOpenid,
    salt: 'quorvi-sample-salt',
    hash: 'XdlMwoRh4NS__2qYkrN9RSOlwRAlL9rGrdmccv_XVZE',
    heldElsewhere: phonenumber === heldElsewhere,
  }));
