// The pop-ups with which the daily plan greets a member: the day's goal, a finished stage, and the week's goals.
import { onOwnerChange } from '@/api/loaded';
import { currentOwner, isOwner } from '@/api/user';
import type { DayPlanReply } from '@/features/supervisor/dayTask';
import type { WeekReview } from '@/features/supervisor/reports';
import { storage } from '@/platform/storage';
import { FirstDayInThisWeek, formatTime1, readDate } from '@/utils/dateUtils';
import { nextTick, shallowRef } from 'vue';
import { fetchStageSummary, fetchWeekReview } from './dailyPlanApi';

export type Popup =
  | { type: 'phase'; oldStage: string; isOldStageOpen: boolean; summary: string }
  | { type: 'week'; review: WeekReview }
  | { type: 'day'; taskReview: string; hasBacklog: boolean };

const priority = { phase: 2, week: 3, day: 4 };

const midnightOf = (date: Date) => readDate(formatTime1(date)).getTime();

const isWeekDue = () => (storage.get('weekVisible') ?? 0) < midnightOf(FirstDayInThisWeek(new Date()));

export function usePopups() {
  const popup = shallowRef<Popup>();
  let popupQueue: Popup[] = [];

  function processPopupQueue(): void {
    popup.value ??= popupQueue.shift();
  }

  /** Each load of a plan brings the pop-ups again that have not been answered. They replace the earlier ones. */
  function enqueuePopup(entry: Popup): void {
    if (popup.value?.type === entry.type) {
      popup.value = entry;
      return;
    }
    const others = popupQueue.filter(({ type }) => type !== entry.type);
    popupQueue = [...others, entry].sort((one, other) => priority[one.type] - priority[other.type]);
    processPopupQueue();
  }

  /** A greeting that cannot be loaded is left out without a message. */
  async function enqueueLoaded(load: () => Promise<Popup | undefined>): Promise<void> {
    const owner = currentOwner();
    const entry = await load().catch(() => undefined);
    if (entry && isOwner(owner)) enqueuePopup(entry);
  }

  /** Queues the pop-ups that are due after the plan of `date` has been loaded. */
  function checkPopups(
    { dayTask, hasBacklog, stageChanged, oldStage, isOldStageOpen, newStage }: DayPlanReply,
    date: string,
  ) {
    const now = new Date();
    const today = formatTime1(now);
    if (isWeekDue())
      void enqueueLoaded(async () => {
        const review = await fetchWeekReview();
        // An earlier pop-up of the week may have been answered meanwhile.
        return isWeekDue() ? { type: 'week', review } : undefined;
      });
    if (date === today && (storage.get('todayVisible') ?? 0) < midnightOf(now))
      enqueuePopup({ type: 'day', taskReview: dayTask.taskReview, hasBacklog });
    if (stageChanged && storage.get('stageVisible') !== today) {
      storage.set('stageVisible', today);
      void enqueueLoaded(async () => ({
        type: 'phase',
        oldStage,
        isOldStageOpen,
        summary: await fetchStageSummary(oldStage, newStage),
      }));
    }
  }

  /** Remembers that the pop-up on screen was answered, and shows the next one. */
  async function closePopup(): Promise<void> {
    const type = popup.value?.type;
    if (type === 'phase') storage.set('stageVisible', formatTime1(new Date()));
    else if (type) storage.set(type === 'day' ? 'todayVisible' : 'weekVisible', Date.now());
    popup.value = undefined;
    await nextTick();
    processPopupQueue();
  }

  onOwnerChange(() => {
    popupQueue = [];
    popup.value = undefined;
  });

  return { popup, checkPopups, closePopup };
}
