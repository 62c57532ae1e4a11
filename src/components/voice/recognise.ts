// Asks the recognition service to turn a recording, or a picture of handwriting or of a formula, into text.
import { list, record, text, type Json } from '@/api/read';
import { apiOrigin } from '@/api/roots';
import { readBase64 } from '@/platform/files';
import { request, type HttpReply } from '@/platform/http';
import { storage } from '@/platform/storage';
import { settings } from '@/settings';
import { parseJson } from '@/utils/json';
import { recognitionForms, signedForm, type RecognitionKind } from './recognitionForm';

/** A failed recognition. Each page has its own messages for the reasons. */
export class NotRecognised extends Error {
  constructor(readonly reason: 'unreadable' | 'unreachable' | 'refused') {
    super(`recognise:fail ${reason}`);
  }
}

/**
 * Pieces may be a flat list or nested one level deep, because `flat` merges both shapes: [[{ text:
 * 'a' }], [{ text: 'b' }]] gives "ab".
 */
const joined = (pieces: unknown) =>
  list(pieces)
    .flat()
    .map((piece) => text(record(piece).text))
    .join('');
const regionsOf = ({ Result }: Json) => list(record(Result).regions).map(record);

const readers: Record<RecognitionKind, (reply: Json) => string> = {
  speech: ({ result }) => text(list(result)[0]).trim(),
  handwriting: (reply) =>
    regionsOf(reply)
      .map(({ lines }) => `${joined(lines)}\n`)
      .join(''),
  // Reads the first region alone. The lines a and b become `a\newline b\newline `, and a reply
  // without regions gives an empty text.
  formula: (reply) =>
    list(regionsOf(reply)[0]?.lines)
      .map((line) => `${joined(line)}\\newline `)
      .join(''),
};

/** Resolves with an empty text if nothing was recognised. Rejects with `NotRecognised`, or with the signal's reason. */
export async function recognise(kind: RecognitionKind, path: string, signal?: AbortSignal): Promise<string> {
  // A failed read becomes an empty text, so it ends in the same `unreadable` as an empty file. A
  // data URL loses its head, as in "data:image/png;base64,AAAA", which leaves "AAAA" to be sent
  // and signed.
  const base64 = (await readBase64(path).catch(() => '')).replace(/^data:[^,]*,/, '');
  // The read does not take the signal, so an abort during it is noticed here, before anything is
  // sent. Nothing is awaited between this check and the listener in `send`, so no abort can slip
  // in between.
  signal?.throwIfAborted();
  if (!base64) throw new NotRecognised('unreadable');
  const { statusCode, data } = await send(kind, base64, signal);
  const reply = record(typeof data === 'string' ? parseJson(data) : data);
  if (statusCode !== 200 || text(reply.errorCode) !== '0') throw new NotRecognised('refused');
  return readers[kind](reply);
}

async function send(kind: RecognitionKind, base64: string, signal?: AbortSignal): Promise<HttpReply> {
  // With an origin in the settings the request goes straight there, without the user's token.
  // Otherwise it goes through the app's API, which gets the token.
  const { recognitionOrigin, recognitionAccount } = settings;
  const { task, reply } = request({
    method: 'POST',
    url: (recognitionOrigin || `${apiOrigin}/outside`) + recognitionForms[kind].path,
    header: {
      'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8',
      ...(!recognitionOrigin && { Authorization: `Bearer ${storage.get('token') ?? ''}` }),
    },
    data: new URLSearchParams(signedForm(kind, base64, recognitionAccount)).toString(),
    timeout: 20_000,
  });
  signal?.addEventListener('abort', () => task.abort());
  return reply.catch(() => {
    // After an abort the caller gets the signal's reason instead of `unreachable`, so cancelling
    // does not look like a network failure.
    signal?.throwIfAborted();
    throw new NotRecognised('unreachable');
  });
}
