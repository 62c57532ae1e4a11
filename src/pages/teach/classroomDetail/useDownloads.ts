// Marks the lessons of a classroom that are on the phone, and keeps the course's row among the downloads up to date.
import { currentOwner, onLoginBack } from '@/api/user';
import {
  countDownloads,
  readDownloads,
  updateDbData,
  type KeptCourse,
} from '@/features/lessons/downloads/downloaded';
import { downloadService } from '@/features/lessons/downloads/downloadService';
import { toast } from '@/platform/dialogs';
import { watch } from 'vue';

async function markDownloads(course: KeptCourse): Promise<void> {
  try {
    await readDownloads();
  } catch (error) {
    return console.info('获取下载记录失败', error);
  }
  if (countDownloads(course.catalogue) === 0) return;
  await updateDbData(course, currentOwner()).catch(() => void toast('下载记录未能保存'));
}

export function useDownloads(course: () => KeptCourse | undefined): void {
  downloadService.restoreDownloadTasks();
  onLoginBack(() => downloadService.tryStartNext());
  watch(course, (loaded) => loaded && markDownloads(loaded));
}
