import { device, recordCall } from './simulated/device';

/** Vibrates for each of the durations in ms, with a short pause in between. Browsers on an iPhone cannot vibrate. */
export function vibrate(...durations: number[]): void {
  if (device().platform === 'ios') return;
  recordCall('vibrate', durations);
  const pause = 150;
  if ('vibrate' in navigator) navigator.vibrate(durations.flatMap((duration) => [duration, pause]));
}
