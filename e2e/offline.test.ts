import { expect, it } from 'vitest';
import { visit } from './journey';

it('has icons and the picture of a failed page at hand when the network has gone', async () => {
  const { page, errors } = await visit('/pages/practiceNew/practiceNew', { signedIn: true });
  // The pictures come one after another, and the watermark is the last.
  const pictures = [
    '/static/images/failed.svg',
    '/static/icons/practice/answer-card.svg',
    '/static/images/watermark.svg',
  ];
  await page.waitForFunction(
    (paths) => paths.every((path) => performance.getEntriesByName(location.origin + path).length > 0),
    pictures,
  );

  await page.context().setOffline(true);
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
