// Navigation out of a practice: back to the previous page, or to the study group.
import { openMiniProgram } from '@/components/actions/miniProgram';
import { settings } from '@/settings';

export { leave as backFromPracticeHistory } from '@/shell';

/** Offers the study group's mini program. */
export async function goQrvMini(): Promise<void> {
  await openMiniProgram({ id: settings.miniProgramId, path: settings.studyGroupPath });
}
