// The two sections below a reviewed question: the explanation of its exam point, and the students' comments.
import { addOnce } from '../../attempts';
import { calls, refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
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

const comments = kind<Comment>('comment', sampleComments, ['queId']);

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

/** The writers' account ids are left out, because an account id is also a sign-in name. */
function discussion(call: Call) {
  const all = call
    .records(comments)
    .where({ queId: call.number('queId') })
    .map(({ userOpenid, ...comment }) => comment);
  // The addressee's name is looked up and not stored with the reply, so that it goes when her account is deleted.
  const withReplyName = ({ replyId, ...reply }: (typeof all)[number]) => ({
    ...reply,
    replyName: all.find(({ id }) => id === (replyId ?? reply.parentId))?.nickName ?? '已注销用户',
  });
  return all
    .filter(({ parentId }) => parentId === 0)
    .map((comment) => {
      const replies = all
        .filter(({ parentId }) => parentId === comment.id)
        .reverse()
        .map(withReplyName);
      return { ...comment, childNums: replies.length, childCommentsDao: replies };
    });
}

function say(call: Call): number {
  const { userOpenid, nickName, avatar } = call.account;
  const queId = call.number('queId');
  const parentId = call.number('parentId');
  const content = call.text('content').trim() || refuse('请输入评论内容', 400);
  if (content.length > 1000) refuse('评论不能超过1000字', 400);
  const answered = (id: number) => {
    const comment = call.records(comments).get(id);
    return comment?.queId === queId ? comment : refuse('评论已删除', 404);
  };
  const parent = parentId ? answered(parentId) : undefined;
  const replyId = parent && answered(call.number('replyId') || parent.id).id;
  // Comments have only two levels, so a reply to a reply gets the same parent.
  const said = { content, replyId, parentId: parent?.parentId || parentId };
  const createTime = timeText(call.now);
  return addOnce(call, comments, said, () =>
    call.records(comments).add({ ...said, queId, userOpenid, nickName, avatar, createTime }),
  ).id;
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
