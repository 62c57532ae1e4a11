// The two sections below a reviewed question: the explanation of its exam point, and the students' comments.
import { formerUser } from '../../accounts';
import { addOnce } from '../../attempts';
import { calls, refuse, type Call } from '../../call';
import { counted, kind, type Stored } from '../../records';
import { timeText } from '../../time';
import { banks } from './banks';

interface Comment extends Stored {
  queId: number;
  userOpenid: string;
  nickName: string;
  avatar: string;
  content: string;
  /** The id of the comment that this one replies to, or 0 for a top-level comment. */
  parentId: number;
  /** The comment that a reply addresses, which may be another reply. Without it, the reply addresses its parent. */
  replyId?: number;
  createTime: string;
}

const comments = counted(kind<Comment>('comment', sampleComments, ['queId']));

/** The samples are five hours apart. Lists begin with the newest record, so they are written in reverse order. */
function sampleComments(now: Date): Comment[] {
  const samples: Omit<Comment, 'createTime'>[] = [];
  const write = (queId: number, by: string, content: string, parent?: Omit<Comment, 'createTime'>) => {
    const comment = {
      id: samples.length + 1,
      queId,
      userOpenid: '',
      nickName: by,
      avatar: '',
      content,
      parentId: parent?.id ?? 0,
    };
    samples.push(comment);
    return comment;
  };
  for (const { queId, comments } of banks.flatMap((bank) => bank.comments)) {
    for (const { by, text, replies = [] } of comments.toReversed()) {
      const comment = write(queId, by, text);
      for (const reply of replies) write(queId, reply.by, reply.text, comment);
    }
  }
  const hour = 3_600_000;
  return samples.map((comment) => ({
    ...comment,
    createTime: timeText(new Date(now.getTime() - 5 * hour * (samples.length - comment.id + 1))),
  }));
}

/** Everybody who reviews a question receives all of its comments, so no account may fill the list alone. */
const mostOfOne = 100;

/** Stands above the replies to a comment whose writer has deleted her account. */
const removedComment = (id: number) => ({
  id,
  nickName: formerUser,
  avatar: '',
  content: '该评论已删除',
  createTime: '',
  isRemoved: true,
});

/** The writers' account ids are left out, because an account id is also a sign-in name. */
function discussion(call: Call) {
  const oldestFirst = call
    .records(comments)
    .where({ queId: call.number('queId') })
    .map(({ userOpenid, ...comment }) => comment)
    .reverse();
  const byId = new Map(oldestFirst.map((comment) => [comment.id, comment]));
  const threads = new Map<number, object[]>();
  for (const { replyId, ...comment } of oldestFirst) {
    const { id, parentId } = comment;
    const replies = threads.get(parentId || id) ?? [];
    threads.set(parentId || id, replies);
    // The addressee's name is looked up and not stored with the reply, so that it goes when her account is deleted.
    const replyName = byId.get(replyId ?? parentId)?.nickName ?? formerUser;
    if (parentId) replies.push({ ...comment, replyName });
  }
  return [...threads]
    .sort(([a], [b]) => b - a)
    .map(([id, replies]) => ({
      ...(byId.get(id) ?? removedComment(id)),
      childNums: replies.length,
      childCommentsDao: replies,
    }));
}

/** The comment or reply that is being answered. Its own parent may have been deleted. */
function answeredComment(call: Call, queId: number): Comment | undefined {
  const id = call.number('replyId') || call.number('parentId');
  if (!id) return undefined;
  const comment = call.records(comments).get(id);
  return comment?.queId === queId ? comment : refuse('评论已删除', 404);
}

function say(call: Call): number {
  const { userOpenid, nickName, avatar } = call.account;
  const queId = call.number('queId');
  const content = call.text('content').trim() || refuse('请输入评论内容', 400);
  if (content.length > 1000) refuse('评论不能超过1000字', 400);
  const answered = answeredComment(call, queId);
  // Comments have only two levels, so a reply to a reply gets the same parent.
  const said = { content, replyId: answered?.id, parentId: answered ? answered.parentId || answered.id : 0 };
  const records = call.records(comments);
  return addOnce(call, comments, said, () => {
    const [own] = records.tally({ queId, userOpenid }, { by: 'userOpenid', sum: 'id' });
    if (own && own.count >= mostOfOne) refuse(`您在这道题下已有${mostOfOne}条评论，无法继续发表`, 409);
    return records.add({ ...said, queId, userOpenid, nickName, avatar, createTime: timeText(call.now) });
  }).id;
}

/** Both mathematics banks have the same subject, so either may supply the explanation of an exam point. */
function knowledge(call: Call) {
  const subject = call.text('subject');
  const examPoints = call.text('examPoints');
  const point = banks
    .filter(({ name, questions }) => name === subject || questions[0]?.subject === subject)
    .map((bank) => bank.examPoints[examPoints])
    .find((one) => one?.knowledge);
  return point && { subject, examPoints, knowledgePoints: point.knowledge };
}

export default calls({
  'GET /api/exam/pointsKnowledgeLink/getBySubjectAndExamPoints': knowledge,
  'GET /api/exam/queComments/getByQueId': discussion,
  'POST /api/exam/queComments/add': say,
});
