// How the journey reaches each page with real content. The ids and names are those of the samples at `sampleTime`.
import { administrator, teacher } from '../browser';

/**
 * An entry says who opens the page, how they get there and what proves that it has loaded. Here an
 * entry gives `args` or `via` or neither, not both. `via` can chain: the entry of downDetails
 * starts from downVideoList, which starts from classroomDetail with the id 201, so its path is
 * four taps there and then “1个视频”. A change to an early entry therefore reaches those that start
 * from it. `as` is written on each entry of a chain that needs it: tchSession names the teacher,
 * although messageList, where it starts, names nobody.
 */
export interface PageEntry {
  /** The phone number of the account that the page is for, or "guest". The default is the sample student. */
  as?: string;
  /** The arguments in the page's address. "{origin}" stands for the address of the service. */
  args?: Record<string, string | number | object>;
  /** For arguments that are whole records: the route of the entry to start from, and the controls to tap there. */
  via?: [route: string, ...buttons: (string | RegExp)[]];
  /** A text or an accessible name that the page has below its title bar, and only when its content has loaded. */
  shows: string | RegExp;
}

/** This student has not been through the supervisor's onboarding, and has no open chat with a tutor. */
const newcomer = '13800000005';

/**
 * The keys must match the app's routes exactly, because pageTable.test.ts compares both lists
 * after sorting: a new page needs an entry here, and a removed one must leave. The type is a plain
 * record, so the compiler doesn't notice a misspelt route in `via`. Names to tap are matched to
 * the sample data, counts included, as in “课后练习 已完成1/3”. A pattern serves where a part varies,
 * such as the “未读 ” that may stand before a chat's name. createOrder in the shop lists “立即购买”
 * twice because it takes two taps of that name.
 */
export const pageTable: Record<string, PageEntry> = {
  // The tabs, accounts and settings.
  '/pages/index/index': { shows: '管综备考第一课' },
  '/pages/essayCorrect/essayCorrect': { shows: '中文3次' },
  '/pages/messageList/messageList': { shows: '直播小助' },
  '/pages/practiceNew/practiceNew': { shows: '上次做到' },
  '/pages/my/my': { shows: '管综数学基础班' },
  '/pages/login/login': { as: 'guest', shows: '发送验证码' },
  '/pages/login/register/register': { as: 'guest', shows: '验证码' },
  '/pages/my/systemSet/systemSet': { shows: '退出登录' },
  '/pages/my/privacyAuthManage/privacyAuthManage': { shows: '相机' },
  '/pages/my/appFeedback/appFeedback': { shows: '提交' },
  '/pages/webview/webview': { args: { url: '/static/web/about.html' }, shows: '网页内容' },
  '/pages/appUpdate/appUpdate': {
    args: { obj: { edition_name: '2.1.0', describe: '练习记录更快打开。', edition_url: '/app.apk' } },
    shows: '2.1.0',
  },
  '/pages/infoDetails/infoDetails': { shows: '扫码添加小助理领取' },
  '/pages/courseIntro/courseIntro': { shows: '课程介绍' },
  '/pages/interactiveAreaUGC/interactiveAreaUGC': { shows: '拿到录取通知书' },

  // The planner and the early clock-in.
  '/pages/guihua/guihua': { shows: '数学强化课' },
  '/pages/taskMould/taskMould': { via: ['/pages/guihua/guihua', '新增任务'], shows: '三天找回状态' },
  '/pages/editTask/editTask': { via: ['/pages/taskMould/taskMould', '数学强化课'], shows: '预计持续时间' },
  '/pages/my/userDownExcel/userDownExcel': { shows: 'xlsx' },
  '/pages/userEarlyClock/userEarlyClock': { shows: '230' },
  '/pages/pointsRank/pointsRank': { shows: '林知夏' },

  // Practice for the initial exam, and its error books.
  '/pages/practice/answerQue/answerQue': {
    args: {
      queinfo: { courseType: '管理类联考', subject: '数学', chapter: '数列', queTypeId: 41, pageSize: 5 },
    },
    shows: '题目ID',
  },
  '/pages/practice/answerOldQue/answerOldQue': {
    via: ['/pages/practiceNew/practiceNew', '经综数学', /^线性代数 掌握程度/],
    shows: '题目ID',
  },
  '/pages/practice/doQueRecord/doQueRecord': { shows: '假设、解释与评价' },
  '/pages/practice/practiceReport/practiceReport': { args: { id: 68 }, shows: '论证的假设' },
  '/pages/practice/practiceReport/queAnalysis/queAnalysis': {
    args: { recordId: 68, type: 'all', queIndex: 0 },
    shows: '正确答案',
  },
  '/pages/practice/queFeedback/queFeedback': { args: { id: 320056, subject: '新逻辑' }, shows: '提交' },
  '/pages/practice/searchQue/searchQue': { shows: '输入关键字' },
  '/pages/practice/practiceRank/practiceRank': { shows: '林知夏' },
  '/pages/practice/studyData/studyData': { shows: '26.1%' },
  '/pages/errorBook/errorBook': { shows: '320058' },
  '/pages/errorBook/answerNewQue/answerNewQue': {
    via: ['/pages/errorBook/errorBook', '顺序练习'],
    shows: '题目ID',
  },
  '/pages/errorBook/answerQue/answerQue': {
    via: ['/pages/errorBook/errorBook', '经综数学', '顺序练习'],
    shows: '题目ID',
  },
  '/pages/queCollect/queCollect': { shows: '320042' },
  '/pages/userErrorQueList/userErrorQueList': { shows: '如果明天不下雨' },
  '/pages/userErrorQueList/answerQue/answerQue': {
    via: ['/pages/userErrorQueList/userErrorQueList', /^练习模式/],
    shows: '如果明天不下雨',
  },
  '/pages/userInputQue/camera/camera': { shows: '相册' },
  '/pages/userInputQue/TopicSegmentation/TopicSegmentation': {
    via: ['/pages/userInputQue/camera/camera', /^拍照$/],
    shows: '第1题',
  },
  '/pages/userInputQue/editQue/editQue': {
    via: ['/pages/userInputQue/TopicSegmentation/TopicSegmentation', '第1题', '录入题目(1)'],
    shows: '保存到错题本',
  },
  '/pages/userInputQue/InputHistory/InputHistory': { shows: '如果明天不下雨' },
  '/pages/userInputQue/queDetails/queDetails': { args: { queId: 2 }, shows: '如果明天不下雨' },

  // Practice for the interview and the certificates.
  '/pages/practiceReexamine/answerQue/answerQue': {
    args: {
      queinfo: { classify: '考研复试', subject: '审计', chapter: '审计报告', queTypeId: 43, pageSize: 5 },
    },
    shows: '题目ID',
  },
  '/pages/practiceReexamine/answerQueKz/answerQueKz': {
    via: ['/pages/practiceNew/practiceNew', '考试类别', '初级会计', /^负债 掌握程度/],
    shows: '题目ID',
  },
  '/pages/practiceReexamine/answerSheet/answerSheet': {
    args: { queinfo: { queType: '章节练习', subject: '财务会计', chapter: '存货与长期资产' } },
    shows: '单选题',
  },
  '/pages/practiceReexamine/doQueRecord/doQueRecord': {
    args: { selType: '考研复试' },
    shows: '存货与长期资产',
  },
  '/pages/practiceReexamine/practiceReport/practiceReport': { args: { id: 58 }, shows: '66.7' },
  '/pages/practiceReexamine/queAnalysis/queAnalysis': {
    via: ['/pages/practiceReexamine/practiceReport/practiceReport', '错题解析'],
    shows: '外购存货的成本',
  },
  '/pages/practiceReexamine/collectQueList/collectQueList': {
    args: { selType: '考研复试' },
    shows: '试述会计信息',
  },
  '/pages/practiceReexamine/errorQueList/errorQueList': {
    args: { selType: '考研复试' },
    shows: '外购存货的成本',
  },
  '/pages/practiceReexamine/queDetail/queDetail': {
    via: ['/pages/practiceReexamine/collectQueList/collectQueList', '试述会计信息'],
    shows: '参考答案',
  },
  '/pages/practiceReexamine/answerQueOne/answerQueOne': {
    via: ['/pages/practiceReexamine/errorQueList/errorQueList', '练习题目'],
    shows: '题目ID',
  },
  '/pages/practiceReexamine/schoolQueList/schoolQueList': {
    args: { selType: '考研复试' },
    shows: '江澜财经大学',
  },
  '/pages/practiceReexamine/schoolQueList/answerQue/answerQue': {
    via: ['/pages/practiceReexamine/schoolQueList/schoolQueList', '开始练习：江澜财经大学2025'],
    shows: '题目ID',
  },
  '/pages/practiceReexamine/videoPlayBack/videoPlayBack': {
    args: { videoUrl: '"{origin}/static/sample/lesson.mp4"' },
    shows: '视频画面',
  },

  // Mock exams and past papers.
  '/pages/examList/examList': { shows: '管综阶段测试第51场' },
  '/pages/examList/examDetails/examDetails': {
    via: ['/pages/examList/examList', /^管综阶段测试第51场/],
    shows: '135分',
  },
  '/pages/examList/examSubscribe/examSubscribe': {
    via: ['/pages/examList/examList', /^管综数学周测第52场/],
    shows: '75分',
  },
  '/pages/examList/answerPaper/answerPaper': {
    via: ['/pages/examList/examDetails/examDetails', '在线考试'],
    shows: '题目ID',
  },
  '/pages/examList/answerSheet/answerSheet': {
    via: ['/pages/examList/examList', /^管综全真模考第52场/, '快速涂卡'],
    shows: '第1题，选项A',
  },
  '/pages/examList/easyErrorQue/easyErrorQue': {
    via: ['/pages/examList/examList', '真假推理'],
    shows: '题目ID',
  },
  '/pages/examList/trueQueExamList/trueQueExamList': { shows: '2025年管综逻辑真题' },
  '/pages/examList/trueQueExamList/answerQue/answerQue': {
    args: { timuType: '2025年管综逻辑真题', subject: 'gzLogicActual' },
    shows: '题目ID',
  },
  '/pages/examRecord/examRecord': { shows: '管综全真模考第51场' },
  '/pages/examRecord/paperDetail/paperDetail': { args: { id: 7 }, shows: '管综全真模考第51场' },
  '/pages/examRecord/answerDetails/answerDetails': {
    via: ['/pages/examRecord/paperDetail/paperDetail', '第2题'],
    shows: '正确答案',
  },
  '/pages/examRecord/trueExamParse/trueExamParse': {
    via: ['/pages/examRecord/examRecord', '2022年管综逻辑真题', '第2题'],
    shows: '正确答案',
  },
  '/pages/examRecord/paperReportKz/paperReportKz': { args: { id: 8 }, shows: '作答数据统计' },
  '/pages/examRecord/answerDetailsKz/answerDetailsKz': {
    via: ['/pages/examRecord/paperReportKz/paperReportKz', '全部解析'],
    shows: '题目ID',
  },
  '/pages/examRecord/examRank/examRank': {
    args: { paperId: 1541, paperName: '管综全真模考第51场' },
    shows: '陈雨桐',
  },

  // Courses.
  '/pages/teach/courseList/courseList': { shows: '管综数学真题精讲' },
  '/pages/teach/liveList/liveList': { shows: '应用题三步走' },
  '/pages/teach/benefitCourseList/benefitCourseList': { shows: '管综备考第一课' },
  '/pages/teach/courseDetails/courseDetails': { args: { id: 202 }, shows: '1822' },
  '/pages/teach/courseMultipleDetail/courseMultipleDetail': { args: { id: 155 }, shows: '四科全程' },
  '/pages/teach/courseCreateOrder/courseCreateOrder': {
    via: ['/pages/teach/courseDetails/courseDetails', '立即报名'],
    shows: '微信支付',
  },
  '/pages/teach/myCourse/myCourse': { shows: '管综数学基础班' },
  '/pages/teach/classroomDetail/classroomDetail': { args: { id: 201 }, shows: '整除与余数' },
  '/pages/teach/videoPlayer/videoPlayer': {
    via: ['/pages/teach/classroomDetail/classroomDetail', /^质数与合数 视频课/],
    shows: '播放器',
  },
  '/pages/teach/videoWebView/videoWebView': { args: { params: 'video-201-0-0-1' }, shows: '课程视频' },
  '/pages/teach/answerQue/answerQue': {
    via: ['/pages/teach/classroomDetail/classroomDetail', '课后练习 已完成1/3'],
    shows: '题目ID',
  },
  '/pages/teach/answerQueFs/answerQueFs': {
    via: ['/pages/teach/myCourse/myCourse', /^会计专硕复试专业课/, '课后练习 已完成0/4'],
    shows: '题目ID',
  },
  '/pages/teach/answerQueKz/answerQueKz': {
    via: ['/pages/teach/myCourse/myCourse', /^初级会计实务全程班/, '课后练习 已完成0/3'],
    shows: '题目ID',
  },
  '/pages/teach/downVideoList/downVideoList': {
    via: [
      '/pages/teach/classroomDetail/classroomDetail',
      '下载课程',
      /公约数与公倍数.*下载/,
      /关闭正在下载/,
      '我的下载',
    ],
    shows: '1个视频',
  },
  '/pages/teach/downVideoList/downDetails/downDetails': {
    via: ['/pages/teach/downVideoList/downVideoList', '1个视频'],
    shows: '公约数与公倍数',
  },

  // The shop, orders and contracts.
  '/pages/shopList/shopList': { shows: '管综数学考点精讲' },
  '/pages/shopList/shopDetail/shopDetail': { args: { id: 1 }, shows: '武汉仓' },
  '/pages/shopList/createOrder/createOrder': {
    via: ['/pages/shopList/shopDetail/shopDetail', '立即购买', '立即购买'],
    shows: '梅园',
  },
  '/pages/shopList/myAddress/myAddress': { args: { paths: 1 }, shows: '梅园' },
  '/pages/orderList/orderList': { shows: '管综数学考点精讲' },
  '/pages/orderList/orderDetail/orderDetail': { args: { orderId: 8 }, shows: '核心词汇卡' },
  '/pages/orderList/orderPtDetail/orderPtDetail': {
    via: ['/pages/orderList/orderList', /^拼团 模拟 6 套卷/],
    shows: '管综冲刺模拟 6 套卷',
  },
  '/pages/orderList/applyAfterSales/applyAfterSales': {
    via: ['/pages/orderList/orderDetail/orderDetail', '申请售后', '不想要了'],
    shows: '高频 800 词卡',
  },
  '/pages/orderList/returnOrderDetail/returnOrderDetail': {
    args: { orderId: 19 },
    shows: '管综数学考点精讲',
  },
  '/pages/contract/myContract/myContract': { shows: '全年督学计划' },
  '/pages/contract/sign/sign': {
    via: ['/pages/contract/myContract/myContract', '复试模拟面试'],
    shows: '合同详情',
  },
  '/pages/contract/signature/signature': { args: { fieldId: 'signature-1' }, shows: '签名框' },

  // The student's essays.
  '/pages/essayCorrect/lookJobs/lookJobs': { shows: '实体书店必将消失吗' },
  '/pages/essayCorrect/jobDetail/jobDetail': { args: { id: 2, role: 'stu' }, shows: '早一步，稳一步' },
  '/pages/essayCorrect/jobSimpleDetail/jobSimpleDetail': {
    args: { id: 1, role: 'stu' },
    shows: '早一步，稳一步',
  },
  '/pages/essayCorrect/editEssay/editEssay': { args: { id: 2 }, shows: '备注' },
  '/pages/essayCorrect/downJobPic/downJobPic': { args: { id: 2 }, shows: '早一步，稳一步' },

  // Chats, tutors and AI answers.
  '/pages/allSessions/allSessions': { as: teacher, shows: '林知夏' },
  '/pages/allSessions/createSession/createSession': { shows: '输入对方的用户ID' },
  '/pages/allSessions/userChats/userChats': {
    via: ['/pages/messageList/messageList', /^(未读 )?批改老师@顾老师/],
    shows: '先把逻辑学扎实',
  },
  '/pages/AIQue/aiIntro/aiIntro': { shows: '周卡' },
  '/pages/AIQue/createOrder/createOrder': {
    via: ['/pages/AIQue/aiIntro/aiIntro', '立即开通'],
    shows: '梅园',
  },
  '/pages/AIQue/camera/camera': { as: newcomer, shows: '相册' },
  '/pages/AIQue/croppingPhoto/croppingPhoto': {
    as: newcomer,
    via: ['/pages/AIQue/camera/camera', /^拍照$/],
    shows: '框住要保留的部分',
  },
  '/pages/AIQue/index/index': {
    as: newcomer,
    via: ['/pages/AIQue/croppingPhoto/croppingPhoto', '确定'],
    shows: '本地示例解答',
  },
  '/pages/AIQue/chatHistory/chatHistory': { shows: '韦达定理' },
  '/pages/AIQue/chatDetailHistory/chatDetailHistory': {
    via: ['/pages/AIQue/chatHistory/chatHistory', /^韦达定理/],
    shows: '韦达定理',
  },
  '/pages/AIQue/stuChat/stuChat': {
    via: ['/pages/messageList/messageList', /^(未读 )?答疑老师@周老师/],
    shows: '下标和相等',
  },
  '/pages/AIQue/tchSession/tchSession': {
    as: teacher,
    via: ['/pages/messageList/messageList', '在线答疑'],
    shows: '工程问题',
  },
  '/pages/AIQue/tchChat/tchChat': {
    as: teacher,
    via: ['/pages/AIQue/tchSession/tchSession', '工程问题'],
    shows: '工程问题',
  },
  '/pages/mathGpt/mathAiInfro': { shows: '今日剩余对话次数' },
  '/pages/mathGpt/mathGpt': { via: ['/pages/mathGpt/mathAiInfro', '去聊天'], shows: '本地示例解答' },
  '/pages/mathGpt/chatFeedback/chatFeedback': { shows: '提交' },
  '/pages/mathGpt/chatHistory/chatHistory': { shows: '求函数的定义域' },

  // The study supervisor.
  '/pages/AILearningAssistant/intro/intro': { shows: '督学' },
  '/pages/AILearningAssistant/index/index': { as: newcomer, shows: '进入答题' },
  '/pages/AILearningAssistant/dailyPreparationPlan/dailyPreparationPlan': { shows: '名师课堂' },
  '/pages/AILearningAssistant/answerQue/answerQue': {
    via: ['/pages/AILearningAssistant/dailyPreparationPlan/dailyPreparationPlan', '数学个性刷题'],
    shows: '题目ID',
  },
  '/pages/AILearningAssistant/specialPracticeList/specialPracticeList': {
    via: ['/pages/AILearningAssistant/dailyPreparationPlan/dailyPreparationPlan', '数学专项提升'],
    shows: '天前学习',
  },
  '/pages/AILearningAssistant/pomodoroTimer/pomodoroTimer': {
    via: ['/pages/AILearningAssistant/dailyPreparationPlan/dailyPreparationPlan', '综合笔记整理'],
    shows: '持续时间',
  },
  '/pages/AILearningAssistant/AIChat/AIChat': { shows: '有什么可以帮你的吗' },
  '/pages/AILearningAssistant/courseVideoList/courseVideoList': { shows: '学习进度' },
  '/pages/AILearningAssistant/errorQueList/errorQueList': { shows: '在某个读书小组里' },
  '/pages/AILearningAssistant/knowGraph/knowGraph': { shows: '整除与余数' },
  '/pages/AILearningAssistant/knowReviewList/knowReviewList': { shows: '公约数与公倍数' },
  '/pages/AILearningAssistant/knowReview/knowReview': {
    via: ['/pages/AILearningAssistant/knowReviewList/knowReviewList', '公约数与公倍数'],
    shows: '341',
  },
  '/pages/AILearningAssistant/rankingList/rankingList': { shows: '会计人阿宁' },
  '/pages/AILearningAssistant/studyCheckIn/studyCheckIn': { shows: '已打卡' },
  '/pages/AILearningAssistant/studyPlan/studyPlan': { shows: 'B阶段安排了' },
  '/pages/AILearningAssistant/studySet/studySet': { shows: '高强度' },

  // The teachers' essay desk.
  '/pages/systemBg/systemBg': { as: teacher, shows: '周老师' },
  '/pages/systemBg/myCorrect/myCorrect': { as: teacher, shows: '实体书店必将消失吗' },
  '/pages/systemBg/myCorrect/onlineCorrect/onlineCorrect': { as: teacher, args: { id: 7 }, shows: '加粗' },
  '/pages/systemBg/myCorrect/onlineSimpleCorrect/onlineSimpleCorrect': {
    as: teacher,
    args: { id: 5 },
    shows: '加粗',
  },
  '/pages/systemBg/onlineOrder/onlineOrder': { as: teacher, shows: '请多指点结构' },
  '/pages/systemBg/onlineSimpleOrder/onlineSimpleOrder': { as: teacher, shows: '作业ID' },
  '/pages/systemBg/jobTransference/jobTransference': { as: teacher, shows: '作业ID' },
  '/pages/systemBg/jobTransferRecord/jobTransferRecord': { as: teacher, shows: '作业ID' },
  '/pages/systemBg/jobsPay/jobsPay': { as: teacher, shows: '可提现金额' },
  '/pages/systemBg/VantorAICorrect/VantorAICorrect': { as: teacher, shows: 'AI批改' },
  '/pages/systemBg/VantorAICorrect/jobList/jobList': { as: teacher, shows: '早一步，稳一步' },
  '/pages/systemBg/VantorAICorrect/jobDetails/jobDetails': {
    as: teacher,
    via: ['/pages/systemBg/VantorAICorrect/jobList/jobList', '早一步，稳一步'],
    shows: '早一步，稳一步',
  },
  '/pages/systemBg/fuShiQueCheck/fuShiQueCheck': { as: teacher, shows: '410001' },
  '/pages/systemBg/userData/userData': { as: teacher, shows: '管综全真模考第51场' },

  // The back office.
  '/pages/systemBg/checkCorrect/checkCorrect': { as: administrator, shows: '批改人：周老师' },
  '/pages/systemBg/checkCorrect/correctMsg/correctMsg': {
    as: administrator,
    args: { id: 6 },
    shows: '审核通过',
  },
  '/pages/systemBg/checkCorrect/correctSimpleMsg/correctSimpleMsg': {
    as: administrator,
    args: { id: 4 },
    shows: '审核通过',
  },
  '/pages/systemBg/correctAuth/correctAuth': { as: administrator, shows: '13800000121' },
  '/pages/systemBg/correctSpecifyTch/correctSpecifyTch': { as: administrator, shows: '作业ID' },
  '/pages/systemBg/lookJobList/lookJobList': { as: administrator, shows: '作业ID' },
  '/pages/systemBg/earlyClock/earlyClock': { as: administrator, shows: '林知夏' },
  '/pages/systemBg/queCheck/queCheck': { as: administrator, shows: '310001' },
  '/pages/systemBg/examList/examList': { as: administrator, shows: '管综全真模考第51场' },
  '/pages/examRecord/examAnalysis/examAnalysis': {
    as: administrator,
    args: { paperId: 1541, totalScore: 200 },
    shows: '选择题正确率',
  },
  '/pages/systemBg/examUserRecord/examUserRecord': { as: administrator, shows: '管综逻辑周测第50场' },
  '/pages/systemBg/courseCheck/courseCheck': { as: administrator, shows: '初级会计实务全程班' },
  '/pages/systemBg/guessScoreData/guessScoreData': { as: administrator, shows: '海棠商学院' },
  '/pages/systemBg/userMonitor/userMonitor': { as: administrator, shows: '每日新增用户数量' },
  '/pages/systemBg/AIAnswerQueAuth/AIAnswerQueAuth': { as: administrator, shows: '13800000112' },
  '/pages/systemBg/AISupervisorUser/AISupervisorUser': { as: administrator, shows: '13800000124' },
};
