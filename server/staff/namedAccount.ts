// Reads the account ids that staff type into their tools.
import { text } from '@/api/read';
import { accounts } from '../accounts';
import { refuse, type Call } from '../call';

/** Trims an account id that a member of staff has typed, and refuses one that belongs to no account. */
export function knownOpenid(call: Call, typed: unknown = call.sent.userOpenid): string {
  const userOpenid = text(typed).trim();
  return call.records(accounts).find({ userOpenid }) ? userOpenid : refuse('该用户不存在，请核对openid', 404);
}

/** The account id by which staff narrow a list, or undefined for the records of all accounts. */
export const searchedOpenid = (call: Call): string | undefined => call.text('userOpenid').trim() || undefined;
