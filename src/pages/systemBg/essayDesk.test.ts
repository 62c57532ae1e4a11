// The staff pages around a correction: orders, credits, assignment, transfers and pay.
import { essayConfigs } from '@server/exam/essays/essayConfig';
import { jobs } from '@server/exam/essays/essayJobs';
import { earnings } from '@server/exam/essays/essayPay';
import { ratings } from '@server/exam/essays/essayRounds';
import { credits } from '@server/exam/essays/essayCredits';
import { transfers } from '@server/exam/essays/transferRequests';
import { notices } from '@server/system/notices';
import { fireEvent } from '@testing-library/dom';
import { holdCall } from '@tests/holdCall';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { administrator, openApp, teacher, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it } from 'vitest';
import { transferNoticeTexts } from '@/features/essays/transfer';
import { toolRoute } from '@/features/staff/staffPages';

const open = (tool: string, options: AppOptions = {}) =>
  openApp({ at: toolRoute(tool), signedIn: teacher, ...options });

const shows = ({ screen }: App, text: string | RegExp) => expect(screen.getAllByText(text)).toBeTruthy();
const noticesOfGu = ({ service }: App) =>
  service.store
    .of(notices)
    .where({ userOpenid: 'qrv100006', type: 8 })
    .map(({ msg }) => msg);

it.each([
  ['myCorrect', '全部', 'pageTchFineAndSimpleJob'],
  ['myCorrect', '简批', 'pageTchFineAndSimpleJob'],
  ['jobTransference', '未批改', 'correctLimit/pageByItems'],
  ['jobTransference', '精批', 'correctLimit/pageByItems'],
  ['jobTransferRecord', '转让中', 'correctJobTransferRecord/pageByItems'],
  ['onlineOrder', '系统分配', 'listSysAssign'],
])('%s reloads its list when the selected "%s" is tapped again', async (tool, name, call) => {
  const sent = listen(call);
  const app = await open(tool, { answer: sent.answer });
  async function tapAnew() {
    await app.pass(500);
    fireEvent.click(app.screen.getAllByText(name, { selector: 'button' })[0] ?? document.body);
    await app.settle();
  }
  await tapAnew();
  const before = sent.heard.length;
  await tapAnew();
  expect(sent.heard).toHaveLength(before + 1);
});

const unreachable = () => Promise.reject(new TypeError('Failed to fetch'));

describe('order pages', () => {
  const orderCount = ({ screen }: App) => screen.queryAllByText('接单').length;

  async function takeFirst(app: App): Promise<void> {
    await app.pass(500);
    fireEvent.click(app.screen.getAllByText('接单')[0] ?? document.body);
    await app.settle();
  }

  it('filters and pages the simple orders, and stops taking at the quota', async () => {
    const takes = listen('grabWrok');
    const app = await open('onlineSimpleOrder', { answer: takes.answer });
    await app.tap('下一页');
    expect(orderCount(app)).toBe(2);
    await app.tap('请选择简批作业年份');
    await app.tap('2026年真题');
    await app.tap('查找');
    shows(app, '共3条数据');

    await takeFirst(app);
    shows(app, '接单成功');
    await takeFirst(app);
    await takeFirst(app);
    shows(app, '您当前【精批】一改未批改作业还有2篇，【简批】未批改作业还有3篇，请先批改完再接单！');
    expect([orderCount(app), takes.heard.length]).toEqual([1, 2]);
  });

  it('searches the simple orders for the chosen year while another page loads', async () => {
    let release = () => {};
    const held = new Promise<Response>((resolve) => (release = () => resolve(Response.json({ code: 500 }))));
    const loads = listen('pageSimpleJobList', () => (loads.heard.length === 2 ? held : undefined));
    const app = await open('onlineSimpleOrder', { answer: loads.answer });
    await app.tap('下一页');
    await app.tap('请选择简批作业年份');
    await app.tap('2026年真题');
    await app.tap('查找');
    release();
    await app.settle();
    shows(app, '共3条数据');
  });

  it('says "手速慢了" only of a lost race', async () => {
    const app = await open('onlineSimpleOrder');
    const simpleJobs = app.service.store.of(jobs.simple);
    const firstId = () => Number(app.screen.getAllByText(/^作业ID：/)[0]?.textContent.slice(5));
    simpleJobs.change(firstId(), { tchOpenid: 'qrv100006', actualName: '顾老师' });
    await takeFirst(app);
    shows(app, '手速慢了，该作业已被其他老师接单');
    simpleJobs.remove(firstId());
    await takeFirst(app);
    shows(app, '该作业已被学生撤销');
    shows(app, '共12条数据');
  });

  it('tells that a take without a response is unconfirmed, and reads the list again', async () => {
    const app: App = await open('onlineSimpleOrder', { answer: loseReply('grabWrok', () => app) });
    await takeFirst(app);
    await app.screen.findByText('接单结果未确认，请到“我的批改”中查看');
    await app.settle();
    shows(app, '共13条数据');
  });

  it.each(['onlineOrder', 'onlineSimpleOrder'])(
    '%s names a teacher record that failed to load',
    async (tool) => {
      let isDown = true;
      const { answer } = listen('teacher/getByOpenid', () =>
        isDown ? new Response('', { status: 503 }) : undefined,
      );
      const app = await open(tool, { answer });
      await takeFirst(app);
      shows(app, '教师信息加载失败，请检查网络后重试');
      isDown = false;
      await takeFirst(app);
      shows(app, '接单成功');
    },
  );

  it.each([
    [200, '点击过快啦，休息一下哦~', true],
    [500, '网络异常，请稍后重试', false],
  ])('answers code 500 under HTTP status %i with "%s"', async (status, words, isEmptied) => {
    const { answer } = listen('listSysAssign', () => Response.json({ code: 500 }, { status }));
    const app = await open('onlineOrder', { answer });
    shows(app, words);
    expect(app.screen.queryByText('暂时还没有订单') !== null).toBe(isEmptied);
  });

  it('loads the other fine list at once, and grabs from it', async () => {
    const app = await open('onlineOrder');
    await app.tap('可抢订单');
    expect(orderCount(app)).toBe(2);
    await takeFirst(app);
    shows(app, '抢单成功');
    expect(orderCount(app)).toBe(1);
  });
});

describe('credit page', () => {
  const openCredits = () => open('correctAuth', { signedIn: administrator });

  it('keeps the dialog after each refusal, and shows the new record on page 1', async () => {
    const app = await openCredits();
    await app.tap('下一页');
    await app.tap('添加用户');
    for (const [id, count, words] of [
      [' ', '2', '请先填写用户openid'],
      ['qrv100005', '1.5', '批改次数应为0到9999之间的整数'],
      ['nobody', '2', '未查询到该用户，请检查openid是否有误'],
      ['qrv100005', '2', '添加成功'],
    ] as const) {
      await app.type('用户openid', id);
      await app.type('简批次数', count);
      await app.tap('确认');
      shows(app, words);
    }
    expect(app.screen.getByText('用户：qrv100005').parentElement?.textContent).toContain('英文 0 · 简批 2');
  });

  it('grants credits once when a lost response is followed by other counts', async () => {
    const app: App = await open('correctAuth', {
      signedIn: administrator,
      answer: loseReply('correctUser/add', () => app),
    });
    await app.tap('添加用户');
    await app.type('用户openid', 'qrv100005');
    await app.type('简批次数', '2');
    await app.tap('确认');
    await app.screen.findByText('网络异常，操作结果未确认，请稍后查看');
    await app.settle();
    await app.type('简批次数', '3');
    await app.tap('确认');
    await app.tap('修改上一条');
    shows(app, '添加成功');
    const found = app.service.store.of(credits).where({ userOpenid: 'qrv100005' });
    expect(found).toMatchObject([{ favourableNum: 3 }]);
  });

  it('stays open over an account that was typed while the first one was being stored', async () => {
    const { answer, release } = holdCall('correctUser/add', () => app);
    const app: App = await open('correctAuth', { signedIn: administrator, answer });
    await app.tap('添加用户');
    await app.type('用户openid', 'qrv100005');
    await app.type('简批次数', '2');
    await app.tap('确认');
    await app.type('用户openid', 'qrv100004');
    release();
    await app.settle();
    expect(app.screen.queryByText('添加成功')).toBeNull();
    await app.tap('确认');
    await app.tap('修改上一条');
    shows(app, '添加成功');
    const holders = app.service.store.of(credits).where({ favourableNum: 2 });
    expect(holders.map(({ userOpenid }) => userOpenid)).toContain('qrv100004');
    expect(holders.map(({ userOpenid }) => userOpenid)).not.toContain('qrv100005');
  });

  it('searches, drops cancelled edits, leaves counts alone that changed meanwhile, and deletes', async () => {
    const app = await openCredits();
    await app.type('要查询的用户', 'a/b?c');
    await app.tap('查询');
    shows(app, '该用户还没有批改次数记录');
    await app.type('要查询的用户', 'qrv100001');
    await app.tap('查询');
    await app.tap('操作');
    await app.type('用户openid', 'other');
    await app.tap('取消');
    await app.tap('放弃');
    shows(app, '用户：qrv100001');

    await app.tap('操作');
    await app.type('中文批改次数', '8');
    app.service.store.of(credits).change(1, { favourableNum: 2 });
    await app.tap('修改');
    shows(app, '修改成功');
    expect(app.service.store.of(credits).get(1)).toMatchObject({ chineseNum: 8, favourableNum: 2 });

    await app.tap('操作：13800000121qrv');
    await app.tap('删除');
    await app.tap('确定');
    shows(app, '删除成功');
    expect(app.screen.queryByText('用户：13800000121qrv')).toBeNull();
  });
});

describe('assignment and transfer', () => {
  async function handOver(app: App, jobId: number, to: string): Promise<void> {
    await app.tap(`作业ID:${jobId}`);
    await app.tap('确定');
    await app.type('对方openid', to);
    await app.tap('确定');
  }

  it('assigns a job once the teacher is known, and refuses a settled one', async () => {
    const app = await open('correctSpecifyTch', { signedIn: administrator });
    await handOver(app, 7, 'qrv/100006');
    shows(app, '未查询到该教师，请检查输入是否有误！');
    await app.type('对方openid', '..');
    await app.tap('确定');
    shows(app, '未查询到该教师，请检查输入是否有误！');
    await app.type('对方openid', 'qrv100006');
    await app.tap('确定');
    shows(app, '指定成功');
    expect(app.screen.getByLabelText('指定教师')).toBeTruthy();

    const earned = app.service.store.of(earnings);
    earned.change(earned.find({ type: 'fine', jobId: 2 })?.id ?? 0, { isSettlement: 2 });
    await app.type('学生openid', 'qrv100001');
    await app.tap('已批改');
    await app.tap('作业ID:2');
    shows(app, '当前作业订单正在结算中，无法指定，请先联系管理员撤回结算！');
  });

  it('does not undo a colleague’s assignment, and keeps the typed id', async () => {
    const app = await open('correctSpecifyTch', { signedIn: administrator });
    await app.tap('作业ID:7');
    await app.tap('确定');
    app.service.store.of(jobs.fine).change(7, { tchOpenid: 'qrv200012', actualName: '沈老师' });
    await app.type('对方openid', 'qrv100006');
    await app.tap('确定');
    shows(app, '该作业刚换了教师，请核对后再操作');
    shows(app, /当前教师：沈老师/);
    await app.tap('确定');
    shows(app, '指定成功');
    expect(app.service.store.of(jobs.fine).get(7)?.tchOpenid).toBe('qrv100006');
  });

  it('keeps the id that is typed while the teacher is being looked up', async () => {
    const { answer, release } = holdCall('qrv100006', () => app);
    const app: App = await open('correctSpecifyTch', { signedIn: administrator, answer });
    await handOver(app, 7, 'qrv100006');
    await app.type('对方openid', 'qrv200012');
    release();
    await app.settle();
    expect(app.service.store.of(jobs.fine).get(7)?.tchOpenid).toBe('qrv100006');
    for (const name of ['作业ID:7', '确定']) await app.tap(name);
    expect(app.screen.getByLabelText('对方openid')).toHaveProperty('value', 'qrv200012');
  });

  it('moves a teacher’s fine job at once, and only requests the move of a simple one', async () => {
    const app = await open('jobTransference');
    expect(app.screen.queryByRole('search')).toBeNull();
    await handOver(app, 7, 'qrv100006');
    expect(app.screen.queryByText('作业ID:7')).toBeNull();

    await app.tap('简批');
    await handOver(app, 5, 'qrv100006');
    expect(noticesOfGu(app)).toEqual(['周老师教师向您转让了一份作业ID5的简批作业，是否接受？']);
    await app.tap('作业ID:5');
    shows(app, '当前作业订单正在转让中');
  });

  it('moves a simple job at once for an administrator', async () => {
    const app = await open('jobTransference', { signedIn: administrator });
    await app.type('教师openid', 'qrv100002');
    await app.tap('简批');
    await handOver(app, 5, 'qrv100006');
    shows(app, '暂时还没有作业');
  });

  it.each([
    ['接受', 1, '接收成功,该作业已进入“我的批改”', [expect.stringContaining('的简批作业已转让成功')]],
    ['拒绝', 1, '该作业已被退回', [expect.stringContaining('的请求已被对方拒绝')]],
    ['接受', 0, '该作业已被退回', []],
    ['拒绝', 2, '该作业已经被转让', []],
  ])('answers %s of a request that is by then in state %i', async (button, isStatus, tip, sent) => {
    const app = await open('jobTransferRecord');
    await app.tap('我的转入');
    await app.tap('转让人:qrv100006');
    app.service.store.of(transfers).change(6, { isStatus });
    await app.tap(button);
    shows(app, tip);
    shows(app, '暂时还没有记录');
    expect(noticesOfGu(app)).toEqual(sent);
  });

  it.each([
    [transferNoticeTexts.requested(29, '顾'), '作业ID:29'],
    [transferNoticeTexts.accepted(15), '作业ID:15'],
    [transferNoticeTexts.refused(10), '作业ID:10'],
  ])('shows the request that the notice "%s" is about', async (msg, request) => {
    const app = await openApp({
      at: '/pages/messageList/messageList',
      signedIn: teacher,
      records(store) {
        for (const { id } of store.of(notices).where({ type: 8 })) store.of(notices).change(id, { msg });
      },
    });
    await app.tap(msg);
    shows(app, request);
  });

  it('tells the sender of a refusal whose response was lost', async () => {
    const app: App = await open('jobTransferRecord', {
      answer: loseReply('revokeJobTransferById', () => app),
    });
    await app.tap('我的转入');
    await app.tap('转让人:qrv100006');
    await app.tap('拒绝');
    await app.screen.findByText('网络异常，操作结果未确认，请稍后查看');
    expect(noticesOfGu(app)).toEqual([expect.stringContaining('的请求已被对方拒绝')]);
  });

  it('revokes a request without a notice', async () => {
    const app = await open('jobTransferRecord');
    await app.tap('撤销');
    await app.tap('确定');
    await app.tap('已退回');
    shows(app, '作业ID:11');
    expect(app.screen.queryByText('撤销')).toBeNull();
    expect(noticesOfGu(app)).toEqual([]);
  });
});

describe('pay page', () => {
  async function askForPay(app: App): Promise<void> {
    await app.type('真实姓名', '周明');
    await app.type('支付宝账号', 'zhou@example.com');
    await app.tap('提现金额');
  }

  it('has the payee checked after a warning too, and sends one request', async () => {
    const app = await open('jobsPay', {
      records(store) {
        store.of(ratings).change(1, { tchOpenid: 'qrv100002' });
        store.of(essayConfigs).change(8, { content: [{ limitWithdrawal: false }] });
      },
    });
    await app.tap('提现金额');
    shows(app, '请输入你的真实姓名');
    await askForPay(app);
    await app.tap('我知道了');
    shows(app, /^请您确认你的真实姓名和支付宝账号是否有误/);
    await app.tap('确定');
    expect(app.screen.getByLabelText('提现申请').textContent).toMatch(/审核中.*¥83$/);
    await app.tap('提现金额');
    shows(app, '没有金额可以提现的');
  });

  it('keeps the payee through a reload until the request is sent', async () => {
    const app = await open('jobsPay');
    await app.type('支付宝账号', 'zhou@example.com');
    await app.reload();
    expect(app.screen.getByLabelText('支付宝账号')).toHaveProperty('value', 'zhou@example.com');
    await askForPay(app);
    await app.tap('确定');
    await app.reload();
    expect(app.screen.getByLabelText('支付宝账号')).toHaveProperty('value', '');
  });

  it('shows the request whose response was lost', async () => {
    const app: App = await open('jobsPay', { answer: loseReply('addAndPayLimit', () => app) });
    expect(app.screen.getByLabelText('可提现的作业').textContent).toMatch(/^可提现金额¥43暂时冻结¥40/);
    await askForPay(app);
    await app.tap('确定');
    await app.screen.findByText('网络异常，操作结果未确认，请稍后查看');
    await app.settle();
    expect(app.screen.getByLabelText('提现申请').textContent).toMatch(/审核中.*¥43$/);
    await app.tap('提现金额');
    shows(app, /^精批作业篇数超过3篇可以提现，其中2篇不能提现/);
  });

  it.each([
    ['getCheckedSettleWorkNums', '作业篇数还未加载，请稍后再试'],
    ['pageByUserOpenid', '还有提现审核中,请审核过后再提交'],
  ])('sends nothing while %s has failed', async (call, words) => {
    const app = await open('jobsPay', { answer: listen(call, unreachable).answer });
    await askForPay(app);
    shows(app, words);
  });
});
