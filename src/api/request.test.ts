/*
 * Checks what the request client sends, what a call resolves or rejects with, and when the loading
 * indicator and the time-out act. Spies replace the platform: each request lands in `sent` with an
 * `answer` function that settles it, and `shown` holds the indicators open at the moment. A test
 * starts a call, then answers or aborts it and awaits the result. Both lists start empty for each
 * test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import * as dialogs from '@/platform/dialogs';
import { PlatformFailure } from '@/platform/failure';
import * as http from '@/platform/http';
import type { HttpReply, HttpRequest } from '@/platform/http';
import { storage } from '@/platform/storage';
import { JsonResponse, Request, RequestTaskPromise, type RequestOptions } from './request';
import { systemUrl } from './roots';

/** What the phone was asked to send, and the ways to answer it. */
let sent: (HttpRequest & { answer: (reply: Partial<HttpReply>) => void })[];
let shown: string[];

beforeEach(() => {
  // Only these two are faked, so a time-out of 8000 ms passes without waiting while promises
  // settle as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  sent = [];
  shown = [];
  vi.spyOn(storage, 'get').mockImplementation(() => 'new-token');
  // The delay is ignored here: a text is in `shown` as soon as the client asks for it, even where
  // the real indicator would wait 800 ms.
  vi.spyOn(dialogs, 'showLoading').mockImplementation((text) => {
    shown.push(text);
    return () => void shown.splice(shown.indexOf(text), 1);
  });
  vi.spyOn(http, 'request').mockImplementation((request) => {
    // The promise below runs its executor at once, so `abort` already rejects the reply when the
    // task object is built.
    let abort: () => void = () => undefined;
    const reply = new Promise<HttpReply>((resolve, reject) => {
      sent.push({
        ...request,
        // Given fields replace the defaults, so `answer({})` is a plain status 200 with null as
        // its body.
        answer: (given) => resolve({ statusCode: 200, data: null, header: {}, errMsg: '', ...given }),
      });
      abort = () => reject(new PlatformFailure('request:fail abort'));
    });
    return { task: { abort, onProgressUpdate: vi.fn(), offProgressUpdate: vi.fn() }, reply };
  });
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const client = () =>
  new Request({ host: systemUrl, header: { loginType: 'app', Authorization: 'Bearer old' } });
const answer = (reply: Partial<HttpReply>) => sent.at(-1)?.answer(reply);

describe('what is sent', () => {
  it.each<[string, RequestOptions, Partial<HttpRequest>]>([
    ['a path goes under the host', { url: '/a' }, { url: `${systemUrl}/a`, method: 'GET' }],
    ['options replace what the shortcut set', { url: '/a', method: 'POST' }, { method: 'POST' }],
    [
      'the token is the one of the moment',
      { url: '/a' },
      { header: { loginType: 'app', Authorization: 'Bearer new-token' } },
    ],
    [
      'headers of a call replace those of the client',
      { url: '/a', header: { Authorization: '' } },
      { header: { Authorization: '' } },
    ],
    [
      'another host never sees the token',
      { url: 'https://elsewhere.example/a' },
      { header: { loginType: 'app' } },
    ],
  ])('%s', (_, options, expected) => {
    // The request goes out before `get` returns, so `sent[0]` can be read without an answer. The
    // options are spread last and replace '/ignored'.
    void client().get('/ignored', {}, options);
    expect(sent[0]).toMatchObject(expected);
    // `toMatchObject` lets extra headers pass; only the exact comparison shows that no token went
    // to the other host.
    if (expected.header) expect(sent[0]?.header).toEqual(expected.header);
  });

  it('refuses a call without an address at once', () => {
    expect(() => client().get('')).toThrow('缺少参数：url');
  });
});

describe('what a call gives', () => {
  it.each([
    ['the payload as it is, 0 too', {}, { data: { code: 200, data: 0 } }, 0],
    ['the payload of a failure with a status', {}, { statusCode: 500, data: { data: null } }, null],
    ['undefined where the body is no record', {}, { data: 'Bad gateway' }, undefined],
  ])('%s', async (_, options, reply, expected) => {
    // The result is read from the body itself. `JsonResponse.data` would not do, since it turns 0
    // and null into an empty record.
    const call = client().get('/a', {}, options);
    answer(reply);
    expect(await call).toBe(expected);
  });

  it('gives the whole reply when it is not to be brief', async () => {
    const call = client().get('/a', {}, { brief: false });
    answer({ statusCode: 500, data: { code: 500, data: { x: 0 } } });
    const reply = await call;
    if (!(reply instanceof JsonResponse)) throw new Error('no reply');
    expect([reply.getStatusCode(), reply.getCode(), reply.get('x', 5), reply.get('y', 5)]).toEqual([
      500, 500, 0, 5,
    ]);
  });

  it('fails without a status, and with what a validator throws', async () => {
    const lost = client().get('/a');
    answer({ statusCode: 0 });
    await expect(lost).rejects.toThrow('网络异常');

    const validator = () => {
      throw new Error('refused');
    };
    const refused = client().get('/a', {}, { validate: true, validator });
    answer({});
    await expect(refused).rejects.toThrow('refused');
  });

  it('takes the outcome of the call that a validator starts', async () => {
    // The returned promise settles the call as it is: `briefReturn` is not applied to 'second'.
    const validator = () =>
      new RequestTaskPromise<string>((resolve) => {
        resolve('second');
        return undefined;
      });
    const call = client().get('/a', {}, { validate: true, validator });
    answer({});
    expect(await call).toBe('second');
  });
});

describe('indicator and time-out', () => {
  it('shows the indicator only for a call that lasts, and ends it with the call', async () => {
    const call = client().get('/a');
    expect(dialogs.showLoading).toHaveBeenCalledWith('加载中...', { delay: 800 });
    expect(shown).toHaveLength(1);
    answer({});
    await call;
    expect(shown).toEqual([]);
  });

  it('aborts a call after its time-out and shows nothing when told so', async () => {
    const call = client().get('/a', {}, { showLoading: false, timeout: 8000 });
    const outcome = expect(call).rejects.toMatchObject({ errMsg: 'request:fail abort' });
    vi.advanceTimersByTime(8000);
    await outcome;
    expect(dialogs.showLoading).not.toHaveBeenCalled();
  });

  it('can be aborted from the end of a chain', async () => {
    const chain = client()
      .get('/a', {}, { showLoading: true })
      .then(() => 'done')
      .finally(() => undefined);
    expect(shown).toHaveLength(1);
    // The abort has to travel from the last promise back to the platform task. The rejection then
    // skips 'done', and the indicator ends with the call.
    void chain.abort();
    await expect(chain).rejects.toBeInstanceOf(PlatformFailure);
    expect(shown).toEqual([]);
  });

  it('leaves no indicator behind when a call cannot be started', () => {
    // The handler throws after the indicator has started, so `request` must end it before passing
    // the error on. The caller gets a thrown error, not a rejected promise.
    const handler = () => {
      throw new Error('broken');
    };
    expect(() => client().get('/a', {}, { handler })).toThrow('broken');
    expect(shown).toEqual([]);
  });
});
