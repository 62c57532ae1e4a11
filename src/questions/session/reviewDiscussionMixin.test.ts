import { record } from '@/api/read';
import { useTransport } from '@/platform/http';
import { installStore, openStore, storage } from '@/platform/storage';
import { pageContext } from '@/shell';
import { screen } from '@testing-library/dom';
import { beforeEach, expect, it } from 'vitest';
import { createApp, reactive } from 'vue';
import { readQuestion } from '../bank/question';
import { reviewDiscussionMixin, type ReviewDiscussion } from './reviewDiscussionMixin';
import { RequestGate } from '../bank/timing';

/** The calls that wait for their reply, oldest first. */
let calls: {
  path: string;
  body: unknown;
  reply: (data: unknown, msg?: string) => Promise<void>;
  lose: () => Promise<void>;
}[];

beforeEach(async () => {
  calls = [];
  installStore(await openStore(crypto.randomUUID()));
  storage.set('token', 'token');
  storage.set('user', '{"userOpenid":"u1"}');
  useTransport(async (request) => {
    const { pathname, search } = new URL(request.url);
    const body: unknown = request.method === 'POST' ? await request.json() : undefined;
    return new Promise((resolve, reject) => {
      calls.push({
        path: `${pathname.split('/').at(-1) ?? ''}${decodeURIComponent(search)}`,
        body,
        async reply(data, msg) {
          resolve(Response.json({ code: msg ? 500 : 200, data, msg }));
          await settled();
        },
        async lose() {
          reject(new TypeError('lost'));
          await settled();
        },
      });
    });
  });
});

const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

function openDiscussion() {
  const toasts: string[] = [];
  const questions = [1, 2].map((id) => readQuestion({ id, subject: '数学', examPoints: '整除' }));
  const host = reactive({
    queIndex: 0,
    get currentQuestion() {
      return questions[this.queIndex];
    },
    get currentKey() {
      return `数学:${this.queIndex + 1}`;
    },
    user: { userOpenid: 'u1', nickName: '小明', avatar: '' },
    gate: new RequestGate(),
    disposed: false,
    owner: true,
    isOwner: () => host.owner,
    toast: (text: string) => toasts.push(text),
  });
  let discussion: ReviewDiscussion | undefined;
  const page = createApp({
    setup() {
      discussion = reviewDiscussionMixin(host);
      return () => undefined;
    },
  });
  page.provide(pageContext, { query: {}, visible: true, hooks: new Set<never>() });
  page.mount(document.createElement('div'));
  if (!discussion) throw new Error('The page has no discussion.');
  return { host, toasts, discussion, close: () => page.unmount() };
}

it('drops what comes for a question that is no longer on screen', async () => {
  const { host, discussion } = openDiscussion();
  void discussion.getExamPointsAnalysis();
  await settled();
  host.queIndex = 1;
  discussion.resetDiscussion();
  void discussion.getExamPointsAnalysis();
  await settled();
  await calls[0]?.reply({ knowledgePoints: '旧' });
  expect(discussion).toMatchObject({ queExamPoints: null, knowledgeLoading: true });
  await calls[1]?.reply({ knowledgePoints: '新' });
  expect(discussion).toMatchObject({ queExamPoints: { knowledgePoints: '新' }, knowledgeLoading: false });
});

it('shows nothing that was loaded for another account, and offers a failed load again', async () => {
  const { host, discussion } = openDiscussion();
  void discussion.getQueComment();
  await settled();
  host.owner = false;
  await calls[0]?.reply([{ id: 1 }]);
  expect(discussion).toMatchObject({ queCommentList: [], commentsLoading: false, commentsError: false });

  void discussion.getQueComment();
  await settled();
  await calls[1]?.reply(null, '忙');
  expect(discussion).toMatchObject({ commentsLoading: false, commentsError: true });
});

it('posts a reply to a reply below the comment at the top, once, and shows it', async () => {
  const { toasts, discussion } = openDiscussion();
  discussion.setReply({ id: 8, nickName: '林老师', parentId: 7 });
  discussion.setCommentText(' 谢谢 ');
  void discussion.addQueComment();
  void discussion.addQueComment();
  await settled();
  const sessionId: unknown = expect.any(String);
  expect(calls.map(({ body }) => body)).toEqual([
    {
      nickName: '小明',
      avatar: '',
      userOpenid: 'u1',
      queId: 1,
      subject: '数学',
      content: '谢谢',
      parentId: 7,
      replyId: 8,
      replyName: '林老师',
      types: 0,
      sessionId,
      corrects: false,
    },
  ]);
  await calls[0]?.reply(12);
  expect(toasts).toEqual(['评论成功']);
  expect(discussion.currentComment).toMatchObject({ text: '', reply: undefined });
  expect(calls[1]?.path).toBe('getByQueId?queId=1&subject=数学');
});

it('keeps what was typed while the comment was on its way, even the same words, and asks whether it corrects that', async () => {
  const { discussion } = openDiscussion();
  discussion.setCommentText('谢谢');
  void discussion.addQueComment();
  await settled();
  discussion.setCommentText('谢谢!');
  discussion.setCommentText('谢谢');
  await calls[0]?.reply(12);
  expect(discussion.currentComment.text).toBe('谢谢');
  discussion.setCommentText('谢谢老师');
  void discussion.addQueComment();
  await settled();
  const { sessionId } = record(calls[0]?.body);
  expect(calls.at(-1)?.body).toMatchObject({ content: '谢谢老师', sessionId, corrects: false });
});

it('keeps a draft for each question, and does not disturb the next one with the comments of the last', async () => {
  const { host, toasts, discussion } = openDiscussion();
  discussion.setCommentText('一');
  void discussion.addQueComment();
  host.queIndex = 1;
  discussion.setCommentText('二');
  await settled();
  await calls[0]?.reply(12);
  expect(toasts).toEqual(['评论成功']);
  expect(calls).toHaveLength(1);
  expect(discussion.currentComment.text).toBe('二');
  host.queIndex = 0;
  expect(discussion.currentComment.text).toBe('');
});

it('keeps a comment over the way back, and sends it again as the same attempt after a lost reply', async () => {
  const before = openDiscussion();
  before.discussion.setCommentText('谢谢');
  void before.discussion.addQueComment();
  await settled();
  await calls[0]?.lose();
  expect(before.toasts).toEqual(['网络异常，评论是否发出未确认']);
  expect(calls[1]?.path).toContain('getByQueId');
  before.close();

  const { discussion } = openDiscussion();
  expect(discussion.currentComment.text).toBe('谢谢');
  discussion.setCommentText('谢谢老师');
  void discussion.addQueComment();
  await settled();
  const { sessionId } = record(calls[0]?.body);
  expect(calls[2]?.body).toMatchObject({ content: '谢谢老师', sessionId, corrects: false });
  await calls[2]?.reply({ stored: 12, words: '谢谢' }, '已经提交成功');
  screen.getByText('修改上一条').click();
  await settled();
  expect(calls[3]?.body).toMatchObject({ content: '谢谢老师', sessionId, corrects: true });
  await calls[3]?.reply(12);
  discussion.setCommentText('还有');
  void discussion.addQueComment();
  await settled();
  expect(calls.at(-1)?.body).not.toMatchObject({ sessionId });
});

it.each([
  ['a refusal', [null, '说得太快了'], '说得太快了'],
  ['a reply without the new comment', [0], '评论失败，请重试'],
] as const)('keeps the draft after %s', async (_, [data, msg], toast) => {
  const { toasts, discussion } = openDiscussion();
  discussion.setCommentText('谢谢');
  void discussion.addQueComment();
  await settled();
  await calls[0]?.reply(data, msg);
  expect(toasts).toEqual([toast]);
  expect(discussion).toMatchObject({ commentSubmitting: false, currentComment: { text: '谢谢' } });
});

it('sends no blanks, and nothing for another account', async () => {
  const { host, toasts, discussion } = openDiscussion();
  discussion.setCommentText('  ');
  await discussion.addQueComment();
  expect(toasts).toEqual(['请输入评论内容']);
  host.owner = false;
  discussion.setCommentText('谢谢');
  await discussion.addQueComment();
  expect(calls).toEqual([]);
});

it('hears only the panel of the question on screen, and takes the keyboard only with the comments in view', () => {
  const { discussion } = openDiscussion();
  discussion.setCommentsVisible(true, 1);
  discussion.onCommentFocus();
  expect(discussion).toMatchObject({ commentsVisible: false, commentFocused: false });
  discussion.setCommentsVisible(true, 0);
  discussion.onCommentFocus();
  discussion.onCommentKeyboardHeight(300);
  expect(discussion.commentFocused).toBe(true);
  discussion.onCommentKeyboardHeight(0);
  expect(discussion.commentFocused).toBe(false);
});
