import { expect, it } from 'vitest';
import { visit } from './journey';

/**
 * Runs in the page, and resolves once this file has been fetched, also if that was before. The simulated clock of `visit`
 * replaces `performance`, whose lists stay empty, so an observer is asked.
 */
function untilFetched(path: string): Promise<true> {
  return new Promise((resolve) => {
    const observer = new PerformanceObserver((fetched) => {
      if (fetched.getEntriesByName(location.origin + path).length > 0) resolve(true);
    });
    observer.observe({ type: 'resource', buffered: true });
  });
}

it('has icons and the picture of a failed page at hand when the network has gone', async () => {
  const { page, errors } = await visit('/pages/practiceNew/practiceNew', { signedIn: true });
  // The pictures come one after another, and the watermark is the last.
  const last = '/static/images/watermark.svg';
  await page.waitForFunction(untilFetched, last);

  await page.context().setOffline(true);
  const pictures = ['/static/images/failed.svg', '/static/icons/practice/answer-card.svg', last];
  const widths = await page.evaluate(
    (paths) =>
      Promise.all(
        paths.map(async (src) => {
          const picture = Object.assign(new Image(), { src });
          await picture.decode();
          return picture.naturalWidth;
        }),
      ),
    pictures,
  );
  expect(widths).not.toContain(0);
  errors.length = 0;
});
