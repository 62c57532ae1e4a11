// Fetches a PDF from the web and shows it in the phone's own viewer, unless the student has left the page meanwhile.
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

export async function openPdf(address: string, texts: PdfTexts): Promise<void> {
  if (!address) return void toast(texts.missing, { duration: 2000 });
  const leaving = new AbortController();
  const endLoading = showLoading(texts.opening, { mask: true, onLeft: () => leaving.abort() });
  let failure = texts.notLoaded;
  try {
    const { href } = new URL(address, apiOrigin);
    const call = isWebAddress(href) ? download({ url: href }) : undefined;
    leaving.signal.addEventListener('abort', () => call?.task.abort());
    const file = await call?.reply;
    if (file?.statusCode !== 200) throw new Error('no file');
    failure = texts.notOpened;
    await openDocument(file.tempFilePath);
  } catch {
    if (!leaving.signal.aborted) void toast(failure, { duration: 2000 });
  } finally {
    endLoading();
  }
}
