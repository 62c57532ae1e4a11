// The addresses of the supervisor's pages.
import { currentOwner } from '@/api/user';
import { pageUrl } from '@/utils/pageUrl';
import type { DayTaskRef, ExamPointPick, SupervisorChatParam } from './dayTask';

/** Every page of the supervisor lies in a folder of its own name. */
export const supervisorRoute = <Name extends string>(name: Name) =>
  `/pages/AILearningAssistant/${name}/${name}` as const;

export const dailyPlanRoute = supervisorRoute('dailyPreparationPlan');

export const practiceUrl = (req: DayTaskRef | ExamPointPick): PageUrl =>
  pageUrl(supervisorRoute('answerQue'), { req });

/** The address of a free practice on one exam point. Such a practice belongs to no day task. */
export const pointPracticeUrl = (point: string, subject: string, courseId: number): PageUrl =>
  practiceUrl({
    taskType: 'practice_special',
    subject,
    courseId,
    userOpenid: currentOwner(),
    selectedExamPoints: [point],
    type: 'AiAnswer',
  });

export const chatUrl = (param: SupervisorChatParam): PageUrl => pageUrl(supervisorRoute('AIChat'), { param });
