// Reads a request's body, which is JSON or a form. The files of a form become byte arrays.
import { bodyLimit } from 'hono/body-limit';
import { refuse } from './call';

export const limitBody = bodyLimit({
  maxSize: 12 * 1024 * 1024,
  async onError({ req: { raw } }) {
    // A browser that is still uploading would see a broken connection instead of the response, so the rest of the body
    // is read and discarded.
    if (!raw.body?.locked) await raw.body?.pipeTo(new WritableStream()).catch(() => undefined);
    return refuse('内容太大，无法上传', 413);
  },
});

const form = /^(multipart\/form-data|application\/x-www-form-urlencoded)/;

export async function readBody(request: Request): Promise<unknown> {
  try {
    if (form.test(request.headers.get('Content-Type') ?? '')) return await readForm(request);
    const text = await request.text();
    return text === '' ? undefined : JSON.parse(text);
  } catch {
    return refuse('请求格式有误', 400);
  }
}

async function readForm(request: Request) {
  const parts = [...(await request.formData())].map(
    async ([name, part]) =>
      [name, typeof part === 'string' ? part : new Uint8Array(await part.arrayBuffer())] as const,
  );
  return Object.fromEntries(await Promise.all(parts));
}
