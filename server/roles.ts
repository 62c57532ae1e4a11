// The roles of accounts, with the permission keys that each of them holds.
import { permissionKeys, type PermissionKey } from '@/features/staff/permissions';
import type { Account } from './accounts';

interface Role {
  /** The `userType` of the role's accounts. */
  id: number;
  name: string;
  appAuth: readonly PermissionKey[];
}

const correcting = [
  'jobCorrect',
  'jobSimpleOrder',
  'jobOrder',
  'jobTransfer',
  'jobPay',
  'vtCorrect',
] as const;
const teaching = ['earlyClockIn', 'queCheck', 'fsQueCheck', 'examData', 'studyData', 'onlineChat'] as const;

const roles: Role[] = [
  { id: 1, name: '超级管理员', appAuth: permissionKeys },
  { id: 2, name: '管理员', appAuth: permissionKeys },
  { id: 3, name: '教师', appAuth: [...correcting, ...teaching] },
  { id: 4, name: '学生', appAuth: [] },
];

export const roleOf = (userType: number) => roles.find(({ id }) => id === userType);

export const holdsKey = ({ userType }: Account, key: PermissionKey): boolean =>
  roleOf(userType)?.appAuth.includes(key) ?? false;
