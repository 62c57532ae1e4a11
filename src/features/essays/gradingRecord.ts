// A saved AI grading. Its three texts are plain text, unlike those of an essay job, which are HTML.
import { number, shape, text } from '@/api/read';

export const readGradingRecord = shape({
  id: number,
  userOpenid: text,
  jobTitle: text,
  /** The essay. */
  apprContext: text,
  /** The model's assessment. */
  gptContext: text,
  /** The staff member's own text, or null if there is none. */
  tchContext: (value) => text(value) || null,
  createTime: text,
});

export type AiGradingRecord = ReturnType<typeof readGradingRecord>;

/** The time of saving and the essay's first eight characters. An emoji or an accented letter counts as one. */
export function gradingTitle(time: string, essay: string): string {
  let opening = '';
  let count = 0;
  for (const { segment } of new Intl.Segmenter().segment(essay)) {
    if (++count > 8) break;
    opening += segment;
  }
  return `${time} ${opening}`;
}
