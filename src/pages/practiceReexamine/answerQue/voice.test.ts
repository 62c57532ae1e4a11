/*
 * Holds the microphone button with simulated touches and checks the hint, the written text and the
 * state of the microphone. The helper open goes to a 简答题 and returns the gestures: hold keeps the
 * finger down, and speak also lifts it. By default the recognised text names the length of the
 * take, which shows whose words have arrived. Tests that need a failure or a delay replace the
 * reply through listen.
 */
import { readUser } from '@/api/user';
import * as recorder from '@/platform/capture/recorder';
import { deviceState } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { fireEvent } from '@testing-library/dom';
import { listen } from '@tests/listen';
import { openApp, type AppOptions } from '@tests/openApp';
import { expect, it, onTestFinished, vi } from 'vitest';

/** Opens a 简答题 in two parts. */
async function open(options: AppOptions = {}) {
  const app = await openApp({
    at: pageUrl('/pages/practiceReexamine/answerQue/answerQue', {
      queinfo: { subject: '财务会计', chapter: '总论', section: '会计要素', pageSize: 5, queTypeId: 41 },
    }),
    signedIn: '13800000005',
    ...options,
    device: { microphone: 'sample', ...options.device },
  });
  const { screen, pass } = app;
  const press = async (name: string) => {
    screen.getByRole('button', { name }).click();
    await pass(400);
  };
  await pass(400);
  // The section starts with a 不定项选择题 in two parts. This press goes to its second part, and the
  // next one to the 简答题.
  await press('下一小题');
  await press('下一题');
  const button = screen.getByRole('button', { name: '长按语音输入答案' });
  const finger = (type: 'pointerDown' | 'pointerMove' | 'pointerUp' | 'pointerCancel', dx = 0, dy = 0) => {
    fireEvent[type](button, { pointerId: 1, pointerType: 'touch', clientX: 200 + dx, clientY: 500 + dy });
    return pass(0);
  };
  const hold = async (ms: number) => {
    await finger('pointerDown');
    // The long press takes up this time first; ms is then the length of the take.
    await pass(350);
    await pass(ms);
  };
  return {
    ...app,
    press,
    finger,
    write: (value: string) => fireEvent.input(screen.getByRole('textbox'), { target: { value } }),
    hold,
    speak: (ms: number) => hold(ms).then(() => finger('pointerUp')),
    hint: () => button.parentElement?.querySelector('[aria-live]')?.textContent,
    written: () => screen.getByRole<HTMLTextAreaElement>('textbox').value,
  };
}

type Opened = Awaited<ReturnType<typeof open>>;

const microphone = () => deviceState().calls.find(({ name }) => name === 'record')?.detail;
const reply = (body: object, status = 200) => new Response(JSON.stringify(body), { status });
const never = () => new Promise<never>(() => {});
/**
 * The five seconds start with the request, since each call makes its own timer and response. That
 * leaves a test time to go elsewhere before the words arrive.
 */
const late = () =>
  new Promise<Response>((resolve) =>
    setTimeout(resolve, 5000, reply({ errorCode: '0', result: ['迟到的话'] })),
  );

it('adds what is spoken to the sub-question on screen, each take on a line of its own', async () => {
  const app = await open();
  await app.speak(3000);
  await app.speak(2000);
  expect(app.written()).toBe('这是一段3秒的录音\n这是一段2秒的录音');
  expect([app.hint(), microphone()]).toEqual(['已填入答案', 'closed']);

  await app.press('下一小题');
  expect([app.written(), app.hint()]).toEqual(['', '按住说话，松开转文字，上滑取消']);
  app.write('首先 ');
  // The limit is 60 seconds, so 52 leave 8. The next 9 go past it: the take ends by itself at 60,
  // and the later release adds nothing. After the space typed behind 首先, no line break is put in.
  await app.hold(52_000);
  expect(app.hint()).toBe('还可录音 8 秒，上滑可取消');
  await app.pass(9000);
  await app.finger('pointerUp');
  expect([app.written(), app.hint()]).toEqual(['首先 这是一段60秒的录音', '已填入答案']);
});

it('cancels 60 px up or 70 to the right, and goes on again only well inside that', async () => {
  const app = await open();
  await app.hold(2000);
  const cancels = [];
  // Going on needs more than crossing the limit again: at 40 px up, or 46 to the right, the take
  // is still cancelled, and at 30 or 45 it goes on. A finger that trembles at the limit thus
  // doesn't switch the state back and forth.
  for (const [dx, dy] of [
    [0, -60],
    [0, -61],
    [0, -40],
    [0, -30],
    [71, 0],
    [46, 0],
    [45, 0],
  ]) {
    await app.finger('pointerMove', dx, dy);
    cancels.push(app.hint()?.startsWith('松开取消'));
  }
  expect(cancels).toEqual([false, true, true, false, true, true, false]);
});

it.each<[string, (app: Opened) => Promise<unknown>, string]>([
  ['a tap', (app) => app.finger('pointerDown'), '请长按按钮开始录音'],
  ['a take of 0.8 s', (app) => app.hold(800), '说话时间太短，请按住按钮说久一点'],
  ['a slide up', (app) => app.hold(2000).then(() => app.finger('pointerMove', 0, -61)), '已取消本次录音'],
  [
    'a touch that the phone takes',
    (app) => app.hold(2000).then(() => app.finger('pointerCancel')),
    '已取消本次录音',
  ],
  ['another sub-question', (app) => app.hold(2000).then(() => app.press('下一小题')), '已取消本次录音'],
  [
    'a page on top',
    (app) =>
      app
        .hold(2000)
        .then(() => push('/pages/practice/searchQue/searchQue'))
        .then(app.userBack),
    '已取消本次录音',
  ],
])('sends nothing and frees the microphone after %s', async (_, act, hint) => {
  const { heard, answer } = listen('asrapi');
  const app = await open({ answer });
  await act(app);
  // The finger is lifted in each case, because the release after a cancelled take must not send it
  // either.
  await app.finger('pointerUp');
  await app.pass(1000);
  expect([app.hint(), heard]).toEqual([hint, []]);
  // If no recording was ever requested, the state is undefined and not 'closed', so the test rules
  // out just 'opened'.
  expect(microphone()).not.toBe('opened');
});

it.each<[string, (app: Opened) => unknown]>([
  ['another sub-question', (app) => app.press('下一小题')],
  ['another question', (app) => app.press('上一题')],
  ['another account', () => storage.set('user', JSON.stringify({ ...readUser(), userOpenid: 'other' }))],
])('holds the hand-in back for the words, and drops those that come after %s', async (_, leave) => {
  const app = await open({ answer: listen('asrapi', late).answer });
  await app.speak(2000);
  await app.press('答题卡');
  await app.press('交卷并查看结果');
  expect(app.screen.getByText('请先结束语音输入，等待识别完成后交卷')).toBeTruthy();
  await app.userBack();
  await leave(app);
  await app.pass(5000);
  expect(app.hint()).toBe('已取消本次识别');
  await app.press('答题卡');
  // The card shows that the late words went neither to the sub-question that was left nor to the
  // one on screen.
  expect(app.screen.queryAllByRole('button', { name: /第.*题.*已/ })).toEqual([]);
  expect(app.screen.getAllByRole('button', { name: /第.*题.*未/ })).toHaveLength(6);
});

it.each<[string, (app: Opened) => Promise<unknown>]>([
  ['the student who stays after all', (app) => app.press('返回').then(() => app.press('取消'))],
  ['a page on top', () => push('/pages/practice/searchQue/searchQue')],
])('writes down what is still being recognised for %s', async (_, interrupt) => {
  const app = await open({ answer: listen('asrapi', late).answer });
  await app.speak(2000);
  await interrupt(app);
  await app.pass(5000);
  // Only the case with a page on top has a second page to leave. Unlike a recording, a recognition
  // that is already running goes on under that page.
  if (app.shell.stack.value.length > 1) await app.userBack();
  expect(app.written()).toBe('迟到的话');
});

it.each([
  ['语音识别失败，请重新录制', () => reply({ errorCode: '202' })],
  ['语音识别失败，请重新录制', () => reply({ errorCode: '0', result: ['话'] }, 502)],
  ['没有识别到文字，请靠近麦克风重试', () => reply({ errorCode: 0, result: [' '] })],
  ['网络异常，语音识别失败，请重试', never],
])('says "%s", keeps what was typed, and takes the next attempt', async (hint, fail) => {
  // Only the first request fails. After it the mock returns undefined, which leaves the second
  // attempt to the usual reply.
  const { answer } = listen(
    'asrapi',
    vi.fn<() => Response | Promise<Response> | undefined>().mockImplementationOnce(fail),
  );
  const app = await open({ answer });
  app.write('资源');
  await app.speak(2000);
  await app.pass(20_000);
  expect([app.hint(), app.written()]).toEqual([hint, '资源']);
  await app.speak(2000);
  expect(app.written()).toBe('资源\n这是一段2秒的录音');
});

it.each<[string, AppOptions['device']]>([
  ['当前设备无法开启录音，请使用文字输入', { microphone: 'real' }],
  ['无法开启麦克风，请检查权限后重试', { permissions: { record: 'refused' } }],
])('says "%s" on a phone with %j', async (hint, device) => {
  const app = await open({ device });
  await app.speak(2000);
  expect(app.hint()).toBe(hint);
});

it('opens no microphone that is allowed only after the wait', async () => {
  const app = await open({ device: { permissions: { record: 'unasked' } } });
  await app.speak(8000);
  // The page has stopped waiting by now. A microphone that opens after this belongs to no take, so
  // it has to be closed again.
  await app.tap('允许');
  expect([app.hint(), microphone()]).toEqual(['麦克风开启超时，请检查权限后重试', 'closed']);
});

it('lets no late stop of an old take end the next one', async () => {
  const app = await open();
  const cancel = vi.fn();
  const stop = () =>
    new Promise<recorder.Take>((resolve) => setTimeout(resolve, 6000, { path: '', duration: 0 }));
  const record = vi
    .spyOn(recorder, 'record')
    .mockReturnValueOnce({ opened: Promise.resolve(), stop, cancel });
  onTestFinished(() => record.mockRestore());
  await app.speak(2000);
  await app.pass(5000);
  expect([app.hint(), cancel.mock.calls.length]).toEqual(['录音结束超时，请重试', 1]);
  // The old stop resolves 6 s after its release, which is about 1 s into this hold. Its empty
  // result must neither end this take nor replace its words.
  await app.speak(3000);
  expect(app.written()).toBe('这是一段3秒的录音');
});
