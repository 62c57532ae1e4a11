// Fetches a PDF from the web and shows it in the phone's own viewer, unless the student has left the page meanwhile.
import { apiOrigin } from '@/api/roots';
import { showLoading, toast } from '@/platform/dialogs';
import { openDocument } from '@/platform/files';
import { download } from '@/platform/http';
import { isWebAddress } from '@/utils/readAddress';
import { beginNavigation } from './beginNavigation';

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
  const isWanted = beginNavigation();
  const endLoading = showLoading(texts.opening, { mask: true });
  let failure = texts.notLoaded;
  try {
    const { href } = new URL(address, apiOrigin);
    const file = isWebAddress(href) ? await download({ url: href }).reply : undefined;
    if (!isWanted()) return;
    if (file?.statusCode !== 200) throw new Error('no file');
    failure = texts.notOpened;
    await openDocument(file.tempFilePath);
  } catch {
    if (isWanted()) void toast(failure, { duration: 2000 });
  } finally {
    endLoading();
  }
}
