/*
 * Drives the supervisor's chat page inside the running app and checks what a member sees there.
 * Each page test opens the chat at a `chatUrl` address, types and taps, lets seconds pass by hand,
 * and reads the log back as one string. Behind that string, `useSupervisorChat` moves each
 * exchange through its phases. The tag reader alone is tested without a page.
 */
import { getPointsList } from '@/features/supervisor/chatTags';
import type { SupervisorChatParam } from '@/features/supervisor/dayTask';
import { chatUrl } from '@/features/supervisor/supervisorPages';
import { pages } from '@/shell';
import { fireEvent } from '@testing-library/vue';
import { silenceSomeQuestions } from '@tests/chatting';
import { openApp, student, teacher } from '@tests/openApp';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

async function open(param: SupervisorChatParam = { mode: 'basic' }, signedIn = student) {
  const app = await openApp({ at: chatUrl(param), signedIn });
  return {
    ...app,
    chat: () => screenText(app.screen.getByRole('log')),
    send: async (text: string) => {
      await app.type('请输入要发送的信息', text);
      await app.tap('发送');
    },
    /** Lets the seconds pass one by one, so that each answer can start the next. */
    wait: async (seconds: number) => {
      for (let passed = 0; passed < seconds; passed += 1) await app.pass(1000);
    },
  };
}

it.each([
  ['多练。\n\n再看\n@examPoint: 三段论、 排序 @subject:逻辑', '多练。\n再看', '逻辑', ['三段论', '排序']],
  ['@examPoint:排序', '', '', ['排序']],
  ['@客服', '@客服', '', []],
])('reads the tags of %j', (answer, content, subject, pointsList) => {
  expect(getPointsList(answer)).toEqual({ content, subject, pointsList });
});

/**
 * The figures fit together: 3 of 5 right is 60 percent, and 95 seconds over 5 questions is 19
 * seconds each, about 0.3 minutes.
 */
const review = {
  mode: 'taskReview' as const,
  accuracy: 60,
  total_questions: 5,
  correct_questions: 3,
  wrong_questions: 2,
  task_duration: '01分35秒',
  avg_time_per_question: 0.3,
  subtopic: '加强论证',
  task_type: '配套练习',
};

it('comments on a practice, and starts a practice on a recommended point', async () => {
  const { chat, wait, tap } = await open(review);
  await wait(3);
  expect(chat()).toMatch(/点评任务情况.*共5题，你答对3题.*加强论证考点推荐/);
  expect(chat()).not.toContain('@');
  await tap('加强论证，去学习');
  // `toMatchObject` also compares the length of an array, so the practice must be the only page
  // that `pages()` returns.
  expect(pages().map(({ query }) => JSON.parse(query.req ?? '') as unknown)).toMatchObject([
    { subject: '逻辑', selectedExamPoints: ['加强论证'], type: 'AiAnswer' },
  ]);
});

it('recommends no point whose questions were all answered right', async () => {
  const { chat, wait } = await open({ ...review, correct_questions: 5, subtopic: '三段论' });
  await wait(3);
  expect(chat()).toContain('全部答对，继续保持！');
  expect(chat()).not.toMatch(/最值得再练|考点推荐/);
});

it('keeps the answers to quick questions apart, also when the socket breaks during one', async () => {
  const { chat, send, wait } = await open();
  await send('等差数列断线');
  await send('找客服');
  await wait(9);
  // The break puts the first question back to waiting and uses up its single repeat, and `askNext`
  // empties the partial answer before asking again. `[^「]*` proves this: a leftover fragment would
  // bring a second 「 before the recommendation.
  expect(chat()).toMatch(/等差数列断线 \| 「等差数列」你[^「]*等差数列考点推荐.*找客服 \| 人工客服/);
  expect(chat()).not.toContain('思考中');
});

it('counts an answer as cut after 30 silent seconds, and answers the next question', async () => {
  silenceSomeQuestions();
  const { chat, send, wait } = await open();
  await send('沉默');
  await send('找客服');
  // `onSilence` only marks the first exchange as broken. The second question goes out when the
  // replacement connection opens and calls `askNext`. The `$` also rules out a second greeting
  // after it.
  await wait(31);
  expect(chat()).toMatch(/沉默 \| 回答中断了.*找客服 \| 人工客服$/);
});

it('greets again after a break, but not when it replaces a dead line', async () => {
  const { killSockets, dropSockets, wait, screen } = await open();
  killSockets();
  await wait(31);
  expect(screen.getAllByText(/我是Nerilo/)).toHaveLength(1);
  // Unlike the silent line before, this break is followed by an ordinary opening, for which `open`
  // adds a greeting.
  await dropSockets();
  await wait(4);
  expect(screen.getAllByText(/我是Nerilo/)).toHaveLength(2);
});

it('keeps a message in the field while there is no connection', async () => {
  const { chat, send, dropSockets, screen } = await open();
  await dropSockets();
  await send('在吗');
  expect(screen.getByText('连接已断开，消息未发送')).toBeTruthy();
  expect(screen.getByRole('textbox')).toHaveProperty('value', '在吗');
  expect(chat()).not.toContain('在吗');
});

it('tells a visitor that she is no member', async () => {
  const { chat, send, wait } = await open({ mode: 'basic' }, teacher);
  await send('三段论');
  await wait(2);
  expect(chat()).toContain('你还不是AI督学会员');
});

// Each row carries a single sign. Safari ends the composition before it reports the key, so there
// `isComposing` is already false and only key code 229 tells.
it.each([
  { key: 'the return key', event: { keyCode: 13 }, sends: true },
  { key: 'a return key that confirms a word in Chromium', event: { isComposing: true }, sends: false },
  { key: 'a return key that confirms a word in Safari', event: { keyCode: 229 }, sends: false },
])('sends on $key: $sends', async ({ event, sends }) => {
  const { chat, screen, type, wait } = await open();
  await wait(3);
  await type('请输入要发送的信息', 'sanduanlun');
  await fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Enter', ...event });
  await wait(1);
  expect(chat().includes('sanduanlun')).toBe(sends);
});

it('leads a guest to the sign-in instead of connecting', async () => {
  // The helper `open` cannot be used here, because leaving out its second argument signs in the
  // student.
  const { screen, tap } = await openApp({ at: chatUrl({ mode: 'basic' }) });
  expect(screen.queryByText('正在连接…')).toBeNull();
  await tap('去登录');
  expect(pages().at(-1)?.route).toBe('pages/login/login');
});
