// The figures of the signed-in student on a tab page. A tab page lives as long as the app does, so its figures are read
// again each time it shows, and as a new day begins. No indicator appears for that, and the last good figures stay until
// new ones have arrived.
//
//   const { value, failure, retry } = useFigures(fetchTotals, '学习数据加载失败，请重试');
import { useLoaded } from '@/api/loaded';
import { isSignedIn, onLoginBack } from '@/api/user';
import { onShow } from '@/shell';
import { formatTime2 } from '@/utils/dateUtils';
import { watch } from 'vue';
import { useToday } from '../time/useToday';

/** Works like `useLoaded`, but starts by itself. A guest's page sends no request. */
export function useFigures<Value>(fetch: () => Promise<Value>, words?: string) {
  const figures = useLoaded(fetch, words);
  const load = async () => isSignedIn() && figures.load();
  const loadOnce = () => figures.loading.value || load();
  onShow(load);
  watch(useToday(formatTime2), loadOnce);
  onLoginBack(loadOnce);
  return { ...figures, load };
}
