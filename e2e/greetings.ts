import type { Page } from 'playwright-core';

/** Answers the pop-ups of the supervisor's daily plan by their buttons. They may come in any order. */
export async function answerGreetings(page: Page, ...buttons: string[]): Promise<void> {
  const open = new Set(buttons);
  while (open.size > 0) {
    const button = page
      .getByRole('dialog')
      .getByRole('button', { name: new RegExp(`^(${[...open].join('|')})$`) });
    open.delete(((await button.textContent()) ?? '').trim());
    await button.tap();
  }
}
