// Opens WebSocket connections. A broken connection is not opened again here; the chats do that themselves.
import { device } from './simulated/device';

export interface SocketRequest {
  url: string;
  /** The time in ms to wait for the connection; 60000 by default. */
  timeout?: number;
  onOpen: () => void;
  onMessage: (text: string) => void;
  /** A connection that fails or breaks calls both functions, `onError` first. */
  onError: () => void;
  onClose: () => void;
}

export interface Socket {
  /** Returns false if the connection is not open. */
  send: (text: string) => boolean;
  close: () => void;
}

/** Opens a connection: the browser's WebSocket, or in page tests a call of the local service in the same process. */
type SocketTransport = (o: SocketRequest) => Socket;

let transport: SocketTransport = overNetwork;

export function useSocketTransport(next: SocketTransport): void {
  transport = next;
}

export const openSocket = (o: SocketRequest): Socket =>
  device().network === 'none' ? unreachable(o) : transport(o);

/** Fails as a connection does without a network. */
function unreachable(o: SocketRequest): Socket {
  queueMicrotask(() => {
    o.onError();
    o.onClose();
  });
  return { send: () => false, close() {} };
}

function overNetwork(o: SocketRequest): Socket {
  const socket = new WebSocket(o.url);
  // A socket that is closed while it is still connecting reports an error by itself.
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
