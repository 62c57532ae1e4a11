// Every form of the app in one table. What is typed into it must outlast the ways in which a student leaves it without
// meaning to give it up. A dialog that asks whether to give it up is as good for the back key, but not for the others.
import { fireEvent } from '@testing-library/vue';
import { describe, expect, it, vi } from 'vitest';
import { forgetLogin } from '@/api/user';
import { dailyPlanRoute } from '@/features/supervisor/supervisorPages';
import { pageUrl } from '@/utils/pageUrl';
import { wishes } from '@server/system/wishes';
import { greeted } from './greeted';
import { holdCall } from './holdCall';
import { listen } from './listen';
import { loseReply } from './loseReply';
import { administrator, openApp, student, teacher, type App } from './openApp';
import { SeeingObserver } from './SeeingObserver';

/**
 * One row of the table: who opens which page, how to reach the field there, and what to type into
 * it.
 */
interface Form {
  /** The phone number of the account; the default is the sample student, and an empty text stands for a guest. */
  as?: string;
  /**
   * The address may carry a query. The tests open it again after each departure, so it must be
   * enough to find the same form.
   */
  at: string;
  /** What to tap before the field shows. What is not there is passed over. */
  taps?: (string | RegExp)[];
  /**
   * The label of the field, by which its value is read back.
   */
  field: string | RegExp;
  /**
   * Without it, a row types 没写完的话. The rows for phone numbers and scores give digits instead.
   */
  typed?: string;
}

/**
 * The order page gets its goods from its address, so this travels through `pageUrl` as an
 * argument, as `refund` does for the refund page.
 */
const book = {
  orderItemDaoList: [
    { productId: 1, productName: '数学精讲', productAttr: '数学精讲 单册', productPrice: 59.8, buyCount: 1 },
  ],
  shopDetail: {},
};
const refund = { userOpenid: 'qrv100001', orderId: 7, reason: '与描述不符', returnAmount: 64 };
const phone = '13912345678';
/** A student who has not been through the supervisor's questionnaire. */
const newcomer = '13800000005';

/**
 * The keys are more than titles: the tests further down look forms up by them, such as 'a wish' or
 * 'a changed address'. After a renaming, those lookups would fall back to an empty address and an
 * empty label.
 */
const forms: Record<string, Form> = {
  'the sign-in': { as: '', at: '/pages/login/login', field: '手机号', typed: phone },
  'the registration': { as: '', at: '/pages/login/register/register', field: '手机号', typed: phone },
  'a new password': {
    at: '/pages/my/systemSet/systemSet',
    taps: ['忘记密码'],
    field: '手机号码',
    typed: phone,
  },
  'the profile': { at: '/pages/my/systemSet/systemSet', taps: ['信息修改'], field: '昵称' },
  'feedback about the app': { at: '/pages/my/appFeedback/appFeedback', field: '建议或举报的内容' },
  'feedback about the math assistant': {
    at: '/pages/mathGpt/chatFeedback/chatFeedback',
    field: '建议或举报的内容',
  },
  'a wish': { at: '/pages/interactiveAreaUGC/interactiveAreaUGC', field: '我的心愿' },
  'a new address': { at: '/pages/shopList/myAddress/myAddress', taps: ['添加收货地址'], field: '详细地址' },
  'a changed address': {
    at: '/pages/shopList/myAddress/myAddress',
    taps: ['编辑：林建平'],
    field: '详细地址',
  },
  "an order's note": {
    at: pageUrl('/pages/shopList/createOrder/createOrder', { orderDetail: book }),
    field: '备注信息',
  },
  'a refund request': {
    at: pageUrl('/pages/orderList/applyAfterSales/applyAfterSales', { replyinfo: refund }),
    field: '问题描述内容',
  },
  'an own question': {
    at: '/pages/userInputQue/queDetails/queDetails?queId=2',
    taps: ['编辑'],
    field: '题干',
  },

  'an essay': { at: '/pages/essayCorrect/essayCorrect', field: '作文内容' },
  'a changed essay': { at: '/pages/essayCorrect/editEssay/editEssay?id=2', field: '备注' },
  "a teacher's rating": {
    at: '/pages/essayCorrect/jobDetail/jobDetail?id=2&role=stu',
    taps: ['给老师打分'],
    field: '评价',
  },
  'a correction': {
    as: teacher,
    at: '/pages/systemBg/myCorrect/onlineCorrect/onlineCorrect?id=7',
    field: '得分',
    typed: '11',
  },
  'a short correction': {
    as: teacher,
    at: '/pages/systemBg/myCorrect/onlineSimpleCorrect/onlineSimpleCorrect?id=5',
    field: '得分',
    typed: '11',
  },
  'an essay for the AI': {
    as: teacher,
    at: '/pages/systemBg/VantorAICorrect/VantorAICorrect',
    field: '文章内容',
  },
  'a payout': { as: teacher, at: '/pages/systemBg/jobsPay/jobsPay', field: '真实姓名' },
  'a handed over job': {
    as: teacher,
    at: '/pages/systemBg/jobTransference/jobTransference',
    taps: [/作业ID:7/, '确定'],
    field: '对方openid',
  },
  'a review': {
    as: administrator,
    at: '/pages/systemBg/checkCorrect/correctMsg/correctMsg?id=6',
    field: '审核批注',
  },
  'essay credits': {
    as: administrator,
    at: '/pages/systemBg/correctAuth/correctAuth',
    taps: ['添加用户'],
    field: '用户openid',
  },
  'a new enrolment': {
    as: administrator,
    at: '/pages/systemBg/courseCheck/courseCheck',
    taps: ['添加用户'],
    field: '备注',
  },
  'a changed enrolment': {
    as: administrator,
    at: '/pages/systemBg/courseCheck/courseCheck',
    taps: ['操作'],
    field: '备注',
  },
  'a score estimate': {
    as: administrator,
    at: '/pages/systemBg/guessScoreData/guessScoreData',
    taps: ['操作'],
    field: '备注',
  },
  'a supervised member': {
    as: administrator,
    at: '/pages/systemBg/AISupervisorUser/AISupervisorUser',
    taps: ['+ 新增会员'],
    field: '用户 openid *',
  },
  'a right to AI answers': {
    as: administrator,
    at: '/pages/systemBg/AIAnswerQueAuth/AIAnswerQueAuth',
    taps: ['添加用户'],
    field: '用户openid',
  },
  'a checked question': {
    as: administrator,
    at: '/pages/systemBg/queCheck/queCheck',
    taps: ['查看'],
    field: '你的核查意见',
  },
  'a question for a tutor': {
    at: '/pages/messageList/messageList',
    taps: [/答疑老师@周老师/],
    field: '请输入要发送的消息',
  },
  "a tutor's answer": {
    as: teacher,
    at: '/pages/messageList/messageList',
    taps: ['在线答疑', /工程问题/],
    field: '请输入要发送的消息',
  },
  'a message': { at: '/pages/messageList/messageList', taps: [/批改老师@顾老师/], field: '发消息…' },
  'a question for the math assistant': {
    at: '/pages/mathGpt/mathAiInfro',
    taps: ['去聊天'],
    field: '请输入您的问题',
  },
  'a question for the supervisor': {
    at: '/pages/AILearningAssistant/AIChat/AIChat',
    field: '请输入要发送的信息',
  },
  'a report about a question': {
    at: '/pages/practice/queFeedback/queFeedback?id=320056&subject=新逻辑',
    field: '更多说明',
  },
  'a comment': {
    at: '/pages/practice/practiceReport/queAnalysis/queAnalysis?recordId=68&type=all&queIndex=0',
    field: '评论',
  },
  'a written answer': {
    at: pageUrl('/pages/practiceReexamine/answerQue/answerQue', {
      queinfo: { classify: '考研复试', subject: '审计', chapter: '审计报告', queTypeId: 43, pageSize: 5 },
    }),
    taps: ['继续练习', '下一题'],
    field: '我的作答',
  },
  "the week's goals": { at: '/pages/guihua/guihua', taps: ['展开', '编辑本周目标'], field: '数学' },
  'a task of the planner': { at: '/pages/guihua/guihua', taps: ['新增任务', '自定义'], field: '任务名称' },
  'a formula': { at: '/pages/mathGpt/mathAiInfro', taps: ['去聊天', '公式'], field: 'Latex公式' },
  'a new conversation': { at: '/pages/allSessions/createSession/createSession', field: /用户ID/ },
  "the supervisor's questionnaire": {
    as: newcomer,
    at: '/pages/AILearningAssistant/index/index',
    taps: ['进入答题'],
    field: '叫我',
  },
  'what was learnt': { at: dailyPlanRoute, taps: ['逻辑每周复盘，去学习'], field: '复盘内容' },
};

// The text is typed once, and then has to survive a notification, a reload and the back key in
// turn. Each check starts from what the one before has left, so a loss shows at the first
// departure that causes it.
it.each(Object.entries(forms))('keeps %s', async (_, form) => {
  const { as = student, at, taps = [], field, typed = '没写完的话' } = form;
  // This must be in place before the app opens, because the field for a comment shows only while
  // the comments are in view.
  vi.stubGlobal('IntersectionObserver', SeeingObserver);
  // `now` and `greeted` have to name the same day. Otherwise the daily plan's pop-ups would count
  // as unanswered.
  const app: App = await openApp({
    at,
    signedIn: as,
    now: '2026-12-27 07:00',
    stored: greeted('2026/12/27'),
  });
  const { screen, shell } = app;
  // Used for the first opening and for each return. A form that comes back already opened lacks
  // some of the buttons, so a missing one is no failure here; a form that really stays shut fails
  // later, when its field isn't found.
  async function open() {
    for (const name of taps) {
      // The visible text is tried first. The search by role then finds buttons that carry the name
      // only as their label.
      (screen.queryAllByText(name)[0] ?? screen.queryAllByRole('button', { name })[0])?.click();
      await app.pass(1000);
    }
  }
  // Looks the field up anew each time, because a reload or a relaunch builds the page again and an
  // element kept from before would be stale.
  const value = () => screen.getByLabelText<HTMLInputElement>(field).value;

  await open();
  await app.type(field, typed);
  // A tapped notification leads to the messages, and closes every page on the way.
  await shell.switchTab('/pages/messageList/messageList');
  await shell.relaunch(at);
  await app.settle();
  await open();
  expect(value(), 'after a notification').toBe(typed);

  await app.reload();
  await open();
  expect(value(), 'after a reload').toBe(typed);

  await app.userBack();
  // The dialog that offers to go on editing is enough for the back key, so the test ends here.
  // Without it the page may have closed, and the text must be there when the form is opened again.
  if (screen.queryByRole('button', { name: '继续编辑' })) return;
  await shell.relaunch(at);
  await app.settle();
  await open();
  expect(value(), 'after the back key').toBe(typed);
});

// A student types 主, the login is lost with the form still open, and a guest types 客 into it. When
// the student signs in again, her own text has to be in the field and the guest's has to be on
// offer in a note. `named` is what the note calls the field, which can differ from the field's
// label: 反馈描述 stands for 建议或举报的内容.
it.each([
  { name: 'a wish', named: '我的心愿' },
  { name: 'feedback about the app', named: '反馈描述', types: ['产品改进', '功能异常'] },
  { name: 'the profile', named: '昵称' },
])("offers a guest's words beside the account's own in $name", async ({ name, named, types = [] }) => {
  const { at = '', taps = [], field = '' } = forms[name] ?? {};
  const app = await openApp({ at, signedIn: student });
  const input = () => app.screen.getByLabelText<HTMLInputElement>(field);
  // The student picks the first type and the guest the second, so that the two drafts differ in it
  // as well. For forms without types both loops do nothing.
  for (const tap of [...taps, ...types.slice(0, 1)]) await app.tap(tap);
  await app.type(field, '主');
  forgetLogin();
  await app.settle();
  for (const type of types.slice(1)) await app.tap(type);
  await app.type(field, '客');
  await app.switchAccount(student);
  expect(input().value).toBe('主');

  // The feedback's type is a number, which the note must not show.
  await app.tap('查看');
  const terms = app.screen.getAllByRole('term').map(({ parentElement }) => parentElement?.textContent);
  // A term and its value share a parent, so its text is the two joined, as in 我的心愿客. The list has
  // to match in full, so a second entry for the type would fail.
  expect(terms).toEqual([`${named}客`]);
  await app.tap('互换');
  expect(input().value).toBe('客');

  // An emptied field leaves nothing worth keeping. Swapping brings 主 back, and the note goes away
  // instead of offering an empty text.
  await fireEvent.update(input(), '');
  await app.tap('互换');
  expect([input().value, app.screen.queryByLabelText('另一份内容')]).toEqual(['主', null]);
});

it.each([
  { name: 'a wish', taps: ['一键发送愿望'], call: 'interactiveArea/add', sent: 'content' },
  {
    name: 'feedback about the app',
    taps: ['功能异常', '提交反馈'],
    call: 'appFeedback/add',
    sent: 'feedback',
  },
])('never sends $name again that was deleted after a lost request', async ({ name, taps, call, sent }) => {
  const { at = '', field = '' } = forms[name] ?? {};
  let isDown = true;
  // While `isDown` is true the request fails as `fetch` does without a network, and the service
  // never gets it. Later calls return undefined here, which lets them through to the service.
  const { bodies, answer } = listen(call, () => (isDown ? Promise.reject(new TypeError('lost')) : undefined));
  const app = await openApp({ at, signedIn: student, answer });
  async function send(text: string) {
    await app.type(field, text);
    for (const tap of taps) await app.tap(tap);
  }
  await send('甲');
  await app.screen.findByText(/结果未确认/);
  isDown = false;
  await send('乙');
  await app.settle();
  // 甲 never reached the service, so the app must not ask about it as it does in the next test,
  // where the wish was stored and only the reply was lost.
  expect(app.screen.queryByRole('dialog')).toBeNull();
  // `toMatchObject` also compares the length of the list, so a repeated 甲 would fail.
  expect(bodies).toMatchObject([{ [sent]: '甲' }, { [sent]: '乙' }]);
});

it('sends nothing when a notification closes the question about a stored wish, and asks again', async () => {
  const { at = '', field = '' } = forms['a wish'] ?? {};
  const call = 'interactiveArea/add';
  // `app` has no value until `openApp` is done, so `loseReply` gets a function that looks it up
  // later. The written type is needed because `app` occurs in its own initializer.
  const app: App = await openApp({ at, signedIn: student, answer: loseReply(call, () => app) });
  // Reads the service's own records, not the screen. The expected lists have the newest wish
  // first.
  const wishesOf = () =>
    app.service.store
      .of(wishes)
      .where({ userOpenid: 'qrv100001' })
      .map(({ content }) => content);
  const before = wishesOf();
  async function send(text: string) {
    await app.type(field, text);
    await app.tap('一键发送愿望');
  }
  await send('甲');
  await app.screen.findByText(/结果未确认/);
  await send('乙');
  await app.screen.findByText(/上一条：“甲”/);
  // Leaves while the dialog about 甲 is open. Closing it this way is no answer, so 乙 must not be
  // stored.
  await app.shell.switchTab('/pages/messageList/messageList');
  await app.shell.relaunch(at);
  await app.settle();
  expect(wishesOf()).toEqual(['甲', ...before]);

  // Nothing is typed again: 乙 is still in the field as a draft. Sending it raises the question
  // once more, and 另外新增 stores it as a second wish beside 甲.
  await app.tap('一键发送愿望');
  await app.tap('另外新增');
  await app.settle();
  expect(wishesOf()).toEqual(['乙', '甲', ...before]);
});

// The reply to a save arrives when the student has already reopened the form and typed on. It
// concerns only 甲, so neither a success nor a refusal may clear or replace the newer 甲乙.
describe('a form that was left while it was being saved, and opened again', () => {
  // `call` is compared with the end of the path, so the bare `updateById` would match an address
  // too. Each case submits only its own form, so the two don't mix.
  const saves = [
    { name: 'a wish', submit: ['一键发送愿望'], call: 'interactiveArea/add' },
    { name: 'feedback about the app', submit: ['功能异常', '提交反馈'], call: 'appFeedback/add' },
    { name: 'a changed address', submit: ['保存'], call: 'userAddress/updateById' },
    { name: 'an own question', submit: ['确定'], call: 'updateById' },
  ];
  const outcomes = [
    { outcome: 'success' },
    { outcome: 'refusal', refusal: { code: 500, msg: '请稍后再试' } },
  ];
  // Four forms with two outcomes each make eight cases.
  const cases = saves.flatMap((save) => outcomes.map((end) => ({ ...save, ...end })));

  it.each(cases)('keeps what was typed on in $name when a late $outcome arrives', async (save) => {
    const { at = '', taps = [], field = '' } = forms[save.name] ?? {};
    // A success has no `refusal`, so the third argument is undefined and `holdCall` passes the
    // request on to the service. A refusal is answered here, and the service never sees it.
    const held = holdCall(save.call, () => app, save.refusal && (() => Response.json(save.refusal)));
    const app: App = await openApp({ at, signedIn: student, answer: held.answer });
    const value = () => app.screen.getByLabelText<HTMLInputElement>(field).value;
    // Relaunching abandons the page that may still be waiting for its save. Unlike `open` above,
    // this expects every button in `taps` to be there.
    async function reopen() {
      await app.shell.relaunch(at);
      await app.settle();
      for (const tap of taps) await app.tap(tap);
    }
    await reopen();
    await app.type(field, '甲');
    for (const tap of save.submit) await app.tap(tap);
    await reopen();
    // The save has no outcome yet, so the draft must still be there.
    expect(value()).toBe('甲');
    await app.type(field, '甲乙');
    await app.pass(1000);
    held.release();
    await app.settle();
    expect(value()).toBe('甲乙');
    // The field on screen could be right while the stored draft is gone, so the form is opened
    // once more to check that too.
    await reopen();
    expect(value()).toBe('甲乙');
  });
});
