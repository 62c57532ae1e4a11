// The app's sockets, joined to the service in process.
import type { Connection } from '@server/connections';
import type { Service } from '@server/service';
import type { Socket, SocketRequest } from '@/platform/sockets';

/** `later` runs what a network would bring a moment afterwards, never within the call that caused it. */
export function socketsTo(service: Service, token: () => string, later: (act: () => void) => void) {
  const connected = new Set<{ drop: () => void; die: () => void }>();

  function open(o: SocketRequest): Socket {
    let connection: Connection | undefined;
    let isOver = false;
    /** Nothing passes any more, and neither side notices. */
    let isDead = false;
    const line = { drop, die: () => (isDead = true) };

    function close() {
      if (isOver) return;
      isOver = true;
      connected.delete(line);
      later(() => {
        connection?.end();
        o.onClose();
      });
    }

    function drop() {
      later(o.onError);
      close();
    }

    connected.add(line);
    later(() => {
      if (isOver) return;
      const { pathname, search } = new URL(o.url, location.href);
      const send = (text: string) => isOver || isDead || later(() => o.onMessage(text));
      connection = service.connect(pathname + search, token(), { send, close });
      if (connection) o.onOpen();
      else drop();
    });

    return {
      send(text) {
        if (isOver || !connection) return false;
        if (!isDead) later(() => connection?.hear(text));
        return true;
      },
      close,
    };
  }

  return {
    open,
    dropAll: () => connected.forEach(({ drop }) => drop()),
    killAll: () => connected.forEach(({ die }) => die()),
  };
}
