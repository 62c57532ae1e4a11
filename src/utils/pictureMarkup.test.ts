/*
 * Checks that picture addresses survive being written as HTML and read back, and that unusable
 * ones are dropped.
 */
import { expect, it } from 'vitest';
import { answerPictures, essayPictures, picturesIn } from './pictureMarkup';

it('escapes picture addresses and drops those that are no web address', () => {
  expect(essayPictures(["https://a.example/1.jpg' onerror='x", 'javascript:alert(1)'])).toBe(
    "\u200b<img src='https://a.example/1.jpg&#39; onerror=&#39;x' alt='' width='500' height='auto' /> <br/>",
  );
});

it.each([answerPictures, essayPictures])('reads the addresses that %o has written', (markup) => {
  const addresses = ['https://a.example/1.jpg', '/system/files/1/a.jpg'];
  // The address starting with "//" names another host, not a path, so the writer leaves it out and
  // two remain.
  expect(picturesIn(`<p>a</p>${markup(['//b.example/2.jpg', ...addresses])}`)).toEqual(addresses);
});
