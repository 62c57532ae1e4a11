/*
 * Runs requests, uploads and downloads against a small service in the same process, which is
 * installed as the transport before each test. Because a transport is set, uploads go through it
 * as well and not through XMLHttpRequest. A few tests install a transport of their own to hold,
 * break or observe a request, and the next test starts with the service again.
 */
import { Hono } from 'hono';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { addFile, readFile } from '../files';
import { resetDevice, setDevice } from '../simulated/device';
import { download, request, upload, uploadMulti, useTransport, type HttpRequest } from './index';

/**
 * The routes return what they received, so a test sees what was really sent. The PDF states its
 * length itself, because the progress of a download is worked out from that header.
 */
const service = new Hono()
  .all('/echo', async (c) => c.json({ method: c.req.method, query: c.req.query(), body: await c.req.text() }))
  .get('/type', (c) => c.text(c.req.header('content-type') ?? 'none'))
  .get('/broken', (c) => c.text('{"code":', 500))
  .get('/答案.pdf', (c) => c.body('0123456789', 200, { 'Content-Length': '10' }))
  .post('/upload', async (c) => {
    const form = await c.req.formData();
    const parts = Array.from(form, async ([name, value]) => [
      name,
      value instanceof File ? `${value.name}: ${await value.text()}` : value,
    ]);
    // Reading a file's text is asynchronous. Promise.all keeps the parts in the order of the form,
    // which the tests compare.
    return c.json(await Promise.all(parts));
  })
  .get('/silent', () => new Promise<Response>(() => {}));

beforeEach(() => useTransport(async (sent) => service.fetch(sent)));

afterEach(() => {
  // With the fake clock left on, the time-out of a later call would never run out.
  vi.useRealTimers();
  resetDevice();
});

describe('a request', () => {
  // In the first case page=1 from the address stays and the data is appended to it. The 0 is sent,
  // as only undefined and null are left out, and the list travels as the JSON text [1,2].
  it.each<[string, HttpRequest, unknown]>([
    [
      'GET data as query parameters, absent ones left out',
      {
        url: '/echo?page=1',
        data: { text: '100% & more', size: 0, none: undefined, nothing: null, ids: [1, 2] },
      },
      { method: 'GET', query: { page: '1', text: '100% & more', size: '0', ids: '[1,2]' }, body: '' },
    ],
    [
      'an object as a JSON body',
      { url: '/echo', method: 'POST', data: { id: 1 } },
      { method: 'POST', query: {}, body: '{"id":1}' },
    ],
    [
      'JSON text as it is',
      { url: '/echo', method: 'DELETE', data: '[1]' },
      { method: 'DELETE', query: {}, body: '[1]' },
    ],
  ])('sends %s', async (_, sent, received) => {
    expect(await request(sent).reply).toMatchObject({ statusCode: 200, data: received });
  });

  it('gives the text of a reply that is no JSON, whatever its status', async () => {
    expect(await request({ url: '/broken' }).reply).toMatchObject({ statusCode: 500, data: '{"code":' });
  });

  it('ends with an abort, a time-out or a lost network, with a message that names no address', async () => {
    // Only the two functions behind the time-out are faked, so setImmediate stays real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const aborted = request({ url: '/silent' });
    aborted.task.abort();
    // The silent route never answers, so this rejection comes from the abort listener in startCall
    // and not from the transport.
    await expect(aborted.reply).rejects.toMatchObject({ errMsg: 'request:fail abort' });

    const late = vi.fn();
    request({ url: '/silent' }).reply.catch(late);
    // The default time-out is 60000 ms: nothing may happen at 59999, and the next millisecond ends
    // the call.
    await vi.advanceTimersByTimeAsync(59_999);
    expect(late).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    // The time-out also aborts the request, but it rejects first, so the message says timeout and
    // not abort.
    expect(late).toHaveBeenCalledWith(expect.objectContaining({ errMsg: 'request:fail timeout' }));

    // An error that is no PlatformFailure is replaced by a bare one, which keeps its text, and the
    // address in it, out of the message.
    useTransport(() => Promise.reject(new TypeError('Failed to fetch https://api.example/?token=1')));
    await expect(request({ url: '/echo' }).reply).rejects.toMatchObject({ message: 'request:fail' });
  });

  it('tells no failure to an app that the browser closes, unless it is shown again', async () => {
    let breakOff: (failure: Error) => void = () => undefined;
    useTransport(() => new Promise((_, reject) => (breakOff = reject)));
    const failed = vi.fn();
    request({ url: '/echo' }).reply.catch(failed);
    // The transport is called only after some promise steps. Without this wait, breakOff would
    // still be the empty function.
    await new Promise(setImmediate);
    dispatchEvent(new Event('pagehide'));
    breakOff(new TypeError('Failed to fetch'));
    await new Promise(setImmediate);
    expect(failed).not.toHaveBeenCalled();
    // This event ends the wait in unlessClosing, which then throws the failure it held back.
    dispatchEvent(new Event('pageshow'));
    await new Promise(setImmediate);
    expect(failed).toHaveBeenCalledOnce();
  });

  it('outlives the page that is being left, unless the browser would refuse so much', async () => {
    const kept: boolean[] = [];
    useTransport(async (sent) => {
      kept.push(sent.keepalive);
      return service.fetch(sent);
    });
    // The character takes 3 bytes in UTF-8, and at most 65536 bytes may be under way with
    // keepalive. Of the three posts sent together, the first takes 36000. The second would make
    // 72000 and goes without, while the third fits with 63000. Once they are done their bytes are
    // free again, so the last post is kept alive too.
    const post = (size: number) => request({ url: '/echo', method: 'POST', data: '分'.repeat(size) }).reply;
    await post(1);
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
    await Promise.all([post(12_000), post(12_000), post(9000)]);
    await post(12_000);
    expect(kept).toEqual([false, true, false, true, true]);
  });

  it('reaches nothing while the phone has no network', async () => {
    setDevice({ network: 'none' });
    await expect(request({ url: '/echo' }).reply).rejects.toMatchObject({ errMsg: 'request:fail' });
  });
});

describe('files', () => {
  const photo = () => addFile(new File(['a photo'], 'answer.jpg', { type: 'image/jpeg' }));

  it('go up one or several at a time, with their names and the other fields', async () => {
    // This header lacks the boundary between the parts. If the upload did not drop it, the service
    // could not read the form.
    const header = { 'Content-Type': 'multipart/form-data' };
    const one = upload({
      url: '/upload',
      header,
      filePath: photo(),
      name: 'file',
      formData: { dic: 'appAudio' },
    });
    expect((await one.reply).data).toEqual([
      ['dic', 'appAudio'],
      ['file', 'answer.jpg: a photo'],
    ]);
    const files = [
      { name: 'front', filePath: photo() },
      { name: 'back', filePath: photo() },
    ];
    expect((await uploadMulti({ url: '/upload', files }).reply).data).toEqual([
      ['front', 'answer.jpg: a photo'],
      ['back', 'answer.jpg: a photo'],
    ]);
  });

  it('that are gone are not sent', async () => {
    const { reply } = upload({ url: '/upload', filePath: 'file:/temporary/1/gone.jpg', name: 'file' });
    // The missing file is noticed before anything is sent. Its failure is a PlatformFailure
    // already, so it passes unchanged and names readFile instead of uploadFile.
    await expect(reply).rejects.toMatchObject({ errMsg: 'readFile:fail no such file' });
  });

  it('come down under their own name, telling how far they are', async () => {
    const { task, reply } = download({ url: '/%E7%AD%94%E6%A1%88.pdf' });
    const progress = vi.fn();
    // The listener is in time although the call has begun, because the transport is reached only
    // in a later promise step.
    task.onProgressUpdate(progress);
    const { tempFilePath, statusCode } = await reply;
    expect(statusCode).toBe(200);
    expect(tempFilePath).toMatch(/\/答案\.pdf$/);
    expect(await (await readFile(tempFilePath)).text()).toBe('0123456789');
    expect(progress).toHaveBeenLastCalledWith({ progress: 100, sent: 10, total: 10 });
  });
});
