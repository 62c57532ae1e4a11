/*
 * Checks that what a user has entered in a chat, but the service has not stored, outlives leaving
 * the page and a reload: typed text, lost messages and photos whose upload did not finish. The
 * tests open the app on a chat page, interrupt it at a chosen point, reload, and read the bubbles
 * or the service's store. The label 未发送，点击重发 shows what is still waiting, and a tap on it sends
 * that again.
 */
import { answerMessages } from '@server/exam/answering/answerChats';
import { chatMessages } from '@server/system/chat';
import { bubbles, otherPhone, write } from '@tests/chatting';
import { listen } from '@tests/listen';
import { openApp, student, teacher } from '@tests/openApp';
import { expect, it, onTestFinished, vi } from 'vitest';
import { openStore, storage } from '@/platform/storage';
import { push } from '@/shell';
import { ownedKey } from '@/utils/ownedKey';
import { pageUrl } from '@/utils/pageUrl';
import { messageType } from './conversations';

const withTeacher = { sessionIds: 'chat-2', fromOpenid: 'qrv100001', toOpenid: 'qrv100002' };
const withTutor = { id: 1, sessionIds: 'answer-1', fromOpenid: 'qrv100001', toOpenid: 'qrv100002' };
/**
 * A session has the signed-in account on its "from" side, so the tutor's view of the same
 * conversation swaps the two ids.
 */
const withStudent = { ...withTutor, fromOpenid: 'qrv100002', toOpenid: 'qrv100001' };
const oneToOne = pageUrl('/pages/allSessions/userChats/userChats', { sessionInfo: withTeacher });

const chats = {
  'one to one': oneToOne,
  'with a tutor': pageUrl('/pages/AIQue/stuChat/stuChat', { sessionInfo: withTutor }),
  'with a student': pageUrl('/pages/AIQue/tchChat/tchChat', { sessionInfo: withStudent }),
  'with the supervisor': pageUrl('/pages/AILearningAssistant/AIChat/AIChat', { param: { mode: 'basic' } }),
  'with the maths assistant': pageUrl('/pages/mathGpt/mathGpt', { userGpt: {} }),
};

it.each(Object.entries(chats))(
  'a text typed in the chat %s survives the way back and a reload',
  async (name, url) => {
    const signedIn = name === 'with a student' ? teacher : student;
    const { screen, type, userBack, reload, settle } = await openApp({
      at: '/pages/my/systemSet/systemSet',
      signedIn,
    });
    // Queried anew on each call, because the text box of a page that was left or reloaded is no
    // longer the one on the screen.
    const box = () => screen.getByRole<HTMLTextAreaElement>('textbox');
    async function enter() {
      await push(url);
      await settle();
    }
    await enter();
    await type(/^(请输入|发消息)/, '还没写完');
    // Going back first means that the next `enter` opens the chat afresh, so the text can only
    // come from what was kept.
    await userBack();
    await enter();
    expect(box().value).toBe('还没写完');
    await reload();
    expect(box().value).toBe('还没写完');
  },
);

it('a message that was lost survives a reload, and can be sent again', async () => {
  const app = await openApp({ at: oneToOne, signedIn: student });
  // With the sockets gone before the message is written, the service cannot confirm it.
  app.killSockets();
  await write(app, '一');
  await app.reload();
  expect(bubbles(app).at(-1)).toBe('一未发送，点击重发');
  await app.tap('未发送，点击重发');
  expect(app.service.store.of(chatMessages).find({ sessionIds: 'chat-2' })?.content).toBe('一');
  await app.reload();
  // The exact list proves two things: the message is there once, and its bubble no longer ends in
  // the resend label, which would also pass the filter.
  expect(bubbles(app).filter((text) => text.startsWith('一'))).toEqual(['一']);
});

it('a message that another window could not send is still there after a reload, until it is deleted in one', async () => {
  const app = await openApp({ at: oneToOne, signedIn: student });
  const teacherSays = otherPhone(app, teacher, 'chat');
  const key = ownedKey('form', 'qrv100001', ['chat', 'chat-2']);
  // A second handle on the app's own store plays the other window.
  const other = await openStore(app.storeName);
  onTestFinished(() => other.close());
  const message = { ...withTeacher, type: messageType.text, content: '一', createTimer: Date.now() };
  await other.save(key, { edits: { text: '', unsent: [message] }, bases: [{}] });
  // The other window's change arrives with a delay, and the chat has to go on working after it,
  // not before.
  await vi.waitFor(() => expect(storage.get(key)).toBeTruthy());
  await teacherSays('chat-2', '在吗');
  await app.pass(1000);
  await app.reload();
  // The unsent message stays last, although 在吗 came in after it was written.
  expect(bubbles(app).at(-1)).toBe('一未发送，点击重发');

  other.remove(key);
  await vi.waitFor(() => expect(storage.get(key)).toBeUndefined());
  await teacherSays('chat-2', '还在吗');
  await app.pass(1000);
  await app.reload();
  // Had the open chat written its own copy back, the deleted message would be last again.
  expect(bubbles(app).at(-1)).toBe('还在吗');
});

it('a photo that was not uploaded stays for its owner alone, and can be sent again', async () => {
  const hangs = () => new Promise<Response>(() => undefined);
  // The first upload never settles, and the second fails with the `TypeError` that `fetch` gives
  // for a network error. Later calls get the mock's plain undefined, and the third attempt is
  // expected to arrive.
  const uploads = listen(
    'uploadImg',
    vi.fn().mockImplementationOnce(hangs).mockRejectedValueOnce(new TypeError()),
  );
  const app = await openApp({
    at: chats['with a tutor'],
    signedIn: student,
    device: { pictures: 'sample' },
    answer: uploads.answer,
  });
  const pictures = () => app.service.store.of(answerMessages).where({ sessionIds: 'answer-1', type: 2 });
  const before = pictures().length;
  await app.tap('发送图片');
  // The reload must cut off an upload that has begun, so the test waits for the request first.
  await vi.waitFor(() => expect(uploads.heard).toHaveLength(1));
  await app.reload();
  await app.tap('未发送，点击重发');
  await app.screen.findByText('图片上传失败');
  await app.switchAccount(teacher);
  expect(app.screen.queryByText('未发送，点击重发')).toBeNull();
  await app.switchAccount(student);
  await app.tap('未发送，点击重发');
  await vi.waitFor(() => expect(pictures()).toHaveLength(before + 1));
  expect(app.screen.queryByText('未发送，点击重发')).toBeNull();
});

it('says nothing of a lost upload whose photo has been sent from the chat that was opened again', async () => {
  let fail = () => {};
  // Hands the rejection to the test, which can then let the first upload fail long after the
  // reload.
  const hangs = () => new Promise<Response>((_, reject) => (fail = () => reject(new TypeError())));
  const uploads = listen('uploadImg', vi.fn().mockImplementationOnce(hangs));
  const app = await openApp({
    at: chats['with a tutor'],
    signedIn: student,
    device: { pictures: 'sample' },
    answer: uploads.answer,
  });
  await app.tap('发送图片');
  await vi.waitFor(() => expect(uploads.heard).toHaveLength(1));
  await app.reload();
  await app.tap('未发送，点击重发');
  await vi.waitFor(() => expect(app.screen.queryByText('未发送，点击重发')).toBeNull());
  await app.settle();
  // By now the resent photo has lost its label, so this late failure concerns an attempt that no
  // longer matters.
  fail();
  await app.settle();
  expect(app.screen.queryByText('图片上传失败')).toBeNull();
});
