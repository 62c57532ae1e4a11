import { openPdf } from '@/components/actions/openPdf';

/** Lecture notes or a book's answers; `missing` is said where there is no address yet. */
export const openPaper = (address: string, missing: string) =>
  openPdf(address, {
    missing,
    opening: '加载中...',
    notLoaded: '资料下载失败，请稍后重试',
    notOpened: '资料无法打开，请稍后重试',
  });
