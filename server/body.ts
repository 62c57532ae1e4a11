// Reads a request's body, which is JSON or a form. The files of a form become byte arrays.
import { Turns } from '@/utils/turns';
import { refuse } from './call';
import { receive } from './files/receive';
import { refuseMany, refuseManyMembers } from './limits';

const kilobyte = 1024;

/** The largest body in bytes. A guest has no photos to upload, but may have a recording recognised. */
const largestBody = {
  user: { files: 12 * kilobyte ** 2, plain: 2 * kilobyte ** 2 },
  guest: { files: 2 * kilobyte ** 2, plain: 64 * kilobyte },
};

const mostFields = 100;

/** A browser that is still uploading would see a broken connection instead of a refusal, so the rest is discarded. */
export async function discardBody({ body }: Request): Promise<void> {
  if (!body?.locked) await body?.pipeTo(new WritableStream()).catch(() => undefined);
}

interface Sender {
  /** The account of the login, or undefined for a guest. */
  userOpenid: string | undefined;
  mayCarryFiles: boolean;
}

/** Refuses a body that is too large before it has arrived, if the request tells its size. */
async function receiveWithin(
  request: Request,
  { userOpenid, mayCarryFiles }: Sender,
): Promise<Buffer<ArrayBuffer>> {
  const most = largestBody[userOpenid === undefined ? 'guest' : 'user'][mayCarryFiles ? 'files' : 'plain'];
  const isTooLarge = Number(request.headers.get('Content-Length')) > most;
  const body = isTooLarge ? undefined : await receive(request, userOpenid ?? '', most);
  if (body) return body;
  await discardBody(request);
  return refuse('内容太大，无法上传', 413);
}

export async function readBody(request: Request, sender: Sender): Promise<unknown> {
  const type = request.headers.get('Content-Type') ?? '';
  const isGuest = sender.userOpenid === undefined;
  const body = await receiveWithin(request, sender);
  try {
    if (type.startsWith('application/x-www-form-urlencoded')) return readFields(body);
    if (type.startsWith('multipart/form-data')) return await forms.take(() => readForm(body, type));
    refuseManyMembers(body, isGuest ? mostFields : undefined);
    return body.length === 0 ? undefined : JSON.parse(body.toString());
  } catch {
    return refuse('请求格式有误', 400);
  }
}

function readFields(form: Buffer) {
  refuseMany(form, '&', mostFields);
  return Object.fromEntries(new URLSearchParams(form.toString()));
}

/** Reading a large file takes a moment. Many at once take turns, and other requests are answered in between. */
const forms = new Turns(1);

async function readForm(form: Buffer<ArrayBuffer>, type: string) {
  await new Promise(setImmediate);
  const [, quoted, plain = ''] = /boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(type) ?? [];
  const boundary = quoted ?? plain;
  refuseMany(form, `--${boundary}`, mostFields);
  // The parser gets only the boundary that was counted, whatever else the request has named.
  const headers = { 'Content-Type': `multipart/form-data; boundary="${boundary}"` };
  const sent = await new Response(form, { headers }).formData();
  const parts = [...sent].map(
    async ([name, part]) =>
      [name, typeof part === 'string' ? part : new Uint8Array(await part.arrayBuffer())] as const,
  );
  return Object.fromEntries(await Promise.all(parts));
}
