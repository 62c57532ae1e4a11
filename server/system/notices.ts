// The notices in the accounts' message centres. The requests are handled in noticeCalls.ts.
import { accounts } from '../accounts';
import type { Call } from '../call';
import { kind, type Stored } from '../records';
import { sampleNotices } from '../samples/notices';
import { timeText } from '../time';

export interface Notice extends Stored {
  userOpenid: string;
  /** The student whom the text names. The notice is deleted with her account. */
  stuOpenid?: string;
  /** 2 system, 3 course, 4 live class, 5 study report, 6 planner, 7 essay, 8 job transfer, 9 contract. */
  type: number;
  msgTitle: string;
  msg: string;
  /** 1 unread, 2 read. */
  isRead: number;
  /** 0: deleted by the reader. */
  isShow: number;
  toPage: string;
  pageParam: { courseId: number; stuCode: string; ifFree: number } | null;
  createTime: string;
}

export const notices = kind<Notice>('notice', sampleNotices, [['userOpenid', 'isShow', 'isRead']]);

type Content = Pick<Notice, 'type' | 'msgTitle' | 'msg' | 'stuOpenid'> & { toPage?: string };

/** Puts an unread notice into an account's message centre. It does nothing if there is no such account. */
export function notify(call: Call, userOpenid: string, content: Content): void {
  if (!call.records(accounts).find({ userOpenid })) return;
  const unread = { isRead: 1, isShow: 1, toPage: '', pageParam: null, createTime: timeText(call.now) };
  call.records(notices).add({ ...unread, ...content, userOpenid });
}
