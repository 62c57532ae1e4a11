import { checkLogin } from '@/components/actions/checkLogin';
import { storage } from '@/platform/storage';
import { push } from '@/shell';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { getSupervisorMember } from './homeApi';

const folder = '/pages/AILearningAssistant';

/** Members go straight to their day, once their report and their plan are made; everyone else is shown around. */
export async function goAIStudy(): Promise<void> {
  if (!checkLogin()) return;
  const isWanted = beginNavigation();
  const member = await getSupervisorMember().catch(() => undefined);
  if (!isWanted()) return;
  if (member?.isVip === 1 && member.learningTestReport && member.aiAnnualPlanning) {
    storage.set('AISupervisorUser', JSON.stringify(member));
    await push(`${folder}/dailyPreparationPlan/dailyPreparationPlan`);
  } else {
    await push(`${folder}/index/index`);
  }
}
