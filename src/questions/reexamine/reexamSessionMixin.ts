// Makes the page that calls it a session of the interview round; `ReexamineSessionView` draws what it gives.
import { modal, toast } from '@/platform/dialogs';
import { leave } from '@/shell';
import { reactive } from 'vue';
import { sessionPageMixin } from '../session/sessionPageMixin';
import { newReviewState, newSessionState } from '../session/sessionState';
import type { PracticeKind, ReviewKind } from './kinds';
import { recognizeReexamineVoice } from './recognizeReexamineVoice';
import { changeReexamineCollected } from './reexamineApi';
import { ReexaminePractice } from './reexaminePractice';
import { ReexamineReview } from './reexamineReview';
import { VoiceAnswer } from './voiceAnswer';

const phone = { toast, ask: modal, leave, collect: changeReexamineCollected };

function ReexamVoiceMixin(practice: ReexaminePractice): void {
  practice.voice = new VoiceAnswer(practice, recognizeReexamineVoice);
}

export function ReexamSessionMixin(kind: PracticeKind): ReexaminePractice {
  const practice = new ReexaminePractice(reactive(newSessionState()), phone, kind);
  sessionPageMixin(practice);
  ReexamVoiceMixin(practice);
  return practice;
}

export function ReexamReviewMixin(kind: ReviewKind): ReexamineReview {
  const review = new ReexamineReview(reactive(newReviewState()), phone, kind);
  sessionPageMixin(review);
  return review;
}
