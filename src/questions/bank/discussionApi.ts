// The requests for a question's exam point and its comments.
import type { Attempt } from '@/api/attempt';
import { flag, isRecord, list, maybe, number, record, shape, text } from '@/api/read';
import type { UserRecord } from '@/api/user';
import { practiceRequest } from './practiceApi';
import type { BankQuestion } from './question';

/** The explanation of an exam point. */
export interface KnowledgeAnalysis {
  /** The explanation as HTML. */
  knowledgePoints: string;
}

export interface CommentEntry {
  id: number | string;
  nickName: string;
  /** The address of the picture, or an empty text. */
  avatar: string;
  content: string;
  createTime: string;
}

interface CommentReply extends CommentEntry {
  /** The name of the person to whom the reply is addressed. */
  replyName: string;
}

export interface QueComment extends CommentEntry {
  childNums: number;
  /** The replies to this comment. A reply has no replies of its own. */
  childCommentsDao: CommentReply[];
  /** The writer has deleted her account, and only the replies are left. */
  isRemoved?: boolean;
}

const readId = (value: unknown) => (typeof value === 'number' ? value : text(value));

const readEntry = (value: unknown): CommentEntry => {
  const { id, nickName, avatar, content, createTime } = record(value);
  return {
    id: readId(id),
    nickName: text(nickName),
    avatar: text(avatar),
    content: text(content),
    createTime: text(createTime),
  };
};

const readReply = (value: unknown): CommentReply => ({
  ...readEntry(value),
  replyName: text(record(value).replyName),
});

const readComment = (value: unknown): QueComment => ({
  ...readEntry(value),
  childNums: number(record(value).childNums),
  childCommentsDao: list(record(value).childCommentsDao).map(readReply),
  isRemoved: flag(record(value).isRemoved),
});

/** A comment that is being written. */
export const readCommentDraft = shape({
  text,
  /** The comment to which the student replies. */
  reply: maybe(shape({ id: readId, nickName: text, parentId: readId })),
});
export type CommentDraft = ReturnType<typeof readCommentDraft>;

/** Resolves with null if the exam point has no explanation. */
export async function getKnowledge({ subject, examPoints }: BankQuestion): Promise<KnowledgeAnalysis | null> {
  const data = await practiceRequest('get', '/api/exam/pointsKnowledgeLink/getBySubjectAndExamPoints', {
    subject,
    examPoints,
  });
  return isRecord(data) ? { ...data, knowledgePoints: text(data.knowledgePoints) } : null;
}

/** Returns all comments in the order of the service. */
export async function getComments({ id, subject }: BankQuestion): Promise<QueComment[]> {
  const data = await practiceRequest('get', '/api/exam/queComments/getByQueId', { queId: id, subject });
  return list(data).map(readComment);
}

/** Rejects unless the response contains the id of the new comment. */
export async function addComment(
  { nickName, avatar, userOpenid }: Pick<UserRecord, 'nickName' | 'avatar' | 'userOpenid'>,
  { id, subject }: Pick<BankQuestion, 'id' | 'subject'>,
  { text: content, reply, sessionId, corrects }: CommentDraft & Attempt,
): Promise<void> {
  const newId = await practiceRequest('post', '/api/exam/queComments/add', {
    nickName,
    avatar,
    userOpenid,
    queId: id,
    subject,
    content: content.trim(),
    parentId: reply?.parentId ?? 0,
    replyId: reply?.id ?? 0,
    ...(reply && { replyName: reply.nickName }),
    types: 0,
    sessionId,
    corrects,
  });
  if (number(newId) <= 0) throw new Error('评论失败，请重试');
}
