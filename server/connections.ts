// The service's open WebSocket connections. Each belongs to a login, and is closed when that login ends.
import { parseJson } from '@/utils/json';
import type { Account } from './accounts';
import { Refusal, type Call, type Sent } from './call';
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

export class Connections {
  private readonly host: Host;
  private readonly exchanges: Exchange[] = [];
  /** The owner is empty for a socket that needs no login. */
  private readonly open = new Set<{ owner: string; token: string; close: () => void }>();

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
    const { hear, leave } = exchange.join(owner, peer);

    const end = () => {
      this.open.delete(line);
      leave();
    };
    const close = () => {
      end();
      peer.close();
    };
    const line = { owner: exchange.isOpen ? '' : owner, token, close };
    this.open.add(line);

    const receive = (text: string) => {
      if (!this.open.has(line)) return;
      try {
        this.host.store.transaction(() => {
          const call = this.host.callBy(token, { to, path: {}, query, body: parseJson(text) });
          if (call.caller || exchange.isOpen) hear(call, text);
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

  /** A request may have ended its own account's logins. One without a login, such as a password reset, may end any. */
  closeSignedOut(caller: string | undefined): void {
    for (const { owner, token, close } of this.open) {
      const isAffected = owner !== '' && (caller === undefined || caller === owner);
      if (isAffected && !this.accountOf(token)) close();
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
