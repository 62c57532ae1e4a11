// The work of the mathematics tutor: one long conversation with the sample student, and many short ones with ratings.
import { messageType, UNREAD } from '@/features/chat/conversations';
import { formatTime2 } from '@/utils/dateUtils';
import type { AnswerRating } from '../../exam/answering/answerRatings';
import { furtherStudents } from '../accounts';
import type { Line, Question } from './conversations';

/**
 * Builds the tutor's side of the samples from one table of ten exchanges. The long conversation
 * uses each exchange once, and the short ones go through the table again and again. The ratings
 * are derived from the short conversations that have ended, so a change in the rule for ending
 * also changes which ratings exist.
 */
const { text, picture, voice } = messageType;
const tutor = 'qrv100002';

export const sampleRecording = '/static/sample/voice.mp3';

/**
 * `longBeginning` has 1 + 4 × 10 + 2 = 43 messages, so another pair here makes it four longer. The
 * turns are five hours apart from 52 hours ago, and the tenth ends at 6.7, still before the photo
 * at 4.
 */
const exchanges: [question: string, answer: string][] = [
  ['老师，工程问题一定要把总量设成 1 吗？', '不一定。设成几个天数的最小公倍数，效率就都是整数。'],
  ['均值不等式什么时候取不到等号？', '两项不可能相等的时候。先验“一正、二定、三相等”。'],
  ['条件充分性判断里，联合以后还要看单独的吗？', '先看单独的。两个都不充分，才考虑联合。'],
  ['$|x-1|+|x-3|$ 的最小值怎么看？', '看成数轴上到 1 和 3 的距离之和，最小值是 2。'],
  ['排列和组合总是分不清。', '交换两个元素试试：结果变了是排列，没变是组合。'],
  ['浓度问题有没有快一点的做法？', '用十字交叉：两种溶液的质量比，等于浓度差的反比。'],
  ['直线和圆相切，该联立还是算距离？', '算距离更快：圆心到直线的距离等于半径。'],
  ['“至少有一个”的概率要分类讨论吗？', '从反面算：1 减去一个都没有的概率。'],
  ['等比数列求和为什么要先讨论公比？', '公比为 1 时公式的分母是 0，这时和就是首项的 n 倍。'],
  ['追及问题里，环形跑道怎么列式？', '每追上一次，快的就比慢的多跑一圈。'],
];

/** The 43 messages with which the sample student's open conversation begins. */
export const longBeginning: Line[] = [
  [53, 'student', picture, '/static/sample/asked-1.svg'],
  ...exchanges.flatMap(([question, answer], turn): Line[] => [
    [52 - 5 * turn, 'student', text, question],
    [51.9 - 5 * turn, 'teacher', text, answer],
    [51.8 - 5 * turn, 'student', text, turn % 2 ? '懂了，我再做两道试试。' : '明白了，谢谢老师！'],
    [51.7 - 5 * turn, 'teacher', text, turn % 2 ? '好，做完对一下答案。' : '不客气，记到错题本里。'],
  ]),
  [4, 'student', picture, '/static/sample/asked-2.svg'],
  [3.8, 'teacher', voice, sampleRecording],
];

/** The conversations take turns at waiting for an answer, being answered, and having ended. One has no message. */
export const shortQuestions: Question[] = Array.from({ length: 38 }, (_, place) => {
  const [question = '', answer = ''] = exchanges[place % exchanges.length] ?? [];
  // The newest conversation began an hour ago and each further one seven hours earlier, up to 260
  // hours for the last.
  const hoursAgo = 1 + 7 * place;
  // Places 0, 3, 6 and so on to 18 wait. Later multiples of three have ended instead, as has each
  // place with remainder 2; remainder 1 is answered but still open.
  const isWaiting = place % 3 === 0 && place < 20;
  const unread = isWaiting ? UNREAD : undefined;
  const lines: Line[] = [
    [hoursAgo, 'student', picture, `/static/sample/asked-${(place % 3) + 1}.svg`, unread],
    [hoursAgo - 0.05, 'student', text, question, unread],
    [hoursAgo - 0.3, 'teacher', text, answer],
  ];
  // Place 10 is left without lines and place 3 with only the photo. A waiting conversation loses
  // the teacher's line, so it ends with the question.
  return {
    sessionIds: `question-${place + 1}`,
    subject: 'math',
    student: furtherStudents[place % furtherStudents.length]?.userOpenid ?? '',
    teacher: tutor,
    endChat: Number(!isWaiting && place % 3 !== 1),
    lines: lines.slice(0, place === 10 ? 0 : place === 3 ? 1 : isWaiting ? 2 : 3),
  };
});

/**
 * Place counts the ended conversations only, so ids have no gaps and scores repeat 5, 4.5, 4. The
 * day is that of the first message.
 */
export const sampleTutorRatings = (now: Date): AnswerRating[] =>
  shortQuestions
    .filter(({ endChat }) => endChat === 1)
    .map(({ sessionIds, student, lines }, place) => ({
      id: place + 1,
      userOpenid: student,
      serviceOpenid: tutor,
      sessionIds,
      type: 2,
      subject: 'math',
      score: 5 - (place % 3) / 2,
      contentType: place % 2 ? '解答详细' : '回复及时',
      feedback: '',
      day: formatTime2(new Date(now.getTime() - (lines[0]?.[0] ?? 0) * 3_600_000)),
    }));
