// Adds the exam point and the comments of the current question to a screen. It loads both, keeps a comment draft for
// each question on the phone, and posts comments. `PracticeReview` and `CommentBar` draw its state. Call it in the setup
// of the screen's component.
//
//   const discussion = reviewDiscussionMixin(session);
import { computed, onScopeDispose, reactive, shallowReactive, toRefs } from 'vue';
import { isEqual } from '@/api/laidOver';
import { record } from '@/api/read';
import type { UserRecord } from '@/api/user';
import { addOrCorrect } from '@/components/form/addOrCorrect';
import { useKeptForm } from '@/components/form/useKeptForm';
import { hideKeyboard, onNetworkBack } from '@/platform/device';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { randomId } from '@/utils/randomId';
import {
  addComment,
  getComments,
  getKnowledge,
  readCommentDraft,
  type CommentDraft,
  type KnowledgeAnalysis,
  type QueComment,
} from '../bank/discussionApi';
import { questionKey, type BankQuestion } from '../bank/question';
import { failureText, isFinalRefusal, mayHaveArrived } from '@/api/refusal';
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
}

export type ReplyTarget = NonNullable<CommentDraft['reply']>;

interface DiscussionState {
  queExamPoints: KnowledgeAnalysis | null;
  knowledgeLoading: boolean;
  knowledgeError: boolean;
  queCommentList: QueComment[];
  commentsLoading: boolean;
  commentsError: boolean;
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

/** The comments that are being written, by their questions. A draft is never mutated, only replaced. */
const readDrafts = (value: unknown) => {
  const drafts = Object.entries(record(record(value).drafts));
  return { drafts: Object.fromEntries(drafts.map(([key, draft]) => [key, readCommentDraft(draft)])) };
};

const emptyDraft = readCommentDraft({});

export type ReviewDiscussion = ReturnType<typeof reviewDiscussionMixin>;

export function reviewDiscussionMixin(host: DiscussionHost) {
  const state: DiscussionState = shallowReactive({
    ...nothingLoaded,
    commentSubmitting: false,
    commentsVisible: false,
    commentFocused: false,
  });

  const { fields } = useKeptForm(['comments'], readDrafts);

  /** A stored practice numbers its questions, but a comment belongs to the question wherever it is shown. */
  const draftKey = ({ id, subject }: BankQuestion) => questionKey({ id, subject });
  const draftOf = (question: BankQuestion | undefined) =>
    (question && fields.drafts[draftKey(question)]) ?? emptyDraft;
  const currentComment = computed(() => draftOf(host.currentQuestion));

  function keepDraft(question: BankQuestion, draft: CommentDraft) {
    const { [draftKey(question)]: _, ...others } = fields.drafts;
    const isEmpty = draft.text === '' && !draft.reply;
    fields.drafts = isEmpty ? others : { ...others, [draftKey(question)]: draft };
  }

  function changeDraft(change: Partial<CommentDraft>) {
    const question = host.currentQuestion;
    if (!question) return;
    const { sessionId, ...draft } = draftOf(question);
    keepDraft(question, { ...draft, ...change, sessionId: sessionId || randomId() });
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

  const isUnanswered = ({ sent, text, reply }: CommentDraft) => !!sent && isEqual(sent, { text, reply });

  const endAttempt = (question: BankQuestion): void =>
    keepDraft(question, { ...draftOf(question), sent: undefined, sessionId: randomId() });

  async function post(question: BankQuestion, corrects: boolean): Promise<void> {
    const draft = draftOf(question);
    const { text, reply } = draft;
    keepDraft(question, { ...draft, sent: { text, reply } });
    const sent = draftOf(question);
    try {
      await addComment(host.user, question, { ...draft, corrects });
      // What was typed while the comment was being sent may be meant to correct it, so the student is asked about that.
      if (draftOf(question) === sent) keepDraft(question, emptyDraft);
    } catch (failure) {
      const sent = isFinalRefusal(failure) ? undefined : draft.sent;
      if (!mayHaveArrived(failure)) keepDraft(question, { ...draftOf(question), sent });
      throw failure;
    }
  }

  async function addQueComment() {
    const { currentQuestion: question, currentKey: key } = host;
    if (state.commentSubmitting || !question || !host.isOwner()) return;
    if (!draftOf(question).text.trim()) {
      host.toast('请输入评论内容');
      return;
    }
    const showNewest = () => host.currentKey === key && void getQueComment();
    state.commentSubmitting = true;
    try {
      await addOrCorrect((corrects) => post(question, corrects), {
        endAttempt: () => endAttempt(question),
        hasLeft: () => host.disposed,
      });
      if (host.disposed) return;
      host.toast('评论成功');
      showNewest();
    } catch (failure) {
      if (host.disposed) return;
      const isUnconfirmed = mayHaveArrived(failure);
      host.toast(isUnconfirmed ? '网络异常，评论是否发出未确认' : failureText(failure, '评论失败，请重试'));
      if (isUnconfirmed) showNewest();
    } finally {
      state.commentSubmitting = false;
    }
  }

  onScopeDispose(onNetworkBack(() => void (isUnanswered(currentComment.value) && addQueComment())));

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
    setReply: (reply?: ReplyTarget) => changeDraft({ reply }),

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
