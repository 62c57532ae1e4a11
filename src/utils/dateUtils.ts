// Dates as texts, in the device's local time.

/** A single digit gets a "0" in front: 5 gives "05". */
export const formatNumber = (value: number | string): string => String(value).replace(/^.$/, '0$&');

/** "2026/03/09 08:05:00" */
export function formatTime(date: Date): string {
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(formatNumber).join('/');
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(formatNumber).join(':')}`;
}
