/*
 * Checks with a fake clock that the focus timer measures elapsed time instead of counting ticks.
 */
import { render, screen } from '@testing-library/vue';
import { expect, it, vi } from 'vitest';
import { h, nextTick, shallowRef } from 'vue';
import PlanFocusTimer from './PlanFocusTimer.vue';

it('counts the time in which timers were suspended, but not a pause', async () => {
  vi.useFakeTimers();
  const timer = shallowRef<InstanceType<typeof PlanFocusTimer>>();
  const onChange = vi.fn();
  render(() => h(PlanFocusTimer, { ref: timer, progress: '37.5', onChange }));
  timer.value?.start();
  // Moves the clock by ten minutes without firing a timer, as during a suspension.
  vi.setSystemTime(Date.now() + 600_000);
  timer.value?.pause();
  expect(onChange).toHaveBeenLastCalledWith({ seconds: 600 });
  vi.advanceTimersByTime(60_000);
  timer.value?.start();
  await vi.advanceTimersByTimeAsync(5000);
  // 600 seconds before the pause and 5 after it make 10:05; the paused minute is left out.
  expect(screen.getByRole('timer').textContent).toBe('10:05');
  screen.getByText('计划进度 38%');
  timer.value?.reset();
  await nextTick();
  expect(screen.getByRole('timer').textContent).toBe('00:00');
  screen.getByText('准备开始');
});
