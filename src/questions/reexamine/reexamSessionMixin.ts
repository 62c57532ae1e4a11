// Creates the session of an interview-round page. `ReexamineSessionView` draws it.
import { modal, toast } from '@/platform/dialogs';
import { callMember, findPage, leave } from '@/shell';
import { reactive } from 'vue';
import { sessionPageMixin } from '../session/sessionPageMixin';
import { newReviewState, newSessionState } from '../session/sessionState';
import type { PracticeKind, ReviewKind } from './kinds';
import { recognizeReexamineVoice } from './recognizeReexamineVoice';
import { changeReexamineCollected } from './reexamineApi';
import { ReexaminePractice } from './reexaminePractice';
import { ReexamineReview } from './reexamineReview';
import { VoiceAnswer } from './voiceAnswer';

/** The page below may be the collection, which must then show the change. */
const collect: typeof changeReexamineCollected = async (question, userOpenid) => {
  // A failed change rejects here, so the collection page is told to update only after a success.
  const said = await changeReexamineCollected(question, userOpenid);
  // The update is not awaited, so the text to show does not wait for the list.
  void callMember(findPage('/pages/practiceReexamine/collectQueList/collectQueList'), 'updateList');
  return said;
};

const phone = { toast, ask: modal, leave, collect };

/**
 * `VoiceAnswer` takes the finished practice as an argument, so it is attached after construction.
 */
function ReexamVoiceMixin(practice: ReexaminePractice): void {
  practice.voice = new VoiceAnswer(practice, recognizeReexamineVoice);
}

/**
 * The state is made reactive before the practice receives it, because Vue notices only changes
 * that go through the proxy.
 */
export function ReexamSessionMixin(kind: PracticeKind): ReexaminePractice {
  const practice = new ReexaminePractice(reactive(newSessionState()), phone, kind);
  sessionPageMixin(practice);
  ReexamVoiceMixin(practice);
  return practice;
}

/**
 * A review gets the same dialogs and collection handling as a practice, but its own state and no
 * voice input from here.
 */
export function ReexamReviewMixin(kind: ReviewKind): ReexamineReview {
  const review = new ReexamineReview(reactive(newReviewState()), phone, kind);
  sessionPageMixin(review);
  return review;
}
