// What waits in the message centres of the sample accounts: notices of every kind.
import type { Notice } from '../system/notices';
import { timeText } from '../time';

/**
 * The hours may be fractions: 0.2 puts a notice 12 minutes before now. What stands in the last
 * place overrides the defaults that sampleNotices fills in.
 */
type Sample = [
  hoursAgo: number,
  type: number,
  msgTitle: string,
  msg: string,
  isRead: 1 | 2,
  more?: Partial<Notice>,
];

const course = (courseId: number) => ({ pageParam: { courseId, stuCode: '', ifFree: 0 } });
/**
 * The stuCode is built from the course id, so live(103, 0) carries 'qrv103'; course above leaves
 * it empty.
 */
const live = (courseId: number, ifFree: 0 | 1) => ({
  pageParam: { courseId, stuCode: `qrv${courseId}`, ifFree },
});
/**
 * This and the next three go in the last place of a sample, where they replace the empty toPage. A
 * sample that needs more fields spreads one of them, as the notice with a stuOpenid does.
 */
const lookJobs = { toPage: '/pages/essayCorrect/lookJobs/lookJobs' };
const myCorrect = { toPage: '/pages/systemBg/myCorrect/myCorrect' };
const checkCorrect = { toPage: '/pages/systemBg/checkCorrect/checkCorrect' };
const transfers = { toPage: '/pages/systemBg/jobTransferRecord/jobTransferRecord' };

/**
 * Keyed by the userOpenid of the account that receives the notices. Each list runs from the oldest
 * to the newest, and since ids follow the position, a later notice of an account also has the
 * higher id.
 */
const samples: Record<string, Sample[]> = {
  qrv100001: [
    [9000, 2, '系统通知', '欢迎来到Quorvi考研，先到“我的”里填写报考信息，首页会按您的专业推荐课程。', 2],
    [340, 10, '订单通知', '“管综数学基础班”已开通，可在“我的课程”里开始学习。', 2],
    [338, 9, '合同签署通知', '“管综数学基础班”的课程服务协议已生成，请查看并签署。', 2],
    [200, 2, '系统通知', '练习中途退出不用担心：答案会留在手机里，下次进入可以接着做。', 2],
    [194, 5, '学习报告', '本周共完成 86 题，应用题进步最快，排列组合还需巩固。', 2],
    [98, 4, '直播提醒', '“假言命题一小时讲透”即将开始，点击进入直播间。', 2, live(103, 0)],
    [54, 3, '课程提醒', '“管综数学基础班”更新了数列一章的讲义。', 2, course(201)],
    [49, 6, '规划小助', '昨天的计划完成了 4 项，数列练习还差 10 题，今天补上吧。', 2],
    [28, 7, '作业通知', '您的论证有效性分析已批改完成，点击查看老师的点评。', 1, lookJobs],
    [26, 5, '学习报告', '上周共学习 9 小时 20 分，逻辑正确率提高了 6%。', 1],
    [2, 3, '课程提醒', '“数学公式 21 天打卡”更新了第 8 讲。', 1, course(102)],
    [0.6, 4, '直播提醒', '“论证推理：削弱题怎么选”今天开讲，逻辑基础班的同学可以参加。', 2, live(203, 1)],
    [0.2, 4, '直播提醒', '公开课“应用题三步走：设、列、验”即将开始，点击进入直播间。', 1, live(102, 0)],
  ],
  qrv100002: [
    [50, 8, '作业转让通知', '顾老师把许念安的一篇论说文转给了您，请及时批改。', 2, transfers],
    [20, 7, '作业审核通知', '您批改的陈一鸣的论说文已通过审核。', 1, myCorrect],
    [
      3,
      7,
      '作业通知',
      '林知夏提交了一篇论证有效性分析，请及时批改。',
      1,
      { ...myCorrect, stuOpenid: 'qrv100001' },
    ],
  ],
  qrv100003: [[22, 7, '作业批改完成通知', '周老师批改完了陈一鸣的论说文，请审核。', 1, checkCorrect]],
};

/**
 * The spread of more has to stay behind the defaults, or toPage and pageParam would be reset to
 * empty. Ids are given after the lists are joined, which keeps them unique across accounts: the
 * first account takes 1 to 13, the second begins at 14. A sample inserted in the middle shifts
 * every id after it.
 */
export const sampleNotices = (now: Date): Notice[] =>
  Object.entries(samples)
    .flatMap(([userOpenid, own]) =>
      own.map(([hoursAgo, type, msgTitle, msg, isRead, more]) => ({
        userOpenid,
        type,
        msgTitle,
        msg,
        isRead,
        isShow: 1,
        toPage: '',
        pageParam: null,
        createTime: timeText(new Date(now.getTime() - hoursAgo * 3_600_000)),
        ...more,
      })),
    )
    .map((notice, index) => ({ ...notice, id: index + 1 }));
