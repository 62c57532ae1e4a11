// The figures on screen, and the newest request for them: whatever an older one brings is dropped.
import { isSignedIn, readUser } from '@/api/user';
import { isOwner } from '@/questions/bank/practiceKit';
import { failureText } from '@/api/refusal';
import { RequestGate } from '@/questions/bank/timing';
import { ref, shallowRef } from 'vue';
import { fetchStudyData } from './studyApi';
import { normalizeStudyData, type StudyOverview, type StudyQuery } from './studyOverview';

export function useStudyOverview(query: () => StudyQuery) {
  /** Whose figures these are; empty: nobody is signed in. */
  const owner = ref(readUser().userOpenid);
  const report = shallowRef<StudyOverview>();
  const loading = ref(false);
  const error = ref('');
  const gate = new RequestGate();

  function drop(): void {
    gate.invalidate();
    report.value = undefined;
    loading.value = false;
    error.value = '';
  }

  /** The report stays on screen until the new one is there, and when none comes. */
  async function load({ refresh = false } = {}): Promise<void> {
    if (!owner.value || !isSignedIn()) {
      drop();
      owner.value = '';
      return;
    }
    const asked = query();
    const ticket = gate.next('overview');
    const isAwaited = () => gate.current('overview', ticket) && isOwner(owner.value);
    loading.value = true;
    error.value = '';
    try {
      const overview = await fetchStudyData({ ...asked, refresh }, owner.value);
      if (isAwaited()) report.value = normalizeStudyData(overview, asked);
    } catch (failure) {
      if (isAwaited()) error.value = failureText(failure, '学习数据加载失败，请重试');
    }
    if (isAwaited()) loading.value = false;
  }

  return { owner, report, loading, error, load, drop };
}
