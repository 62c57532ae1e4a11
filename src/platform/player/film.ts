/**
 * The film that every video, recording and live room shows, because no vendor is connected. `art/film.mjs` makes it.
 */
export const sampleFilm = '/static/sample/lesson.mp4';

/** The functions that a `VideoView` exposes. */
export interface Film {
  /** Never rejects. The film stays paused if the browser requires a tap first. */
  play: () => Promise<void>;
  pause: () => void;
  /** Loads the film again, and drops the events of the earlier load. */
  load: () => void;
  seek: (seconds: number) => void;
  rate: (playbackRate: number) => void;
  fullScreen: () => Promise<void>;
}
