// The socket of one-to-one conversations.
import { messageType, ONE_TO_ONE } from '@/features/chat/conversations';
import { refuse, type Call } from '../call';
import { jobOf, mayRead } from '../exam/essays/essayJobs';
import { envelope, relay, saidIn, type Said } from '../chat/messages';
import { hearing } from '../sockets';
import { chatMessages, ownSession, type ChatMessage } from './chat';

/** A card lets its receiver read the job, so it may name only a job of these two that the sender may read. */
function jobCard(call: Call, parties: string[]): Said {
  const job = jobOf(call, 'fine', 'content');
  if (!parties.includes(job.userOpenid) || !mayRead(call, 'fine', job)) refuse('没有权限', 403);
  return { type: messageType.job, content: String(job.id), remarks: {} };
}

export const sockets = hearing({
  '/websocket/:openid': (call, _, line) => {
    const { sessionIds, fromOpenid, toOpenid } = ownSession(call);
    relay<ChatMessage>(call.records(chatMessages), line, {
      ...envelope(call, sessionIds, toOpenid),
      ...(call.number('type') === messageType.job ? jobCard(call, [fromOpenid, toOpenid]) : saidIn(call)),
      fromCid: '',
      toCid: '',
      chatClass: ONE_TO_ONE,
    });
  },
});
