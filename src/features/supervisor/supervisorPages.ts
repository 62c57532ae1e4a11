// The addresses of the supervisor's pages.
import { pageUrl } from '@/utils/pageUrl';
import type { DayTaskRef, ExamPointPick, SupervisorChatParam } from './dayTask';

/** Every page of the supervisor lies in a folder of its own name. */
export const supervisorRoute = (name: string): string => `/pages/AILearningAssistant/${name}/${name}`;

export const dailyPlanRoute = supervisorRoute('dailyPreparationPlan');

export const practiceUrl = (req: DayTaskRef | ExamPointPick): string =>
  pageUrl(supervisorRoute('answerQue'), { req });

export const chatUrl = (param: SupervisorChatParam): string => pageUrl(supervisorRoute('AIChat'), { param });
