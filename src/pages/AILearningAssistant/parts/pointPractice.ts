import { currentOwner } from '@/api/user';
import { practiceUrl } from '@/features/supervisor/supervisorPages';

/** The address of a free practice on one exam point. Such a practice belongs to no day task. */
export const pointPracticeUrl = (point: string, subject: string, courseId: number): string =>
  practiceUrl({
    taskType: 'practice_special',
    subject,
    courseId,
    userOpenid: currentOwner(),
    selectedExamPoints: [point],
    type: 'AiAnswer',
  });
