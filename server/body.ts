// Reads a request's body, which is JSON or a form. The files of a form become byte arrays.
import { refuse } from './call';
import { FairTurns } from './fairTurns';
import { refuseMany, refuseManyMembers } from './limits';
import type { RequestMemory } from './requestMemory';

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

interface Origin {
  /** An account or, for a guest, the network address. */
  sender: string;
  isGuest: boolean;
  mayCarryFiles: boolean;
  memory: RequestMemory;
}

/** Returns undefined if the body is larger than `most`, whose rest is then still to be read. */
async function receive(
  { body }: Request,
  memory: RequestMemory,
  most: number,
): Promise<Buffer<ArrayBuffer> | undefined> {
  if (!body) return Buffer.alloc(0);
  const reader = body.getReader();
  const received: Uint8Array[] = [];
  let size = 0;
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      received.push(next.value);
      size += next.value.length;
      if (size > most) return undefined;
      // The connection may have failed, or the body may have been refused, before it is given up.
      memory.take(size, () => reader.cancel().catch(() => undefined));
    }
    if (memory.hasEnded) refuse('上传中断，请重试');
    memory.take(size);
    return Buffer.concat(received);
  } finally {
    reader.releaseLock();
  }
}

/** Refuses a body that is too large before it has arrived, if the request tells its size. */
async function receiveWithin(
  request: Request,
  { isGuest, mayCarryFiles, memory }: Origin,
): Promise<Buffer<ArrayBuffer>> {
  const most = largestBody[isGuest ? 'guest' : 'user'][mayCarryFiles ? 'files' : 'plain'];
  const isTooLarge = Number(request.headers.get('Content-Length')) > most;
  const body = isTooLarge ? undefined : await receive(request, memory, most);
  if (body) return body;
  await discardBody(request);
  return refuse('内容太大，无法上传', 413);
}

export async function readBody(request: Request, origin: Origin): Promise<unknown> {
  const type = request.headers.get('Content-Type') ?? '';
  const body = await receiveWithin(request, origin);
  const read = () =>
    type.startsWith('multipart/form-data') ? readForm(body, type) : readText(body, type, origin);
  try {
    return await (body.length > shortBody ? longBodies.take(origin.sender, read) : read());
  } catch {
    return refuse('请求格式有误', 400);
  }
}

function readText(body: Buffer, type: string, { isGuest }: Origin): unknown {
  if (type.startsWith('application/x-www-form-urlencoded')) {
    refuseMany(body, '&', mostFields);
    return Object.fromEntries(new URLSearchParams(body.toString()));
  }
  refuseManyMembers(body, isGuest ? mostFields : undefined);
  return body.length === 0 ? undefined : JSON.parse(body.toString());
}

/** Reading a long body takes a moment. Many at once take turns, and other requests are answered in between. */
const longBodies = new FairTurns(1);
const shortBody = 64 * kilobyte;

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
