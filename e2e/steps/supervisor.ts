// Steps on the pages of the study supervisor.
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

/** Chooses the same option for the first `count` questions of the open practice or exam. */
export async function answerWith(page: Page, letter: string, count: number): Promise<void> {
  for (let place = 1; place <= count; place += 1) {
    await page
      .getByRole('region', { name: `第${place}题` })
      .getByRole('button', { name: new RegExp(`^${letter}`) })
      .tap();
  }
}
