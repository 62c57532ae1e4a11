// Passes a web server's WebSocket connections to the service.
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import { answersTo } from './environment';
import type { Service } from './service';
import { socketToken } from './sockets';

/** A browser sends the cookie also for a page of another origin on the same site. Other clients name no origin. */
const isForeign = ({ headers: { origin, host } }: IncomingMessage) =>
  origin !== undefined && (!URL.canParse(origin) || new URL(origin).host !== host);

/** In bytes. A line that is dead but open, or that nobody reads, would keep everything that is sent to it. */
const mostUnread = 1024 * 1024;

/** Returns the listener for a web server's "upgrade" event. */
export function upgradeTo(service: Service) {
  // The refusal comes before the upgrade: a socket that opened first would restart the app's count of reconnects.
  function verifyClient({ req }: { req: IncomingMessage }): boolean {
    try {
      return (
        answersTo(req.headers.host) &&
        !isForeign(req) &&
        service.admits(req.url ?? '', socketToken(req.headers.cookie))
      );
    } catch (failure) {
      console.error('A socket failed:', failure);
      return false;
    }
  }

  const sockets = new WebSocketServer({ noServer: true, maxPayload: 1024 * 1024, verifyClient });

  function join(socket: WebSocket, { url = '', headers }: IncomingMessage) {
    const line = service.connect(url, socketToken(headers.cookie), {
      send: (text) => (socket.bufferedAmount > mostUnread ? socket.terminate() : socket.send(text)),
      close: () => socket.close(),
    });
    if (!line) return socket.close(1008);
    socket.on('message', (content: Buffer) => line.hear(content.toString()));
    socket.on('close', () => line.end());
  }

  return (request: IncomingMessage, connection: Duplex, head: Buffer) =>
    sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => socket.terminate());
      // An uncaught error here would crash the whole service.
      try {
        join(socket, request);
      } catch (failure) {
        console.error('A socket failed:', failure);
        socket.close(1011);
      }
    });
}
