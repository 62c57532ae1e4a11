// The member record during onboarding, and the two steps in which the supervisor's agent adds to it.
import { useLoaded } from '@/api/loaded';
import { Refusal } from '@/api/refusal';
import { isOwner } from '@/api/user';
import { beginNavigation } from '@/components/actions/beginNavigation';
import { useAction } from '@/components/actions/useAction';
import { useKeptForm } from '@/components/form/useKeptForm';
import type { AISupervisorUser } from '@/features/supervisor/member';
import { fetchMember, keepMember } from '@/features/supervisor/memberRecord';
import { dailyPlanRoute } from '@/features/supervisor/supervisorPages';
import { toast } from '@/platform/dialogs';
import { push } from '@/shell';
import { computed } from 'vue';
import { annualPlanTemplate, assessmentTemplate, testReport, type TestScore } from './assessment';
import { preferencesIn, readFirstSteps } from './firstSteps';
import { askAgent, updateMember, type OnboardingResult } from './onboardingApi';

/** The pauses, in ms, before a failed save is tried again. */
const retryPauses = [2000, 5000, 15_000];

export function useOnboarding() {
  const { value, failure, load, change } = useLoaded(fetchMember, '获取用户信息失败');
  /** The record of an active member. While it is undefined, the page shows the lock. */
  const member = computed(() => (value.value?.isVip === 1 ? value.value : undefined));
  const firstSteps = useKeptForm(['first-steps'], readFirstSteps);
  /** The results that the service has not confirmed. Every save sends all of them. */
  let unsaved: { of: AISupervisorUser; results: OnboardingResult } | undefined;

  async function getAISupervisorUser(): Promise<void> {
    await load();
    if (failure.value && failure.value.recovery !== 'signIn') void toast('获取用户信息失败');
  }

  async function save(): Promise<void> {
    const sent = unsaved;
    if (!sent) return;
    await updateMember(sent.of, sent.results);
    if (unsaved !== sent) return;
    unsaved = undefined;
    firstSteps.discard();
  }

  /** The retries go on after the page has closed, because the member would otherwise have to repeat the test. */
  async function saveWithRetries([pause, ...later] = retryPauses): Promise<void> {
    try {
      await save();
    } catch {
      console.info('The onboarding results could not be saved yet.');
      if (pause) setTimeout(() => void saveWithRetries(later), pause);
    }
  }

  /** Moves on to the next screen at once, and saves in the background. */
  function keep(of: AISupervisorUser, results: OnboardingResult): void {
    if (!isOwner(of.userOpenid)) return;
    change((before) => before && { ...before, ...results });
    unsaved = { of, results: { ...(unsaved?.of.id === of.id && unsaved.results), ...results } };
    void saveWithRetries();
  }

  const { run: uploadTest, busy: isAssessing } = useAction(
    async (of: AISupervisorUser, score: TestScore) => {
      const analysis = await askAgent(assessmentTemplate(score));
      keep(of, { learningTestReport: testReport(score, analysis), ...preferencesIn(firstSteps.fields) });
    },
    {
      failed: (error) => (error instanceof Refusal ? '请求异常，请稍后再试' : 'AI服务异常，请稍后再试'),
      readOnly: true,
    },
  );

  const { run: createStudyPlan } = useAction(
    async (of: AISupervisorUser) => {
      if (!of.learningTestReport) return;
      keep(of, { aiAnnualPlanning: await askAgent(annualPlanTemplate(of.learningTestReport)) });
    },
    { failed: '生成规划失败，请稍后再试', loading: '规划生成中...', readOnly: true },
  );

  // The first plan is made only once and depends on the intensity, so the results must be saved before it is requested.
  const { run: goStudyDaka } = useAction(
    async (of: AISupervisorUser) => {
      const isWanted = beginNavigation();
      await save();
      keepMember(of);
      if (isWanted()) await push(dailyPlanRoute);
    },
    { failed: '学习规划保存失败，请重试', unconfirmed: '网络异常，学习规划的保存未确认，请重试' },
  );

  return {
    member,
    failure,
    firstSteps: firstSteps.fields,
    getAISupervisorUser,
    uploadTest,
    isAssessing,
    createStudyPlan,
    goStudyDaka,
  };
}
