// The records of conversations, as the app and the service share them. A conversation about a photographed question
// is held with the AI or with a tutor.
import { finite, flag, listOf, maybe, number, shape, text, withRest } from '@/api/read';

/** The account that stands for the AI in conversations and messages. */
export const answerBot = { openid: 'ruvere', name: 'Quorvi答疑助手' } as const;

/** The values of `chatType`. */
export const WITH_AI = 0;
export const WITH_TUTOR = 1;

/** The values of a message's `type`. */
export const messageType = { text: 1, picture: 2, job: 3, voice: 4 } as const;

/** The values of a message's `isRead`. */
export const UNREAD = 1;
export const READ = 2;
export const REVOKED = 3;

/** The most characters that somebody can write into a message. A long text with its questions and options fits in. */
export const LONGEST_MESSAGE = 5000;
export const tooLongMessage = `消息最多${LONGEST_MESSAGE}字，请分条发送`;

/** A message can be revoked for this many ms. */
export const REVOKE_WITHIN = 120_000;

/** The `chatClass` of the messages in a one-to-one conversation. */
export const ONE_TO_ONE = 1;

/** The values of a tutor's `ifShow`. */
export const ONLINE = 0;
export const AWAY = 1;

export const awayNoteEnd = '。我现在不在线，你可以先留言关于这道题的具体问题。我上线后会第一时间回复你。';

/** The automatic reply of a tutor who is away. */
export const awayNote = (tutorName: string): string => `你好，我是老师${tutorName}${awayNoteEnd}`;

/** The values of `ifRight`, the student's verdict on an answer. */
export const HELPFUL = 1;
export const NOT_HELPFUL = 2;

export type Subject = 'math' | 'logic';

/** Older records and settings also call mathematics "math_tc". */
export const readSubject = (value: unknown): Subject => (value === 'logic' ? 'logic' : 'math');

export const subjectNames = { math: '数学', logic: '逻辑' } as const;

const sessionFields = {
  /** The message centre uses 0 for a conversation with a tutor that has not begun yet. */
  id: number,
  sessionIds: text,
  fromOpenid: text,
  fromName: text,
  fromAvatar: text,
  toOpenid: text,
  toName: text,
  toAvatar: text,
  sendTime: text,
  /** The last message. */
  detailDao: maybe(
    shape({ type: number, content: text, isRead: number, toOpenid: text, createTimer: number }),
  ),
};

/** Any conversation. Fields that are not read stay in the record, because the chat pages get it back whole. */
export const readSession = withRest(shape(sessionFields));
export type Session = ReturnType<typeof readSession>;

export const readAnswerSession = withRest(
  shape({
    ...sessionFields,
    subject: readSubject,
    chatType: number,
    /** The conversations about one photographed question share this key. */
    isTopic: text,
    /** 1 when the conversation has been ended. */
    endChat: number,
    /** How many messages the reader has not read yet. For a tutor, those that have not been answered yet. */
    unreadNum: number,
    /** Only `addSession` sends this: the tutor has not been shown the question yet. */
    ifNew: flag,
  }),
);
export type AnswerSession = ReturnType<typeof readAnswerSession>;

const readRemarks = shape({
  /** The AI's answer is finished and can be rated. */
  showPjIcon: flag,
  /** The link to a tutor may show below the answer. */
  isShowTip: flag,
  /** The follow-up questions that the AI suggests. */
  probeQueList: listOf(text),
  /** The length of a voice message in seconds. */
  speechLen: number,
});
export type Remarks = Partial<ReturnType<typeof readRemarks>>;

const messageFields = {
  /** 0 until the service has stored the message. */
  id: number,
  sessionIds: text,
  fromOpenid: text,
  fromName: text,
  toOpenid: text,
  toName: text,
  /** The text, or the address of the picture or recording. */
  content: text,
  type: number,
  isRead: number,
  /** The sender's time in ms. Together with conversation and sender it identifies the message. */
  createTimer: number,
  remarks: (value: unknown): Remarks => readRemarks(value),
};

/** A message of any conversation. Fields that are not read stay in the record, because a read mark sends it back whole. */
export const readMessage = withRest(shape(messageFields));
export type Message = ReturnType<typeof readMessage>;

export const readAnswerMessage = shape({
  ...messageFields,
  chatType: number,
  /** "学生" or "老师" in a conversation with a tutor. */
  role: text,
  ifRight: finite,
});
export type AnswerMessage = ReturnType<typeof readAnswerMessage>;

/** What a participant says about a conversation when leaving it. */
export interface Rating {
  /** 0.5 to 5 stars. */
  score: number;
  /** The chosen tag. */
  contentType: string;
  feedback: string;
}
