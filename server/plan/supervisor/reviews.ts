// The reviews that a member writes for her weekly review tasks, and the summary of the week that she sees meanwhile.
import type { KnowReviewRecord, WeekFinishInfo } from '@/features/supervisor/knowledge';
import { calls, refuse, refuseForGood, type Call } from '../../call';
import { cappedSeconds } from '../../limits';
import { kind } from '../../records';
import { sampleReviews } from '../../samples/supervisor/supervisorReviews';
import { dayIn } from '../../sentDates';
import { activeMember } from './members';
import { finishedLessonsIn, ofSubject, tasksIn, weekOf } from './periods';
import { dayPlans, figuresOf, taskOf, taskTagOf } from './plans';
import { addSeconds } from './timedTasks';

export interface Review extends KnowReviewRecord {
  userOpenid: string;
  taskTag: string;
  /** Identifies the attempt to hand the review in. */
  sessionId: string;
}

/**
 * The sample reviews are built from the day plans in the same store, so each store gets samples
 * that belong to its own plans.
 */
export const reviews = kind<Review>('aiKnowReview', (_, store) => sampleReviews(store.of(dayPlans).where()), [
  'userOpenid',
]);

const reviewsOf = (call: Call) => call.records(reviews).where({ userOpenid: activeMember(call).userOpenid });

/** The attempt that stored a review may correct it after a lost response. Any other must not overwrite it. */
function repeatReview(call: Call, known: Review, reviewContent: string): true {
  // An empty id proves nothing: without the first condition, two requests that both sent no
  // `sessionId` would pass as one attempt, and the later one would overwrite the review.
  const isSameAttempt = known.sessionId !== '' && known.sessionId === call.text('sessionId');
  // Only the text changes; the minutes and the knowledge point of the first request stay. Another
  // attempt with the same text is answered as a success without a write, and with a different text
  // it is refused.
  if (isSameAttempt) call.records(reviews).change(known.id, { reviewContent });
  else if (known.reviewContent !== reviewContent) refuseForGood('这项复盘已经提交过了，可在复盘记录中查看');
  return true;
}

function keepReview(call: Call): true {
  const [planId, sort] = [call.number('id'), call.number('sort')];
  const { subject } = taskOf(call, planId, sort, ['weekly_review']);
  const reviewContent = call.text('reviewContent') || refuse('请先输入复盘内容哦', 400);
  // This pair is the key of a review. Looking it up before adding keeps a task at one review,
  // however often the page sends it.
  const task = { userOpenid: call.owner(), taskTag: taskTagOf(planId, sort) };
  const known = call.records(reviews).find(task);
  // Leaving here also skips `addSeconds` below, so a review that is sent twice has its minutes
  // counted once.
  if (known) return repeatReview(call, known, reviewContent);
  call.records(reviews).add({
    ...task,
    subject,
    reviewContent,
    sessionId: call.text('sessionId'),
    knowledgePoint: call.text('knowledgePoint') || '知识复盘',
    weekDate: call.owned(dayPlans).day,
  });
  // `useTime` is in minutes: 3 becomes 180 seconds before the cap is applied.
  addSeconds(call, planId, sort, cappedSeconds(60 * call.number('useTime')));
  return true;
}

function weekFinishInfo(call: Call): WeekFinishInfo {
  const tasks = ofSubject(tasksIn(call, weekOf(dayIn(call, 'queryDate'))), call.text('subject'));
  const { actualDurationMin, correctRate } = figuresOf(tasks);
  // The minutes, the rate and the lessons are those of one subject in the asked week, while the
  // number of reviews covers all weeks and subjects.
  return {
    historyReviewCount: reviewsOf(call).length,
    totalActualDurationMin: actualDurationMin,
    avgCorrectRate: correctRate,
    dayStats: finishedLessonsIn(tasks).map(({ name }) => ({ liveTaskNames: name })),
  };
}

export default calls({
  'POST /api/aiSupervisor/dayTask/updateReviewData': keepReview,
  'GET /api/aiSupervisor/dayTask/getUserWeekTaskFinishInfo': weekFinishInfo,
  'POST /api/aiSupervisor/knowReview/pageByItems/:page/:size': (call) => call.page(reviewsOf(call)),

  'GET /api/aiSupervisor/knowReview/getById/:id': (call) => {
    activeMember(call);
    return call.owned(reviews);
  },
});
