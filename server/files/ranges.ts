// HTTP range requests. iPhones play audio and video only from a server that supports them.
import { open, stat } from 'node:fs/promises';
import { fileNotFound, storedFileOf } from './downloads';

interface Content {
  size: number;
  /** Both places belong to the part. */
  part: (first: number, last: number) => BodyInit;
}

const chunk = 256 * 1024;

/** The file is opened for each chunk, so that an aborted download leaves none open. */
async function readChunk(path: string, start: number, length: number) {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(new Uint8Array(length), 0, length, start);
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}

/** Reads the part while it is being sent. */
function streamOf(path: string, first: number, last: number): ReadableStream<Uint8Array<ArrayBuffer>> {
  let at = first;
  return new ReadableStream({
    async pull(stream) {
      const bytes = await readChunk(path, at, Math.min(chunk, last + 1 - at));
      // The receiver must not take the rest of a longer file for its end.
      if (bytes.length === 0) return stream.error(new Error('The file is shorter than it was.'));
      stream.enqueue(bytes);
      at += bytes.length;
      if (at > last) stream.close();
    },
  });
}

async function contentOf(whole: Response): Promise<Content | undefined> {
  const path = storedFileOf(whole);
  if (path) {
    const file = await stat(path).catch(() => undefined);
    return file && { size: file.size, part: (first, last) => streamOf(path, first, last) };
  }
  const bytes = new Uint8Array(await whole.arrayBuffer());
  return { size: bytes.length, part: (first, last) => bytes.subarray(first, last + 1) };
}

/**
 * Returns the part of a response that a "Range" header asks for, or all of it for several ranges or an unknown form.
 */
export async function inRange(whole: Response, range = ''): Promise<Response> {
  if (whole.status !== 200) return whole;
  const content = await contentOf(whole);
  if (!content) return fileNotFound();
  const { size } = content;
  const reply = (status: number, first: number, last: number, place?: string) => {
    const headers = new Headers(whole.headers);
    headers.set('Accept-Ranges', 'bytes');
    headers.set('Content-Length', String(last + 1 - first));
    if (place) headers.set('Content-Range', `bytes ${place}/${size}`);
    return new Response(first > last ? null : content.part(first, last), { status, headers });
  };

  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? [];
  if (!from && !to) return reply(200, 0, size - 1);
  // A range without a start counts from the end of the file.
  const first = from ? Number(from) : Math.max(0, size - Number(to));
  const last = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (first > last) return reply(416, 0, -1, '*');
  return reply(206, first, last, `${first}-${last}`);
}
