// Starts a lesson after a tap: a video, a live room or its recording. Each page supplies its own messages, and records
// the study time itself.
import { failureText } from '@/api/refusal';
import { useAction } from '@/components/actions/useAction';
import type { CourseSection } from './catalogue';
import { openLiveRoom, openRecording, type WantedAnswer } from './videos';
import { toast } from '@/platform/dialogs';
import { readDate } from '@/utils/dateUtils';

/** The messages for a live class that has no room or no recording yet. */
interface LiveWords {
  noRoom: string;
  noRecording: string;
}

export const liveWords: LiveWords = { noRoom: '直播还未上传，请稍等', noRecording: '视频回放还在更新中！' };

type LiveLesson = Pick<CourseSection, 'roomId' | 'sessionId' | 'stuCode' | 'endTime'> &
  Partial<Pick<CourseSection, 'isCodeWithheld'>>;

function tellLack(words: string): false {
  void toast(words);
  return false;
}

/**
 * Call this once for a page. It requests one token at a time. The options are the texts for a vendor's refusal and for a failed
 * request that bring no message of their own.
 */
export function lessonStarts({
  unplayable = '视频暂时无法播放，请稍后再试',
  failed = '网络异常，请稍后重试',
} = {}) {
  /**
   * Runs a start that needs a token. It resolves with true when the token was granted, and otherwise says why not, unless the
   * student herself no longer wants the lesson.
   */
  const { run: withToken } = useAction(
    async (start: () => Promise<WantedAnswer>, notReady?: string) => {
      const answer = await start();
      if (!answer) return false;
      const { code, msg } = answer;
      return code === 0 || tellLack((code === 1 && notReady) || msg || unplayable);
    },
    { failed: (failure) => failureText(failure, failed), loading: '加载中', readOnly: true },
  );

  /** Opens the room until the class ends, and its recording afterwards. Resolves with true when either has opened. */
  async function startLive(lesson: LiveLesson, words: LiveWords): Promise<boolean | undefined> {
    const { roomId, sessionId, stuCode, endTime } = lesson;
    if (!roomId) return tellLack(words.noRoom);
    if (readDate(endTime) > new Date()) {
      return stuCode ? withToken(() => openLiveRoom(lesson)) : tellLack('该直播还未创建！！');
    }
    if (!sessionId) return tellLack(words.noRecording);
    return withToken(() => openRecording(roomId, sessionId), '视频内容还在更新中！！');
  }

  return { withToken, startLive };
}
