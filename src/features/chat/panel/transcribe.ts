// Turns a voice message into text. The text stays on this phone.
import { recognise } from '@/components/voice/recognise';
import { removeFile } from '@/platform/files';
import { download } from '@/platform/http';

/** Rejects when the recording cannot be fetched, or when no words are recognised in it. */
export async function transcribe(url: string): Promise<string> {
  const { statusCode, tempFilePath } = await download({ url, timeout: 20_000 }).reply;
  try {
    const text = statusCode === 200 ? await recognise('speech', tempFilePath) : '';
    if (!text) throw new Error('The recording gave no text.');
    return text;
  } finally {
    await removeFile(tempFilePath);
  }
}
