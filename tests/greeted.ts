/** The storage of a phone on which the daily plan's pop-ups have been answered today: `stored: greeted('2026/03/09')`. */
export const greeted = (today: string) => ({
  todayVisible: Number.MAX_SAFE_INTEGER,
  weekVisible: Number.MAX_SAFE_INTEGER,
  stageVisible: today,
});
