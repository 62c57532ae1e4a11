// What the stand-in for the grading model writes.

/** Describes the essay without judging it, so that a reader can tell whether the right text has arrived. */
export function sampleAssessment(essay: string): string {
  const paragraphs = essay
    .split('\n')
    .map((line) => Array.from(line.trim()))
    .filter((letters) => letters.length > 0);
  const described = paragraphs.map(
    (letters, index) => `第${index + 1}段以“${letters.slice(0, 10).join('')}”开头，共${letters.length}字。`,
  );
  return [
    '这是本地演示，不是AI批改，不作评价，也不打分。',
    '',
    ...described,
    '',
    `全文共$${paragraphs.flat().length}$字。`,
  ].join('\n');
}
