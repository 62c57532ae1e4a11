// Exports a week. The service builds the spreadsheet, and the page "规划文件" downloads it later from its record.
import { currentOwner, isOwner } from '@/api/user';
import { tellWriteFailure, useAction } from '@/components/actions/useAction';
import { buildSheet, recordSheet } from '@/features/planner/sheetsApi';
import type { WeekRange } from '@/features/planner/weeklyGoals';
import { modal, showLoading, toast } from '@/platform/dialogs';

const failed = '下载失败，请重试！';

async function exportPlanWeek(owner: string, week: WeekRange): Promise<void> {
  const key = await buildSheet(owner, week);
  if (!isOwner(owner)) return;
  if (key === null) return void toast('该时间段没有规划任务可以下载');
  try {
    await recordSheet(owner, key, week);
    if (isOwner(owner)) void toast('规划表已成功下载\n请点击右上角文件夹查看', { duration: 3000 });
  } catch (failure) {
    tellWriteFailure(failure, failed);
  }
}

/** Returns the handler of "下载规划". The planner stays usable during the export. */
export function usePlanExport() {
  const { run } = useAction(
    (owner: string, week: WeekRange) => exportPlanWeek(owner, week).finally(showLoading('下载中...')),
    // Only the record is a write, and `exportPlanWeek` reports its failure itself.
    { failed, readOnly: true },
  );

  return async (week: WeekRange): Promise<void> => {
    const owner = currentOwner();
    if (!owner) return void toast('请先登陆');
    const content = `确认要下载${week.weekStart}到${week.weekEnd}的规划吗？`;
    const isConfirmed = await modal({ title: '下载提示', content, confirmText: '确认下载' });
    if (isConfirmed && isOwner(owner)) await run(owner, week);
  };
}
