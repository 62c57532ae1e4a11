/*
 * Runs the whole viewer against a fake host and a fake document of thirty pages. `openViewer`
 * mounts it, sends the fields and returns the means to act as the user (`tap`), as the app
 * (`tell`) and as the clock (`pass`). What the viewer sends back collects in `posted`, which the
 * tests compare in order. Each test has to open its own viewer, since `afterEach` removes it and
 * restores the timers.
 */
import { readToViewer, type FromViewer, type ToViewer } from '@/features/contracts/viewerMessage';
import { cleanup, fireEvent, render, screen } from '@testing-library/vue';
import { afterEach, expect, it, vi } from 'vitest';
import ContractViewer from './ContractViewer.vue';
import { documentAddress } from './host';
import type { PdfDocument } from './pdfDocument';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const signature = 'data:image/png;base64,AAAA';
const box = { x: 0.1, y: 0.1, width: 0.3, height: 0.1 };
/**
 * Ids are numbers or texts, and `remark` is a property the viewer has no use for here; both must
 * come back unchanged at the end. Three fields lie on page 30, far outside the first view.
 */
const fields = [
  { ...box, id: 1, page: 1, type: 'signature', remark: 'kept' },
  { ...box, id: 'b', page: 30, type: 'signature' },
  { ...box, id: 3, page: 30, type: 'date' },
  { ...box, id: 4, page: 30, type: 'signatureAuto' },
];

const thirtyPages: PdfDocument = {
  pageCount: 30,
  page: () => Promise.resolve({ size: { width: 595, height: 842 }, draw: () => Promise.resolve() }),
};

async function openViewer(open = () => Promise.resolve(thirtyPages)) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  // In UTC this is still 17:00 on 8 March, so a date taken from UTC would differ from the expected
  // 9 March.
  vi.setSystemTime(new Date('2026-03-09T01:00+08:00'));
  vi.stubGlobal('innerWidth', 390).stubGlobal('innerHeight', 796).stubGlobal('devicePixelRatio', 3);
  const posted: FromViewer[] = [];
  // Replaced when the viewer calls `listen`, so `tell` reaches it only after the rendering below.
  let listener: (message: ToViewer) => void = () => {};
  const host = {
    post: (message: FromViewer) => void posted.push(message),
    listen: (given: typeof listener) => void (listener = given),
  };
  render(ContractViewer, { props: { open, host } });
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  async function tell(message: object) {
    // Messages pass through the same reader as in `windowHost`, and one that it rejects fails the
    // test.
    listener(readToViewer(message) ?? expect.unreachable());
    await pass(0);
  }
  await tell({ type: 'initFields', fields, partyA: '甲方公司', phonenumber: '138 0000 0001' });
  async function tap(text: string) {
    screen.getByText(text).click();
    await pass(0);
  }
  return { posted, pass, tell, tap };
}

const canvases = () => [...document.querySelectorAll('canvas')];
const drawnPages = () => canvases().map((canvas) => canvas.getAttribute('aria-label')?.replace(/\D/g, ''));

it('leads through the SMS check, and keeps one countdown when the dialog is opened again', async () => {
  const { posted, pass, tell, tap } = await openViewer();
  const note = () => screen.getByRole('status').textContent;
  await tap('点击签名');
  await tap('确定');
  // Confirming without a code shows this note and posts nothing, as the list at the end confirms.
  expect(note()).toBe('请输入验证码');
  await tap('发送验证码');
  await tell({ type: 'sendCodeStatus', status: 'NO' });
  expect(note()).toBe('发送验证码失败');
  await tap('发送验证码');
  await tell({ type: 'sendCodeStatus', status: 'OK' });
  expect(note()).toBe('已向手机号138****0001发送验证码，请查收');
  await tap('发送中...');
  await tap('取消');
  // The countdown goes on while the dialog is closed: after 1 s, 60 - 1 leaves the 59 on the
  // button, and 59 s more bring it to 0.
  await pass(1000);
  await tap('签署合同');
  await tap('重发(59s)');
  await pass(59_000);
  expect(screen.getByText('发送验证码')).toHaveProperty('disabled', false);

  await fireEvent.update(screen.getByLabelText('验证码'), ' 12345');
  await tap('确定');
  await tell({ type: 'veryCodeStatus', status: false });
  expect(note()).toBe('验证码错误');
  // Leaves out the one message posted during opening. The taps on the button while it was waiting
  // added no third `sendCode`, and the code lost its leading space.
  expect(posted.slice(1)).toEqual([
    { type: 'sendCode' },
    { type: 'sendCode' },
    { type: 'veryCode', code: '12345' },
  ]);
});

it('leads to a missing signature, and finishes with every field filled', async () => {
  const { posted, tell, tap } = await openViewer();
  await tell({ type: 'veryCodeStatus', status: true });
  await tap('预览');
  await tap('点击签名');
  await tap('取消预览');
  await tap('点击签名');
  await tell({ type: 'updateField', fieldId: '1', value: signature });
  await tap('完成');
  // There were two taps on the signature but one `sign`, because the tap during the preview does
  // nothing.
  expect(posted.slice(1)).toEqual([
    { type: 'sign', fieldId: '1' },
    { type: 'alert', message: '请先完成所有签名' },
  ]);
  // The refused finish has moved the view to page 30, where field b still lacks its signature.
  expect(drawnPages()).toContain('30');

  await tell({ type: 'updateField', fieldId: 'b', value: signature });
  await tell({ type: 'askCode' });
  await tell({ type: 'veryCodeStatus', status: true });
  await tap('完成');
  const values = [signature, signature, '2026年03月09日', '甲方公司'];
  expect(posted.at(-1)).toEqual({
    type: 'finish',
    fields: fields.map((field, index) => ({ ...field, value: values[index] })),
  });
});

it('draws only the pages in view and their neighbours, and no canvas above 16 million pixels', async () => {
  const { pass, tap } = await openViewer();
  expect(drawnPages()).toEqual(['1', '2', '3']);
  await fireEvent.scroll(screen.getByRole('document'), { target: { scrollTop: 5300 } });
  // The scale is (390 - 32) / 595, about 0.6, so a page with its margin takes about 522.6 px. At
  // 5300 px the view covers pages 11 and 12, and their neighbours are 10 and 13.
  expect(drawnPages()).toEqual(['10', '11', '12', '13']);
  expect(screen.getByText('11 / 30')).toBeTruthy();

  for (const [button, scale] of [['＋', 3] as const, ['−', 0.3] as const]) {
    // Thirty steps of 0.1 are enough to reach either limit, from about 0.6 up to 3 and from there
    // down to 0.3.
    for (let taps = 0; taps < 30; taps++) await tap(button);
    await pass(200);
    const [canvas = expect.unreachable()] = canvases();
    expect(canvas.parentElement?.style.width).toBe(`${595 * scale}px`);
    expect(canvas.width).toBeGreaterThan(595 * scale);
    // At scale 3 the page measures 1785 by 2526 px. The pixel ratio of 3 would need over 40
    // million pixels, so it is lowered to about 1.88.
    expect(canvas.width * canvas.height).toBeLessThanOrEqual(16_000_000);
  }
});

it('says that the document could not be loaded, and loads it on a retry', async () => {
  // The first call rejects and later ones fall back to the document.
  const open = vi.fn(() => Promise.resolve(thirtyPages)).mockRejectedValueOnce(new Error('unreadable'));
  const { pass, tap } = await openViewer(open);
  expect(screen.getByRole('alert').textContent).toBe('合同加载失败，请重试');
  await tap('重新加载');
  await pass(0);
  expect(screen.queryByText(/合同加载/)).toBeNull();
  expect(screen.getByText('点击签名')).toBeTruthy();
});

// The second address takes its scheme from the base but keeps its foreign host. The blob has the
// app's own origin, so comparing origins would not stop it. The empty one would otherwise resolve
// to the API's root.
it.each(['https://files.example/a.pdf', '//files.example/a.pdf', `blob:${location.origin}/a`, ''])(
  'does not open the address %j',
  (address) => expect(() => documentAddress(`?pdf=${encodeURIComponent(address)}`)).toThrow(),
);
