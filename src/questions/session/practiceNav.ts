// The ways out of a practice: back to where the student came from, and over to the study group.
import { openMiniProgram } from '@/components/actions/miniProgram';
import { settings } from '@/settings';

export { leave as backFromPracticeHistory } from '@/shell';

/** Offers the study group's mini program. */
export async function goQrvMini(): Promise<void> {
  await openMiniProgram({ id: settings.miniProgramId, path: settings.studyGroupPath });
}
