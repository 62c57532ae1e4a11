// Valid arguments for every request, so that rights.test.ts can send each one to the service with its samples. An argument
// names the sample student's data, or a member of staff's. A request that is not listed here needs only the defaults.
import { paperOf } from './catalogue/exams/papers';

/**
 * What an argument may be. Object covers nested records, lists and files alike, and sampleRequest
 * tells them apart at run time: a File under the name file goes out as a form, while other objects
 * become JSON text. Booleans, null and undefined are not admitted, which is why flags in the table
 * are written as numbers or as text, such as ifUse: 'false'.
 */
type Value = string | number | object;
/**
 * Arguments by name. The record type promises a value for whatever name is looked up, but at run
 * time a name that was not given yields undefined. sampleRequest relies on inAddress to fill that
 * gap when it builds a path.
 */
type Arguments = Record<string, Value>;

/**
 * The openid of the first account in samples/accounts.ts, a student (userType 4). The defaults
 * send it under six names, so a request that says nothing else concerns this student's own data,
 * whichever of those names its route reads.
 */
const student = 'qrv100001';
/**
 * The openid of the second sample account, which has userType 3 and so holds the correcting and
 * teaching keys of server/roles.ts. The defaults have no tchOpenid, so an entry whose route needs
 * that name must give it. Such a request still carries the student as userOpenid, unless the entry
 * replaces that too.
 */
const teacher = 'qrv100002';

/** They are sent with every request, and with every entry of a list. */
const defaults: Arguments = {
  userOpenid: student,
  stuOpenid: student,
  fromOpenid: student,
  recordOpenid: student,
  openid: student,
  userName: student,
  id: 1,
  page: 1,
  size: 10,
  subject: '数学',
  courseId: 201,
  queId: 310001,
  paperId: 1121,
  orderSn: '202603082124004544',
};

/**
 * The opening bytes of a PNG file, from its signature into the IHDR chunk, with no pixel data
 * after them. It serves where the start of the file is looked at, but it cannot be drawn as an
 * image. The latin1 encoding matters: it writes one byte for each character, whereas the default
 * UTF-8 would turn \x89 into two bytes and spoil the signature. No type option is passed, so the
 * type of the File is empty and only its name ends in .png.
 */
const picture = new File(
  [Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x01\0\0\0\x01\0', 'latin1')],
  'photo.png',
);
/**
 * Just the three letters with which an ID3v2 tag opens at the head of an MP3 file, with no sound
 * behind them. Like the picture, it has an empty type, and only its name and first bytes tell what
 * kind of file it is.
 */
const recording = new File(['ID3'], 'speech.mp3');
/**
 * A picture as a piece of HTML, not as a File, so it travels inside the JSON body like other text.
 * Both addJobReduceNum entries send it as apprTitleImg. The text starts with a zero-width space,
 * written as an escape because the character itself would be invisible here. A check that expects
 * the text to begin with the tag would therefore not match it.
 */
const essayPicture =
  "\u200b<img src='/static/sample/answer-sheet.svg' alt='' width='500' height='auto' /> <br/>";

/** The arguments that a request needs besides the defaults. An array is sent as a list. */
const sampleArguments: Record<string, Arguments | Arguments[]> = {
  'POST /exam/api/exam/aiAnswerQueAuth/addAuth': { handleOpenid: 'system' },
  'GET /exam/api/exam/aiAnswerQueTeacher/getByOpenid/:userOpenid': { userOpenid: teacher },
  'POST /exam/api/exam/aiAnswerAueChatSession/add': { toOpenid: 'ruvere' },
  'POST /exam/api/exam/aiAnswerAueChatSession/addSession': { toOpenid: teacher, isTopic: 'topic-1' },
  'GET /exam/api/exam/aiAnswerAueChatSession/getByFromAndIsTopic': { isTopic: 'topic-1' },
  'POST /exam/api/exam/aiAnswerQueChatDetail/add': {
    sessionIds: 'answer-2',
    fromOpenid: 'qrv100006',
    createTimer: 6,
  },
  'GET /exam/api/exam/aiAnswerQueChatDetail/pageByIds/:page/:size': { sessionIds: 'answer-1' },
  'POST /exam/api/exam/aiAnswerQueChatDetail/updateById': { id: 232, ifRight: 1 },
  'POST /exam/api/exam/aiAnswerQueChatDetail/updateBatchById': [{}],
  'POST /exam/api/exam/aiAnswerAueFeedback/add': { sessionIds: 'tutored-4', score: 5 },
  'GET /exam/api/exam/aiAnswerQueChatDetail/revokes': { sessionIds: 'tutored-4' },
  'POST /exam/api/exam/aiAnswerAueChatSession/updateById': { endChat: 1 },
  'POST /exam/api/exam/aiAnswerAueChatSession/pageByTchFrom/:page/:size': { fromOpenid: teacher },
  'GET /exam/api/exam/aiAnswerAueChatSession/getListByFromAndToOpenId': {
    fromOpenid: teacher,
    toOpenid: '13800000101qrv',
  },
  'GET /exam/api/exam/aiAnswerQueTeacher/getByOpenidAndSubject': { userOpenid: teacher },
  'GET /exam/api/exam/aiAnswerQueTeacher/getTchByOpenid/:openid': { openid: teacher },
  'GET /exam/api/exam/aiAnswerQueTeacher/updateResByUserOpenid': { tchOpenid: teacher },
  'GET /exam/api/exam/pointsKnowledgeLink/getBySubjectAndExamPoints': {
    subject: '逻辑',
    examPoints: '常见谬误',
  },
  'POST /exam/api/exam/queComments/add': { content: '谢谢' },
  'POST /exam/api/exam/link/getExerciseQueList': { queList: [{ queId: 320069 }] },
  'POST /exam/api/exam/link/getExerciseFsOrKzQueList': { queList: [{ queId: 450002 }] },
  'GET /exam/api/exam/queSelectLogic/getQueById': { queId: 320001 },
  'GET /exam/api/exam/queSelectLogic/getById/:queId': { queId: 320034 },
  'POST /exam/api/exam/queSelectLogic/pageByItems/:page/:size': { queId: 320001 },
  'GET /exam/api/exam/queSelect/getQueById': { queId: 330001 },
  'GET /exam/api/exam/queSelect/getById/:queId': { queId: 330002 },
  'POST /exam/api/exam/queSelect/pageByItems/:page/:size': { queId: 330001 },
  'GET /exam/api/exam/queSelectLogicNew/getById/:queId': { queId: 320001 },
  'POST /exam/api/exam/queFeedback/add': { fkReason: '有误', fkRemark: '选项重复' },
  'POST /exam/api/exam/userPracticeError/updateErrorQueList': [{}],
  'POST /exam/api/exam/userError/updateErrorQueList': [{}],
  'POST /exam/api/exam/queSelectUserPhotoInput/addBatch': [
    { question: '甲', rightAnswer: 'A', chapter: '形式逻辑' },
  ],
  'POST /exam/api/exam/queSelectUserPhotoInput/updateById': {
    question: '甲',
    rightAnswer: 'A',
    chapter: '形式逻辑',
  },
  'GET /exam/api/exam/queType/getByIds': { ids: '[17,18]' },
  'POST /exam/api/exam/paper/recognizeEduPaperCutUploadImg': { file: picture },
  'POST /exam/api/essay/correctUser/add': { userOpenid: teacher },
  'GET /exam/api/essay/correctConfig/getById/:id': { id: 10 },
  'GET /exam/api/essay/correctLimit/getById/:id': { id: 2 },
  'GET /exam/api/essay/correctLimitLink/getByLimitId/:id': { id: 2 },
  'POST /exam/api/essay/correctLimit/pageTchFineAndSimpleJob': { tchOpenid: teacher },
  'POST /exam/api/essay/correctLimit/addJobReduceNum': {
    apprType: '英语二',
    sysYear: '2025年真题',
    sysType: '论说文',
    tchOpenid: teacher,
    apprContext: '更正',
    apprTitleImg: essayPicture,
  },
  'POST /exam/api/essay/simpleCorrect/addJobReduceNum': {
    apprType: '199北京',
    sysYear: '2025年真题',
    sysType: '论说文',
    followTch: '周老师',
    apprTitleImg: essayPicture,
  },
  'GET /exam/api/essay/simpleCorrect/revokeUserJobById/:id': { id: 6 },
  'POST /exam/api/essay/correctLimit/updateByIdNew': { id: 14 },
  'POST /exam/api/essay/simpleCorrect/updateByIdNew': { id: 12 },
  'POST /exam/api/essay/correctLimit/updateAndAddLink': { id: 6, apprUpNum: 1 },
  'POST /exam/api/essay/correctLimit/updateById': { id: 6, isApproved: 1, isChecked: 1, apprUpNum: 1 },
  'POST /exam/api/essay/simpleCorrect/updateById': { id: 4, apprUpNum: 1, isApproved: 2, isChecked: 2 },
  'GET /exam/api/essay/correctLimit/getTchOneCorrectJob': { tchOpenid: teacher },
  'POST /exam/api/essay/correctLimit/grabWrok': { id: 2 },
  'POST /exam/api/essay/correctLimit/grabOverTimeWork': { id: 7 },
  'GET /exam/api/essay/correctLimit/getCheckedSettleWorkNums': { tchOpenid: teacher },
  'GET /exam/api/essay/correctPay/pageByUserOpenid/:page/:size': { userOpenid: teacher },
  'POST /exam/api/essay/correctPay/addAndPayLimit': {
    userOpenid: teacher,
    chineseNum: 2,
    simpleNum: 3,
    englishNum: 2,
    englishBigNum: 1,
    englishSmallNum: 1,
    price: 83,
    alipayName: '周明',
    alipayAccount: 'zhou@example.com',
  },
  'GET /exam/api/essay/correctLimit/createLimitApprovalPDF': { id: 2 },
  'GET /exam/api/essay/teacher/getCorTchRank': { tchOpenid: teacher },
  'GET /exam/api/essay/correctEvaluate/getJobWarningNum': { tchOpenid: teacher },
  'GET /exam/api/essay/teacher/getByOpenid/:tchOpenid': { tchOpenid: teacher },
  'GET /exam/api/essay/teacher/updateTchAvatarByOpenid': {
    tchOpenid: teacher,
    avatar: '/static/sample/avatar-1.svg',
  },
  'POST /exam/api/essay/correctEvaluate/add': { jobId: 3, profIndex: 5, resIndex: 2 },
  'POST /exam/api/essay/correctJobTransferRecord/add': {
    jobId: 5,
    fromOpenid: teacher,
    toOpenid: 'qrv100006',
  },
  'GET /exam/api/essay/correctJobTransferRecord/receiveJobTransferById': { id: 2 },
  'POST /exam/api/essay/correctJobTransferRecord/pageByItems/:page/:size': { toOpenid: teacher },
  'POST /exam/api/essay/gpt/add': { userOpenid: teacher, apprContext: '文章' },
  'GET /exam/api/essay/gpt/pageByOpenid/:page/:size': { userOpenid: teacher },
  'GET /exam/api/exam/paper/getKzExamQueListById': { paperId: 900005 },
  'POST /exam/api/exam/appt/add': { paperId: 1142 },
  'GET /exam/papers/:id/:name': { id: 1132, name: 'paper.pdf' },
  'POST /exam/api/exam/paperAnswer/submit': {
    paperId: 1132,
    version: 1,
    answers: (paperOf(1132)?.questions ?? []).map(({ key }) => ({ key })),
  },
  'GET /exam/api/exam/userTest/getPaperUserData': { testId: 4 },
  'GET /exam/api/essay/correctConfig/getTrueTestByUserOpenidAndSubject': { subject: 'gzLogicActual' },
  'GET /exam/api/exam/queSelectMath/getByTimuTypePage/:page/:size': { timuType: '2026年管综数学真题' },
  'GET /exam/api/exam/queSelectLogic/getByTimuTypePage/:page/:size': { timuType: '2026年经综逻辑与写作真题' },
  'GET /exam/api/exam/link/getExamTrueQueListRandom': { timuType: '2026年管综数学真题' },
  'GET /exam/api/exam/queWriteLogic/getById/:id': { id: 390001 },
  'POST /exam/api/exam/userChapData/updateRecordBatch': [{}],
  'GET /exam/api/exam/userTest/getStuTestData': { userOpenid: 'qrv100004', paperName: '管综逻辑' },
  'POST /exam/api/exam/userChapRecord/resetSectionRecord': { queTypeId: 32 },
  'POST /exam/api/exam/userFuShiChapRecord/resetNum': { queTypeId: 41 },
  'POST /exam/api/exam/queSelect/brushQueApp': { subject: '逻辑', chapter: '形式逻辑' },
  'POST /exam/api/exam/practice/submit': { answers: [{ queId: 330002, userAnswer: 'A' }] },
  'POST /exam/api/exam/queSelectLogic/updateById': { id: 320015, answerNum: 527 },
  'POST /exam/api/exam/queSelectMath/updateById': { id: 310001, oneCheck: 2 },
  'POST /exam/api/exam/queSelect/updateAccOfRightQue': { id: 330002, answerNum: 311 },
  'POST /exam/api/exam/queSelect/updateAccOfErrorQue': { id: 330002, answerNum: 311 },
  'POST /exam/api/exam/queSelectReexamination/scanQrCodeGetQue': { subject: '财务会计' },
  'POST /exam/api/exam/userFuShiPracticeError/answerAddBatch': [{ queId: 450002 }],
  'POST /exam/api/exam/userFuShiPracticeCollect/updateCollectQue': [{ queId: 450002 }],
  'GET /exam/api/exam/userFuShiPracticeError/removeByQueId': { queId: 410002 },
  'POST /exam/api/exam/userFuShiPracticeCollect/collectAdd': { queId: 410001 },
  'POST /exam/api/exam/userFuShiPracticeError/quePage/:page/:size': { subject: '审计' },
  'POST /exam/api/exam/userFuShiPracticeError/getAllQueIdsByItems': { subject: '财务会计' },
  'POST /exam/api/exam/userFuShiPracticeCollect/quePage/:page/:size': { subject: '财务会计' },
  'POST /exam/api/exam/userFuShiPracticeCollect/getAllQueIdsByItems': { subject: '初级实务' },
  'POST /exam/api/exam/queSelectReexamination/getQueByIdList': { queIdList: [{ queId: 450002 }] },
  'POST /exam/api/exam/queSelectReexamination/pageApp/:pageSize': { subject: '审计', chapter: '审计报告' },
  'POST /exam/api/exam/queSelectReexamination/pageAppKz/:pageSize': { subject: '初级实务', chapter: '概述' },
  'POST /exam/api/exam/userFuShiChapRecord/saveBrushQueData': {
    userDoqueRecordReexaminationDao: { userOpenid: student, userAns: [{ queId: 450001, userAnswer: 'B' }] },
  },
  'GET /exam/api/exam/userDoqueFuShiRecord/pageItems/:page/:size': { classify: '考研复试' },
  'GET /exam/api/exam/userDoqueFuShiRecord/getById/:id': { id: 2 },
  'GET /exam/api/exam/queSelectReexamination/getQueListByDoQueId': { doQueId: 2 },
  'GET /exam/api/exam/queSelectReexamination/getQueById': { queId: 410006 },
  'GET /exam/api/exam/paperExaminationSchoolQue/queryAllQuesByItems': {
    year: 2025,
    school: '中级财务管理',
    classify: '中级会计',
  },
  'POST /exam/api/exam/userDoqueFuShiRecord/addSchoolExamRecord': { schoolExamId: 11 },
  'POST /exam/api/exam/userDoqueFuShiRecord/saveBrushSchoolExamData': {
    userDoqueRecordReexaminationDao: {
      userOpenid: student,
      schoolExamId: 11,
      userAns: [480001, 480005, 480003, 480002, 480004].map((queId) => ({ queId, userAnswer: 'A' })),
    },
  },
  'GET /exam/api/exam/studyData/overview': { classify: '考研初试' },
  'GET /exam/api/exam/studyRecord/getByStudyDate': { studyDate: '2026-03-09' },
  'POST /exam/api/AiSupervisorQue/getAiSupervisorPracticeQuestions': { sort: 2 },
  'POST /exam/api/AiSupervisorQue/submitAiSupervisorQueAnswers': {
    taskTag: '35-2',
    answers: [310033, 310034, 310035, 310025, 310026].map((queId) => ({ queId, userAnswer: 'A' })),
  },
  'POST /exam/api/AiSupervisorQue/submitAiQueAnswers': { answers: [{ queId: 310002, userAnswer: 'A' }] },

  'POST /plan/api/plan/punchClock/add': { tipTime: '06:30' },
  'PUT /plan/api/plan/punchClock/updateById': { tipTime: '06:30' },
  'GET /plan/api/noToken/courseList/getById/:id': { id: 201 },
  'GET /plan/api/teach/courseList/getUserCourseById': { id: 201 },
  'GET /plan/api/teach/courseList/pageByFree/:page/:size': { courseType: '数学' },
  'POST /plan/api/teach/userEntry/pageItems/:page/:size': { checkStatus: 3 },
  'POST /plan/api/teach/userEntry/addBatch': [{}],
  'GET /plan/api/teach/courseVideo/liveListByUserOpenid': { dayDate: '2026-03-09' },
  'POST /plan/api/teach/videoPush/add': { videoId: 328336 },
  'GET /plan/api/noToken/courseListMultiple/getByIds/:id': { id: 155 },
  'GET /plan/api/plan/userPlan/getTimePeriodData': { endTime: '1772726400000' },
  'GET /plan/api/plan/userPlan/getStuTaskUrl': { startTime: 1772380800000, endTime: 1772985600000 },
  'GET /plan/api/aiSupervisor/dayTask/aiCourse/getKnowledgeImgList': {
    weekStart: '2026-02-23',
    weekEnd: '2026-03-01',
  },
  'GET /plan/api/aiSupervisor/punchData/getCurrentMonthContinueDays': { today: '2026/03/15' },
  'GET /plan/api/aiSupervisor/dayTask/generateDayTask': { planDate: '2026/03/09' },
  'GET /plan/api/aiSupervisor/dayTask/getUserDayTask': { planDate: '2026/03/05' },
  'GET /plan/api/aiSupervisor/dayTask/getVideoInfoById': { taskTag: '35-1' },
  'POST /plan/api/aiSupervisor/user/addVip': { userOpenid: '13800000101qrv', mathCourseId: 201 },
  'POST /plan/api/aiSupervisor/user/deleteVipUser': { supervisorId: 1 },
  'GET /plan/api/aiSupervisor/dayTask/aiCourse/latestLive': { currentTime: '2026/03/16', courseIds: '[201]' },
  'POST /plan/api/aiSupervisor/dayTask/updateReviewData': { id: 35, sort: 7, reviewContent: '复盘' },
  'GET /plan/api/aiSupervisor/dayTask/getUserWeekTaskFinishInfo': { queryDate: '2026/03/09' },
  'GET /plan/api/aiSupervisor/dayTask/review/stage': { lastStage: 'A' },
  'GET /plan/api/aiSupervisor/dayTask/stage/getUserHistoryStageData': { stage: 'A' },
  'GET /plan/api/aiSupervisor/dayTask/stage/getUserWeekPlan': { weekStart: '2026-03-02' },
  'GET /plan/api/aiSupervisor/dayTask/stage/getUserWeekPlanAndSummary': { weekStart: '2026-03-09' },
  'POST /plan/api/aiSupervisor/dayTask/updateQueTaskData': { id: 16, sort: 2 },
  'POST /plan/api/aiSupervisor/dayTask/updateLiveData': { sort: 1 },
  'POST /plan/api/aiSupervisor/dayTask/updateNoteData': { sort: 15 },
  'POST /plan/api/plan/stuTaskHis/add': { taskName: '甲' },
  'GET /plan/api/plan/connectStuTch/getStusByTchOpenid/:userOpenid': { userOpenid: teacher },
  'GET /plan/api/plan/connectStuTch/getMatchedCount': { startTime: '2026-03-04', endTime: '2026-03-08' },
  'GET /plan/api/plan/userPlan/getStuThatdayData': { planDate: '2026/03/10' },
  'GET /plan/api/plan/userPlan/getStuThisWeekData': { thatDay: '2026/03/12' },
  'POST /plan/api/plan/userPlan/add': { planDate: '2026/04/10', stuAllgoal: [{ taskName: '乙' }] },
  'POST /plan/api/plan/userPlan/updateByField': { planid: 1, stuAllgoal: [] },
  'POST /plan/api/plan/userPlan/updateToClock': { planid: 1, stuAllgoal: [] },
  'POST /plan/api/plan/userPlan/addXuebaBatch': [
    { planDate: '2026/03/10', stuAllgoal: [{ taskName: '甲' }] },
  ],
  'GET /plan/api/teach/courseVideo/getRoomCode': { roomId: 'room-164175' },
  'GET /plan/api/teach/courseVideo/getBjyPlayBackToken': { roomId: 'class-101-2' },
  'GET /plan/api/teach/courseVideo/getBjyOnDemandToken': { videoId: 'video-101-live' },
  'POST /plan/api/teach/userLookCourseDetail/add': { courseTime: 120 },
  'GET /plan/api/plan/userWeeklyGoals/getWeeklyGoalByOpenidAndDate': { weekStart: '2026/03/09' },
  'POST /plan/api/plan/userWeeklyGoals/saveOrUpdateWeeklyGoal': { weekStart: '2026/03/09', goals: {} },

  'POST /store/api/store/userAddress/add': {
    name: '林知夏',
    phone: 1,
    address: '北京市/北京市/海淀区',
    addressDetail: '4 室',
  },
  'PUT /store/api/store/userAddress/updateById': {
    name: '林知夏',
    phone: '13800000001',
    address: '湖北省/武汉市/洪山区',
    addressDetail: '梅园 3 栋 512',
  },
  'PUT /store/api/userCoupon/updateById': { ifUse: 'false' },
  'POST /store/api/order/detail/addOrder': {
    orderDetail: {
      receiverName: '林知夏',
      receiverPhone: '13800000001',
      receiverDetailAddress: '梅园 3 栋',
      orderItemDaoList: [{ productId: 1, productAttr: '数学精讲 单册', productPrice: 59.8, buyCount: 1 }],
      payAmount: 57.63,
      couponId: 1,
    },
  },
  'GET /store/weChatPay/transactions': { orderNo: '202603082124004544' },
  'POST /store/aliPayApp/pay': { outTradeNo: '202603082124004544' },
  'GET /store/aliPayApp/query': { outTradeNo: '202603082124004544' },
  'POST /store/api/weChat/subscribe/wxPaySuccessNoticeAll': { orderSn: '202602251931004951' },
  'POST /store/api/order/return/add': { orderId: 1, reason: '不想要了', description: '请退款' },
  'GET /store/api/order/detail/wxGetAfterOrder': { orderId: 1 },
  'POST /store/api/weChat/subscribe/wxRefundNoticeAll': { orderSn: '202603061523004803' },
  'GET /store/api/order/pintuan/getPtOrderList/:productId': { productId: 3 },

  'POST /system/api/school/appFeedback/add': { type: 1, feedback: '很好用' },
  'GET /system/api/system/chatSession/getFromToSession': { toOpenid: teacher },
  'POST /system/api/system/chatSession/add': { toOpenid: 'qrv100006' },
  'GET /system/api/system/chatDetail/pageByIds/:page/:size': { sessionIds: 'chat-2' },
  'POST /system/api/system/chatDetail/updateDetailById': [{ id: 2 }],
  'GET /system/api/system/chatDetail/revokes': { sessionIds: 'chat-3' },
  'GET /system/api/system/chatDetail/getAllNotRead': { toOpenid: student },
  'GET /system/api/noToken/config/getById/:id': { id: 10 },
  'POST /system/user/code/veryContractCode': { phone: '13800000001' },
  'POST /system/api/contract/userSignRecord/finishSignContract': { signId: 1 },
  'POST /system/api/school/examGuessScore/pageItems/:page/:size': { userOpenid: '' },
  'PUT /system/api/school/examGuessScore/updateById': { school: '江城大学', speciality: '会计' },
  'POST /system/api/school/guessOperateHistory/add': { guessId: 1 },
  'PUT /system/api/system/chatgptDetail/updateById': { id: 20, ifRight: 1 },
  'GET /system/api/system/msgCenter/updateIsReadStatus': { msgType: 'all' },
  'POST /system/api/noToken/appIndexPopData/add': { popId: 1 },
  'GET /system/user/login/webStudyLoginAppQrCode': { uuidStr: 'a-web-page' },
  'POST /system/user/login': { password: 'quorvi-demo' },
  'POST /system/api/chatGpt/recPictureQueByGpt': { file: picture },
  'POST /system/api/uploadImg': { file: picture },
  'POST /system/api/uploadFileToDic': { file: recording },
  'POST /system/api/sys/user/updateUserInfo': { userId: 2 },
  'GET /system/api/sys/user/getAddedCount': { startTime: '2026-03-04', endTime: '2026-03-08' },
  'POST /system/api/sysUgc/interactiveArea/add': { content: '一战上岸' },

  'POST /outside/appStore/products': { productId: 'courseId202' },
  'POST /outside/appStore/purchase': { productId: 'courseId202' },
};

/**
 * Turns a value into text for a path or a query. The default of 1 applies only to undefined, that
 * is, to a path name which neither the defaults nor the entry supplies: pageApp/:pageSize has no
 * pageSize among its arguments, as the defaults call theirs size, so its address ends in
 * pageApp/1. Objects become JSON, because String would reduce a plain one to [object Object]. The
 * result is not yet encoded, which is left to the callers.
 */
const inAddress = (value: Value = 1) => (typeof value === 'object' ? JSON.stringify(value) : String(value));

/** The address and the content of a valid request to this route. */
export function sampleRequest(method: string, path: string): [address: string, init: RequestInit] {
  // The key is the method, one space and the route's pattern with its :names still in place, not a
  // finished address. It has to match the table letter for letter. A route without an entry gets
  // an empty record and goes out with the defaults alone, so a key that no longer matches after a
  // route is renamed raises no error here; its request merely loses its own arguments.
  const own = sampleArguments[`${method} ${path}`] ?? {};
  // The entry is spread last, so its values win: with { id: 10 } the default id of 1 gives way,
  // while page, size and the others stay. The merge is shallow, and a nested object is taken whole
  // from the entry. A list has no single set of names to merge, so its address is built from the
  // defaults only, and its entries are merged one by one when the body is made.
  const sent = Array.isArray(own) ? defaults : { ...defaults, ...own };
  // Each :name in the pattern gives way to its argument: /exam/papers/:id/:name with id 1132 and
  // name paper.pdf becomes /exam/papers/1132/paper.pdf. A name ends at the first character that is
  // not a letter, digit or underscore, so the slashes between names survive. Encoding each value
  // keeps a slash or a question mark inside it from splitting the path, and makes Chinese text fit
  // for an address. The arguments used here are not removed from sent, so they appear in the query
  // or the JSON body as well.
  const address = path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(inAddress(sent[name])));
  // Fetch refuses a GET with a body, so the arguments of a GET have to travel in the address.
  // Other methods, in this table POST and PUT, go on to the branches below. The comparison is
  // exact, so the method must come in capitals, as it does in the table's keys.
  if (method === 'GET') {
    // The values stay unencoded at this point because URLSearchParams encodes them itself; doing
    // it here too would encode them twice. The text '[17,18]' thus goes out as ids=%5B17%2C18%5D
    // and is read back unchanged. The query holds the defaults too, so a route receives names that
    // it may not use.
    const query = Object.entries(sent).map(([name, value]) => [name, inAddress(value)]);
    // An empty init is enough, since fetch uses GET when no method is given. A list as the entry
    // of a GET would have no effect, because sent then holds only the defaults; the lists in the
    // table all belong to POST requests.
    return [`${address}?${new URLSearchParams(query).toString()}`, {}];
  }
  // An upload is recognised by its value and not by its route: the argument must be called file
  // and be a File. The defaults have no file, so a list never takes this branch. Without the
  // branch the file would reach JSON.stringify, which writes a File as an empty object, and its
  // content would be lost. The instanceof check also narrows the type for the append below.
  if (sent.file instanceof File) {
    // The form holds nothing but the file. The defaults and the other arguments of the entry are
    // left out of the body, so an upload can pass them only through names in its path. A new
    // upload route that reads a further field needs that field appended here.
    const body = new FormData();
    // No third argument is given, so the part takes the File's own name, photo.png or speech.mp3.
    // A service that goes by the extension sees that one.
    body.append('file', sent.file);
    // No content type is set, on purpose for forms: fetch writes multipart/form-data together with
    // the boundary that it has chosen for this body. A header set by hand would lack that
    // boundary, and the receiver could not separate the parts. Whoever adds common headers to
    // these requests has to leave this one out for a form.
    return [address, { method, body }];
  }
  // Each entry of a list gets the defaults beneath its own values. So [{}] is not an empty request
  // but a list of one entry that consists of the defaults, and [{ queId: 450002 }] is the same
  // entry with another question. An empty list would be sent as [], with no defaults at all. A
  // single record was already merged above.
  const body = Array.isArray(own) ? own.map((entry) => ({ ...defaults, ...entry })) : sent;
  // The body is text and comes without headers, so fetch would label it text/plain. The caller has
  // to add the JSON content type where the service asks for it, as well as whatever identifies the
  // account that sends the request; nothing in this function depends on who that is.
  return [address, { method, body: JSON.stringify(body) }];
}

/** No sample has what these requests ask for. */
export const withoutSample: [why: string, routes: string[]][] = [
  [
    'opens a file by a random name, or takes a code or a receipt, which only an earlier answer gives',
    [
      'GET /exam/essays/:id/:name',
      'GET /plan/courses/:folder/:file',
      'GET /plan/courses/:folder/chapters/:file',
      'GET /plan/sheets/:key',
      'GET /system/contracts/:id/:name',
      'GET /system/files/:id/:name',
      'POST /plan/api/plan/userDownExcel/add',
      'POST /store/api/appleIap/verifyReceipt',
      'GET /system/user/code/resetPwd/:phone/:code/:password',
      'POST /system/user/code/verRegCodeWithPost',
      'POST /system/user/code/verLogCode/:phone/:code',
    ],
  ],
  [
    "needs a day task's exam that was handed in, the former rule for withdrawals, or a use of the maths assistant",
    [
      'POST /plan/api/aiSupervisor/dayTask/updateExamTaskData',
      'POST /exam/api/essay/correctPay/add',
      'GET /system/api/system/gptNum/getByOpenid/:userOpenid',
      'PUT /system/api/system/gptNum/updateById',
    ],
  ],
];
