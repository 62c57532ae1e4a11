// Spans of time as text. The minutes go beyond 59, because no hours are shown.
import { formatNumber } from './dateUtils';

/** "07:05" from seconds. */
export function formatDuration(seconds: number | string): string {
  const whole = Math.max(0, Math.floor(Number(seconds) || 0));
  return [Math.floor(whole / 60), whole % 60].map(formatNumber).join(':');
}

/** "7分05秒" from whole seconds. */
export const durationText = (seconds: number): string =>
  `${Math.floor(seconds / 60)}分${formatNumber(seconds % 60)}秒`;
