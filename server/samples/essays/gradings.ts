// The saved gradings of the sample teacher.
import { gradingTitle, type AiGradingRecord } from '@/features/essays/gradingRecord';
import { htmlToText } from '@/features/essays/markup';
import { sampleAssessment } from '../../outside/assessment';
import { timeText } from '../../time';
import { essays } from './essayTexts';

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
