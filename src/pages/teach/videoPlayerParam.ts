// The argument with which the classroom opens the player page.
import { flag, number, shape, text } from '@/api/read';
import { readPosition } from '@/features/lessons/catalogue';

export const readVideoPlayerParam = shape({
  addDetail: (detail) => ({ ...readPosition(detail), ...shape({ courseId: number })(detail) }),
  /** The second at which the lesson starts. */
  lookTime: number,
  videoConfig: shape({
    videoId: text,
    token: text,
    userId: text,
    userName: text,
    isLandscape: flag,
    supportBackgroundAudio: flag,
    autoplay: flag,
  }),
});
export type VideoPlayerParam = ReturnType<typeof readVideoPlayerParam>;
