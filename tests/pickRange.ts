import userEvent from '@testing-library/user-event';
import { vi } from 'vitest';
import type { App } from './openApp';

/** Picks two days of the month that a `DateRangeField` starts in. */
export async function pickRange({ screen, tap }: App, first: string, last: string): Promise<void> {
  const user = userEvent.setup({ advanceTimers: vi.advanceTimersByTime });
  await tap(/选择日期范围| 至 /);
  for (const day of [first, last]) {
    await user.selectOptions(screen.getByLabelText('日'), day);
    await tap('确定');
  }
}
