// The copy of the member record that the supervisor's pages keep on the phone.
import { isRecord, maybe, record } from '@/api/read';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner, isOwner } from '@/api/user';
import { storage } from '@/platform/storage';
import { parseJson } from '@/utils/json';
import { readSupervisorUser, type AISupervisorUser } from './member';

/** Resolves with undefined for an account that has never been a member. */
export async function fetchMember(): Promise<AISupervisorUser | undefined> {
  const path = '/api/aiSupervisor/user/getOneByUserOpenid';
  return maybe(readSupervisorUser)(await service(planUrl).get(path, { userOpenid: currentOwner() }));
}

/** Returns the cached record, unless there is none or it belongs to another account. */
export function readMember(): AISupervisorUser | undefined {
  const cached = parseJson(storage.get('AISupervisorUser'));
  const member = isRecord(cached) ? readSupervisorUser(cached) : undefined;
  return member && isOwner(member.userOpenid) ? member : undefined;
}

/** Merges a confirmed change, or a whole record, into the cached record. */
export function keepMember(change: Partial<AISupervisorUser>): void {
  storage.set('AISupervisorUser', JSON.stringify({ ...record(readMember()), ...change }));
}

/** Fetches the record and caches it. A new stage, the staff or another phone may have changed it. */
export async function refreshMember(): Promise<AISupervisorUser | undefined> {
  const member = await fetchMember();
  if (member && isOwner(member.userOpenid)) keepMember(member);
  return member;
}

/** Returns the cached record. A page that was opened by its address may have none, and then the record is fetched. */
export const loadMember = async (): Promise<AISupervisorUser | undefined> => readMember() ?? refreshMember();
