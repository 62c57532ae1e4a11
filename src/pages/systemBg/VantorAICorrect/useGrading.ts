// Streams the model's assessment of an essay. Each grading has a connection of its own, which is never reconnected.
import { apiOrigin } from '@/api/roots';
import { currentOwner } from '@/api/user';
import { getWebSocketUrl, readReply, replyStatus, requestFrame } from '@/features/essays/gradingProtocol';
import { openSocket, type Socket } from '@/platform/sockets';
import { settings } from '@/settings';
import { onScopeDispose, ref } from 'vue';

const longestSilence = 30_000;
const closeDelay = 1000;

const root = settings.gradingOrigin || `${apiOrigin}/outside`;

/** `onFailure` receives the code of an error frame, or nothing when the connection has failed. */
export function useGrading(onFailure: (code?: number) => void) {
  const assessment = ref('');
  /** A grading is "sending" from its start to its first reply frame. */
  const phase = ref<'idle' | 'sending' | 'streaming' | 'done' | 'failed'>('idle');
  let running: Socket | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function schedule(act: () => void, ms: number): void {
    clearTimeout(timer);
    timer = setTimeout(act, ms);
  }

  function close(): void {
    const socket = running;
    running = undefined;
    clearTimeout(timer);
    socket?.close();
  }

  function fail(code?: number): void {
    close();
    phase.value = 'failed';
    onFailure(code);
  }

  function hear(frame: string): void {
    const reply = readReply(frame);
    if (!reply) return;
    assessment.value += reply.piece.replaceAll('$', '');
    if (reply.code !== 0) return fail(reply.code);
    const isFinal = reply.status === replyStatus.final;
    phase.value = isFinal ? 'done' : 'streaming';
    if (isFinal) schedule(close, closeDelay);
    else schedule(() => fail(), longestSilence);
  }

  function connect(essay: string): Socket {
    const account = settings.gradingAccount;
    // A connection that was replaced, or has finished, may still deliver events. They are ignored.
    const isAwaited = () => running === socket && phase.value !== 'done';
    const socket: Socket = openSocket({
      url: getWebSocketUrl(root, account, new Date()),
      onOpen: () => socket.send(JSON.stringify(requestFrame(account.appId, currentOwner(), essay))),
      onMessage: (frame) => isAwaited() && hear(frame),
      onError: () => isAwaited() && fail(),
      onClose: () => isAwaited() && fail(),
    });
    return socket;
  }

  function start(essay: string): void {
    close();
    assessment.value = '';
    phase.value = 'sending';
    schedule(() => fail(), longestSilence);
    try {
      running = connect(essay);
    } catch {
      // The browser's error for an address that it refuses may quote the signature, so it is not logged.
      fail();
    }
  }

  onScopeDispose(close);

  return { assessment, phase, start };
}
