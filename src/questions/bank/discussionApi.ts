// What the service knows about a question beyond the question itself: its exam point, and what students say of it.
import { isRecord, list, number, record, text } from '@/api/read';
import type { UserRecord } from '@/api/user';
import { practiceRequest } from './practiceApi';
import type { CommentDraft } from './practiceKit';
import type { BankQuestion } from './question';

/** An exam point explained. */
export interface KnowledgeAnalysis {
  /** HTML. */
  knowledgePoints: string;
}

export interface CommentEntry {
  id: number | string;
  nickName: string;
  /** The picture's address; may be empty. */
  avatar: string;
  content: string;
  createTime: string;
}

interface CommentReply extends CommentEntry {
  /** Who is answered. */
  replyName: string;
}

export interface QueComment extends CommentEntry {
  childNums: number;
  /** The replies; there is no third level. */
  childCommentsDao: CommentReply[];
}

const readEntry = (value: unknown): CommentEntry => {
  const { id, nickName, avatar, content, createTime } = record(value);
  return {
    id: typeof id === 'number' ? id : text(id),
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
});

/** Null when the exam point has no explanation. */
export async function getKnowledge({ subject, examPoints }: BankQuestion): Promise<KnowledgeAnalysis | null> {
  const data = await practiceRequest('get', '/api/exam/pointsKnowledgeLink/getBySubjectAndExamPoints', {
    subject,
    examPoints,
  });
  return isRecord(data) ? { ...data, knowledgePoints: text(data.knowledgePoints) } : null;
}

/** The whole discussion, in the order of the service. */
export async function getComments({ id, subject }: BankQuestion): Promise<QueComment[]> {
  const data = await practiceRequest('get', '/api/exam/queComments/getByQueId', { queId: id, subject });
  return list(data).map(readComment);
}

/** Rejects unless the service names the new comment. */
export async function addComment(
  { nickName, avatar, userOpenid }: Pick<UserRecord, 'nickName' | 'avatar' | 'userOpenid'>,
  { id, subject }: BankQuestion,
  { text: content, reply }: CommentDraft,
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
  });
  if (number(newId) <= 0) throw new Error('评论失败，请重试');
}
