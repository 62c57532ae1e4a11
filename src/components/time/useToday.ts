import { computed, type ComputedRef } from 'vue';
import { useNow } from './useNow';

/** A phone's clock may be a little fast. Requests for the new day must not reach the service before its midnight. */
const LATE_BY = 5000;

/**
 * Follows the day in China: `useToday(formatTime1)` is "2026/03/09". It changes right after midnight, and is right again
 * when the page or the app comes back to the front. Call it before the page's own `onShow`, which then finds the new day.
 */
export function useToday<Day extends string | number>(dayOf: (date: Date) => Day): ComputedRef<Day> {
  const now = useNow(60_000, LATE_BY);
  return computed(() => dayOf(new Date(now.value)));
}
