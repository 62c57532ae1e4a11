// The state of a conversation as its tutor sees it.
import type { AnswerSession } from '@/features/chat/conversations';

export const statusOf = ({ endChat, unreadNum }: AnswerSession) =>
  endChat === 1 ? '已结束' : unreadNum > 0 ? '待回复' : '已回复';
