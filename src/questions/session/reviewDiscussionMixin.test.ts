/*
 * Checks what the discussion does with replies that come late, for another account or with an
 * error, and when it accepts the focus. Each request hangs until a test calls its entry in
 * `replies`, so the test decides the order of events. `openDiscussion` builds a small reactive
 * host, whose index and owner a test can change between a request and its reply.
 */
import { useTransport } from '@/platform/http';
import { installStore, openStore, storage } from '@/platform/storage';
import { beforeEach, expect, it } from 'vitest';
import { reactive } from 'vue';
import { readQuestion } from '../bank/question';
import { reviewDiscussionMixin } from './reviewDiscussionMixin';
import { RequestGate } from '../bank/timing';

/** Answers the calls that wait for their reply, oldest first. */
let replies: ((data: unknown, msg?: string) => Promise<void>)[];

beforeEach(async () => {
  replies = [];
  installStore(await openStore(crypto.randomUUID()));
  storage.set('token', 'token');
  storage.set('user', '{"userOpenid":"u1"}');
  useTransport(
    () =>
      new Promise((resolve) => {
        replies.push(async (data, msg) => {
          // A message turns the reply into code 500, which ends in the catch branch of `load`.
          // Without one the data arrives with code 200.
          resolve(Response.json({ code: msg ? 500 : 200, data, msg }));
          // Gives the promises behind the reply time to run, so a test can check the state right
          // after awaiting its entry.
          await settled();
        });
      }),
  );
});

const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

function openDiscussion() {
  const questions = [1, 2].map((id) => readQuestion({ id, subject: '数学', examPoints: '整除' }));
  const host = reactive({
    queIndex: 0,
    get currentQuestion() {
      return questions[this.queIndex];
    },
    get currentKey() {
      return `数学:${this.queIndex + 1}`;
    },
    gate: new RequestGate(),
    disposed: false,
    owner: true,
    isOwner: () => host.owner,
  });
  return { host, discussion: reviewDiscussionMixin(host) };
}

it('drops what comes for a question that is no longer on screen', async () => {
  const { host, discussion } = openDiscussion();
  void discussion.getExamPointsAnalysis();
  await settled();
  host.queIndex = 1;
  discussion.resetDiscussion();
  void discussion.getExamPointsAnalysis();
  await settled();
  // The reset and the second load each took a newer ticket, so this reply neither sets the data
  // nor ends the loading that belongs to the second request.
  await replies[0]?.({ knowledgePoints: '旧' });
  expect(discussion).toMatchObject({ queExamPoints: null, knowledgeLoading: true });
  await replies[1]?.({ knowledgePoints: '新' });
  expect(discussion).toMatchObject({ queExamPoints: { knowledgePoints: '新' }, knowledgeLoading: false });
});

it('shows nothing that was loaded for another account, and offers a failed load again', async () => {
  const { host, discussion } = openDiscussion();
  void discussion.getQueComment();
  await settled();
  host.owner = false;
  await replies[0]?.([{ id: 1 }]);
  // The ticket is still the latest, so the loading ends, but the comments are dropped because
  // `isOwner` returns false.
  expect(discussion).toMatchObject({ queCommentList: [], commentsLoading: false, commentsError: false });

  void discussion.getQueComment();
  await settled();
  await replies[1]?.(null, '忙');
  expect(discussion).toMatchObject({ commentsLoading: false, commentsError: true });
});

it('hears only the panel of the question on screen, and takes the keyboard only with the comments in view', () => {
  const { discussion } = openDiscussion();
  // Position 1 is not the `queIndex` of 0, so the call is ignored and the focus after it is
  // refused.
  discussion.setCommentsVisible(true, 1);
  discussion.onCommentFocus();
  expect(discussion).toMatchObject({ commentsVisible: false, commentFocused: false });
  discussion.setCommentsVisible(true, 0);
  discussion.onCommentFocus();
  // A height above 0 leaves the focus as it is.
  discussion.onCommentKeyboardHeight(300);
  expect(discussion.commentFocused).toBe(true);
  discussion.onCommentKeyboardHeight(0);
  expect(discussion.commentFocused).toBe(false);
});
