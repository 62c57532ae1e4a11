// The permission keys of the signed-in user. They only decide which pages the app opens: the service checks every
// request itself.
import { isRecord, listOf, record, text } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { changeUser, readUser } from '@/api/user';
import type { PermissionKey } from './permissions';

export const noPermissionText = '您没有该功能的权限,请联系管理员处理';

/** Whether the stored user record holds the key. */
export const judgeAuth = (key: PermissionKey): boolean => readUser().appAuth.includes(key);

/** Requests the user's role and stores its keys in the user record, where the message centre reads them too. */
export async function refreshAppAuth(): Promise<void> {
  const { userType, userOpenid } = readUser();
  const role = await service(systemUrl).get(
    `/api/system/role/getById/${userType}`,
    {},
    { owner: userOpenid, accepts: isRecord },
  );
  changeUser(userOpenid, { appAuth: listOf(text)(record(role).appAuth) });
}
