// The local service: the four roots of the back end as one Hono app. Families of calls are found by their place
// (system/, plan/, exam/, store/); call.ts shows how to write one.
import { Hono, type Context } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { routePath } from 'hono/route';
import { accountOf, accounts, signIn, type SignedIn } from './accounts';
import { Call, isOpen, refuse, Refusal, type Handler } from './call';
import { RecordStore } from './records';
import { SmsCodes } from './smsCodes';

export interface ServiceOptions {
  /** The database file; in memory when left out. */
  database?: string;
  now?: () => Date;
  /** Every SMS code is this one. */
  smsCode?: string;
}

export interface Service extends Hono {
  /** A token without the login call, for tests. */
  signIn: (phone: string) => SignedIn;
  close: () => void;
}

const families = import.meta.glob<{ default?: Record<string, Handler> }>(
  ['./{system,plan,exam,store}/*.ts', '!./**/*.test.ts'],
  { eager: true },
);

export function createService({
  database = ':memory:',
  now = () => new Date(),
  smsCode,
}: ServiceOptions = {}): Service {
  const app = new Hono();
  const store = new RecordStore(database, now);
  const smsCodes = new SmsCodes((line) => console.info(line), smsCode);

  app.use(bodyLimit({ maxSize: 12 * 1024 * 1024 }));

  const answer = (handler: Handler, path: string) => async (c: Context) => {
    const sent = { path: c.req.param(), query: c.req.query(), body: await readBody(c) };
    const data = store.whole(() => {
      const token = /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
      const caller = token ? accountOf(store, token, now()) : undefined;
      if (!caller && !isOpen(path, handler)) refuse('登录已过期，请重新登录', 28004);
      return handler(new Call(sent, caller, { store, smsCodes, now: now() }));
    });
    return data instanceof Response
      ? data
      : c.json({ code: 200, success: true, msg: '', data: data ?? null });
  };

  for (const [file, { default: family = {} }] of Object.entries(families)) {
    const root = file.split('/')[1] ?? '';
    for (const [name, handler] of Object.entries(family)) {
      const [method = '', path = ''] = name.split(' ');
      app.on(method, `/${root}${path}`, answer(handler, path));
    }
  }

  app.notFound((c) => c.json({ code: 404, success: false, msg: '没有这个地址', data: null }, 404));

  app.onError((failure, c) => {
    const refused = failure instanceof Refusal;
    // the address may hold a phone number, a password or a code: only its pattern is written
    if (!refused) console.error(`${c.req.method} ${routePath(c)} failed:`, failure);
    const { code, message } = refused ? failure : { code: 500, message: '服务器开小差了，请稍后再试' };
    return c.json({ code, success: false, msg: message, data: null }, refused ? 200 : 500);
  });

  return Object.assign(app, {
    signIn: (phone: string) => {
      const account = store.of(accounts).find({ phonenumber: phone });
      if (!account) throw new Error(`There is no sample account ${phone}.`);
      return signIn(store, account, now());
    },
    close: () => store.close(),
  });
}

async function readBody(c: Context): Promise<unknown> {
  if (c.req.header('Content-Type')?.startsWith('multipart/form-data')) return readForm(c);
  const text = await c.req.text();
  if (text === '') return undefined;
  try {
    return JSON.parse(text) as unknown;
  } catch {
    throw new Refusal('请求格式有误', 400);
  }
}

async function readForm(c: Context) {
  const parts = Object.entries(await c.req.parseBody()).map(
    async ([name, part]) =>
      [name, typeof part === 'string' ? part : new Uint8Array(await part.arrayBuffer())] as const,
  );
  return Object.fromEntries(await Promise.all(parts));
}
