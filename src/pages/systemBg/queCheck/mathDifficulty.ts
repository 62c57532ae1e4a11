// Turns a question's difficulty, which the bank keeps in several forms, into a percentage, stars and a display text.
import { text } from '@/api/read';

function percentOfStars(written: string): number | undefined {
  const stars = written.replaceAll('\uFE0F', '');
  const filled = /^([★⭐]{1,5})☆{0,4}$/.exec(stars)?.[1];
  if (!filled || stars.length > 5) return undefined;
  return Math.round((100 * filled.length) / (stars.length > 3 ? 5 : 3));
}

/** A whole percentage from 1 to 100. The order of the forms matters: 5 is a level and gives 100, but "5%" gives 5. */
export function getMathDifficultyPercent(value: unknown): number | undefined {
  const written = text(value).trim();
  if (/^[1-5](\.0+)?$/.test(written)) return 20 * Number(written);
  if (/^\d+(\.0+)?\s*[%％]$/.test(written)) {
    const percent = parseInt(written, 10);
    return percent > 0 && percent <= 100 ? percent : undefined;
  }
  if (/^(20|33|40|60|67|80|100)(\.0+)?$/.test(written)) return Number(written);
  return percentOfStars(written);
}

/** One to three stars, or 0 for a value that fits none of the forms. */
export function getMathDifficultyStars(value: unknown): number {
  const percent = getMathDifficultyPercent(value);
  return percent === undefined ? 0 : Math.max(1, Math.round((3 * percent) / 100));
}

export function formatMathDifficulty(value: unknown): string {
  const stars = getMathDifficultyStars(value);
  if (stars > 0) return `${'★'.repeat(stars)}${'☆'.repeat(3 - stars)} · ${getMathDifficultyPercent(value)}%`;
  const written = text(value).trim();
  return written && !written.startsWith('未标注') ? written : '未标注';
}
