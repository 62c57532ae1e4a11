// The connection policy that every chat follows: heartbeats, reconnects, and the end with the page.
//
//   const socket = openChatSocket({
//     root: `${systemUrl}/websocket`,
//     beat: { every: 30_000, frame: { content: HEARTBEAT } },
//     onOpen: (again) => again && fetchMissedMessages(),
//     onText: (text) => show(text),
//   });
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner, isSignedIn, onLoginBack } from '@/api/user';
import { toast, type ToastOptions } from '@/platform/dialogs';
import { openSocket, type Socket } from '@/platform/sockets';
import { onHide, onShow } from '@/shell';
import { onScopeDispose, ref, type Ref } from 'vue';
import { HEARTBEAT } from './frames';

const RECONNECTS = 10;
const RECONNECT_AFTER = 3000;
const ECHO_WITHIN = 2000;

interface ChatSocketOptions {
  /** The HTTP address below which each account has its socket. */
  root: string;
  /** The heartbeat frame and its interval in ms. */
  beat: { every: number; frame: object };
  /** `again` is true after a break, during which frames may have been lost. */
  onOpen: (again: boolean) => void;
  /** Receives every frame except the heartbeat's echo. */
  onText: (text: string) => void;
}

export interface ChatSocket {
  linked: Ref<boolean>;
  /** True while no further reconnect is planned, because all have failed or nobody is signed in. */
  gaveUp: Ref<boolean>;
  /** Gives false when the frame could not be sent. */
  send: (frame: object) => boolean;
  /** Starts connecting again after the reconnects were given up. */
  reopen: () => void;
}

/** Any signed request renews the cookie that sockets sign in with, and notices a login that has ended. */
function renewCookie(owner: string): void {
  service(systemUrl)
    .get('/api/system/msgCenter/getUnReadChatNum', { userOpenid: owner }, { owner })
    .catch(() => undefined);
}

/** Call this during the setup of a page. The socket stays open while other pages cover that page. */
export function openChatSocket({ root, beat, onOpen, onText }: ChatSocketOptions): ChatSocket {
  const owner = currentOwner();
  const linked = ref(false);
  const gaveUp = ref(false);
  let socket: Socket | undefined;
  let connectNum = 0;
  let wasOpen = false;
  let isInFront = false;
  /** Holds either the next heartbeat or the pending reconnect. */
  let socketTimer: ReturnType<typeof setTimeout> | undefined;
  let echoTimer: ReturnType<typeof setTimeout> | undefined;

  const send = (frame: object) => linked.value && !!socket?.send(JSON.stringify(frame));
  const tell = (words: string, options?: ToastOptions) => isInFront && void toast(words, options);

  function connect(): void {
    // Only accounts have sockets, so a guest has nothing to connect to.
    gaveUp.value = !owner;
    if (!owner) return;
    // A socket that has been replaced or closed may still report events, and those are ignored.
    const own: Socket = openSocket({
      url: `${root.replace(/^http/, 'ws')}/${encodeURIComponent(owner)}`,
      onOpen: () => socket === own && opened(),
      onMessage: (text) => socket === own && received(text),
      onError: () => socket === own && broke({ withError: true }),
      onClose: () => socket === own && broke({ withError: false }),
    });
    socket = own;
  }

  function disconnect(): void {
    clearTimeout(socketTimer);
    clearTimeout(echoTimer);
    const old = socket;
    socket = undefined;
    linked.value = false;
    old?.close();
  }

  function opened(): void {
    const again = wasOpen;
    linked.value = wasOpen = true;
    connectNum = 0;
    tell('连接成功', { icon: 'success', duration: 800 });
    planHeartbeat();
    onOpen(again);
  }

  function planHeartbeat(): void {
    socketTimer = setTimeout(() => {
      send(beat.frame);
      planHeartbeat();
    }, beat.every);
  }

  function received(text: string): void {
    clearTimeout(echoTimer);
    if (text !== HEARTBEAT) onText(text);
  }

  function broke({ withError }: { withError: boolean }): void {
    disconnect();
    if (connectNum >= RECONNECTS) {
      gaveUp.value = true;
      if (withError) tell('连接失败，请退出重试！');
      return;
    }
    renewCookie(owner);
    socketTimer = setTimeout(reconnect, RECONNECT_AFTER);
  }

  function reconnect(): void {
    connectNum += 1;
    if (isSignedIn()) connect();
    else gaveUp.value = true;
  }

  function reopen(): void {
    disconnect();
    connectNum = 0;
    connect();
  }

  onShow(() => {
    isInFront = true;
    if (gaveUp.value && isSignedIn()) return reopen();
    // After the phone has slept, a dead socket can still claim to be open. Only an echo proves that it is.
    clearTimeout(echoTimer);
    if (!linked.value) return;
    send(beat.frame);
    echoTimer = setTimeout(reopen, ECHO_WITHIN);
  });
  onHide(() => (isInFront = false));
  onLoginBack(reopen);
  onScopeDispose(disconnect);

  connect();
  return { linked, gaveUp, send, reopen };
}
