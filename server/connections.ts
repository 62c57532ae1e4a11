// The service's open WebSocket connections. Each belongs to a login, and is closed when that login ends.
import { parseJson } from '@/utils/json';
import type { Account } from './accounts';
import { Refusal, type Call, type Sent } from './call';
import { refuseManyMembers, withinBound } from './limits';
import type { RecordStore } from './records';
import { Exchange, type Hear, type Peer } from './sockets';

export interface Connection {
  /** Passes an incoming message to the socket's handler. */
  hear: (text: string) => void;
  /** Reports that the other side has closed the connection. */
  end: () => void;
}

/** What the connections need from the service. */
interface Host {
  store: RecordStore;
  callerOf: (token: string) => Account | undefined;
  callBy: (token: string, sent: Sent) => Call;
}

interface OpenLine {
  token: string;
  close: () => void;
}

/** How many sockets an account may have open. A phone has two at the most, but dead ones stay open for a while. */
const mostLines = 30;

/** How many messages an account may send within ten seconds, over all of its sockets. */
const mostMessages = 100;
const span = 10_000;

/** Counts messages, because a flood of small ones would keep everybody else waiting. */
class Pace {
  private begunAt = -Infinity;
  private count = 0;

  /** Counts a message, and returns whether it is one too many. */
  isTooFast(): boolean {
    const now = performance.now();
    if (now - this.begunAt > span) [this.begunAt, this.count] = [now, 0];
    this.count += 1;
    return this.count > mostMessages;
  }
}

export class Connections {
  private readonly host: Host;
  private readonly exchanges: Exchange[] = [];
  /** The open sockets of each account, the oldest first. Those that need no login are under an empty id. */
  private readonly open = new Map<string, Set<OpenLine>>();
  /** An account's pace outlasts its sockets, because it could otherwise begin anew with another one. */
  private readonly paces = new Map<string, Pace>();

  constructor(host: Host) {
    this.host = host;
  }

  route(path: string, hear: Hear): void {
    this.exchanges.push(new Exchange(path, hear));
  }

  admits = (address: string, token: string): boolean => !!this.admission(address, token);

  connect = (address: string, token: string, peer: Peer): Connection | undefined => {
    const admitted = this.admission(address, token);
    if (!admitted) return undefined;
    const { exchange, to, query, owner } = admitted;
    const { store } = this.host;
    // A phone must not hear of a message that is then not stored.
    const { hear, leave } = exchange.join(owner, {
      send: (text) => store.afterCommit(() => peer.send(text)),
      close: () => store.afterCommit(close),
    });
    const holder = exchange.isOpen ? '' : owner;
    const lines = this.open.get(holder) ?? new Set<OpenLine>();
    const pace = (holder && this.paces.get(holder)) || new Pace();

    const end = () => {
      // A line that the service has closed ends once more when the other side confirms it.
      if (!lines.delete(line)) return;
      if (lines.size === 0) this.open.delete(holder);
      leave();
    };
    const close = () => {
      end();
      peer.close();
    };
    const line = { token, close };
    const [oldest] = lines;
    if (holder && oldest && lines.size >= mostLines) oldest.close();
    this.open.set(holder, lines.add(line));
    if (holder) this.paces.set(holder, pace);

    const receive = (text: string) => {
      if (!lines.has(line)) return;
      if (pace.isTooFast()) return close();
      try {
        refuseManyMembers(text);
        store.transaction(() => {
          const call = this.host.callBy(token, { to, path: {}, query, body: parseJson(text) });
          if (call.caller || exchange.isOpen) withinBound(call, () => hear(call, text));
          else close();
        });
      } catch (failure) {
        if (!(failure instanceof Refusal)) console.error('A socket failed:', failure);
        // A socket cannot answer with a refusal, so closing it tells the app that its message was not accepted.
        close();
      }
    };
    return { hear: receive, end };
  };

  /** Closes the sockets of these accounts whose logins have ended. */
  closeSignedOut(accounts: Set<string>): void {
    for (const account of accounts) {
      for (const { token, close } of this.open.get(account) ?? []) if (!this.accountOf(token)) close();
    }
  }

  private accountOf(token: string): Account | undefined {
    return this.host.store.transaction(() => this.host.callerOf(token));
  }

  private admission(address: string, token: string) {
    const [to = '', ...search] = address.split('?');
    const query = Object.fromEntries(new URLSearchParams(search.join('?')));
    const owner = this.accountOf(token)?.userOpenid ?? '';
    const exchange = this.exchanges.find((some) => some.isFor(to, owner));
    return exchange && { exchange, to, query, owner };
  }
}
