// Reads a request's body, which is JSON or a form. The files of a form become byte arrays.
import type { Context, Env } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { refuse } from './call';

const kilobyte = 1024;

/** The largest body in bytes: with files, from a signed-in user, and from a guest. */
export const largestBody = { files: 12 * kilobyte ** 2, signedIn: 2 * kilobyte ** 2, guest: 64 * kilobyte };

const mostFields = 100;

/** A browser that is still uploading would see a broken connection instead of a refusal, so the rest is discarded. */
export async function discardBody({ body }: Request): Promise<void> {
  if (!body?.locked) await body?.pipeTo(new WritableStream()).catch(() => undefined);
}

/** Refuses a larger body before it is parsed. */
export async function limitBody(c: Context<Env, string>, maxSize: number): Promise<void> {
  const limit = bodyLimit({
    maxSize,
    async onError({ req: { raw } }) {
      await discardBody(raw);
      return refuse('内容太大，无法上传', 413);
    },
  });
  await limit(c, () => Promise.resolve());
}

export async function readBody(request: Request): Promise<unknown> {
  const type = request.headers.get('Content-Type') ?? '';
  const body = Buffer.from(await request.arrayBuffer());
  try {
    if (type.startsWith('application/x-www-form-urlencoded')) return readFields(body);
    if (type.startsWith('multipart/form-data')) return await readForm(body, type);
    return body.length === 0 ? undefined : JSON.parse(body.toString());
  } catch {
    return refuse('请求格式有误', 400);
  }
}

/** Parsing takes far longer than the size suggests when there are millions of fields, so they are counted first. */
function refuseManyFields(form: Buffer, separator: string): void {
  let count = 0;
  for (let at = form.indexOf(separator); at >= 0; at = form.indexOf(separator, at + separator.length))
    if (++count > mostFields) refuse('请求格式有误', 400);
}

function readFields(form: Buffer) {
  refuseManyFields(form, '&');
  return Object.fromEntries(new URLSearchParams(form.toString()));
}

async function readForm(form: Buffer<ArrayBuffer>, type: string) {
  const [, quoted, plain = ''] = /boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(type) ?? [];
  refuseManyFields(form, `--${quoted ?? plain}`);
  const sent = await new Response(form, { headers: { 'Content-Type': type } }).formData();
  const parts = [...sent].map(
    async ([name, part]) =>
      [name, typeof part === 'string' ? part : new Uint8Array(await part.arrayBuffer())] as const,
  );
  return Object.fromEntries(await Promise.all(parts));
}
