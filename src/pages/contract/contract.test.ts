/*
 * Takes a student from the contract list to the signing page and the signature pad, against a
 * simulated service. The test plays the contract viewer: `startViewer` finds the frame, posts
 * messages in its name and collects in `heard` what the page sends back. A signature thus travels
 * from the pad through the page into `heard`, and a finish travels from `post` through the page to
 * the service. A reload brings a new frame, so `startViewer` has to be called again after it.
 */
import { readToViewer, type ToViewer } from '@/features/contracts/viewerMessage';
import { signedDocuments } from '@server/system/contracts/contractRecords';
import { fireEvent } from '@testing-library/dom';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, smsCode, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it, vi } from 'vitest';

const list = '/pages/contract/myContract/myContract';
const signature =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const finish = { type: 'finish', fields: [{ id: 2, value: signature }] };

/**
 * `getByText` throws unless exactly one element matches, so the pattern must fit a single contract
 * in the list.
 */
const rowOf = ({ screen }: App, name: RegExp) => screen.getByText(name).closest('li')?.textContent;

/** Opens a waiting contract. */
async function openSigning(answer?: AppOptions['answer']) {
  const app = await openApp({ at: list, signedIn: student, answer });
  await app.tap(/管综数学基础班/);
  return { app, ...(await startViewer(app)) };
}

/** The test takes the viewer's place, because jsdom runs no page in a web view. */
async function startViewer(app: App) {
  const source = app.screen.getByTitle<HTMLIFrameElement>('合同详情').contentWindow ?? expect.unreachable();
  const heard: (ToViewer | undefined)[] = [];
  vi.spyOn(source, 'postMessage').mockImplementation((message) => heard.push(readToViewer(message)));
  async function post(...messages: object[]) {
    // The messages of one call go out without a pause, so `post(a, b)` acts like a double tap,
    // while two awaited calls give the page time to answer the first.
    for (const data of messages) window.dispatchEvent(new MessageEvent('message', { data, source }));
    await app.pass(0);
  }
  // `useViewerChannel` queues what it should send until the viewer counts as started, so `heard`
  // would stay empty without this message.
  await post({ type: 'ready' });
  async function passCheck() {
    await post({ type: 'sendCode' });
    await post({ type: 'veryCode', code: smsCode });
  }
  return { heard, post, passCheck };
}

/** The open signature pad. jsdom has no canvas to draw on. */
function openedPad({ screen }: App) {
  const pad = screen.getByRole<HTMLCanvasElement>('img', { name: '签名框' });
  // These are the context methods that `usePen` calls. They draw nothing, so the picture read
  // below can be compared with the one that is saved after a stroke.
  const context = { setTransform() {}, beginPath() {}, moveTo() {}, lineTo() {}, stroke() {} };
  Object.assign(pad, { getContext: () => context, setPointerCapture() {} });
  // The pen extends its stroke on `pointerup` too, so no move event is needed. A length of 50
  // gives one segment, and a length of 0 gives none, because the pen skips a distance of zero.
  function write(length: number) {
    fireEvent.pointerDown(pad, { isPrimary: true, clientX: 0 });
    fireEvent.pointerUp(pad, { isPrimary: true, clientX: length });
  }
  return { picture: pad.toDataURL(), write };
}

it('lists the contracts page by page, and opens nothing that has no file or is closed', async () => {
  const app = await openApp({ at: list, signedIn: student });
  await app.tap(/暑期强化/);
  await app.tap(/论说文提分/);
  // The outcome is a route here, which has no leading slash. It shows that neither tap has left
  // the list.
  expect(outcome(app)).toBe(list.slice(1));
  expect([rowOf(app, /暑期强化/), rowOf(app, /论说文提分/)].join()).toMatch(/已废弃.*已过期/);
  await app.tap(/考前模考/);
  expect(outcome(app)).toBe('文件暂未生成，请稍后再试');
  await app.tap('加载更多');
  // A page holds 12 contracts (`PAGE_SIZE`), so the second one adds 2.
  expect(app.screen.getAllByRole('listitem')).toHaveLength(14);
});

it('signs once whatever is tapped twice, and returns to a list that shows it', async () => {
  const finishes = listen('finishSignContract');
  const { app, heard, post } = await openSigning(finishes.answer);
  // Two requests at once lead to a single `sendCodeStatus` below. The two checks of the code are
  // both answered with true, since a passed code passes again until a contract is finished.
  await post({ type: 'sendCode' }, { type: 'sendCode' });
  await post({ type: 'veryCode', code: smsCode });
  await post({ type: 'veryCode', code: smsCode });
  expect(heard).toMatchObject([
    { type: 'initFields', partyA: 'Quorvi考研', phonenumber: student },
    { type: 'sendCodeStatus', status: 'OK' },
    { type: 'veryCodeStatus', status: true },
    { type: 'veryCodeStatus', status: true },
  ]);

  // Covers a double tap as well as a finish that comes after the success. The service hears one
  // request for the three messages.
  await post(finish, finish);
  await post(finish);
  expect(outcome(app)).toBe('签署成功！');
  expect(finishes.heard).toHaveLength(1);
  await app.pass(1500);
  expect(rowOf(app, /管综数学基础班/)).toContain('已签署');
});

it('reports a finish without a response as unconfirmed, and a second one succeeds', async () => {
  // The callback returns `app` lazily, because the variable has no value until `openSigning`
  // resolves. Its written return type keeps TypeScript from inferring `app` from itself.
  const { app, post, passCheck } = await openSigning(loseReply('finishSignContract', (): App => app));
  const documents = () => app.service.store.of(signedDocuments).where().length;
  const before = documents();
  await passCheck();
  await post(finish);
  await expect.poll(() => outcome(app)).toContain('签署结果未确认');
  await post(finish);
  // Two finishes add one document, so the second one confirms the signature instead of storing
  // another.
  expect([outcome(app), documents()]).toEqual(['签署成功！', before + 1]);
});

it('stays after a refused finish, and asks for a code if the service has no passed check', async () => {
  const { app, heard, post, passCheck } = await openSigning();
  await post(finish);
  expect([outcome(app), heard.at(-1)]).toEqual(['签署失败，请先完成短信验证', { type: 'askCode' }]);
  await passCheck();
  await post({ type: 'finish', fields: [] });
  expect(outcome(app)).toBe('签署失败，请稍后再试！');
  // A success leads back to the list within 1500 ms, as the test of the double tap shows. Waiting
  // twice as long proves that a refusal does not.
  await app.pass(3000);
  expect(outcome(app)).toBe('pages/contract/sign/sign');
});

it('takes no signature from an empty pad, and hands a written one to the viewer, also after a reload', async () => {
  const { app, heard, post } = await openSigning();
  await post({ type: 'sign', fieldId: 2 });
  const { picture, write } = openedPad(app);
  async function strokeAndSave(length: number, between?: string) {
    write(length);
    if (between) await app.tap(between);
    await app.tap('完成签名');
  }

  await strokeAndSave(0);
  // The stroke counts until it is cleared, so this save is refused like the one before it, which
  // had no stroke at all.
  await strokeAndSave(50, '清空');
  await app.pass(100);
  expect(outcome(app)).toBe('请先在签名框中签名');
  await strokeAndSave(50);
  // The second tap must not hand the picture over again: a single `updateField` is expected below.
  await app.tap('完成签名');
  await app.pass(2000);
  expect(outcome(app)).toBe('pages/contract/sign/sign');
  // The first message is `initFields`, which is skipped. The field was posted as the number 2 and
  // comes back as the text "2".
  expect(heard.slice(1)).toEqual([{ type: 'updateField', fieldId: '2', value: picture }]);

  await app.reload();
  const again = await startViewer(app);
  expect(JSON.stringify(again.heard[0])).toContain(picture);
});

it('asks before it drops a written signature, and hands it over although a reload has ended the signing page', async () => {
  const contractInfo = { id: 1, userOpenid: 'qrv100001', fields: [{ id: 2, type: 'signature' }] };
  const app = await openApp({
    at: '/pages/contract/signature/signature?fieldId=2',
    below: ['/pages/contract/sign/sign'],
    signedIn: student,
    stored: { contractInfo: JSON.stringify(contractInfo) },
  });
  const { picture, write } = openedPad(app);
  write(50);
  await app.userBack();
  await app.tap('继续签名');
  await app.tap('返回');
  await app.tap('继续签名');
  await app.tap('完成签名');
  await app.pass(100);
  // This viewer starts after the signature was saved, so the picture reaches it as a field value
  // in `initFields` and not as an `updateField`.
  const { heard } = await startViewer(app);
  expect(heard).toContainEqual(
    expect.objectContaining({
      type: 'initFields',
      fields: [expect.objectContaining({ id: 2, value: picture })],
    }),
  );
});

it('shows the stored contract to no other account on the phone', async () => {
  const { app } = await openSigning();
  await app.switchAccount('13800000005');
  expect(app.screen.queryByTitle('合同详情')).toBeNull();
  await app.reload();
  expect(app.screen.getByText('没有可签署的合同')).toBeTruthy();
});

it('offers a retry when the viewer does not start, and says so when there is no contract', async () => {
  const app = await openApp({ at: '/pages/contract/sign/sign', signedIn: student });
  expect(outcome(app)).toBe('文件信息获取失败，请退出重试');
  await app.shell.relaunch(list);
  await app.settle();
  await app.tap(/管综数学基础班/);
  // The frame loads but never posts `ready`, which is how an error page behaves. The channel then
  // waits 2000 ms before it turns to "failed".
  fireEvent.load(app.screen.getByTitle('合同详情'));
  await app.pass(2000);
  expect(app.screen.queryByTitle('合同详情')).toBeNull();
  await app.tap('重新加载');
  expect(app.screen.getByTitle('合同详情')).toBeTruthy();
});
