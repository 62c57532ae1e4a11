/*
 * Opens the whole app on the analysis page of a question and drives its comment field the way a
 * student would: type, send, turn to another question, leave and come back. Requests to
 * `queComments` are answered by helpers, which also record the bodies or hold the response back
 * until `release()`. So the tests can place an act before or after the response and then compare
 * the field, the list of comments and what was sent.
 */
import { holdCall } from '@tests/holdCall';
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { SeeingObserver } from '@tests/SeeingObserver';
import { fireEvent } from '@testing-library/dom';
import { beforeEach, expect, it, vi } from 'vitest';
import { storage } from '@/platform/storage';
import { ownedKey } from '@/utils/ownedKey';

const at = '/pages/practice/practiceReport/queAnalysis/queAnalysis?recordId=68&type=all&queIndex=0';

const open = (answer?: AppOptions['answer']) => openApp({ at, signedIn: student, answer });
const typed = ({ screen }: App) => screen.getByLabelText<HTMLTextAreaElement>('评论').value;

async function comment(app: App, text: string): Promise<void> {
  await app.type('评论', text);
  await app.tap('发送评论');
}

beforeEach(() => void vi.stubGlobal('IntersectionObserver', SeeingObserver));

it('shows a comment that was sent, and sends no blanks', async () => {
  const sent = listen('queComments/add');
  const app = await open(sent.answer);
  await comment(app, ' ');
  app.screen.getByText('请输入评论内容');
  // The blanks around the text are cut off before it is sent: ' 谢谢 ' arrives as '谢谢'.
  await comment(app, ' 谢谢 ');
  expect([typed(app), app.screen.queryAllByText('谢谢')]).toMatchObject(['', [{}]]);
  // One body for two taps shows that the blank comment made no request. A comment that answers
  // nobody has 0 for both ids.
  expect(sent.bodies).toMatchObject([{ content: '谢谢', parentId: 0, replyId: 0 }]);
});

it('sends a reply to a reply below the comment at the top, and keeps it if that has been deleted', async () => {
  const reply = { id: 8, nickName: '林老师', content: '代入就行', replyName: '小明' };
  // Reply 8 lies below comment 7, so an answer to it has to carry parentId 7 and replyId 8.
  const data = [{ id: 7, nickName: '小明', content: '为什么', childCommentsDao: [reply] }];
  const shown = listen('queComments/getByQueId', () => Response.json({ code: 200, data }));
  const sent = listen('queComments/add');
  // A request that the first listener leaves unanswered goes on to the second.
  const app = await open((request) => shown.answer(request) ?? sent.answer(request));
  await app.tap(/代入就行/);
  await comment(app, '谢谢');
  expect(sent.bodies).toMatchObject([{ parentId: 7, replyId: 8, replyName: '林老师' }]);
  app.screen.getByText('评论已删除');
  app.screen.getByText('回复 @林老师');
  expect(typed(app)).toBe('谢谢');
});

it.each(['before', 'after'])(
  'shows a comment among the others whose page was left, and opened again %s the response',
  async (when) => {
    // `app` is passed as a function because it gets its value only on the next line, from a call
    // that already needs `held.answer`.
    const held = holdCall('queComments/add', () => app);
    const app: App = await open(held.answer);
    async function reopen() {
      await app.shell.relaunch(at);
      await app.settle();
    }
    await comment(app, '谢谢');
    // With 'before' the response meets a page opened anew; with 'after' it arrives while another
    // tab is shown.
    if (when === 'before') await reopen();
    else await app.shell.switchTab('/pages/my/my');
    held.release();
    await app.settle();
    if (when === 'after') await reopen();
    expect([typed(app), app.screen.queryAllByText('谢谢')]).toMatchObject(['', [{}]]);
  },
);

it('keeps what is written on the next question while a comment on the last one is on its way', async () => {
  const held = holdCall('queComments/add', () => app);
  const app: App = await open(held.answer);
  const turn = async (key: 'ArrowLeft' | 'ArrowRight') => {
    fireEvent.keyDown(document, { key });
    await app.pass(500);
  };
  await comment(app, '一');
  await turn('ArrowRight');
  expect(typed(app)).toBe('');
  await app.type('评论', '二');
  held.release();
  await app.settle();
  // The response to '一' must not empty the field that now holds '二'.
  expect(typed(app)).toBe('二');
  await turn('ArrowLeft');
  expect(typed(app)).toBe('');
});

it.each([
  ['still offers what was typed', { text: '谢谢' }, '谢谢', []],
  ['repeats what got no response', { text: '谢谢', sent: { text: '谢谢' } }, '', [{ sessionId: 'first' }]],
])('%s before an update of the app', async (_, draft, shown, requests) => {
  const sent = listen('queComments/add');
  const edits = { drafts: { '逻辑:320056': { ...draft, sessionId: 'first' } } };
  const app = await openApp({ signedIn: student, answer: sent.answer });
  // The single copy that earlier builds kept. Its key must name the owner who is signed in, and it
  // must be stored before the relaunch, or the page opens without the draft.
  storage.set(ownedKey('form', 'qrv100001', ['comments']), { edits });
  await app.shell.relaunch(at);
  await app.settle();
  await app.pass(1000);
  expect(typed(app)).toBe(shown);
  expect(sent.bodies).toMatchObject(requests);
});
