/** No vendor is connected: every video, recording and live room shows the film that `art/film.mjs` draws. */
export const sampleFilm = '/static/sample/lesson.mp4';

/** What a `VideoView` can be told. */
export interface Film {
  /** Where the browser wants a tap first, the film stays paused. */
  play: () => Promise<void>;
  pause: () => void;
  /** Fetches the film anew; what the old one had still to tell is dropped. */
  load: () => void;
  seek: (seconds: number) => void;
  rate: (playbackRate: number) => void;
  fullScreen: () => Promise<void>;
}
