// The sample student's earlier conversations with the AI and with the older math assistant.
import { answerBot, messageType, READ, WITH_AI, WITH_TUTOR } from '@/features/chat/conversations';
import { mathBot } from '@/features/chat/mathAssistant';
import type { AnswerMessage, AnswerSession } from '../../exam/answering/answerChats';
import type { MathMessage, MathSession } from '../../system/mathAssistant';
import { timeText } from '../../time';
import { generalSolution, sampleNotice, sheetSolutions } from '../../outside/solutions';

/**
 * Builds sample conversations relative to the given `now`, so they stay recent whenever they are
 * made. A fixed table, `talks`, holds the messages of each conversation; the session and message
 * functions both map over it and so agree on ids and start times. The rows about topics carry no
 * id, because the caller numbers them together with its own. The math assistant's rows are made
 * separately and have ids already.
 */
const student = { openid: 'qrv100001', name: '林知夏' };
const tutor = { openid: 'qrv100002', name: '周老师' };

type Party = typeof student;
type Said = [from: Party, type: number, content: string, remarks?: AnswerMessage['remarks']];

const followUps = [
  '第二步没看懂，能再讲细一点吗？',
  '有没有更快的方法？',
  '这类题考试里常考吗？',
  '能再出一道类似的题吗？',
];

/**
 * Topics share three photos in turn, and `aiLines` picks the solution by the same remainder, so
 * topic 4 shows asked-2 and gets the solution at index 1.
 */
const photoOf = (topic: number) => `/static/sample/asked-${(topic % 3) + 1}.svg`;
const followUp = (turn: number) => followUps[turn % followUps.length] ?? '';
/**
 * Topic 0 begins 20 hours before `now` and each later topic 29 hours earlier: topic 4 begins 136
 * hours before.
 */
const startOf = (now: Date, topic: number) => now.getTime() - (20 + 29 * topic) * 3_600_000;

/** The newest topic has 25 messages, and so ends with a question. The others have one or two answers. */
function aiLines(topic: number): Said[] {
  // A missing solution leaves only the notice, as `text` falls back to an empty string.
  const answer = (text = ''): Said => [
    answerBot,
    messageType.text,
    sampleNotice + text,
    { showPjIcon: true },
  ];
  const turns = Array.from({ length: 12 }, (_, turn): Said[] => [
    [student, messageType.text, followUp(turn)],
    answer(generalSolution.text),
  ]);
  const lines: Said[] = [
    [student, messageType.picture, photoOf(topic)],
    answer(sheetSolutions[topic % 3]?.text),
    ...turns.flat(),
  ];
  // The full list has 2 + 12 × 2 = 26 messages, so cutting at 25 drops the last answer.
  if (topic === 0) return lines.slice(0, 25);
  // Topic 5 keeps just the photo and has no answer yet. Topics 3, 7, 11 and so on keep four
  // messages.
  return lines.slice(0, topic === 5 ? 1 : topic % 4 === 3 ? 4 : 2);
}

/** The student took the question of this topic on to a tutor, and that conversation has ended. */
const TUTORED = 4;
const tutorLines: Said[] = [
  [student, messageType.picture, photoOf(TUTORED)],
  [student, messageType.text, '老师，为什么 $a^2+b^2$ 可以不解方程就求出来？'],
  [tutor, messageType.voice, '/static/sample/voice.mp3', { speechLen: 3 }],
  [tutor, messageType.text, '对称式都能用两根之和与两根之积表示，先配方，再代入。'],
];

const talks = [
  ...Array.from({ length: 24 }, (_, topic) => ({ topic, other: answerBot, lines: aiLines(topic) })),
  { topic: TUTORED, other: tutor, lines: tutorLines },
].map((talk) => {
  // Compared by identity, so the table must hold the `answerBot` object itself, not a copy. The
  // tutor's talk starts 600,000 ms, or ten minutes, after the AI talk on the same topic, whose two
  // messages take one minute.
  const isAi = talk.other === answerBot;
  const sessionIds = `${isAi ? 'ai' : 'tutored'}-${talk.topic}`;
  return { ...talk, sessionIds, chatType: isAi ? WITH_AI : WITH_TUTOR, after: isAi ? 0 : 600_000 };
});

export const sampleTopicSessions = (now: Date): Omit<AnswerSession, 'id'>[] =>
  talks.map(({ topic, other, sessionIds, chatType, after }) => ({
    sessionIds,
    fromOpenid: student.openid,
    toOpenid: other.openid,
    chatType,
    subject: topic % 3 === 2 ? 'logic' : 'math',
    isTopic: `asked-${topic}`,
    endChat: Number(chatType === WITH_TUTOR),
    createTime: timeText(new Date(startOf(now, topic) + after)),
  }));

export const sampleTopicMessages = (now: Date): Omit<AnswerMessage, 'id'>[] =>
  talks.flatMap(({ topic, other, sessionIds, chatType, after, lines }) =>
    lines.map(([from, type, content, remarks = {}], place) => {
      // `from` is matched by identity too: whoever did not send the message receives it.
      const to = from === student ? other : student;
      const arrivedAt = startOf(now, topic) + after + place * 60_000;
      return {
        sessionIds,
        fromOpenid: from.openid,
        fromName: from.name,
        toOpenid: to.openid,
        toName: to.name,
        type,
        content,
        chatType,
        isRead: READ,
        createTimer: arrivedAt,
        arrivedAt,
        role: chatType === WITH_AI ? '' : from === student ? '学生' : '老师',
        remarks,
      };
    }),
  );

/**
 * The session and its messages both use this time as their `sessionIds`, so they belong together
 * only when made with the same `now`.
 */
const mathStart = (now: Date) => startOf(now, 2);

export const sampleMathSessions = (now: Date): MathSession[] => [
  {
    id: 1,
    sessionIds: String(mathStart(now)),
    fromOpenid: student.openid,
    sendTime: timeText(new Date(mathStart(now))),
  },
];

export const sampleMathMessages = (now: Date): MathMessage[] =>
  Array.from({ length: 20 }, (_, place) => {
    // Places count from 0: the student asks at even places and the bot answers at odd ones, so the
    // 20 messages end with an answer. `userOpenid` stays the student's on both.
    const isAnswer = place % 2 === 1;
    const from = isAnswer ? mathBot : student;
    return {
      id: place + 1,
      userOpenid: student.openid,
      sessionIds: String(mathStart(now)),
      fromOpenid: from.openid,
      fromName: from.name,
      createTimer: mathStart(now) + place * 60_000,
      content: isAnswer ? sampleNotice + generalSolution.text : '已知 $x>1$，分式加整式的最小值怎么求？',
      type: messageType.text,
      ifRight: undefined,
    };
  });
