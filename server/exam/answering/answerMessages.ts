// The messages of conversations about a question. In a conversation with the AI the app stores both sides.
import { flag, listOf, text } from '@/api/read';
import {
  answerBot,
  AWAY,
  awayNote,
  messageType,
  READ,
  WITH_AI,
  WITH_TUTOR,
} from '@/features/chat/conversations';
import { calls, refuse, refuseForGood, type Call } from '../../call';
import { historyPage, markRead, sentHelpfulness, writtenIn, type Said } from '../../chat/messages';
import { isOwnPicture } from '../../system/uploads';
import { countQuestion } from './allowance';
import {
  answerMessages,
  markRepliesRead,
  partySession,
  summarize,
  tutors,
  withProfile,
  type AnswerSession,
} from './answerChats';

/**
 * Checks a student's message, then counts it against her allowance. Counting comes last, so a
 * message refused by the checks costs nothing, and it precedes storing, so a question beyond the
 * allowance leaves no record.
 */
function question(call: Call): Said {
  const content = writtenIn(call);
  const type = call.number('type');
  if (type === messageType.picture && !isOwnPicture(call, content)) refuse('图片无效，请重新拍摄', 400);
  if (type !== messageType.picture && type !== messageType.text) refuse('不支持这种消息', 400);
  countQuestion(call);
  return { type, content, remarks: {} };
}

/** Only a model that repeats itself writes more than this, and the student has paid for what came before. */
const longestAnswer = 20_000;
/**
 * A longer list is cut, not refused: of 12 suggestions the first 10 are kept, each up to 200
 * characters.
 */
const mostSuggestions = 10;
const longestSuggestion = 200;

/**
 * An answer that is too long is shortened: of 25,000 characters the first 20,000 are stored. Empty
 * content is refused, because the empty string is falsy. Unlike a question, an answer is not
 * counted.
 */
function answer(call: Call): Said {
  const { showPjIcon, isShowTip, probeQueList } = call.record('remarks');
  const suggestions = listOf(text)(probeQueList).slice(0, mostSuggestions);
  return {
    type: messageType.text,
    content: call.text('content').slice(0, longestAnswer) || refuse('消息为空', 400),
    remarks: {
      showPjIcon: flag(showPjIcon),
      isShowTip: flag(isShowTip),
      probeQueList: suggestions.map((question) => question.slice(0, longestSuggestion)),
    },
  };
}

/**
 * Stores one side of an AI conversation and returns its id. The student's app posts the answers
 * too, so the sender named in the request decides the direction: the bot's id makes it an answer,
 * otherwise the student is the sender.
 */
function addToAiConversation(call: Call, sessionIds: string): number {
  const student = { openid: call.account.userOpenid, name: call.account.nickName };
  const isAnswer = call.text('fromOpenid') === answerBot.openid;
  if (!isAnswer) call.owner('fromOpenid');
  const [from, to] = isAnswer ? [answerBot, student] : [student, answerBot];
  // A time of 0 is refused as well, because the time is part of the message's identity.
  const createTimer = call.number('createTimer') || refuse('消息缺少时间', 400);
  // These three identify a message, so a retry gets the same id and costs no second use.
  const identity = { sessionIds, fromOpenid: from.openid, createTimer };
  const known = call.records(answerMessages).find(identity);
  // A resent question must keep its first wording. Answers skip this comparison, since their
  // stored text may have been shortened, and a repeated answer simply gets the first one's id.
  if (known && !isAnswer && known.content !== call.text('content'))
    refuseForGood('问题已经发出，后来的修改没有包括在内');
  // Returns before question() is reached, and so before the count.
  if (known) return known.id;
  const sides = {
    userOpenid: student.openid,
    fromName: from.name,
    toOpenid: to.openid,
    toName: to.name,
  };
  const said = isAnswer ? answer(call) : question(call);
  const arrivedAt = call.now.getTime();
  return call
    .records(answerMessages)
    .add({ ...identity, ...sides, ...said, arrivedAt, chatType: WITH_AI, isRead: READ, role: '' }).id;
}

/** The student's app asks for this message in the tutor's name, so the service writes the sentence itself, and once. */
function addAwayNote(
  call: Call,
  { sessionIds, fromOpenid: student, toOpenid, endChat }: AnswerSession,
): number {
  call.mustOwn(student);
  const tutor = withProfile(call, call.records(tutors).find({ tchOpenid: toOpenid }));
  // An unknown tutor fails here too, since undefined is not AWAY. The named sender must be the
  // tutor of this very conversation.
  if (tutor?.ifShow !== AWAY || endChat === 1 || call.text('fromOpenid') !== toOpenid)
    refuse('没有权限', 403);
  const messages = call.records(answerMessages);
  // The empty role marks the note, as messages relayed over the socket carry 学生 or 老师. A second
  // request therefore finds the first note and adds nothing.
  const note = { sessionIds, fromOpenid: toOpenid, role: '' } as const;
  return (
    messages.find(note) ??
    messages.add({
      ...note,
      fromName: tutor.tchName,
      toOpenid: student,
      toName: call.account.nickName,
      type: messageType.text,
      content: awayNote(tutor.tchName),
      remarks: {},
      chatType: WITH_TUTOR,
      isRead: READ,
      createTimer: call.number('createTimer') || refuse('消息缺少时间', 400),
      arrivedAt: call.now.getTime(),
    })
  ).id;
}

export default calls({
  'POST /api/exam/aiAnswerQueChatDetail/add': (call) => {
    const session = partySession(call);
    // All other messages to and from tutors travel over their socket.
    const id =
      session.chatType === WITH_AI
        ? addToAiConversation(call, session.sessionIds)
        : addAwayNote(call, session);
    summarize(call.store, session);
    return id;
  },

  'GET /api/exam/aiAnswerQueChatDetail/pageByIds/:page/:size': (call) =>
    historyPage(call, call.records(answerMessages), partySession(call).sessionIds),

  'POST /api/exam/aiAnswerQueChatDetail/updateById': (call) => {
    const message = call.records(answerMessages).get(call.number('id')) ?? refuse('消息不存在', 404);
    // Only the recipient may judge a message, so a student can rate the AI's answers but not her
    // own questions.
    if (message.toOpenid !== call.account.userOpenid) refuse('没有权限', 403);
    const ifRight = sentHelpfulness(call, message.fromOpenid === answerBot.openid);
    return !!call.records(answerMessages).change(message.id, { ifRight });
  },

  'POST /api/exam/aiAnswerQueChatDetail/updateBatchById': (call) =>
    markRead(call, call.records(answerMessages)),

  'GET /api/exam/aiAnswerQueChatDetail/updateIsReadStatus': (call) => {
    markRepliesRead(call, call.owner());
    return true;
  },
});
