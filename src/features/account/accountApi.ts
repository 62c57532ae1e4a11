// The calls of sign-in, registration and password reset. They need no login; phone numbers, codes and passwords that
// stand in a path are encoded one by one. The `sessionId` of an attempt lets the service recognize a retry, whose SMS code
// is used up if the first response was lost.
import { isRecord, record, text, type Json } from '@/api/read';
import { systemUrl } from '@/api/roots';
import { mayHaveArrived, Refusal } from '@/api/refusal';
import { service, type ApiReply, type Service } from '@/api/service';

/** What a code is for: registration, sign-in or password reset. */
export type CodePurpose = 0 | 1 | 2;

export interface Login {
  token: string;
  /** The user record as the server sent it, including the fields that only other pages read. */
  user: Json;
}

export interface EntryReply {
  code: number;
  msg: string;
  /** Absent when the service refused. */
  login?: Login;
}

const system = service(systemUrl, { login: false });

/** Throws when only a gateway has answered, because that does not tell what the service has done. */
const reply: Service['reply'] = async (...sent) => {
  const received = await system.reply(...sent);
  const failure = new Refusal(received.msg, received);
  if (mayHaveArrived(failure)) throw failure;
  return received;
};

const path = (...segments: (string | number)[]) => segments.map(encodeURIComponent).join('/');

function readEntry({ code, msg, data }: ApiReply): EntryReply {
  const { token, user } = record(data);
  const login = code === 200 && text(token) && isRecord(user) ? { token: text(token), user } : undefined;
  return { code, msg, login };
}

export const signInByCode = async (phone: string, code: string, sessionId: string): Promise<EntryReply> =>
  readEntry(await reply('post', `/user/code/verLogCode/${path(phone, code)}`, { sessionId }));

export const signInByPassword = async (
  account: { phonenumber: string } | { userOpenid: string },
  password: string,
): Promise<EntryReply> => readEntry(await reply('post', '/user/login', { ...account, password }));

export const register = async (sent: {
  phone: string;
  inputCode: string;
  password: string;
  cid: string;
  sessionId: string;
}): Promise<EntryReply> => {
  const header = { userAuth: sent.phone };
  return readEntry(await reply('post', '/user/code/verRegCodeWithPost', sent, { header }));
};

/** Resolves with "OK", or with the reason why no code was sent. */
export async function sendCode(purpose: CodePurpose, phone: string): Promise<string> {
  const { data, msg } = await reply('get', `/user/code/sendCode/${path(purpose, phone)}`);
  return text(data) || msg;
}

/** Only an explicit success counts, because a refusal may arrive as text in `data`. */
export async function resetPassword(
  phone: string,
  code: string,
  password: string,
  sessionId: string,
): Promise<boolean> {
  const { data } = await reply('get', `/user/code/resetPwd/${path(phone, code, password)}`, { sessionId });
  return data === true || data === 'true' || (typeof data === 'number' && data > 0);
}
