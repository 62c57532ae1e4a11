// Reads a request's body, which is JSON or a form. The files of a form become byte arrays.
import type { Context, Env } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { Turns } from '@/utils/turns';
import { refuse } from './call';
import { refuseMany } from './limits';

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
  isGuest: boolean;
  mayCarryFiles: boolean;
}

/** Refuses a larger body before it is parsed. */
export async function limitBody(c: Context<Env, string>, { isGuest, mayCarryFiles }: Sender): Promise<void> {
  const limit = bodyLimit({
    maxSize: largestBody[isGuest ? 'guest' : 'user'][mayCarryFiles ? 'files' : 'plain'],
    async onError({ req: { raw } }) {
      await discardBody(raw);
      return refuse('内容太大，无法上传', 413);
    },
  });
  await limit(c, () => Promise.resolve());
}

export async function readBody(request: Request, isGuest: boolean): Promise<unknown> {
  const type = request.headers.get('Content-Type') ?? '';
  const body = Buffer.from(await request.arrayBuffer());
  try {
    if (type.startsWith('application/x-www-form-urlencoded')) return readFields(body);
    if (type.startsWith('multipart/form-data')) return await forms.take(() => readForm(body, type));
    refuseMany(body, ',', isGuest ? mostFields : undefined);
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
