// The notices of the message centre.
import { calls } from '../call';
import { kind, type Stored } from '../records';
import { sampleNotices } from '../samples/notices';

export interface Notice extends Stored {
  userOpenid: string;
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

export const notices = kind<Notice>('notice', sampleNotices);

export default calls({
  'GET /api/system/msgCenter/getUnReadChatNum': (call) =>
    call.records(notices).where({ userOpenid: call.owner(), isRead: 1, isShow: 1 }).length,
});
