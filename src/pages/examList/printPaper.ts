import { openPdf } from '@/components/actions/openPdf';

/** Opens a paper in the phone's document viewer, which can print it. */
export const printPaper = (address: string): Promise<void> =>
  openPdf(address, {
    missing: 'PDF试卷不存在',
    opening: '加载中',
    notLoaded: '试卷下载失败，请重试',
    notOpened: '试卷打开失败，请重试',
  });
