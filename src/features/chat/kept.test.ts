import { chatMessages } from '@server/system/chat';
import { bubbles, write } from '@tests/chatting';
import { openApp, student, teacher } from '@tests/openApp';
import { expect, it } from 'vitest';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';

const withTeacher = { sessionIds: 'chat-2', fromOpenid: 'qrv100001', toOpenid: 'qrv100002' };
const withTutor = { id: 1, sessionIds: 'answer-1', fromOpenid: 'qrv100001', toOpenid: 'qrv100002' };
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
    const box = () => screen.getByRole<HTMLTextAreaElement>('textbox');
    async function enter() {
      await push(url);
      await settle();
    }
    await enter();
    await type(/^(请输入|发消息)/, '还没写完');
    await userBack();
    await enter();
    expect(box().value).toBe('还没写完');
    await reload();
    expect(box().value).toBe('还没写完');
  },
);

it('a message that was lost survives a reload, and can be sent again', async () => {
  const app = await openApp({ at: oneToOne, signedIn: student });
  app.killSockets();
  await write(app, '一');
  await app.reload();
  expect(bubbles(app).at(-1)).toBe('一未发送，点击重发');
  await app.tap('未发送，点击重发');
  expect(app.service.store.of(chatMessages).find({ sessionIds: 'chat-2' })?.content).toBe('一');
  await app.reload();
  expect(bubbles(app).filter((text) => text.startsWith('一'))).toEqual(['一']);
});
