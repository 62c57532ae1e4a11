import { NotRecognised, recognise } from '@/components/voice/recognise';

const words = {
  unreadable: '无法读取录音，请重新录制',
  unreachable: '网络异常，语音识别失败，请重试',
  refused: '语音识别失败，请重新录制',
};

/** Converts a recording into text. If it rejects, the error's message can be shown to the student. */
export async function recognizeReexamineVoice(path: string, signal: AbortSignal): Promise<string> {
  let limit: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    limit = setTimeout(() => reject(new Error('语音识别超时，请重试')), 25_000);
  });
  try {
    const heard = await Promise.race([recognise('speech', path, signal), tooLate]);
    if (!heard) throw new Error('没有识别到文字，请靠近麦克风重试');
    return heard;
  } catch (failure) {
    throw failure instanceof NotRecognised ? new Error(words[failure.reason]) : failure;
  } finally {
    clearTimeout(limit);
  }
}
