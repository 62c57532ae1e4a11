// The local service as one Hono app. It serves the four roots of the back end, and `outside` for the other hosts that
// the app calls. Handler files are discovered in the folder of their root; call.ts shows how to write one.
import type { HttpBindings } from '@hono/node-server';
import { getConnInfo } from '@hono/node-server/conninfo';
import { Hono, type Context } from 'hono';
import { routePath } from 'hono/route';
import { accountOf, accounts, hashToken, signIn, type SignedIn } from './accounts';
import { discardBody, readBody } from './body';
import { Call, isOpen, refuse, Refusal, takesFile, type Handler, type Sent } from './call';
import { Connections, type Connection } from './connections';
import { FairTurns } from './fairTurns';
import { storedFileOf } from './files/downloads';
import { checkLimits, withinBound } from './limits';
import { LoginTries } from './tries';
import { inRange } from './files/ranges';
import { RecordStore } from './records';
import { withMemory, type RequestMemory } from './requestMemory';
import { SmsCodes } from './smsCodes';
import { socketCookie, socketToken, type Hear, type Peer } from './sockets';

interface ServiceOptions {
  /** The database file; in memory when left out. */
  database?: string;
  now?: () => Date;
  /** A fixed value for every SMS code. */
  smsCode?: string;
  /** The handler modules by file name, such as "./exam/practice/practice.ts". By default, all that are discovered. */
  families?: Record<string, Family>;
}

/** What a web server passes on with a request. Tests send theirs without one. */
interface FromServer {
  Bindings: Partial<HttpBindings> | undefined;
}

export interface Service extends Hono<FromServer> {
  /** The service's records, for tests. */
  store: RecordStore;
  /** Issues a token without a login request, for tests. */
  signIn: (phone: string) => SignedIn;
  /** Connects to the socket at this path and query. Returns undefined if the account has no such socket. */
  connect: (address: string, token: string, peer: Peer) => Connection | undefined;
  /** Whether `connect` would accept this address and token. */
  admits: (address: string, token: string) => boolean;
  close: () => void;
}

/** What a handler file exports. */
interface Family {
  default?: Record<string, Handler>;
  sockets?: Record<string, Hear>;
}

export const isServiceAddress = (path: string) => /^\/(system|plan|exam|store|outside)\//.test(path);

const found = import.meta.glob<Family>(['./{system,plan,exam,store,outside}/**/*.ts', '!./**/*.test.ts'], {
  eager: true,
});

/**
 * Only a real web server knows the address. Behind a proxy, every request comes from the proxy, which appends the caller's
 * address to a header. Without a proxy, anybody could write that header.
 */
function addressOf(c: Context<FromServer>): string {
  const forwarded = process.env.BEHIND_PROXY && c.req.header('X-Forwarded-For')?.split(',').at(-1)?.trim();
  if (forwarded) return forwarded;
  try {
    return getConnInfo(c).remote.address ?? '';
  } catch {
    return '';
  }
}

function answerFailure(failure: Error, c: Context<FromServer>): Response {
  const refused = failure instanceof Refusal;
  // The address may hold a phone number, a password or a code, so only its route pattern is logged.
  if (!refused) console.error(`${c.req.method} ${routePath(c)} failed:`, failure);
  const { code, message, data } = refused
    ? failure
    : { code: 500, message: '服务器开小差了，请稍后再试', data: null };
  return c.json({ code, success: false, msg: message, data }, refused ? 200 : 500);
}

function jsonReply(
  c: Context<FromServer>,
  data: unknown,
  headers: Record<string, string>,
  memory: RequestMemory,
): Response {
  const text = JSON.stringify(data);
  const size = Buffer.byteLength(text);
  memory.holdReply(size);
  return c.body(text, 200, {
    'Content-Type': 'application/json',
    'Content-Length': String(size),
    // Without this header, the browser writes personal data to its disk cache.
    'Cache-Control': 'no-store',
    ...headers,
  });
}

async function fileReply(
  c: Context<FromServer>,
  file: Response,
  headers: Record<string, string>,
  memory: RequestMemory,
): Promise<Response> {
  if (headers['Set-Cookie']) file.headers.set('Set-Cookie', headers['Set-Cookie']);
  if (c.req.method !== 'GET') return file;
  const reply = await inRange(file, c.req.header('Range'));
  // A stored file is read while it is being sent.
  if (!storedFileOf(file)) memory.holdReply(Number(reply.headers.get('Content-Length')));
  return reply;
}

export function createService({
  database = ':memory:',
  now = () => new Date(),
  smsCode,
  families = found,
}: ServiceOptions = {}): Service {
  const app = new Hono<FromServer>();
  const store = new RecordStore(database, now);
  const smsCodes = new SmsCodes((line) => console.info(line), smsCode);
  const passwordFailures = new LoginTries(10, 100);

  const callerOf = (token: string | undefined) => (token ? accountOf(store, token, now()) : undefined);
  function callBy(
    token: string | undefined,
    sent: Sent,
    { mayCarryFiles = false, address = '', phoneTime = 0 } = {},
  ): Call {
    checkLimits(sent, mayCarryFiles);
    const login = hashToken(token ?? '');
    const around = { store, smsCodes, passwordFailures, now: now(), login, address, phoneTime };
    return new Call(sent, callerOf(token), around);
  }

  const connections = new Connections({ store, callerOf, callBy });

  const turns = new FairTurns(Infinity);

  const answer = (handler: Handler, root: string, path: string) => async (c: Context<FromServer, string>) => {
    const token = /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
    // Stand-ins for other hosts use neither our tokens nor our response format.
    const isOutside = root === '/outside';
    const account = store.transaction(() => callerOf(token));
    if (!account && !isOutside && !isOpen(path, handler)) {
      await discardBody(c.req.raw);
      refuse('登录已过期，请重新登录', 28004);
    }
    const address = addressOf(c);
    const origin = { sender: account?.userOpenid ?? address, isGuest: !account };
    const mayCarryFiles = takesFile(handler);
    return withMemory(origin, c.env?.outgoing, async (memory) => {
      const sent = {
        to: c.req.path,
        path: c.req.param(),
        query: c.req.query(),
        body: await readBody(c.req.raw, { ...origin, mayCarryFiles, memory }),
      };
      const reply = async () => {
        const { answered, call } = store.transaction(() => {
          const phoneTime = Number(c.req.header('phoneTime'));
          const call = callBy(token, sent, { mayCarryFiles, address, phoneTime });
          return { answered: withinBound(call, () => handler(call)), call };
        });
        const data: unknown = (answered instanceof Promise ? await answered : answered) ?? null;
        const { replyHeaders: headers, caller } = call;
        connections.closeSignedOut(call.signedOut);
        if (caller && token && token !== socketToken(c.req.header('Cookie')))
          headers['Set-Cookie'] ??= socketCookie(token);
        if (data instanceof Response) return fileReply(c, data, headers, memory);
        return jsonReply(c, isOutside ? data : { code: 200, success: true, msg: '', data }, headers, memory);
      };
      // A turn lasts until the reply is written, but not while a handler waits for others, such as a print.
      const { replying } = await turns.take(origin.sender, () => ({ replying: reply() }));
      return replying;
    });
  };

  for (const [file, { default: calls = {}, sockets = {} }] of Object.entries(families)) {
    const root = `/${file.split('/')[1] ?? ''}`;
    for (const [name, handler] of Object.entries(calls)) {
      const [method = '', path = ''] = name.split(' ');
      app.on(method, root + path, answer(handler, root, path));
    }
    for (const [path, hear] of Object.entries(sockets)) connections.route(root + path, hear);
  }

  app.notFound((c) => c.json({ code: 404, success: false, msg: '没有这个地址', data: null }, 404));
  app.onError(answerFailure);

  return Object.assign(app, {
    store,
    signIn: (phone: string) => {
      const account = store.of(accounts).find({ phonenumber: phone });
      if (!account) throw new Error(`There is no sample account ${phone}.`);
      return signIn(store, account, now());
    },
    admits: connections.admits,
    connect: connections.connect,
    close: () => store.close(),
  });
}
