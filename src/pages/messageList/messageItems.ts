// The rows of the message centre: notices, conversations with users and with tutors, and what each of them shows.
import { finite, number, shape, text } from '@/api/read';
import {
  READ,
  readAnswerSession,
  readSession,
  UNREAD,
  type AnswerSession,
  type Session,
  type Subject,
} from '@/features/chat/conversations';
import { hasUnread, previewOf } from '@/features/chat/lastMessage';
import { DateAddDay, formatTime2, readDate, TimertoDate2 } from '@/utils/dateUtils';

export const noticeType = {
  system: 2,
  course: 3,
  live: 4,
  report: 5,
  planner: 6,
  essay: 7,
  transfer: 8,
  contract: 9,
} as const;

const readNotice = shape({
  id: number,
  type: number,
  msgTitle: text,
  msg: text,
  isRead: number,
  toPage: text,
  /** `ifFree` is 0 for a live class that is open to all. */
  pageParam: shape({ courseId: text, stuCode: text, ifFree: finite }),
  createTime: text,
});
export type Notice = ReturnType<typeof readNotice>;

/**
 * `kind` tells the variants apart. Both conversation kinds carry `session`, so code that has ruled
 * out a notice can read `item.session` without asking which of the two it has.
 */
export type MessageCenterItem =
  | { kind: 'notice'; notice: Notice }
  | { kind: 'chat'; session: Session }
  | { kind: 'answer'; session: AnswerSession };

export const noticeItem = (data: unknown): MessageCenterItem => ({
  kind: 'notice',
  notice: readNotice(data),
});
export const chatItem = (data: unknown): MessageCenterItem => ({ kind: 'chat', session: readSession(data) });
export const answerItem = (session: AnswerSession): MessageCenterItem => ({ kind: 'answer', session });

export function keyOf(item: MessageCenterItem): string {
  if (item.kind === 'notice') return `notice ${item.notice.id}`;
  // A placeholder has id 0, so its name takes the place of the id: the two become "answer 数学老师"
  // and "answer 逻辑老师" instead of sharing "answer 0". The kind in front keeps a chat and a tutor's
  // session with equal ids apart.
  return `${item.kind} ${item.session.id || item.session.toName}`;
}

export const timeOf = (item: MessageCenterItem): string =>
  item.kind === 'notice' ? item.notice.createTime : item.session.sendTime;

export function isUnread(item: MessageCenterItem): boolean {
  if (item.kind === 'notice') return item.notice.isRead === UNREAD;
  return hasUnread(item.session);
}

export function asRead(item: MessageCenterItem): MessageCenterItem {
  // An item that is already read comes back as the same object. Otherwise the levels that change
  // are copied, so whoever holds the old item still sees it as unread.
  if (!isUnread(item)) return item;
  if (item.kind === 'notice') return { ...item, notice: { ...item.notice, isRead: READ } };
  // A session without a last message keeps its empty `detailDao`, because `&&` stops before the
  // copy.
  const detailDao = item.session.detailDao && { ...item.session.detailDao, isRead: READ };
  return item.kind === 'chat'
    ? { ...item, session: { ...item.session, detailDao } }
    : answerItem({ ...item.session, detailDao });
}

/** Each subject has a row, also before its first question. */
export function withPlaceholders(sessions: AnswerSession[]): AnswerSession[] {
  // Gives an array of none or one, so that the result can be spread into the list without a check.
  const placeholder = (subject: Subject, toName: string) =>
    sessions.some((session) => session.subject === subject)
      ? []
      : [readAnswerSession({ id: 0, toOpenid: 'system', toName, chatType: 1, subject })];
  return [...sessions, ...placeholder('math', '数学老师'), ...placeholder('logic', '逻辑老师')];
}

export const iconPath = (name: string): string => `/static/images/messagelist/${name}.png`;

/**
 * Types without an entry here fall back in `contentOf`. A transfer has an icon but no title, so
 * its row shows the notice's own `msgTitle`.
 */
const senders: Record<number, { icon: string; title?: string }> = {
  [noticeType.system]: { icon: 'system_assistant', title: '系统通知' },
  [noticeType.course]: { icon: 'course_assistant', title: '课程提醒' },
  [noticeType.live]: { icon: 'live_assistant', title: '直播小助' },
  [noticeType.report]: { icon: 'study_report', title: '学习报告' },
  [noticeType.planner]: { icon: 'correct_tch', title: '规划小助' },
  [noticeType.transfer]: { icon: 'jobTransfer' },
};

/** The essay notices for staff, by title: their icon, and the permission key without which they open nothing. */
export const staffNotices = new Map([
  ['作业审核通知', { icon: 'jobCheck', key: 'jobCorrect' }],
  ['作业批改完成通知', { icon: 'jobCorrect', key: 'jobCheck' }],
]);

/** The picture and the texts of an item's row. */
export function contentOf(item: MessageCenterItem): { picture: string; title: string; text: string } {
  if (item.kind === 'notice') {
    const { type, msgTitle, msg } = item.notice;
    // Essay notices are looked up by title, all others by type. Either lookup may find nothing;
    // the empty object then leaves `icon` undefined and the default picture is used.
    const { icon } = (type === noticeType.essay ? staffNotices.get(msgTitle) : senders[type]) ?? {};
    return {
      picture: iconPath(icon ?? 'other_assisiant'),
      title: senders[type]?.title ?? msgTitle,
      text: msg,
    };
  }
  const { toAvatar, toName } = item.session;
  return {
    picture: toAvatar || '/static/images/ranktouxiang.png',
    title: `${item.kind === 'answer' ? '答疑' : '批改'}老师@${toName}`,
    text: previewOf(item.session) ?? (item.kind === 'answer' ? '暂无新的消息' : ''),
  };
}

/**
 * Gives "08:05" for today, "昨天" for yesterday, "03-07" for this year, and "2023-12-30" for earlier years. `today` is a
 * date such as "2026-03-09".
 */
export function timeLabel(time: string, today: string): string {
  const moment = readDate(time).getTime();
  // An empty or unreadable time gives an invalid date, and its row shows no time.
  if (Number.isNaN(moment)) return '';
  const [day = '', minute = ''] = TimertoDate2(moment).split(' ');
  // Days are written as year, month and day with leading zeros, so comparing them as text orders
  // them by date. A time after today also shows its minute: "2026-03-10 07:30:59" gives "07:30" on
  // 9 March.
  if (day >= today) return minute;
  // This comes before the comparison of years, so that 31 December can still be "昨天" on 1 January.
  if (day === formatTime2(DateAddDay(readDate(today), -1))) return '昨天';
  return day.slice(0, 4) === today.slice(0, 4) ? day.slice(5) : day;
}
