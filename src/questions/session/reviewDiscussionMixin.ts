// Adds the exam point and the comments of the current question to a screen. It loads both. `PracticeReview` draws them, and
// `CommentBar` sends new comments. Call it in the setup of the screen's component.
//
//   const discussion = reviewDiscussionMixin(session);
import { reactive, shallowReactive, toRefs } from 'vue';
import { hideKeyboard } from '@/platform/device';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import {
  getComments,
  getKnowledge,
  type CommentDraft,
  type KnowledgeAnalysis,
  type QueComment,
} from '../bank/discussionApi';
import type { BankQuestion } from '../bank/question';
import type { RequestGate } from '../bank/timing';

/** The screen that hosts the discussion. Its members are read again at each use. */
interface DiscussionHost {
  readonly queIndex: number;
  readonly currentQuestion: BankQuestion | undefined;
  /** The key of the current question, or an empty text if there is none. */
  readonly currentKey: string;
  /** Detects late responses. The discussion uses its channels "knowledge" and "comments". */
  readonly gate: Pick<RequestGate, 'next' | 'current'>;
  readonly disposed: boolean;
  /** Whether the student for whom the screen was opened is still signed in. */
  isOwner: () => boolean;
}

export type ReplyTarget = NonNullable<CommentDraft['reply']>;

interface DiscussionState {
  queExamPoints: KnowledgeAnalysis | null;
  knowledgeLoading: boolean;
  knowledgeError: boolean;
  queCommentList: QueComment[];
  commentsLoading: boolean;
  commentsError: boolean;
  /** The comment that was tapped last, to reply to it. */
  answered: ReplyTarget | undefined;
  /** The comments are on screen. */
  commentsVisible: boolean;
  /** The comment input has the focus. */
  commentFocused: boolean;
}

const nothingLoaded = {
  queExamPoints: null,
  knowledgeLoading: false,
  knowledgeError: false,
  queCommentList: [],
  commentsLoading: false,
  commentsError: false,
};

export type ReviewDiscussion = ReturnType<typeof reviewDiscussionMixin>;

export function reviewDiscussionMixin(host: DiscussionHost) {
  const state: DiscussionState = shallowReactive({
    ...nothingLoaded,
    answered: undefined,
    commentsVisible: false,
    commentFocused: false,
  });

  /** Only the latest response is used, and only while its question is on screen. */
  async function load<Data>(
    channel: 'knowledge' | 'comments',
    reply: Promise<Data>,
    apply: (data: Data) => void,
  ) {
    const key = host.currentKey;
    const ticket = host.gate.next(channel);
    const isLatest = () => host.gate.current(channel, ticket);
    state[`${channel}Loading`] = true;
    state[`${channel}Error`] = false;
    try {
      const data = await reply;
      if (isLatest() && !host.disposed && host.currentKey === key && host.isOwner()) apply(data);
    } catch {
      if (isLatest() && !host.disposed) state[`${channel}Error`] = true;
    } finally {
      if (isLatest()) state[`${channel}Loading`] = false;
    }
  }

  async function getExamPointsAnalysis() {
    const question = host.currentQuestion;
    if (!question) return;
    state.queExamPoints = null;
    await load('knowledge', getKnowledge(question), (knowledge) => (state.queExamPoints = knowledge));
  }

  async function getQueComment() {
    const question = host.currentQuestion;
    if (!question) return;
    state.queCommentList = [];
    await load('comments', getComments(question), (comments) => (state.queCommentList = comments));
  }

  return reactive({
    ...toRefs(state),
    getExamPointsAnalysis,
    getQueComment,

    /** Call this whenever the current question changes, before its review is loaded. */
    resetDiscussion() {
      host.gate.next('knowledge');
      host.gate.next('comments');
      Object.assign(state, nothingLoaded, { commentsVisible: false, commentFocused: false });
    },

    replyTo: (comment: ReplyTarget) => void (state.answered = comment),

    setCommentsVisible(visible: boolean, position: number) {
      if (position === host.queIndex) state.commentsVisible = visible;
    },
    onCommentFocus() {
      if (state.commentsVisible) state.commentFocused = true;
    },
    onCommentBlur() {
      state.commentFocused = false;
    },
    onCommentKeyboardHeight(height: number) {
      if (height === 0) state.commentFocused = false;
    },
    dismissCommentKeyboard() {
      if (!state.commentFocused) return;
      state.commentFocused = false;
      hideKeyboard();
    },

    /** Opens the page for reporting a mistake in the question. */
    timuFk() {
      const question = host.currentQuestion;
      if (!question) return;
      const { id, subject } = question;
      void push(pageUrl('/pages/practice/queFeedback/queFeedback', { id, subject }));
    },
  });
}
