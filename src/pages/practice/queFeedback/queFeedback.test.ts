/*
 * Fills in the feedback form for one question and follows the report to the service and back. The
 * tests cover repeated taps, an incomplete form, refused and lost replies, and a retry after a
 * reload. The main rule is that one report by the student leaves one report at the service.
 */
import { feedback } from '@server/exam/banks/questions';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

const openFeedback = (answer?: AppOptions['answer']) =>
  openApp({
    at: '/pages/practice/queFeedback/queFeedback?id=320001&subject=%E6%96%B0%E9%80%BB%E8%BE%91',
    signedIn: student,
    answer,
  });

it('sends one report, however often it is tapped, and leads back', async () => {
  const sent: Request[] = [];
  const app = await openFeedback((request) => {
    if (!request.url.includes('queFeedback')) return undefined;
    // A request's body can be read only once, so a copy is kept for the comparison below.
    sent.push(request.clone());
    // The reply takes 1000 ms, so the second tap on the button falls into the time when the first
    // report is still under way.
    return new Promise((resolve) => setTimeout(() => resolve(Response.json({ code: 200, data: 5 })), 1000));
  });
  await app.tap('解析有误');
  await app.type('更多说明', '符号写反了');
  await app.tap('提交');
  await app.tap('提交');
  await app.pass(1500);
  expect(outcome(app)).toBe('反馈成功~');
  expect(sent).toHaveLength(1);
  const { userOpenid } = app.service.signIn(student).user;
  expect(sent[0]?.headers.get('userAuth')).toBe(userOpenid);
  expect(await sent[0]?.json()).toEqual({
    queId: '320001',
    subject: '新逻辑',
    fkReason: '解析有误',
    fkRemark: '符号写反了',
    userOpenid,
  });

  await app.tap('确定');
  expect(app.shell.stack.value.map(({ route }) => route)).toEqual(['pages/index/index']);
});

it.each([
  ['refused', () => Response.json({ code: 500, data: 0 }), '提交失败，请稍后再试~'],
  ['lost', () => Promise.reject(new Error('lost')), '网络异常，反馈是否送达未确认'],
])('keeps the form when the report is %s, for another try', async (_, reply, said) => {
  let fails = true;
  const app = await openFeedback(({ url }) => (fails && url.includes('queFeedback') ? reply() : undefined));
  await app.tap('题目有误');
  // The remark is still empty, so the form asks for it first. The chosen reason stays and is not
  // tapped again below.
  await app.tap('提交');
  expect(outcome(app)).toBe('请将反馈内容填写完整哦~');

  await app.type('更多说明', '少了一个条件');
  await app.tap('提交');
  await app.pass(0);
  expect(outcome(app)).toBe(said);
  fails = false;
  await app.tap('提交');
  expect(outcome(app)).toBe('反馈成功~');
});

it('keeps what is typed over a reload, and adds one report for a corrected retry', async () => {
  // The type is written out because `app` is used in its own initializer. It is passed as a
  // function because it has no value until the app is open.
  const app: App = await openFeedback(loseReply('queFeedback/add', () => app));
  await app.tap('题目有误');
  await app.type('更多说明', '少了一个条件');
  await app.reload();
  await app.tap('提交');
  await app.screen.findByText('网络异常，反馈是否送达未确认');
  await app.type('更多说明', '少了两个条件');
  await app.tap('提交');
  // The first report may have arrived although its reply was lost, so the student chooses to
  // change that one instead of adding another.
  await app.tap('修改上一条');
  expect(outcome(app)).toBe('反馈成功~');
  // The list must match in length too, so this also proves that there is no second report.
  expect(app.service.store.of(feedback).where()).toMatchObject([{ fkRemark: '少了两个条件' }]);
});
