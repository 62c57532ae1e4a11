// What a list of conversations tells about the last message of each.
import { messageType, REVOKED, UNREAD, type Session } from './conversations';

const attachments: Record<number, string> = {
  [messageType.picture]: '[图片]',
  [messageType.job]: '[作业]',
  [messageType.voice]: '[语音消息]',
};

/** Undefined for a conversation without messages. */
export function previewOf({ detailDao: last }: Session): string | undefined {
  if (last?.isRead === REVOKED) return '[消息已撤回]';
  return last && (last.type === messageType.text ? last.content : (attachments[last.type] ?? ''));
}

export const hasUnread = ({ detailDao, fromOpenid }: Session): boolean =>
  detailDao?.isRead === UNREAD && detailDao.toOpenid === fromOpenid;
