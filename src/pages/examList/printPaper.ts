import { openPdf } from '@/components/actions/openPdf';

/** Shows a paper in the phone's viewer, from where it can be printed. */
export const printPaper = (address: string): Promise<void> =>
  openPdf(address, {
    missing: 'PDF试卷不存在',
    opening: '加载中',
    notLoaded: '试卷下载失败，请重试',
    notOpened: '试卷打开失败，请重试',
  });
