// WebSocket connections. A handler file exports `sockets` beside its requests, with a function for each incoming
// message:
//
//   export const sockets = hearing({
//     '/websocket/:openid': (call, text, line) => line.tell(call.text('toOpenid'), text),
//   });
//
// `call` holds the members of a JSON text and of the address's query. Heartbeats are answered here, for all.
import { parse } from 'hono/utils/cookie';
import type { Call } from './call';

export interface Peer {
  send: (text: string) => void;
  close: () => void;
}

export interface Line extends Peer {
  /** Sends to every phone of the account that is connected to the same kind of socket. */
  tell: (userOpenid: string, text: string) => void;
}

const heartbeat = 'chatHeartBeat';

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
    const line: Line = {
      ...peer,
      tell: (to, text) => {
        for (const [other, owner] of this.connected) if (owner === to) other.send(text);
      },
    };
    return {
      hear: (call: Call, text: string) => {
        if (text === heartbeat || call.text('content') === heartbeat) peer.send(heartbeat);
        else this.hear(call, text, line);
      },
      leave: () => this.connected.delete(peer),
    };
  }
}

// A browser cannot add headers to a WebSocket, so the sign-in also stores the token in a cookie that only sockets use.
const cookie = 'quorvi';

export const socketCookie = (token: string) =>
  `${cookie}=${token}; Path=/; HttpOnly; SameSite=Strict; Max-Age=${30 * 24 * 3600}`;

export const socketToken = (cookies = '') => parse(cookies, cookie)[cookie] ?? '';
