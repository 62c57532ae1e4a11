/*
 * Drives the list of past conversations and the transcript page in a simulated app: steps tap what
 * is visible, and the checks read the screen and the records in the service's store. A test starts
 * on the list or straight on a transcript, whose conversation travels in the address as
 * `session_info`. Where a case needs special records, they are stored before the page fetches
 * them, so the order of the steps is part of the case.
 */
import { answerMessages } from '@server/exam/answering/answerChats';
import { numbered, otherPhone } from '@tests/chatting';
import { openApp, student, teacher, type App } from '@tests/openApp';
import { expect, it } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { pages, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';

const at = '/pages/AIQue/chatHistory/chatHistory';
const transcript = (session_info: object) =>
  pageUrl('/pages/AIQue/chatDetailHistory/chatDetailHistory', { session_info });
const messages = ({ screen }: App) => screen.getByLabelText('消息').querySelectorAll('article');

it('lists every topic once, also after one was deleted, and opens an open tutor conversation live', async () => {
  const app = await openApp({ at, signedIn: student });
  await app.tap('删除：2026-03-08 12:29');
  app.screen.getByText('删除成功！');
  await app.tap('加载更多');
  // The second tap depends on the button, because one more page may already have reached the end.
  if (app.screen.queryByText('加载更多')) await app.tap('加载更多');
  app.screen.getByText('没有更多记录了');
  // A deletion moves later topics up one place, so fetching the next page by number alone could
  // skip one. The full count would expose that.
  expect(document.querySelectorAll('time')).toHaveLength(24);
  await app.tap(/下标和相等/);
  expect(pages().at(-1)?.route).toBe('pages/AIQue/stuChat/stuChat');
});

it("opens an ended conversation as a transcript, plays its voice and rates the AI's answer in the other tab", async () => {
  const app = await openApp({ at, signedIn: student });
  await app.tap(/对称式都能用/);
  await app.pass(1200);
  expect(app.screen.queryByText('加载中，请耐心等待…')).toBeNull();
  for (const isPlaying of ['true', 'false']) {
    await app.tap('语音消息，3秒');
    expect(app.screen.getByLabelText('语音消息，3秒').getAttribute('aria-pressed')).toBe(isPlaying);
  }
  await app.tap('AI助手');
  app.screen.getByText('Quorvi答疑助手');
  await app.tap('有帮助');
  expect(app.screen.getByLabelText('有帮助').getAttribute('aria-pressed')).toBe('true');
  expect(app.service.store.of(answerMessages).find({ sessionIds: 'ai-4' })?.ifRight).toBe(1);
});

it('recovers from a failed first page, and shows no message twice when a new one has shifted the pages', async () => {
  const app = await openApp({
    at: transcript({ sessionIds: 'ai-0', toOpenid: 'ruvere' }),
    signedIn: student,
    device: { network: 'none' },
  });
  expect(app.screen.queryByText('加载中，请耐心等待…')).toBeNull();
  setDevice({ network: 'wifi' });
  await app.tap('重新加载');
  // One more stored message pushes the older ones down a place, so the next page begins with a
  // message that is already on screen.
  const records = app.service.store.of(answerMessages);
  const newest = records.find({ sessionIds: 'ai-0' });
  if (newest) records.add(newest);
  await app.tap('查看更早的消息');
  await app.tap('查看更早的消息');
  expect(messages(app)).toHaveLength(25);
});

it('shows each answer of the AI after its question, also when the next question was stored before it', async () => {
  const said = [
    ['qrv100001', '第一问', 1],
    ['qrv100001', '第二问', 3],
    ['ruvere', '第一答', 2],
    ['ruvere', '第二答', 4],
  ] as const;
  const app = await openApp({
    at: transcript({ sessionIds: 'ai-5' }),
    signedIn: student,
    // The records go in with the times +1, +3, +2, +4, so the order of storing would show both
    // questions first. Only sorting by `createTimer` puts each answer after its question.
    records(store) {
      const records = store.of(answerMessages);
      const [photo] = records.where({ sessionIds: 'ai-5' });
      for (const [fromOpenid, content, later] of said)
        if (photo)
          records.add({ ...photo, fromOpenid, type: 1, content, createTimer: photo.createTimer + later });
    },
  });
  const shown = [...messages(app)].map(({ textContent }) => textContent.trim());
  // The first message is the photo that the conversation already held, so it is left out.
  expect(shown.slice(1)).toEqual(['第一问', '第一答', '第二问', '第二答']);
});

it.each([
  [teacher, 1],
  [student, 2],
])(
  'marks only messages to the reader as read, with nothing but the key of the conversation: %s',
  async (reader, isRead) => {
    const app = await openApp({
      at: transcript({ sessionIds: 'answer-1', toName: '对方' }),
      signedIn: reader,
    });
    expect([...messages(app)].filter((message) => message.matches('.right'))).toHaveLength(5);
    // The message found here is addressed to the student. The teacher's visit must leave it at 1,
    // unread, and the student's turns it into 2.
    expect(app.service.store.of(answerMessages).find({ sessionIds: 'answer-1' })?.isRead).toBe(isRead);
  },
);

it('marks the unread messages of an earlier page too', async () => {
  const app = await openApp({ at, signedIn: student });
  // Twelve messages are too many for the first page, so some unread ones appear only with the
  // earlier page.
  await otherPhone(app, teacher, 'tutor')('answer-1', ...numbered(12));
  await push(transcript({ sessionIds: 'answer-1' }));
  await app.settle();
  await app.tap('查看更早的消息');
  const unread = { sessionIds: 'answer-1', toOpenid: 'qrv100001', isRead: 1 };
  expect(app.service.store.of(answerMessages).where(unread)).toEqual([]);
});
