// The local service: the four roots of the back end as one Hono app. Families of calls are found by their place
// (system/, plan/, exam/, store/); call.ts shows how to write one.
import { Hono, type Context } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { routePath } from 'hono/route';
import { parseJson } from '@/utils/json';
import { accountOf, accounts, signIn, type SignedIn } from './accounts';
import { Call, isOpen, refuse, Refusal, type Handler, type Sent } from './call';
import { RecordStore } from './records';
import { SmsCodes } from './smsCodes';
import { Exchange, type Hear, type Peer } from './sockets';

export interface ServiceOptions {
  /** The database file; in memory when left out. */
  database?: string;
  now?: () => Date;
  /** Every SMS code is this one. */
  smsCode?: string;
}

export interface Service extends Hono {
  /** Its records, for tests. */
  store: RecordStore;
  /** A token without the login call, for tests. */
  signIn: (phone: string) => SignedIn;
  /** Joins a socket; undefined where there is none for the account. */
  connect: (path: string, token: string, peer: Peer) => Connection | undefined;
  close: () => void;
}

export interface Connection {
  hear: (text: string) => void;
  end: () => void;
}

interface Family {
  default?: Record<string, Handler>;
  sockets?: Record<string, Hear>;
}

const families = import.meta.glob<Family>(['./{system,plan,exam,store}/*.ts', '!./**/*.test.ts'], {
  eager: true,
});

export function createService({
  database = ':memory:',
  now = () => new Date(),
  smsCode,
}: ServiceOptions = {}): Service {
  const app = new Hono();
  const store = new RecordStore(database, now);
  const smsCodes = new SmsCodes((line) => console.info(line), smsCode);

  app.use(bodyLimit({ maxSize: 12 * 1024 * 1024 }));

  const callBy = (token: string | undefined, sent: Sent) =>
    new Call(sent, token ? accountOf(store, token, now()) : undefined, { store, smsCodes, now: now() });

  const answer = (handler: Handler, path: string) => async (c: Context) => {
    const sent = { path: c.req.param(), query: c.req.query(), body: await readBody(c) };
    const token = /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
    const call = callBy(token, sent);
    if (!call.caller && !isOpen(path, handler)) refuse('登录已过期，请重新登录', 28004);
    const data = store.whole(() => handler(call));
    if (data instanceof Response) return data;
    return c.json({ code: 200, success: true, msg: '', data: data ?? null }, 200, call.replyHeaders);
  };

  const exchanges: Exchange[] = [];
  for (const [file, { default: calls = {}, sockets = {} }] of Object.entries(families)) {
    const root = `/${file.split('/')[1] ?? ''}`;
    for (const [name, handler] of Object.entries(calls)) {
      const [method = '', path = ''] = name.split(' ');
      app.on(method, root + path, answer(handler, path));
    }
    for (const [path, hear] of Object.entries(sockets)) exchanges.push(new Exchange(root + path, hear));
  }

  function connect(path: string, token: string, peer: Peer): Connection | undefined {
    const owner = accountOf(store, token, now())?.userOpenid ?? '';
    const exchange = exchanges.find((some) => some.isFor(path, owner));
    if (!exchange) return undefined;
    const { hear, leave } = exchange.join(owner, peer);
    return {
      hear(text) {
        const call = callBy(token, { path: {}, query: {}, body: parseJson(text) });
        if (!call.caller) return peer.close();
        try {
          store.whole(() => hear(call, text));
        } catch (failure) {
          if (!(failure instanceof Refusal)) console.error('A socket failed:', failure);
        }
      },
      end: leave,
    };
  }

  app.notFound((c) => c.json({ code: 404, success: false, msg: '没有这个地址', data: null }, 404));

  app.onError((failure, c) => {
    const refused = failure instanceof Refusal;
    // the address may hold a phone number, a password or a code: only its pattern is written
    if (!refused) console.error(`${c.req.method} ${routePath(c)} failed:`, failure);
    const { code, message, data } = refused
      ? failure
      : { code: 500, message: '服务器开小差了，请稍后再试', data: null };
    return c.json({ code, success: false, msg: message, data }, refused ? 200 : 500);
  });

  return Object.assign(app, {
    store,
    signIn: (phone: string) => {
      const account = store.of(accounts).find({ phonenumber: phone });
      if (!account) throw new Error(`There is no sample account ${phone}.`);
      return signIn(store, account, now());
    },
    connect,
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
