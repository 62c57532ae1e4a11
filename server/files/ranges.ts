// HTTP range requests. iPhones play audio and video only from a server that supports them.

/**
 * Returns the part of a response that a "Range" header asks for, or all of it for several ranges or an unknown form.
 */
export async function inRange(whole: Response, range = ''): Promise<Response> {
  if (whole.status !== 200) return whole;
  const content = new Uint8Array(await whole.arrayBuffer());
  const size = content.length;
  const reply = (status: number, part: typeof content, place?: string) => {
    const headers = new Headers(whole.headers);
    headers.set('Accept-Ranges', 'bytes');
    headers.set('Content-Length', String(part.length));
    if (place) headers.set('Content-Range', `bytes ${place}/${size}`);
    return new Response(part, { status, headers });
  };

  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? [];
  if (!from && !to) return reply(200, content);
  // A range without a start counts from the end of the file.
  const first = from ? Number(from) : Math.max(0, size - Number(to));
  const last = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (first > last) return reply(416, new Uint8Array(), '*');
  return reply(206, content.subarray(first, last + 1), `${first}-${last}`);
}
