// The requests of the knowledge graph and of the weekly reviews.
import { isRecord } from '@/api/read';
import { readPage } from '@/api/pages';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { currentOwner } from '@/api/user';
import { readKnowGraph, readKnowReview, readWeekFinishInfo } from '@/features/supervisor/knowledge';

const plan = service(planUrl);

/**
 * The size is part of the path in `fetchReviews`, so the service cuts its pages by this number.
 */
export const reviewsOfPage = 12;

export async function fetchGraph(subject: string, courseId: number) {
  const path = '/api/aiSupervisor/knowGraphOriginal/getUserKnowledgeGraph';
  const asked = { userOpenid: currentOwner(), courseId, subject };
  // A reply that is not a record is refused here, before `readKnowGraph` could turn it into a
  // graph.
  return readKnowGraph(await plan.get(path, asked, { accepts: isRecord }));
}

/** `queryDate` is any day of the week, such as "2026/03/09". */
export async function fetchWeekFinishInfo(subject: string, queryDate: string) {
  const path = '/api/aiSupervisor/dayTask/getUserWeekTaskFinishInfo';
  return readWeekFinishInfo(await plan.get(path, { userOpenid: currentOwner(), subject, queryDate }));
}

/**
 * Asks by the id alone; unlike the other requests here, it names no owner.
 */
export const fetchReview = async (id: number) =>
  readKnowReview(await plan.get(`/api/aiSupervisor/knowReview/getById/${id}`));

/**
 * The page number and size are in the path, and the body limits the list to the current owner.
 */
export async function fetchReviews(page: number) {
  const path = `/api/aiSupervisor/knowReview/pageByItems/${page}/${reviewsOfPage}`;
  return readPage(await plan.post(path, { userOpenid: currentOwner() }), readKnowReview);
}
