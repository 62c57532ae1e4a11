// WebSocket connections. A handler file exports `sockets` beside its requests, with a function for each incoming
// message:
//
//   export const sockets = hearing({
//     '/websocket/:openid': (call, text, line) => line.tell(call.text('toOpenid'), text),
//   });
//
// `call` holds the fields of a JSON message and of the address's query. Heartbeats are answered here for every socket.
// A message that its handler refuses closes the connection. `line` is the connection on which the message arrived.
import { parse } from 'hono/utils/cookie';
import { DONE, HEARTBEAT } from '@/features/chat/frames';
import type { Call } from './call';

export interface Peer {
  send: (text: string) => void;
  close: () => void;
}

export interface Line extends Peer {
  /** Sends to every phone of the account that is connected to the same kind of socket. */
  tell: (userOpenid: string, text: string) => void;
  /** Aborts when the connection has closed. */
  ended: AbortSignal;
}

/** A message that somebody typed has a `subject` or a `createTimer`, so it can say "chatHeartBeat" like any other text. */
const isHeartbeat = (call: Call, text: string) =>
  text === HEARTBEAT ||
  (call.text('content') === HEARTBEAT && !call.text('subject') && !call.has('createTimer'));

export type Hear = (call: Call, text: string, line: Line) => void;

export const hearing = (table: Record<string, Hear>) => table;

/** The open connections of one kind of socket. */
export class Exchange {
  /**
   * A stand-in for another host whose address names no account needs no login. Its handler checks a signature itself.
   */
  readonly isOpen: boolean;
  private readonly pattern: RegExp;
  private readonly hear: Hear;
  private readonly connected = new Map<Peer, string>();

  constructor(path: string, hear: Hear) {
    this.isOpen = path.startsWith('/outside/') && !path.includes(':');
    this.pattern = new RegExp(`^${path.replaceAll('.', '\\.').replace(/:\w+/g, '([^/]+)')}$`);
    this.hear = hear;
  }

  /** An account connects to the address that ends in its own id. */
  isFor(path: string, userOpenid: string): boolean {
    return this.isOpen ? this.pattern.test(path) : this.pattern.exec(path)?.[1] === userOpenid;
  }

  join(userOpenid: string, peer: Peer) {
    this.connected.set(peer, userOpenid);
    const life = new AbortController();
    const line: Line = {
      ...peer,
      ended: life.signal,
      tell: (to, text) => {
        for (const [other, owner] of this.connected) if (owner === to) other.send(text);
      },
    };
    return {
      hear: (call: Call, text: string) => {
        if (isHeartbeat(call, text)) peer.send(HEARTBEAT);
        else this.hear(call, text, line);
      },
      leave: () => {
        this.connected.delete(peer);
        life.abort();
      },
    };
  }
}

interface StreamOptions {
  /** The ms before the first piece. */
  delay?: number;
  /** Closes the connection in the middle of the text, as a failing network would. */
  breaksOff?: boolean;
  /** The ms that the whole text takes. Without it, a piece is sent every 35 ms. */
  duration?: number;
  /** Runs after the last piece, in place of the closing or the "[DONE]". */
  onEnd?: () => void;
}

/**
 * Streams a text as an AI does: in small pieces that end anywhere, and then "[DONE]". It stops when the connection
 * closes.
 */
export function streamTo(
  line: Line,
  text: string,
  {
    delay = 500,
    breaksOff = false,
    duration,
    onEnd = breaksOff ? line.close : () => line.send(DONE),
  }: StreamOptions = {},
): void {
  const letters = Array.from(text);
  const end = breaksOff ? letters.length / 2 : letters.length;

  function sendFrom(at: number): void {
    if (line.ended.aborted) return;
    if (at >= end) return onEnd();
    const next = at + 3 + (at % 7);
    line.send(letters.slice(at, next).join(''));
    setTimeout(() => sendFrom(next), duration ? (duration * (next - at)) / letters.length : 35);
  }

  setTimeout(() => sendFrom(0), delay);
}

// A browser cannot add headers to a WebSocket, so the sign-in also stores the token in a cookie that only sockets use.
// All ports of a host share their cookies, so another service may overwrite it. Every signed response renews it.
const cookie = 'quorvi';

export const socketCookie = (token: string) =>
  `${cookie}=${token}; Path=/; HttpOnly; SameSite=Strict; Max-Age=${30 * 24 * 3600}`;

export const endedSocketCookie = `${cookie}=; Path=/; Max-Age=0`;

export const socketToken = (cookies = '') => parse(cookies, cookie)[cookie] ?? '';
