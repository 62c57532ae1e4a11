/*
 * Sends HTML through readMarkup and print, and reads the text of the finished PDF again, so that
 * the parser, the templates and the typesetter's process are tested together. Another test looks
 * at the parser's blocks alone. The last one has one student's prints fail while another student's
 * must still come out. The fake clock stands still until a test moves it, so the time limit in
 * print.ts can't end a slow print by itself.
 */
import { optionLetters } from '@/questions/bank/question';
import { readPdf } from '@tests/readPdf';
import { beforeEach, expect, it, vi } from 'vitest';
import { banks, bookBank, paperBank, writingBank } from '../exam/banks/banks';
import { readMarkup, type Block } from './markup';
import { print } from './print';

// On a busy computer, a long text may take longer than a print's time limit, so a test moves that clock itself.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));

const printEssay = async (text: Block[], facts = '', askedBy = 'a student') => {
  const data = { title: '作业', facts, drafts: [{ verdict: '', sections: [{ title: '原文', text }] }] };
  return readPdf(await print({ askedBy, template: 'essay', data }));
};

it.each([
  ['code of the typesetter', '#import "text.typ": * $x_1$ *a* _b_ `c` \\ @d <e> // f'],
  ['rare characters', '𠮷野家，䶮、𬭎'],
  ['emoji', '很好👍🏽！👨‍👩‍👧🇨🇳'],
  ['half a character', 'a\ud83db'],
  ['1,000 wide blanks', '字　'.repeat(1_000)],
  ['a word of 50,000 letters', 'w'.repeat(50_000)],
  ['50,000 full stops', '。'.repeat(50_000)],
])('prints %s as they were typed', async (_, typed) => {
  const pages = await printEssay(readMarkup(`<p>${typed.replaceAll('<', '&lt;')}</p>`), '甲'.repeat(3));
  // Encoding the text as UTF-8 turns half a character into U+FFFD, as toWellFormed does in the
  // typesetter's process. Blanks don't count, because lines break where the page ends them.
  const expected = Buffer.from(typed).toString().replace(/\s/g, '');
  const text = pages.map((page) => page.text.replace(/\d+\/\d+$/, '')).join('');
  expect(text).toBe(`作业甲甲甲原文${expected}`);
});

it('keeps the marks of a correction', () => {
  const marked =
    '<p>好<s>坏</s><span style="color: rgb(207, 46, 46); background-color: #ffee00">改<u>正</u></span><span style="color: red">了</span></p><p></p><ol start="3"><li><p>一</p><ul><li><p>甲</p></li></ul></li><li><p>二</p></li></ol>';
  const red = { colour: '#cf2e2e', background: '#ffee00' };
  const typed = (text: string, look = {}) => ({ ...look, text, isTyped: true });
  // The empty paragraph stays as a block without runs, since typed text keeps its empty lines. The
  // outer list goes on from 3 to 4, although a list with bullets stands between its items.
  expect(readMarkup(marked)).toEqual([
    {
      runs: [
        typed('好'),
        typed('坏', { isStruck: true }),
        typed('改', red),
        typed('正', { ...red, isUnderlined: true }),
        typed('了', { colour: '#ff0000' }),
      ],
    },
    { runs: [] },
    { runs: [typed('3. 一')] },
    { runs: [typed('• 甲')] },
    { runs: [typed('4. 二')] },
  ]);
});

it('can print every question of the banks, with its formulas, pictures and tables', async () => {
  // Passed to flatMap directly, readMarkup would get the index as its options, and isQuestion
  // would be false.
  const read = (html: string) => readMarkup(html, { isQuestion: true });
  const questions = [...banks, bookBank, paperBank, writingBank]
    .flatMap(({ all }) => all)
    .map((question, index) => ({
      number: index + 1,
      score: 1,
      text: [
        question.question,
        ...optionLetters.map((letter) => question[`select${letter}`]),
        question.analysis,
      ].flatMap(read),
    }));
  const exam = { name: '全部题目', totalScore: 1, totalTime: 1, isSolved: false };
  const sections = [{ title: '逻辑推理', score: 1, questions }];
  const pages = await readPdf(
    await print({ askedBy: 'a student', template: 'exam', data: { ...exam, sections } }),
  );
  const text = pages.map((page) => page.text).join('');
  expect(pages[0]?.text).toContain('1.');
  expect(text).toContain(`${questions.length}.`);
  // A dollar sign or backslash left in the text would be TeX that was not found or not converted.
  expect(text).not.toMatch(/\$|\\/);
});

it.each([
  ['makes the typesetter crash', '👩\u200d'.repeat(16_000), false],
  ['would take hours', 'a' + '\u200b\u00ad'.repeat(24_950), true],
])('fails only a print that %s', async (_, typed, isEndless) => {
  // An endless print runs until the clock is moved. Its time limit is then the only timer.
  const untilRunning = () => isEndless && vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  const reachLimit = () => isEndless && vi.advanceTimersByTimeAsync(20_000);
  const prints = [readMarkup(typed), readMarkup(typed), []].map((text) => printEssay(text));
  // This handles the rejections from the start. The second print may fail before the test awaits
  // it.
  const ended = Promise.allSettled(prints);
  const other = 'another student';

  await untilRunning();
  const notes = await print({ askedBy: other, template: 'notes', data: { title: '讲义', sections: [] } });
  expect((await readPdf(notes))[0]?.text).toContain('讲义');
  await reachLimit();
  await expect(prints[0]).rejects.toThrow();

  await untilRunning();
  // The first endless print has put its student among the slow ones, so her second runs in another
  // process and this essay needn't wait for the clock.
  expect((await printEssay([], '', other))[0]?.text).toContain('作业');
  await reachLimit();
  expect((await ended).map(({ status }) => status)).toEqual(['rejected', 'rejected', 'fulfilled']);
});
