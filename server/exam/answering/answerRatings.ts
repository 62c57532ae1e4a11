// What students say about a conversation when they leave it.
import { WITH_AI, type Rating, type Subject } from '@/features/chat/conversations';
import { formatTime2 } from '@/utils/dateUtils';
import { calls, refuse } from '../../call';
import { isStarRating } from '../../limits';
import { kind, type Stored } from '../../records';
import { sampleTutorRatings } from '../../samples/chat/tutoring';
import { partySession } from './answerChats';

export interface AnswerRating extends Stored, Rating {
  userOpenid: string;
  /** The other party. */
  serviceOpenid: string;
  sessionIds: string;
  /** 1 for a conversation with the AI, 2 for one with a tutor. */
  type: number;
  subject: Subject;
  /** The day in China on which the rating was given. */
  day: string;
}

export const answerRatings = kind<AnswerRating>('answerRating', sampleTutorRatings, [
  'userOpenid',
  ['serviceOpenid', 'score'],
]);

const ratingType = (chatType: number) => (chatType === WITH_AI ? 1 : 2);

export default calls({
  // A student is asked for one rating a day of each kind of conversation.
  'GET /api/exam/aiAnswerAueChatSession/getTchSessionNum': (call) =>
    !call.records(answerRatings).find({
      userOpenid: call.owner('fromOpenid'),
      type: ratingType(call.number('chatType')),
      day: formatTime2(call.now),
    }),

  'POST /api/exam/aiAnswerAueFeedback/add': (call) => {
    const userOpenid = call.owner();
    const { sessionIds, fromOpenid, toOpenid, chatType, subject } = partySession(call);
    call.mustOwn(fromOpenid);
    const score = call.number('score');
    if (!isStarRating(score)) refuse('评分有误', 400);
    const rating = {
      userOpenid,
      serviceOpenid: toOpenid,
      sessionIds,
      type: ratingType(chatType),
      subject,
      score,
      contentType: call.text('contentType'),
      feedback: call.text('feedback'),
      day: formatTime2(call.now),
    };
    // A conversation has one rating. A retry stores the same one again, and a changed one takes its place.
    return !!call.records(answerRatings).put({ userOpenid, sessionIds }, rating);
  },
});
