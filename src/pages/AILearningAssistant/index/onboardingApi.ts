// The requests of the supervisor's onboarding.
import { listOf, record, shape, text } from '@/api/read';
import { planUrl, systemUrl } from '@/api/roots';
import { service } from '@/api/service';
import type { AISupervisorUser } from '@/features/supervisor/member';
import { readQuestion } from '@/questions/bank/question';

/**
 * Asks without a login and returns `context` unread, so each caller has to apply its own reader to
 * it.
 */
async function configuration(id: number): Promise<unknown> {
  return record(await service(systemUrl, { login: false }).get(`/api/noToken/config/getById/${id}`)).context;
}

const readGoal = shape({ stage: text, timeRange: text, goal: text });
export type StageGoal = ReturnType<typeof readGoal>;

export const fetchStages = async () =>
  shape({ goalList: listOf(readGoal), courseMulId: text })(await configuration(11));

const readTest = shape({ mathQue: listOf(readQuestion), logicQue: listOf(readQuestion) });
export type PlacementQuestions = ReturnType<typeof readTest>;

export async function fetchPlacementTest(): Promise<PlacementQuestions> {
  const test = readTest(await configuration(12));
  // Throws only when both lists are empty; a test with questions in just one subject is let
  // through.
  if (test.mathQue.length + test.logicQue.length === 0) throw new Error('测试题加载失败，请重试');
  return test;
}

const readItem = shape({ question: text, options: listOf(text) });
export type QuestionnaireItem = ReturnType<typeof readItem>;

export const fetchQuestionnaire = async () => listOf(readItem)(await configuration(15));

/** Resolves with the text that the agent writes for this template. */
export async function askAgent(template: object): Promise<string> {
  const path = '/api/aiSupervisorAgent/learnAssessmentAgent';
  // An empty text is not accepted as an answer, so a blank analysis or plan is never kept as a
  // result.
  const accepts = (data: unknown) => text(data) !== '';
  // The template travels as a JSON string inside the body, not as a nested object.
  return text(await service(systemUrl).post(path, { templateDao: JSON.stringify(template) }, { accepts }));
}

/**
 * All fields are optional because the results come in two steps: first the report with the
 * preferences, then the plan.
 */
export type OnboardingResult = Partial<
  Pick<AISupervisorUser, 'nickName' | 'studyIntensity' | 'learningTestReport' | 'aiAnnualPlanning'>
>;

export async function updateMember(
  { id, userOpenid }: AISupervisorUser,
  change: OnboardingResult,
): Promise<void> {
  // The owner is taken from the record being saved, because a retry can run on a timer after the
  // page has closed. Only an explicit `false` counts as a refusal; a reply without data passes.
  const options = { owner: userOpenid, accepts: (data: unknown) => data !== false };
  await service(planUrl).put('/api/aiSupervisor/user/updateById', { id, ...change }, options);
}
