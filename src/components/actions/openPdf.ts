// Fetches a PDF from the web and shows it in the phone's own viewer.
import { apiOrigin } from '@/api/roots';
import { showLoading, toast } from '@/platform/dialogs';
import { openDocument } from '@/platform/files';
import { download } from '@/platform/http';
import { isWebAddress } from '@/utils/readAddress';

interface PdfTexts {
  missing: string;
  opening: string;
  /** The message for a failed download. */
  notLoaded: string;
  /** The message for a file that the phone cannot open. */
  notOpened: string;
}

/** Aborting `signal` cancels the download without a message. */
export async function openPdf(address: string, texts: PdfTexts, signal?: AbortSignal): Promise<void> {
  if (!address) return void toast(texts.missing, { duration: 2000 });
  const endLoading = showLoading(texts.opening, { mask: true });
  let failure = texts.notLoaded;
  try {
    const { href } = new URL(address, apiOrigin);
    const call = isWebAddress(href) ? download({ url: href }) : undefined;
    signal?.addEventListener('abort', () => call?.task.abort());
    const file = await call?.reply;
    signal?.throwIfAborted();
    if (file?.statusCode !== 200) throw new Error('no file');
    failure = texts.notOpened;
    await openDocument(file.tempFilePath);
  } catch {
    if (!signal?.aborted) void toast(failure, { duration: 2000 });
  } finally {
    endLoading();
  }
}
