// The signed address and the frames of the language model that grades essays. The app and the service both use them.
import { finite, list, record, text } from '@/api/read';
import { parseJson } from '@/utils/json';
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { utf8ToBytes } from '@noble/hashes/utils.js';

interface GradingAccount {
  appId: string;
  key: string;
  secret: string;
}

export const gradingPath = '/v3.1/chat';

export function authorizationFor(host: string, date: string, { key, secret }: GradingAccount): string {
  const signed = `host: ${host}\ndate: ${date}\nGET ${gradingPath} HTTP/1.1`;
  const signature = btoa(String.fromCharCode(...hmac(sha256, utf8ToBytes(secret), utf8ToBytes(signed))));
  return btoa(
    `api_key="${key}", algorithm="hmac-sha256", headers="host date request-line", signature="${signature}"`,
  );
}

/** The socket address below `root`, signed for the time `now`. It contains the key, so it must never be logged. */
export function getWebSocketUrl(root: string, account: GradingAccount, now: Date): string {
  const { host } = new URL(root);
  const date = now.toUTCString();
  // The authorization needs no escaping: the Base64 form of these characters contains neither "+" nor "/".
  const query = `authorization=${authorizationFor(host, date, account)}&date=${encodeURI(date)}&host=${host}`;
  return `${root.replace(/^http/, 'ws').replace(/\/$/, '')}${gradingPath}?${query}`;
}

const instruction = [
  '你是一位有多年经验的阅卷老师。请批改下面这篇论说文：',
  '先逐段详细评价语法和论证逻辑，提出修改建议，并给出修改后的句子；再写出总评，并按以下标准打分。',
  '30至35分：立意深刻，中心突出，结构完整，行文流畅。',
  '24至29分：中心明确，结构较完整，层次较清楚，语句通顺。',
  '18至23分：中心基本明确，结构尚完整，语句较通顺，有少量语病。',
].join('\n');

/** The one frame that asks for a grading. `uid` is the account id of the staff member. */
export const requestFrame = (appId: string, uid: string, essay: string) => ({
  header: { app_id: appId, uid },
  parameter: { chat: { domain: 'generalv3', temperature: 0.5, max_tokens: 8192 } },
  payload: {
    message: {
      text: [
        { role: 'system', content: instruction },
        { role: 'user', content: essay },
      ],
    },
  },
});

export const replyStatus = { first: 0, middle: 1, final: 2 };

interface GradingReply {
  /** Any code but 0 is an error. */
  code: number;
  status: number;
  /** The next piece of the assessment. An error frame usually has none. */
  piece: string;
}

/** Returns undefined for a frame that is not a reply. */
export function readReply(frame: string): GradingReply | undefined {
  const { header, payload } = record(parseJson(frame));
  const code = finite(record(header).code);
  if (code === undefined) return undefined;
  const [choice] = list(record(record(payload).choices).text);
  const status = finite(record(header).status) ?? replyStatus.middle;
  return { code, status, piece: text(record(choice).content) };
}
