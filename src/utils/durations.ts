// Spans of time as text.
import { formatNumber } from './dateUtils';

/** "07:05" from seconds. No hours are shown, so the minutes go beyond 59. */
export function formatDuration(seconds: number | string): string {
  const whole = Math.max(0, Math.floor(Number(seconds) || 0));
  return [Math.floor(whole / 60), whole % 60].map(formatNumber).join(':');
}

/** "7分05秒" from whole seconds. */
export const durationText = (seconds: number): string =>
  `${Math.floor(seconds / 60)}分${formatNumber(seconds % 60)}秒`;

/** "8小时25分钟" or "40分钟" from minutes. */
export function hoursAndMinutes(minutes: number): string {
  const whole = Math.round(minutes);
  const [hours, rest] = [Math.floor(whole / 60), whole % 60];
  return `${hours > 0 ? `${hours}小时` : ''}${rest > 0 || hours === 0 ? `${rest}分钟` : ''}`;
}
