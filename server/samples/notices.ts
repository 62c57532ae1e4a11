// What waits in the message centre of the sample student.
import type { Notice } from '../system/notices';
import { timeText } from '../time';

const texts: [hoursAgo: number, type: number, msgTitle: string, msg: string, isRead: 1 | 2][] = [
  [200, 2, '系统通知', '欢迎来到Quorvi考研，先到“我的”里填写报考信息，首页会按你的专业推荐课程。', 2],
  [49, 6, '规划小助', '昨天的计划完成了 4 项，数列练习还差 10 题，今天补上吧。', 2],
  [26, 5, '学习报告', '上周共学习 9 小时 20 分，逻辑正确率提高了 6%。', 1],
  [2, 3, '课程提醒', '“数学公式 21 天打卡”更新了第 8 讲。', 1],
];

export const sampleNotices = (now: Date): Notice[] =>
  texts.map(([hoursAgo, type, msgTitle, msg, isRead], index) => ({
    id: index + 1,
    userOpenid: 'qrv100001',
    type,
    msgTitle,
    msg,
    isRead,
    isShow: 1,
    toPage: '',
    pageParam: type === 3 ? { courseId: 102, stuCode: '', ifFree: 0 } : null,
    createTime: timeText(new Date(now.getTime() - hoursAgo * 3_600_000)),
  }));
