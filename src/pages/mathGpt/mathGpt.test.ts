/*
 * Plays the math assistant's pages in the whole app: the daily count, the chat with its failures,
 * the formula from a photo and the report form. ask types a question, sends it and lets time pass
 * for the answer; box and messages then show whether the question was handed back or became part
 * of the conversation. Most cases turn on that difference: a question that failed returns to the
 * input box, and one that is stored or still being asked must not.
 */
import { appFeedbacks } from '@server/system/appFeedback';
import { silenceSomeQuestions } from '@tests/chatting';
import { openApp, student, type App } from '@tests/openApp';
import { expect, it, onTestFinished } from 'vitest';
import { mathBot } from '@/features/chat/mathAssistant';
import { openStore } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';

const at = '/pages/mathGpt/mathAiInfro';
const box = ({ screen }: App) => screen.getByLabelText<HTMLTextAreaElement>('请输入您的问题').value;
/**
 * A question and its answer are an article each, so three exchanges make six.
 */
const messages = ({ screen }: App) => screen.getByLabelText('消息').querySelectorAll('article');

async function ask(app: App, question: string) {
  await app.type('请输入您的问题', question);
  await app.tap('发送');
  await app.pass(3000);
}

it('gives a new student three answers a day, also across a broken socket, and then hands the question back', async () => {
  const app = await openApp({ at, signedIn: '13800000005' });
  app.screen.getByText('今日剩余对话次数：3');
  await app.tap('去聊天');
  app.screen.getByText('欢迎使用QuorviAI');
  await ask(app, '第一问');
  await app.tap('有帮助');
  app.screen.getByText('反馈成功');
  await ask(app, '断线');
  // Gives the broken socket three more seconds, so that the answer can still come in before the
  // next question.
  await app.pass(3000);
  await ask(app, '第三问');
  expect(app.screen.getAllByLabelText('有帮助')).toHaveLength(3);
  expect(messages(app)).toHaveLength(6);

  // The count is used up, so the question returns to the box and adds nothing to the six messages.
  await ask(app, '第四问');
  app.screen.getByText('今日对话次数已用完，请明天再来。');
  expect(box(app)).toBe('第四问');
  await app.userBack();
  app.screen.getByText('今日剩余对话次数：0');
});

it('hands back a question whose answer stays silent, but none that was stored before a reload', async () => {
  silenceSomeQuestions();
  const app = await openApp({ at, signedIn: '13800000005' });
  await app.tap('去聊天');
  await ask(app, '沉默');
  // With the three seconds inside ask, the silence has lasted 30 seconds.
  await app.pass(27_000);
  app.screen.getByText('连接中断了，请重新发送。');
  expect(box(app)).toBe('沉默');
  await app.type('请输入您的问题', '下一问');
  await app.tap('发送');
  // Reloads straight after sending, without letting time pass for an answer. The question is
  // stored by then, so the box has to stay empty.
  await app.reload();
  expect(box(app)).toBe('');
  expect(messages(app)).toHaveLength(2);
});

it('loads earlier messages, and hands back no question that another window is asking meanwhile', async () => {
  const app = await openApp({ at, signedIn: student });
  await app.tap('去聊天');
  // A second connection to the same store plays the other window.
  const other = await openStore(app.storeName);
  // Closes the connection even when an expectation fails.
  onTestFinished(() => other.close());
  const exchange = { question: '另一个窗口的问题', answer: '', phase: 'answering', after: 1e6 };
  const key = ownedKey('form', 'qrv100001', ['chat', mathBot.openid]);
  await other.save(key, { edits: { text: '', exchange }, bases: [{}] });
  await app.screen.findByText(exchange.question);
  await app.tap('查看更早的消息');
  // Two pages of 8 stored messages, and the question and pending answer of the other window.
  expect(messages(app)).toHaveLength(16 + 2);
  expect(box(app)).toBe('');
});

it('puts a photographed formula into the question, and shows it typeset', async () => {
  const app = await openApp({
    at,
    signedIn: '13800000005',
    device: { pictures: 'sample', permissions: { camera: 'granted' } },
  });
  await app.tap('去聊天');
  await app.type('请输入您的问题', '怎么解？');
  await app.tap('公式');
  await app.tap('请上传数学题目图片');
  await app.screen.findByDisplayValue(/x\^/);
  await app.tap('确认');
  // The formula goes in front of the text that was already typed, with a line break between them.
  expect(box(app)).toBe('x^{2}-5x+6=0\\newline \n怎么解？');
  await app.tap('发送');
  await app.pass(3000);
  // The line break command must be carried out by the typesetting and not shown as text.
  expect(app.screen.queryByText(/newline/)).toBeNull();
  app.screen.getByText('x^{2}-5x+6=0');
});

it('sends a complete report, and clears the form', async () => {
  const app = await openApp({ at, signedIn: student });
  await app.tap('内容举报');
  await app.tap('提交反馈');
  app.screen.getByText('请选择问题类型');
  await app.tap('相关问题内容举报等');
  await app.tap('提交反馈');
  app.screen.getByText('请输入反馈描述');
  // Found before the sending, so that the same field can be checked for being empty afterwards.
  const field = app.screen.getByPlaceholderText<HTMLTextAreaElement>(/说说您的建议/);
  await app.type('建议或举报的内容', '答案有误');
  await app.tap('提交反馈');
  // Looks into the service's own store, which shows that exactly one report arrived: the two
  // incomplete attempts sent nothing.
  expect(app.service.store.of(appFeedbacks).where()).toMatchObject([{ type: 2, feedback: '答案有误' }]);
  expect(field.value).toBe('');
});
