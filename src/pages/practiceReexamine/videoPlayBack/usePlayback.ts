// The state of the explanation video and its controls, and the functions behind its buttons and gestures.
import { reactive } from 'vue';
import { useGestures, within, type SlideKind } from './useGestures';
import { useTimer } from './useTimer';

interface Video {
  play: () => unknown;
  pause: () => void;
  load: () => void;
  seek: (seconds: number) => void;
  rate: (rate: number) => void;
}

/** The box in the middle of the screen. It shows a short message, or the value that a slide is changing. */
type Note = { type: 'msg'; msg: string } | { type: SlideKind };

interface Playback {
  phase: 'loading' | 'playing' | 'paused' | 'failed';
  /** The position in whole seconds. */
  currentTime: number;
  duration: number;
  rate: string;
  /** The volume and the brightness are shares from 0 to 1. */
  volume: number;
  luminance: number;
  showsControls: boolean;
  showsRates: boolean;
  isLocked: boolean;
  note?: Note;
}

export function usePlayback(video: () => Video | null) {
  const state = reactive<Playback>({
    phase: 'loading',
    currentTime: 0,
    duration: 0,
    rate: '1.0',
    volume: 1,
    luminance: 1,
    showsControls: true,
    showsRates: false,
    isLocked: false,
  });
  const controlsTimer = useTimer();
  const noteTimer = useTimer();

  function showControls() {
    state.showsControls = true;
    controlsTimer.start(5000, hideControls);
  }

  function hideControls() {
    if (!state.showsRates) state.showsControls = false;
  }

  function show(note?: Note) {
    state.note = note;
    if (note?.type === 'msg') noteTimer.start(500, show);
    else noteTimer.stop();
  }

  const play = () => void video()?.play();
  const pause = () => video()?.pause();

  function playOrPause() {
    const goesOn = state.phase === 'paused';
    show({ type: 'msg', msg: goesOn ? '播放' : '暂停' });
    if (!goesOn) return pause();
    showControls();
    play();
  }

  /** Shows the time at which the finger is, without seeking yet. */
  function aimAt(seconds: number) {
    pause();
    showControls();
    show({ type: 'currentTime' });
    state.currentTime = seconds;
  }

  function playFrom(seconds: number) {
    show();
    if (state.duration === 0) return play();
    state.currentTime = within(seconds, state.duration);
    video()?.seek(state.currentTime);
    // A video that is played at its end would start again from the beginning.
    if (state.currentTime < state.duration) play();
  }

  const gestures = useGestures({
    isLocked: () => state.isLocked,
    level: (kind) => (kind === 'currentTime' ? state.currentTime / (state.duration || 1) : state[kind]),
    slideBegan: (kind) => kind === 'currentTime' && pause(),
    slid(kind, level) {
      if (kind === 'currentTime') return aimAt(Math.round(level * state.duration));
      state[kind] = level;
      show({ type: kind });
    },
    slideEnded: (kind) => (kind === 'currentTime' ? playFrom(state.currentTime) : show()),
    tapped() {
      if (state.showsControls) hideControls();
      else showControls();
      state.showsRates = false;
    },
    tappedTwice: playOrPause,
  });

  return {
    state,
    gestures,
    /** The listeners for the events of the video. */
    reports: {
      prepared() {
        // After a failure, the video continues at its last position.
        video()?.seek(state.currentTime);
        play();
      },
      time({ currentTime, duration }: { currentTime: number; duration: number }) {
        if (!state.note) state.currentTime = Math.floor(currentTime);
        state.duration = Math.floor(duration);
      },
      playing: () => (state.phase = 'playing'),
      waiting: () => state.phase === 'playing' && (state.phase = 'loading'),
      paused: () => state.phase !== 'failed' && (state.phase = 'paused'),
      failed() {
        controlsTimer.stop();
        Object.assign(state, { phase: 'failed', showsControls: true, isLocked: false });
      },
    },
    showControls,
    pause,
    playOrPause,
    aimAt,
    playFrom,
    retry() {
      state.phase = 'loading';
      video()?.load();
    },
    lockScreen() {
      state.isLocked = !state.isLocked;
      if (state.isLocked) hideControls();
      else showControls();
    },
    changeRate(rate: string) {
      Object.assign(state, { rate, showsRates: false });
      video()?.rate(Number(rate));
      show({ type: 'msg', msg: `播放速度切换为：${rate}` });
      showControls();
    },
  };
}
