// The connection policy that every chat follows: heartbeats, reconnects, and the end with the page.
//
//   const socket = openChatSocket({
//     root: `${systemUrl}/websocket`,
//     beat: { every: 30_000, frame: { content: HEARTBEAT } },
//     onOpen: () => fetchMissedMessages(),
//     onText: (text) => show(text),
//   });
import { systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner, isSignedIn, onLoginBack } from '@/api/user';
import { onNetworkBack } from '@/platform/device';
import { toast, type ToastOptions } from '@/platform/dialogs';
import { openSocket, type Socket } from '@/platform/sockets';
import { onHide, onShow } from '@/shell';
import { onScopeDispose, ref, type Ref } from 'vue';
import { DONE, HEARTBEAT } from './frames';

const RECONNECTS = 10;
const RECONNECT_AFTER = 3000;
/** After the first ten, reconnects are this many ms apart, because the service may be out of reach for hours. */
const RECONNECT_LATER = 30_000;

/**
 * A dead line can claim to be open for minutes. It counts as dead when a frame has had no effect after this many ms. A
 * slow line gets twice the time that it took to open, because it would otherwise be replaced again and again.
 */
const EFFECT_WITHIN = 5000;

/** An AI's answer counts as cut when nothing more of it has arrived for this many ms. */
const SILENT_FOR = 30_000;

interface ChatSocketOptions {
  /** The HTTP address below which each account has its socket. */
  root: string;
  /** The heartbeat frame and its interval in ms. */
  beat: { every: number; frame: object };
  /** `isReplacement` is true when the socket takes the place of one that still claimed to be open. */
  onOpen: (isReplacement: boolean) => void;
  /** Receives every frame except the heartbeat's echo. */
  onText: (text: string) => void;
  /** The answer to a question that went out with `ask` has fallen silent. The socket is replaced afterwards. */
  onSilence?: () => void;
}

export interface ChatSocket {
  linked: Ref<boolean>;
  /** True once ten reconnects have failed, until the socket is open again, and while nobody is signed in. */
  hasFailed: Ref<boolean>;
  /**
   * Gives false when the frame could not be sent. The socket is replaced when `hadEffect` is still false after a few
   * seconds. By default, any frame from the service counts as the effect.
   */
  send: (frame: object, hadEffect?: () => boolean) => boolean;
  /** Sends a question to an AI, whose answer ends with `DONE`. */
  ask: (question: object) => boolean;
  /** Replaces the socket, or connects at once if it is down. */
  reopen: () => void;
}

/** Any signed request renews the cookie that sockets sign in with, and notices a login that has ended. */
function renewCookie(owner: string): void {
  service(systemUrl)
    .get('/api/system/msgCenter/getUnReadChatNum', { userOpenid: owner }, { owner })
    .catch(() => undefined);
}

/** Call this during the setup of a page. The socket stays open while other pages cover that page. */
export function openChatSocket({ root, beat, onOpen, onText, onSilence }: ChatSocketOptions): ChatSocket {
  const owner = currentOwner();
  const linked = ref(false);
  const hasFailed = ref(false);
  let socket: Socket | undefined;
  let connectNum = 0;
  let isReplacement = false;
  let isInFront = false;
  let heardNum = 0;
  let effectWithin = EFFECT_WITHIN;
  /** Holds either the next heartbeat or the pending reconnect. */
  let socketTimer: ReturnType<typeof setTimeout> | undefined;
  /** Runs while an AI owes an answer. An interval leaves out the time for which the phone has slept. */
  let silenceTimer: ReturnType<typeof setInterval> | undefined;
  /** For how many ms the answer has been silent. */
  let silentFor = 0;

  const tell = (words: string, options?: ToastOptions) => isInFront && void toast(words, options);

  function connect(): void {
    // Only accounts have sockets, so a guest has nothing to connect to.
    if (!owner) return void (hasFailed.value = true);
    const startedAt = Date.now();
    // A socket that has been replaced or closed may still report events, and those are ignored.
    const own: Socket = openSocket({
      url: `${root.replace(/^http/, 'ws')}/${encodeURIComponent(owner)}`,
      onOpen: () => socket === own && opened(Date.now() - startedAt),
      onMessage: (text) => socket === own && received(text),
      onError: () => socket === own && broke({ withError: true }),
      onClose: () => socket === own && broke({ withError: false }),
    });
    socket = own;
  }

  function disconnect(): void {
    clearTimeout(socketTimer);
    stopWaiting();
    const old = socket;
    socket = undefined;
    linked.value = false;
    old?.close();
  }

  function opened(after: number): void {
    effectWithin = Math.min(Math.max(EFFECT_WITHIN, 2 * after), SILENT_FOR);
    linked.value = true;
    hasFailed.value = false;
    connectNum = 0;
    tell('连接成功', { icon: 'success', duration: 800 });
    planHeartbeat();
    onOpen(isReplacement);
    isReplacement = false;
  }

  function planHeartbeat(): void {
    socketTimer = setTimeout(() => {
      send(beat.frame);
      planHeartbeat();
    }, beat.every);
  }

  function send(frame: object, hadEffect?: () => boolean): boolean {
    const [own, before] = [socket, heardNum];
    if (!linked.value || !own?.send(JSON.stringify(frame))) return false;
    setTimeout(() => {
      const isAlive = hadEffect ? hadEffect() : heardNum > before;
      if (socket === own && !isAlive) reopen();
    }, effectWithin);
    return true;
  }

  function ask(question: object): boolean {
    // An AI may think for a while, but the echo of a heartbeat comes at once.
    const isSent = send(question) && send(beat.frame);
    if (isSent) waitForAnswer();
    return isSent;
  }

  function waitForAnswer(): void {
    silentFor = 0;
    silenceTimer ??= setInterval(() => {
      silentFor += 1000;
      if (silentFor < SILENT_FOR) return;
      onSilence?.();
      reopen();
    }, 1000);
  }

  function stopWaiting(): void {
    clearInterval(silenceTimer);
    silenceTimer = undefined;
  }

  function received(text: string): void {
    heardNum += 1;
    if (text === HEARTBEAT) return;
    if (text === DONE) stopWaiting();
    else if (silenceTimer) waitForAnswer();
    onText(text);
  }

  function broke({ withError }: { withError: boolean }): void {
    disconnect();
    if (connectNum === RECONNECTS) {
      hasFailed.value = true;
      if (withError) tell('连接失败，请退出重试！');
    }
    renewCookie(owner);
    socketTimer = setTimeout(reconnect, hasFailed.value ? RECONNECT_LATER : RECONNECT_AFTER);
  }

  function reconnect(): void {
    connectNum += 1;
    if (isSignedIn()) connect();
    else hasFailed.value = true;
  }

  function reopen(): void {
    isReplacement ||= linked.value;
    disconnect();
    hasFailed.value = false;
    connectNum = 0;
    connect();
  }

  /** An open line may have died while the phone slept, or changed from one network to another. */
  const isDead = () => linked.value && !send(beat.frame);

  onShow(() => {
    isInFront = true;
    if (isDead() || (hasFailed.value && isSignedIn())) reopen();
  });
  // The next reconnect may be far off, or one may still wait for a reply over the old network.
  const stopListening = onNetworkBack(() => {
    if (isDead() || (!linked.value && isSignedIn())) reopen();
  });
  onScopeDispose(stopListening);
  onHide(() => (isInFront = false));
  onLoginBack(reopen);
  onScopeDispose(disconnect);

  connect();
  return { linked, hasFailed, send, ask, reopen };
}
