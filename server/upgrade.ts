// Passes a web server's WebSocket connections to the service.
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import type { Service } from './service';
import { socketToken } from './sockets';

/** Returns the listener for a web server's "upgrade" event. */
export function upgradeTo(service: Service) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 1024 * 1024 });

  function join(socket: WebSocket, { url = '', headers }: IncomingMessage) {
    const line = service.connect(url, socketToken(headers.cookie), {
      send: (text) => socket.send(text),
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
