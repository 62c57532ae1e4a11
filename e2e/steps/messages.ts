// The mark of the "通知" tab.
import type { Page } from 'playwright-core';

/** Waits until the tab bar shows the tab with its red dot, or without it. */
export async function untilMessagesTab(page: Page, state: 'marked' | 'unmarked'): Promise<void> {
  const name = state === 'marked' ? '有新内容 通知' : '通知';
  await page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name, exact: true }).waitFor();
}
