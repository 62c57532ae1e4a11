// What the stand-in for the grading model writes, and the saved gradings of the sample teacher.
import { gradingTitle, type AiGradingRecord } from '@/features/essays/gradingRecord';
import { htmlToText } from '@/features/essays/markup';
import { timeText } from '../../time';
import { essays } from './essayTexts';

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

const count = 23;
const hour = 3_600_000;
const written = Object.values(essays);

/** The newest record has a long essay, and the one before it has no text of the teacher's own. */
export function sampleGradings(now: Date): AiGradingRecord[] {
  const longEssay = written.map(({ apprContext }) => htmlToText(apprContext)).join('\n\n');
  return Array.from({ length: count }, (_, index) => {
    const id = index + 1;
    const { apprContext = '', apprReview = '' } = written[index % written.length] ?? {};
    const essay = id === count ? longEssay : htmlToText(apprContext);
    const createTime = timeText(new Date(now.getTime() - (count - index) * 23.62 * hour));
    return {
      id,
      userOpenid: 'qrv100002',
      jobTitle: gradingTitle(createTime, essay),
      apprContext: essay,
      gptContext: sampleAssessment(essay).replaceAll('$', ''),
      tchContext: id === count - 1 ? null : htmlToText(apprReview),
      createTime,
    };
  });
}
