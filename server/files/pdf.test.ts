import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, it } from 'vitest';
import { pdf } from './pdf';

/** What the first page says in other fonts than the Chinese one. Without its character maps, the reader skips the Chinese font. */
async function otherTextsOf(file: Uint8Array): Promise<string[]> {
  const task = getDocument({ data: file, verbosity: 0 });
  const page = await (await task.promise).getPage(1);
  const { items } = await page.getTextContent();
  await task.destroy();
  return items.flatMap((item) => ('str' in item && item.str.trim() ? item.str : []));
}

it('takes the signs that the Chinese font lacks, and the quotation marks of an English text, from other fonts', async () => {
  const file = pdf([
    { text: '等价于“P ∧ ¬Q”' },
    { text: '“It’s ½ of £20 (10²).”' },
    { text: '∀x∃y−1⇒A⊂B⇔C↔D' },
  ]);
  expect(await otherTextsOf(file)).toEqual([
    'P',
    '¬Q',
    '“It’s ½ of £20 (10²).”',
    ...Array.from('∀x∃y−1⇒A⊂B⇔C↔D'),
    '1 / 1',
  ]);
});
