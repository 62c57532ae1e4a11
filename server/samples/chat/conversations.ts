// The conversations of the sample students with their teachers, and the tutors.
import { messageType, type Remarks } from '@/features/chat/conversations';
import type { Message } from '../../chat/conversations';
import type { AnswerMessage, AnswerSession, Tutor } from '../../exam/answering/answerChats';
import type { ChatMessage, ChatSession } from '../../system/chat';
import { timeText } from '../../time';
import { sampleAccounts } from '../accounts';
import { sampleTopicMessages, sampleTopicSessions } from './aiConversations';
import { longBeginning, sampleRecording, shortQuestions } from './tutoring';

/**
 * Turns short tables of talks into the stored sessions and messages of two features: the chats
 * with teachers and the questions to tutors. A line gives its time as hours before `now`, and
 * `messagesOf` works out the sender, receiver, names and time from it. The exported functions add
 * the fields of their own feature and number the rows last, once all lists are joined. The
 * answering lists also take in the AI topics and the tutor's short questions from the neighbouring
 * modules.
 */
export type Line = [hoursAgo: number, by: 'student' | 'teacher', type: number, content: string, isRead?: 1];

/**
 * `student` and `teacher` are openids. Lines run from oldest to newest, since `begun` takes the
 * first one as the start of the session.
 */
interface Talk {
  sessionIds: string;
  student: string;
  teacher: string;
  lines: Line[];
}

/**
 * Without `endChat` the session is stored with 0, as still open.
 */
export type Question = Talk & Pick<AnswerSession, 'subject'> & { endChat?: number };

/**
 * A line that ends in 1 is unread; the others get 2. The last talk has no lines, which gives a
 * session without messages.
 */
const chats: Talk[] = [
  {
    sessionIds: 'chat-1',
    student: 'qrv100001',
    teacher: 'qrv100006',
    lines: [
      [370 * 24, 'student', 1, '顾老师好，我打算明年报考，写作现在要开始准备吗？'],
      [370 * 24 - 0.05, 'teacher', 1, '先把逻辑学扎实，写作从暑假开始练也来得及。'],
      [24, 'student', 2, '/static/sample/answer-sheet.svg'],
      [23.99, 'teacher', 4, sampleRecording],
      [5, 'student', 1, '顾老师，我这篇论证有效性分析只找到三个漏洞，够吗？'],
      [4.5, 'teacher', 1, '一般写四个比较稳。材料第二段由一家门店推到整个行业，是以偏概全。'],
      [1.2, 'teacher', 1, '每段先引原文，再说为什么推不出。改完发我，今晚再看一遍。', 1],
    ],
  },
  {
    sessionIds: 'chat-2',
    student: 'qrv100001',
    teacher: 'qrv100002',
    lines: [
      [77, 'student', 3, '2'],
      [76, 'teacher', 1, '把上次模考的答题纸拍给我，我看看时间花在了哪里。'],
      [75, 'student', 2, '/static/sample/answer-sheet.svg', 1],
    ],
  },
  {
    sessionIds: 'chat-3',
    student: 'qrv100001',
    teacher: 'qrv100003',
    lines: [
      [150, 'student', 1, '您好，精批的次数会过期吗？'],
      [149, 'teacher', 1, '不会过期，剩余次数在“写作批改”页能看到。'],
    ],
  },
  { sessionIds: 'chat-4', student: 'qrv100001', teacher: '13800000124qrv', lines: [] },
];

/**
 * The 43 lines of `longBeginning` end 3.8 hours ago, so the lines added after it must be more
 * recent: 3.4 and 3.
 */
const questions: Question[] = [
  {
    sessionIds: 'answer-1',
    subject: 'math',
    student: 'qrv100001',
    teacher: 'qrv100002',
    lines: [
      ...longBeginning,
      [3.4, 'student', 1, '等差数列里只知道 a3 + a7 = 10，为什么就能求前 9 项和？'],
      [3, 'teacher', 1, '下标和相等，两项的和就相等：a1 + a9 = a3 + a7 = 10，所以 S9 = 9 × 10 ÷ 2 = 45。', 1],
    ],
  },
  {
    sessionIds: 'answer-2',
    subject: 'logic',
    student: 'qrv100005',
    teacher: 'qrv100006',
    lines: [
      [101, 'student', 1, '“除非 A，否则 B”怎么写成推理式？'],
      [100, 'teacher', 1, '非 A → B，它的逆否命题是非 B → A。', 1],
    ],
  },
  ...shortQuestions,
];

const ago = (now: Date, hours: number) => new Date(now.getTime() - hours * 3_600_000);
/**
 * A talk without lines counts as begun 200 hours ago.
 */
const begun = (now: Date, { lines }: Talk) => timeText(ago(now, lines[0]?.[0] ?? 200));
/**
 * Ids are positions from 1, so a row inserted in the middle shifts the ids of all rows after it.
 */
const numbered = <Item extends object>(items: Item[]) => items.map((item, at) => ({ ...item, id: at + 1 }));

function messagesOf(
  now: Date,
  { sessionIds, student, teacher, lines }: Talk,
): (Omit<Message, 'id'> & { remarks: Remarks })[] {
  const accounts = sampleAccounts(now);
  // An openid without a sample account has no nickname, and the message then carries an empty
  // name.
  const nameOf = (openid: string) => accounts.find((one) => one.userOpenid === openid)?.nickName;
  return lines.map(([hoursAgo, by, type, content, isRead = 2]) => {
    const [fromOpenid, toOpenid] = by === 'student' ? [student, teacher] : [teacher, student];
    const names = { fromName: nameOf(fromOpenid) ?? '', toName: nameOf(toOpenid) ?? '' };
    const arrivedAt = ago(now, hoursAgo).getTime();
    const times = { createTimer: arrivedAt, arrivedAt };
    // Voice messages need a length in their remarks; the same one is given to each.
    const remarks = type === messageType.voice ? { speechLen: 3 } : {};
    return { sessionIds, fromOpenid, toOpenid, ...names, type, content, isRead, ...times, remarks };
  });
}

/**
 * Each talk is stored twice under one `sessionIds`, once from either side, so the four talks make
 * eight rows.
 */
export const sampleChatSessions = (now: Date): ChatSession[] =>
  numbered(
    chats.flatMap((talk) =>
      [
        { fromOpenid: talk.student, toOpenid: talk.teacher },
        { fromOpenid: talk.teacher, toOpenid: talk.student },
      ].map((sides) => ({ ...sides, sessionIds: talk.sessionIds, createTime: begun(now, talk) })),
    ),
  );

/**
 * Numbering comes after flattening, so ids run on across talks: chat-1 has 1 to 7 and chat-2
 * starts at 8.
 */
export const sampleChatMessages = (now: Date): ChatMessage[] =>
  numbered(chats.flatMap((talk) => messagesOf(now, talk))).map((message) => ({
    ...message,
    fromCid: '',
    toCid: '',
    chatClass: 1,
  }));

/**
 * The 40 questions come first and get ids 1 to 40; the AI topics follow from 41. Their `isTopic`
 * values cannot clash, as one kind starts with `topic-` and the other with `asked-`.
 */
export const sampleAnswerSessions = (now: Date): AnswerSession[] =>
  numbered([
    ...questions.map((talk, at) => ({
      sessionIds: talk.sessionIds,
      fromOpenid: talk.student,
      toOpenid: talk.teacher,
      chatType: 1,
      subject: talk.subject,
      isTopic: `topic-${at + 1}`,
      endChat: talk.endChat ?? 0,
      createTime: begun(now, talk),
    })),
    ...sampleTopicSessions(now),
  ]);

export const sampleAnswerMessages = (now: Date): AnswerMessage[] =>
  numbered([
    ...questions.flatMap((talk) =>
      messagesOf(now, talk).map((message): Omit<AnswerMessage, 'id'> => ({
        ...message,
        chatType: 1,
        role: message.fromOpenid === talk.student ? '学生' : '老师',
      })),
    ),
    ...sampleTopicMessages(now),
  ]);

/**
 * The second tutor has no `responses`, so whatever reads this list meets both cases.
 */
export const sampleTutors = (): Tutor[] => [
  { id: 1, tchOpenid: 'qrv100002', subject: '数学', ifShow: 0, responses: { minutes: 412.5, count: 33 } },
  { id: 2, tchOpenid: 'qrv100006', subject: '逻辑', ifShow: 1 },
];
