import { openPdf } from '@/components/actions/openPdf';

/** Opens lecture notes or a book's answers. If they have no address yet, the text `missing` is shown. */
export const openPaper = (address: string, missing: string) =>
  openPdf(address, {
    missing,
    opening: '加载中...',
    notLoaded: '资料下载失败，请稍后重试',
    notOpened: '资料无法打开，请稍后重试',
  });
