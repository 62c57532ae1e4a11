/*
 * Checks the essay feature's pure functions on plain values: the conversion between typed text and
 * markup, the merged job list, and a teacher's indexes.
 */
import { expect, it } from 'vitest';
import { jobLabel, mergeJobs } from './job';
import { htmlToText, textToMarkup } from './markup';
import { indexesAfter } from './teacher';

it.each(['a < b && c > d', '  from $5 … $10\n\n\n  end\n', 'typed out: &lt;br&gt; &amp; &nbsp; <br /></p>'])(
  'gives %j back unchanged from its markup',
  (typed) => expect(htmlToText(textToMarkup(typed))).toBe(typed),
);

// The last closing tags add no line, while the empty paragraph leaves a blank one.
it.each([
  ['<h1>题目</h1><p>一<br>二</p><p></p><p>三&nbsp;<s>四</s></p>', '题目\n一\n二\n\n三 四'],
  ['<ul><li><p>一</p></li><li><p>二</p></li></ul>', '一\n二'],
])('keeps the lines of %s', (html, text) => expect(htmlToText(html)).toBe(text));

it('reads an essay of countless closing tags in no time', () => {
  const start = performance.now();
  // The "。" keeps the run of tags from being the last, so each tag becomes a line break instead of
  // being dropped.
  expect(htmlToText(`${'</p>'.repeat(250_000)}。`)).toMatch(/^\n+。$/);
  expect(performance.now() - start).toBeLessThan(3000);
});

it('lists the newest job first, and a fine job before a simple one of the same time', () => {
  const at = (id: number, upTimestamp: number) => ({ id, upTimestamp });
  const rows = mergeJobs({ fineList: [at(1, 5)], simpleList: [at(1, 5), at(2, 9)] });
  expect(rows.map(jobLabel)).toEqual(['作业ID:2', '作业ID:s1', '作业ID:1']);
});

// Each expected index is the mean of the old index and the stars, to one decimal: 4.3 and 4 give
// 4.15, so 4.2.
it.each([
  [4, 5, 4.5],
  [3.7, 4.5, 4.1],
  [4.3, 4, 4.2],
])('moves an index of %d with %d stars to %d', (index, stars, moved) => {
  const both = (value: number) => ({ profIndex: value, resIndex: value });
  expect(indexesAfter(both(index), both(stars))).toEqual(both(moved));
});
