// Streams the model's assessment of an essay. Each grading has a connection of its own, which is never reconnected.
import { apiOrigin } from '@/api/roots';
import { currentOwner } from '@/api/user';
import { getWebSocketUrl, readReply, replyStatus, requestFrame } from '@/features/essays/gradingProtocol';
import { openSocket, type Socket } from '@/platform/sockets';
import { settings } from '@/settings';
import { onScopeDispose } from 'vue';

const longestSilence = 30_000;
const closeDelay = 1000;

const root = settings.gradingOrigin || `${apiOrigin}/outside`;

/** A grading is "sending" from its start to its first reply frame. Without a grading the phase is "done". */
type Phase = 'sending' | 'streaming' | 'done' | 'failed';

/** Reads the phase of a page that was left. A grading that was running has ended with its page. */
export const readPhase = (value: unknown = 'done'): Phase => (value === 'done' ? 'done' : 'failed');

interface Grading {
  phase: Phase;
  /** The model's assessment, as far as it has arrived. */
  gptContext: string;
}

/**
 * Writes what arrives into `grading`. `onFailure` receives the code of an error frame, or nothing when the connection has
 * failed.
 */
export function useGrading(grading: Grading, onFailure: (code?: number) => void) {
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
    grading.phase = 'failed';
    onFailure(code);
  }

  function hear(frame: string): void {
    const reply = readReply(frame);
    if (!reply) return;
    grading.gptContext += reply.piece.replaceAll('$', '');
    if (reply.code !== 0) return fail(reply.code);
    const isFinal = reply.status === replyStatus.final;
    grading.phase = isFinal ? 'done' : 'streaming';
    if (isFinal) schedule(close, closeDelay);
    else schedule(() => fail(), longestSilence);
  }

  function connect(essay: string): Socket {
    const account = settings.gradingAccount;
    // A connection that was replaced, or has finished, may still deliver events. They are ignored.
    const isAwaited = () => running === socket && grading.phase !== 'done';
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
    grading.gptContext = '';
    grading.phase = 'sending';
    schedule(() => fail(), longestSilence);
    try {
      running = connect(essay);
    } catch {
      // The browser's error for an address that it refuses may quote the signature, so it is not logged.
      fail();
    }
  }

  onScopeDispose(close);

  return start;
}
