// What a call has sent: JSON, or a form, whose files become bytes.
import { refuse } from './call';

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
