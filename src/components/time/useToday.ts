import { computed, type ComputedRef } from 'vue';
import { useNow } from './useNow';

/**
 * Follows the day in China: `useToday(formatTime1)` is "2026/03/09". It changes as midnight passes, and is right again
 * when the page or the app comes back to the front. Call it before the page's own `onShow`, which then finds the new day.
 */
export function useToday<Day extends string | number>(dayOf: (date: Date) => Day): ComputedRef<Day> {
  const now = useNow(60_000);
  return computed(() => dayOf(new Date(now.value)));
}
