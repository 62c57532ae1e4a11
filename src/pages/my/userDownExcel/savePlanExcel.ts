// Downloads an exported plan, keeps it on the phone and opens it.
import { apiOrigin } from '@/api/roots';
import type { ExportedSheet } from '@/features/planner/exportedSheet';
import { showLoading } from '@/platform/dialogs';
import { keepFile, openDocument, removeFile } from '@/platform/files';
import { download } from '@/platform/http';
import { settings } from '@/settings';

/**
 * The address comes from a record, so it is followed only if it names a spreadsheet in the configured file storage. A
 * storage on another host than the API must use HTTPS.
 */
function storedAddress(downUrl: string): string {
  const { href, origin, protocol, pathname } = new URL(downUrl, apiOrigin);
  if (!href.startsWith(new URL(settings.planSheetBase, apiOrigin).href))
    throw new Error('The sheet lies outside the file storage.');
  if (protocol !== 'https:' && origin !== new URL(apiOrigin).origin)
    throw new Error('The file storage does not use HTTPS.');
  if (!pathname.endsWith('.xlsx')) throw new Error('The file is not a spreadsheet.');
  return href;
}

/** Rejects when the file cannot be downloaded or saved, and when `signal` aborts the download. */
export async function savePlanExcel({ downUrl, name }: ExportedSheet, signal: AbortSignal): Promise<void> {
  const { task, reply } = download({ url: storedAddress(downUrl) });
  signal.addEventListener('abort', () => task.abort());
  let hideLoading = showLoading('正在下载', { mask: true });
  task.onProgressUpdate(({ progress }) => {
    const hidePrevious = hideLoading;
    hideLoading = showLoading(`  正在下载${progress}%  `, { mask: true });
    hidePrevious();
  });
  try {
    const { statusCode, tempFilePath } = await reply;
    if (statusCode !== 200) throw new Error(`The download ended with status ${statusCode}.`);
    const kept = await keepFile(tempFilePath);
    await removeFile(tempFilePath);
    await openDocument(kept, `${name.replaceAll('/', '-')}.xlsx`);
  } finally {
    hideLoading();
  }
}
