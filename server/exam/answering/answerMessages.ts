// The messages of conversations about a question. In a conversation with the AI the app stores both sides.
import { flag, list, listOf, number, record, text } from '@/api/read';
import {
  answerBot,
  HELPFUL,
  messageType,
  NOT_HELPFUL,
  READ,
  REVOKED,
  UNREAD,
  WITH_AI,
} from '@/features/chat/conversations';
import { calls, refuse, type Call } from '../../call';
import { markAllRead } from '../../conversations';
import { ownUpload } from '../../system/uploads';
import { countQuestion } from './allowance';
import { answerMessages, partySession, type AnswerMessage } from './answerChats';

type Said = Pick<AnswerMessage, 'type' | 'content' | 'remarks'>;

function question(call: Call): Said {
  const content = call.text('content') || refuse('消息为空', 400);
  const type = call.number('type');
  if (type === messageType.picture && !ownUpload(call, content)?.type.startsWith('image/'))
    refuse('图片无效，请重新拍摄', 400);
  if (type !== messageType.picture && type !== messageType.text) refuse('不支持这种消息', 400);
  countQuestion(call);
  return { type, content, remarks: {} };
}

function answer(call: Call): Said {
  const { showPjIcon, isShowTip, probeQueList } = call.record('remarks');
  return {
    type: messageType.text,
    content: call.text('content') || refuse('消息为空', 400),
    remarks: {
      showPjIcon: flag(showPjIcon),
      isShowTip: flag(isShowTip),
      probeQueList: listOf(text)(probeQueList),
    },
  };
}

function addToAiConversation(call: Call, sessionIds: string): number {
  const student = { openid: call.account.userOpenid, name: call.account.nickName };
  const isAnswer = call.text('fromOpenid') === answerBot.openid;
  if (!isAnswer) call.owner('fromOpenid');
  const [from, to] = isAnswer ? [answerBot, student] : [student, answerBot];
  const createTimer = call.number('createTimer') || refuse('消息缺少时间', 400);
  // These three identify a message, so a retry gets the same id and costs no second use.
  const identity = { sessionIds, fromOpenid: from.openid, createTimer };
  const known = call.records(answerMessages).find(identity);
  if (known) return known.id;
  const sides = { fromName: from.name, toOpenid: to.openid, toName: to.name };
  const said = isAnswer ? answer(call) : question(call);
  return call
    .records(answerMessages)
    .add({ ...identity, ...sides, ...said, chatType: WITH_AI, isRead: READ, role: '' }).id;
}

export default calls({
  'POST /api/exam/aiAnswerQueChatDetail/add': (call) => {
    const { sessionIds, chatType } = partySession(call);
    // Messages to and from tutors travel over their socket.
    return chatType === WITH_AI ? addToAiConversation(call, sessionIds) : refuse('没有权限', 403);
  },

  'GET /api/exam/aiAnswerQueChatDetail/pageByIds/:page/:size': (call) => {
    const messages = call.records(answerMessages).where({ sessionIds: partySession(call).sessionIds });
    // A revoked message keeps its place, so that the pages do not shift, but its content is not given out.
    return call.page(messages.map((one) => (one.isRead === REVOKED ? { ...one, content: '' } : one)));
  },

  'POST /api/exam/aiAnswerQueChatDetail/updateById': (call) => {
    const message = call.records(answerMessages).get(call.number('id')) ?? refuse('消息不存在', 404);
    if (message.toOpenid !== call.account.userOpenid) refuse('没有权限', 403);
    const ifRight = call.number('ifRight');
    if (message.fromOpenid !== answerBot.openid || (ifRight !== HELPFUL && ifRight !== NOT_HELPFUL))
      refuse('无法评价这条消息', 400);
    return !!call.records(answerMessages).change(message.id, { ifRight });
  },

  'POST /api/exam/aiAnswerQueChatDetail/updateBatchById': (call) => {
    for (const mark of list(call.body).map(record)) {
      const message = call.records(answerMessages).get(number(mark.id));
      if (message?.toOpenid !== call.account.userOpenid) return refuse('没有权限', 403);
      if (message.isRead === UNREAD) call.records(answerMessages).change(message.id, { isRead: READ });
    }
    return true;
  },

  'GET /api/exam/aiAnswerQueChatDetail/updateIsReadStatus': (call) => {
    markAllRead(call.records(answerMessages), call.owner());
    return true;
  },
});
