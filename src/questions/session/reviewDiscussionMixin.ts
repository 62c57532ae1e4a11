// Adds the exam point and the comments of the current question to a screen. It loads both, keeps a comment draft for
// each question, and posts comments. `PracticeReview` and `CommentBar` draw its state.
//
//   const discussion = reviewDiscussionMixin(session);
import { computed, reactive, shallowReactive, toRefs } from 'vue';
import type { UserRecord } from '@/api/user';
import { hideKeyboard } from '@/platform/device';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import {
  addComment,
  getComments,
  getKnowledge,
  type KnowledgeAnalysis,
  type QueComment,
} from '../bank/discussionApi';
import type { CommentDraft } from '../bank/practiceKit';
import type { BankQuestion } from '../bank/question';
import { failureText } from '@/api/refusal';
import type { RequestGate } from '../bank/timing';

/** The screen that hosts the discussion. Its members are read again at each use. */
interface DiscussionHost {
  readonly queIndex: number;
  readonly currentQuestion: BankQuestion | undefined;
  /** The key of the current question, or an empty text if there is none. */
  readonly currentKey: string;
  /** The user for whom the screen was opened. */
  readonly user: Pick<UserRecord, 'userOpenid' | 'nickName' | 'avatar'>;
  /** Detects late responses. The discussion uses its channels "knowledge" and "comments". */
  readonly gate: Pick<RequestGate, 'next' | 'current'>;
  readonly disposed: boolean;
  /** Whether the student who is signed in now is still that user. */
  isOwner: () => boolean;
  /** A short message without an icon. */
  toast: (text: string) => unknown;
  /** Saves the screen's draft. A screen without a draft does nothing here. */
  saveDraft: () => unknown;
}

export type ReplyTarget = NonNullable<CommentDraft['reply']>;

interface DiscussionState {
  queExamPoints: KnowledgeAnalysis | null;
  knowledgeLoading: boolean;
  knowledgeError: boolean;
  queCommentList: QueComment[];
  commentsLoading: boolean;
  commentsError: boolean;
  /** The comment drafts, by question key. A draft is never mutated, only replaced. */
  commentDrafts: Readonly<Record<string, CommentDraft>>;
  commentSubmitting: boolean;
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

const emptyDraft: CommentDraft = { text: '', reply: null };

export type ReviewDiscussion = ReturnType<typeof reviewDiscussionMixin>;

export function reviewDiscussionMixin(host: DiscussionHost) {
  const state: DiscussionState = shallowReactive({
    ...nothingLoaded,
    commentDrafts: {},
    commentSubmitting: false,
    commentsVisible: false,
    commentFocused: false,
  });

  const draftOf = (key: string) => state.commentDrafts[key] ?? emptyDraft;
  const currentComment = computed(() => draftOf(host.currentKey));

  function changeDraft(change: Partial<CommentDraft>) {
    const key = host.currentKey;
    state.commentDrafts = { ...state.commentDrafts, [key]: { ...draftOf(key), ...change } };
    host.saveDraft();
  }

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

  async function addQueComment() {
    const { currentQuestion: question, currentKey: key } = host;
    if (state.commentSubmitting || !question || !host.isOwner()) return;
    const sent = draftOf(key);
    if (!sent.text.trim()) {
      host.toast('请输入评论内容');
      return;
    }
    state.commentSubmitting = true;
    try {
      await addComment(host.user, question, sent);
      if (host.disposed) return;
      // If the student has typed on while the comment was being sent, the new draft is kept.
      if (draftOf(key) === sent) state.commentDrafts = { ...state.commentDrafts, [key]: emptyDraft };
      host.toast('评论成功');
      if (host.currentKey === key) void getQueComment();
    } catch (failure) {
      if (!host.disposed) host.toast(failureText(failure, '评论失败，请重试'));
    } finally {
      state.commentSubmitting = false;
    }
  }

  return reactive({
    ...toRefs(state),
    /** The comment draft for the current question. */
    currentComment,

    getExamPointsAnalysis,
    getQueComment,
    addQueComment,

    /** Call this whenever the current question changes, before its review is loaded. */
    resetDiscussion() {
      host.gate.next('knowledge');
      host.gate.next('comments');
      Object.assign(state, nothingLoaded, { commentsVisible: false, commentFocused: false });
    },

    setCommentText: (text: string) => changeDraft({ text }),
    setReply: (reply: ReplyTarget | null) => changeDraft({ reply }),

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
