// Starting a lesson on a tap: a video, a live room or its recording. Pages bring their words and their records.
import { failureText } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import type { CourseSection } from '@/features/lessons/catalogue';
import { openRecording, openRoom, type VendorAnswer } from '@/features/lessons/videos';
import { toast } from '@/platform/dialogs';
import { readDate } from '@/utils/dateUtils';

/** What a live class still lacks. */
interface LiveWords {
  noRoom: string;
  noRecording: string;
}

/** One for a page: it asks for one token at a time. */
export function lessonStarts() {
  /** Runs a start that needs a token, and says why nothing came of it. */
  const { run: withToken } = useAction(
    async (start: () => Promise<VendorAnswer>, notReady?: string) => {
      const { code, msg } = await start();
      if (code !== 0) void toast((code === 1 && notReady) || msg || '视频暂时无法播放，请稍后再试');
    },
    { failed: (failure) => failureText(failure, '网络异常，请稍后重试'), loading: '加载中', readOnly: true },
  );

  /** The room until the class ends, afterwards the recording. `onStart` hears that there is something to open. */
  async function startLive(lesson: CourseSection, words: LiveWords, onStart?: () => void): Promise<void> {
    const { roomId, sessionId, stuCode, endTime } = lesson;
    if (!roomId) return toast(words.noRoom);
    if (readDate(endTime) > new Date()) {
      if (!stuCode) return toast('该直播还未创建！！');
      onStart?.();
      return openRoom(stuCode);
    }
    if (!sessionId) return toast(words.noRecording);
    return withToken(() => {
      onStart?.();
      return openRecording(roomId, sessionId);
    }, '视频内容还在更新中！！');
  }

  return { withToken, startLive };
}
