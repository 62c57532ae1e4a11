import { useToday } from '@/components/time/useToday';
import { formatTime1 } from '@/utils/dateUtils';
import { ref, watch, type Ref } from 'vue';

/**
 * The day to which a page adds tasks, such as "2026/03/09". If it was today, it moves on with today, as the planner
 * below does. A task that is completed the next morning is then on the day that the planner shows.
 */
export function usePlannedDay(date?: string): Ref<string> {
  const today = useToday(formatTime1);
  const day = ref(date ?? today.value);
  watch(today, (now, before) => {
    if (day.value === before) day.value = now;
  });
  return day;
}
