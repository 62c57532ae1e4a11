// Live connections. What a chat does when one breaks is the chat's business.
import { device } from './simulated/device';

export interface SocketRequest {
  url: string;
  /** ms to wait for the connection; 60000 when absent. */
  timeout?: number;
  onOpen: () => void;
  onMessage: (text: string) => void;
  /** A connection that fails or breaks tells both: the error first, then the close. */
  onError: () => void;
  onClose: () => void;
}

export interface Socket {
  /** False when there is no open connection to take the text. */
  send: (text: string) => boolean;
  close: () => void;
}

/** What carries the connections: the browser itself, or the local service in process (tests). */
type SocketTransport = (o: SocketRequest) => Socket;

let transport: SocketTransport = overNetwork;

export function useSocketTransport(next: SocketTransport): void {
  transport = next;
}

export const openSocket = (o: SocketRequest): Socket =>
  device().network === 'none' ? unreachable(o) : transport(o);

/** The simulated phone has no network. */
function unreachable(o: SocketRequest): Socket {
  queueMicrotask(() => {
    o.onError();
    o.onClose();
  });
  return { send: () => false, close() {} };
}

function overNetwork(o: SocketRequest): Socket {
  const socket = new WebSocket(o.url);
  // Closed while it still connects, a socket tells an error by itself.
  const timer = setTimeout(() => socket.close(), o.timeout ?? 60_000);
  socket.onopen = () => {
    clearTimeout(timer);
    o.onOpen();
  };
  socket.onmessage = ({ data }: MessageEvent<string>) => o.onMessage(data);
  socket.onerror = () => o.onError();
  socket.onclose = () => {
    clearTimeout(timer);
    o.onClose();
  };
  return {
    send(text) {
      if (socket.readyState !== WebSocket.OPEN) return false;
      socket.send(text);
      return true;
    },
    close: () => socket.close(),
  };
}
