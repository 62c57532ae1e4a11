// A button that records while it is held. Releasing it finishes the recording; releasing away from it cancels.
import { longestSeconds } from '@/platform/capture/mp3';
import { record, type Recording } from '@/platform/capture/recorder';
import { hideKeyboard, isOffline } from '@/platform/device';
import { onHide, onUnload } from '@/shell';
import { onScopeDispose, reactive } from 'vue';
import { heldButton, type HeldButton } from './heldButton';

export const talkWords = {
  onlyTapped: '请长按按钮开始录音',
  tooShort: '说话时间太短，请按住按钮说久一点',
  cancelled: '已取消本次录音',
  noMicrophone: '当前设备无法开启录音，请使用文字输入',
  notOpened: '无法开启麦克风，请检查权限后重试',
  openedLate: '麦克风开启超时，请检查权限后重试',
  broken: '录音失败，请检查麦克风权限后重试',
  offline: '网络异常，请联网后再录音',
  notStopped: '无法结束录音，请重试',
  stoppedLate: '录音结束超时，请重试',
};

type TalkWords = typeof talkWords;

interface TalkHost {
  /** Whether releasing here cancels. The distances are in px from where the press began, with y pointing down. */
  isAway: (dx: number, dy: number, wasAway: boolean) => boolean;
  /** Called at each press, to decide whether recording may start. */
  mayTalk?: () => boolean;
  take: (path: string, seconds: number) => unknown;
  words: TalkWords;
}

export interface TalkState {
  phase: 'idle' | 'starting' | 'recording' | 'stopping' | 'error';
  /** The message for the last attempt, which is empty if it produced a recording. */
  message: string;
  /** The whole seconds recorded so far. */
  seconds: number;
  isPressed: boolean;
  isAway: boolean;
}

export interface Talk {
  state: TalkState;
  /** The listeners for the button's `v-on`. The button's style needs `touch-action: none`. */
  button: HeldButton['listeners'];
  cancel: () => void;
}

/** All durations are in ms. */
const waits = { longPress: 350, opening: 8000, tick: 250, shortestTake: 1000, stopping: 5000 };
/** How far a finger may move during a long press, in px. */
const slop = 12;

export function useHoldToTalk({ isAway, mayTalk = () => true, take, words }: TalkHost): Talk {
  const state = reactive<TalkState>({
    phase: 'idle',
    message: '',
    seconds: 0,
    isPressed: false,
    isAway: false,
  });
  /** The current recording. Late events from an earlier one are ignored. */
  let current: Recording | undefined;
  let openedAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** Each phase has one timer, which replaces that of the previous phase. */
  function waitFor(ms: number, then: () => unknown) {
    clearTimeout(timer);
    timer = setTimeout(then, ms);
  }

  function end(phase: 'idle' | 'error', message: string) {
    clearTimeout(timer);
    current?.cancel();
    current = undefined;
    button.forget();
    Object.assign(state, { phase, message, isPressed: false, isAway: false });
  }

  function fail(recording: Recording, message: string) {
    if (recording === current) end('error', message);
  }

  /** The recorder loads code when it starts, so a failure without a network is not the microphone's fault. */
  async function failToRecord(recording: Recording, message: string) {
    fail(recording, (await isOffline()) ? words.offline : message);
  }

  function start() {
    hideKeyboard();
    try {
      const recording = record(() => void failToRecord(recording, words.broken));
      current = recording;
      Object.assign(state, { phase: 'starting', seconds: 0 });
      waitFor(waits.opening, () => fail(recording, words.openedLate));
      recording.opened.then(
        () => recording === current && listen(),
        () => failToRecord(recording, words.notOpened),
      );
    } catch {
      end('error', words.noMicrophone);
    }
  }

  function listen() {
    state.phase = 'recording';
    openedAt = performance.now();
    tick();
  }

  function tick() {
    state.seconds = Math.min(longestSeconds, Math.floor((performance.now() - openedAt) / 1000));
    if (state.seconds < longestSeconds) waitFor(waits.tick, tick);
    else release();
  }

  function release() {
    if (!current) return end('idle', words.onlyTapped);
    if (state.phase === 'starting' || state.isAway) return end('idle', words.cancelled);
    if (performance.now() - openedAt < waits.shortestTake) return end('idle', words.tooShort);
    stop(current);
  }

  function stop(recording: Recording) {
    button.forget();
    Object.assign(state, { phase: 'stopping', isPressed: false });
    waitFor(waits.stopping, () => fail(recording, words.stoppedLate));
    recording.stop().then(
      ({ path, duration }) => {
        if (recording !== current) return;
        end('idle', '');
        take(path, Math.round(duration / 1000));
      },
      () => fail(recording, words.notStopped),
    );
  }

  function cancel() {
    if (current || state.isPressed) end('idle', current ? words.cancelled : '');
  }

  const button = heldButton({
    press() {
      if (current || !mayTalk()) return false;
      Object.assign(state, { phase: 'idle', message: '', isPressed: true });
      waitFor(waits.longPress, start);
      return true;
    },
    move(dx, dy) {
      if (current) state.isAway = isAway(dx, dy, state.isAway);
      else if (Math.hypot(dx, dy) > slop) cancel();
    },
    release,
    cancel,
  });

  onHide(cancel);
  onUnload(cancel);
  onScopeDispose(cancel);

  return { state, button: button.listeners, cancel };
}
