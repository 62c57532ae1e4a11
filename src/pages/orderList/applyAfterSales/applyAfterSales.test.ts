/*
 * Drives the refund request page in the opened app and checks what reaches the store behind it.
 * The request travels as the `replyinfo` argument of the page address, text and photos are entered
 * by the words on screen, and the outcome is read from the stored refunds of order 7, the shell's
 * stack or the page. The cases run from a failed photo and a reload to a lost reply, a refusal and
 * an unusable argument.
 */
import { refunds } from '@server/store/refundSteps';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { expect, it, vi } from 'vitest';
import * as capture from '@/platform/capture/chooseImages';
import { addFile } from '@/platform/files';
import { pageUrl } from '@/utils/pageUrl';

/** The sample order 7 has shipped. */
const request = { userOpenid: 'qrv100001', orderId: 7, reason: '与描述不符', returnAmount: 64 };

const openRequest = (options: AppOptions = {}, replyinfo: object | string = request) =>
  openApp({
    at: pageUrl('/pages/orderList/applyAfterSales/applyAfterSales', { replyinfo }),
    signedIn: student,
    ...options,
  });

const field = '问题描述内容';
const requestsMade = ({ service }: App) => service.store.of(refunds).where({ orderId: 7 });

const png = () => addFile(new File([Uint8Array.from([0x89, 80, 78, 71, 13, 10])], 'proof.png'));

it('keeps text and photos through a reload, sends every photo, and shows the request moving on', async () => {
  vi.spyOn(capture, 'chooseImages').mockImplementation(() => Promise.resolve([png(), png(), png()]));
  // One upload gets this unusable reply, the one that finds two calls heard, so the row stands at
  // 2/4 until the retry brings it to 3/4.
  const upload = listen('uploadImg', () => (upload.heard.length === 2 ? new Response('no') : undefined));
  const app = await openRequest({ answer: upload.answer });
  const { screen, tap, type, pass } = app;
  await tap('添加图片');
  await screen.findByText(/^部分图片上传失败，请点击图片上的“重试”/);
  await screen.findByText('2/4');
  await type(field, ' 少了活页夹 ');
  await app.reload();
  await tap('提交申请');
  // A failed photo holds the request back, so this tap must store nothing.
  expect(requestsMade(app)).toEqual([]);
  await tap('上传失败，重试');
  await screen.findByText('3/4');
  const button = await screen.findByText('提交申请');
  // Two clicks with no wait between them imitate a double tap; the one entry matched below shows
  // that the second click added no request.
  button.click();
  button.click();
  await app.settle();
  expect(requestsMade(app)).toMatchObject([{ description: '少了活页夹', proofPics: { length: 3 } }]);

  await pass(2 * 60_000);
  await tap('逻辑真题 活页版');
  for (const words of ['退货中', '少了活页夹', '¥8.00', '无优惠', /湖北省武汉市江夏区/])
    expect(screen.getByText(words)).toBeTruthy();
});

it('makes no second request after a lost reply, even when the first has been decided', async () => {
  // `app` needs its written type because its own initializer mentions it, and the arrow function
  // puts off reading it until it has a value.
  const app: App = await openRequest({ answer: loseReply('return/add', () => app) });
  await app.type(field, '少了活页夹');
  await app.tap('提交申请');
  await app.screen.findByText(/申请结果未确认/);
  await app.pass(5 * 60_000);
  expect(requestsMade(app)).toHaveLength(1);
  // Index 6 of `orderTabs` is 退款售后, where the user can see the request.
  expect(app.shell.stack.value.at(-1)?.query).toEqual({ tab: '6' });
});

it("asks for a description, and keeps it through a refusal in the store's words", async () => {
  const { screen, tap, type } = await openRequest(
    { device: { pictures: 'failing' } },
    { ...request, orderId: 12 },
  );
  await tap('提交申请');
  expect(screen.getByText('请填写问题描述后再提交')).toBeTruthy();
  await tap('添加图片');
  expect(screen.getByText(/无法选择图片/)).toBeTruthy();
  await type(field, '不要了');
  await tap('提交申请');
  expect(screen.getByText('该订单未支付或已关闭，不能申请退款')).toBeTruthy();
  expect(screen.getByLabelText<HTMLTextAreaElement>(field).value).toBe('不要了');
});

// The first argument cannot be parsed as JSON; the second can, but lacks the other fields of a
// request.
it.each(['{broken', { orderId: 7 }])('leads back when its argument is %j', async (replyinfo) => {
  const { screen } = await openRequest({}, replyinfo);
  expect(screen.getByText('返回订单')).toBeTruthy();
});
