// Fetches a PDF from the web and shows it in the phone's own viewer.
import { apiOrigin } from '@/api/roots';
import { showLoading, toast } from '@/platform/dialogs';
import { openDocument } from '@/platform/files';
import { download } from '@/platform/http';

interface PdfTexts {
  missing: string;
  opening: string;
  /** The file did not come. */
  notLoaded: string;
  /** The phone can't show it. */
  notOpened: string;
}

export async function openPdf(address: string, texts: PdfTexts): Promise<void> {
  if (!address) return void toast(texts.missing, { duration: 2000 });
  const endLoading = showLoading(texts.opening, { mask: true });
  let failure = texts.notLoaded;
  try {
    const { protocol, href } = new URL(address, apiOrigin);
    const file = /^https?:$/.test(protocol) ? await download({ url: href }).reply : undefined;
    if (file?.statusCode !== 200) throw new Error('no file');
    failure = texts.notOpened;
    await openDocument(file.tempFilePath);
  } catch {
    void toast(failure, { duration: 2000 });
  } finally {
    endLoading();
  }
}
