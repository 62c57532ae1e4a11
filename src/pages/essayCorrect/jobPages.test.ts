/*
 * Drives the student's job pages in an app that each test opens afresh, then compares what the
 * screen shows with what the service has stored. Faults enter through the `answer` option, which
 * replaces, records or loses a response, and changes by a teacher or another phone are written
 * straight into the store after the page has opened. Most tests therefore hang on order: load,
 * change behind the page's back, then act on the outdated screen.
 */
import { jobs } from '@server/exam/essays/essayJobs';
import { ratings } from '@server/exam/essays/essayRounds';
import { notices } from '@server/system/notices';
import { within } from '@testing-library/dom';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

const open = (page: string, options: AppOptions = {}) =>
  openApp({ at: `/pages/essayCorrect/${page}`, signedIn: student, ...options });

/**
 * Keeps the order of the page, so `toEqual` also checks the sorting, and gives an empty array when
 * no job is listed. An "s" before the number marks a fine job: "s5" is job 5 of `jobs.fine`, while
 * "5" is a simple job with the same number.
 */
const listed = ({ screen }: App) => screen.queryAllByText(/^作业ID:/).map(({ textContent }) => textContent);

it('filters the jobs by state, and revokes the one that no teacher has taken', async () => {
  const app = await open('essayCorrect');
  await app.tap('简批');
  await app.tap('查看作业');
  app.screen.getByRole('button', { name: '未批改' }).click();
  await app.settle();
  expect(listed(app)).toEqual(['作业ID:6', '作业ID:s7', '作业ID:5']);
  // Three jobs wait, but a single one offers the revoke; the list below shows that it was job 6.
  expect(app.screen.getAllByText('撤销')).toHaveLength(1);

  await app.tap('撤销');
  await app.tap('确定');
  expect(outcome(app)).toBe('简批作业撤销成功');
  expect(listed(app)).toEqual(['作业ID:s7', '作业ID:5']);
  await app.userBack();
  expect(app.screen.getByText('中文批改：4次')).toBeTruthy();
});

it('shows the returned credit after a revoke whose response was lost', async () => {
  // The callback refers to `app` inside its own initializer. Hence the explicit type, which
  // TypeScript can't infer here, and the function, which puts off reading `app` until it has been
  // assigned.
  const app: App = await open('essayCorrect', { answer: loseReply('revokeUserJobById/6', () => app) });
  await app.tap('简批');
  await app.tap('查看作业');
  await app.tap('撤销');
  await app.tap('确定');
  await app.screen.findByText('网络异常，操作结果未确认，请稍后查看');
  await app.settle();
  // The job is gone although the page could not confirm the revoke, so the list must have been
  // loaded again after the failure.
  expect(listed(app)).not.toContain('作业ID:6');
  await app.userBack();
  expect(app.screen.getByText('中文批改：4次')).toBeTruthy();
});

it('says so when a teacher took the job before the revoke', async () => {
  const app = await open('lookJobs/lookJobs');
  // The page has loaded already and still offers the revoke, so the refusal has to come from the
  // service.
  app.service.store.of(jobs.simple).change(6, { tchOpenid: 'qrv100002' });
  await app.tap('撤销');
  await app.tap('确定');
  expect(outcome(app)).toBe('该简批作业已无法撤销，如需删除请联系客服');
  expect(listed(app)).toContain('作业ID:6');
});

it.each([
  [
    'jobDetail/jobDetail?id=2&role=stu',
    '联系TA 复制全文 文章总评 下载作业PDF 2改文章评价 给老师打分 修改提交',
  ],
  ['jobDetail/jobDetail?id=2&role=other', '复制全文 文章总评 2改文章评价'],
  ['jobDetail/jobDetail?id=6&role=stu', '联系TA 下载作业PDF 给老师打分 修改提交'],
  ['jobSimpleDetail/jobSimpleDetail?id=1&role=tch', '文章总评 下载作业PDF'],
  ['jobSimpleDetail/jobSimpleDetail?id=4&role=stu', '给老师打分'],
])('shows on %s: %s', async (page, expected) => {
  const { screen } = await open(page);
  // Joins the labels in page order, so a missing, additional or moved one among these seven fails
  // the case. A button with another label would go unnoticed, because the pattern names the seven
  // in full.
  const found = screen.getAllByText(
    /^(联系TA|复制全文|文章总评|下载作业PDF|2改文章评价|给老师打分|修改提交)$/,
  );
  expect(found.map(({ textContent }) => textContent.trim()).join(' ')).toBe(expected);
});

it.each(['jobDetail/jobDetail?id=2&role=stu', 'downJobPic/downJobPic?id=2'])(
  'never shows %s without the earlier drafts',
  async (page) => {
    const { answer } = listen('getByLimitId', () => Response.json({ code: 500 }));
    expect((await open(page, { answer })).screen.getByText('作业加载失败，请重试')).toBeTruthy();
  },
);

it('rates the last round once, and says why it takes no other rating', async () => {
  const sent = listen('correctEvaluate/add');
  // Without a reply of its own this listener just records the bodies. The requests still reach the
  // service, as the stored rating at the end shows.
  const app = await open('jobDetail/jobDetail?id=2&role=stu', { answer: sent.answer });
  async function rate(stars: Record<string, number>) {
    for (const [name, count] of Object.entries(stars))
      within(app.screen.getByRole('radiogroup', { name })).getByLabelText(`${count} 星`).click();
    await app.tap('确定');
  }
  await app.tap('给老师打分');
  // One of the two ratings is still 0, so nothing may be sent. The 4.5 stays in the form, which is
  // why the next call sets just the other one.
  await rate({ 响应速度: 4.5 });
  expect(outcome(app)).toBe('评分不能为0哦~');
  await rate({ 专业和精细程度: 5 });
  expect(outcome(app)).toBe('评价成功');
  // An array must match in length too, so this also proves that the refused try sent no request.
  // `essayLinkId` is the id of the rated round.
  expect(sent.bodies).toMatchObject([
    { jobId: 2, resIndex: 4.5, profIndex: 5, essayLinkId: 2, tchName: '周老师' },
  ]);

  await app.tap('给老师打分');
  await rate({ 响应速度: 1, 专业和精细程度: 1 });
  expect(outcome(app)).toBe('您已评价过这次批改');
  await app.tap('取消');
  // The refused stars are still in the form, so cancelling asks before it drops them.
  expect(outcome(app)).toContain('放弃这些修改吗？');
  expect(app.service.store.of(ratings).where({ jobId: 2, evaType: 1 })).toHaveLength(1);
});

// Three failures with three texts: success without an address, a refusal by the service, and no
// connection at all.
it.each([
  [() => Response.json({ code: 200, data: null }), '下载失败，请稍后重试'],
  [() => Response.json({ code: 500 }), '文章中存在特殊字符，暂时不支持导出PDF'],
  [() => Promise.reject(new TypeError('offline')), '网络异常，请稍后重试'],
])('names the reason why there is no PDF (%#)', async (reply, words) => {
  const app = await open('jobDetail/jobDetail?id=2&role=stu', {
    answer: listen('ApprovalPDF', reply).answer,
  });
  await app.tap('下载作业PDF');
  expect(await app.screen.findByText(words)).toBeTruthy();
});

async function resubmit(app: App) {
  await app.tap('提交');
  await app.tap('确定');
}

it('resubmits once although the first response is lost, and the pages below show it', async () => {
  const app: App = await open('lookJobs/lookJobs', {
    records: (store) => store.of(jobs.fine).change(5, { apprContext: '<s>批注</s>' }),
    answer: loseReply('updateById', () => app),
  });
  await app.tap('作业ID:s5');
  await app.tap('修改提交');
  await app.tap('确定');
  // The marks written above are not in the field: the student edits her own text, with its blank
  // line, indentation and "&" as plain characters.
  expect(app.screen.getByLabelText<HTMLTextAreaElement>('作文内容').value).toMatch(/Smith,\n\n {4}I am.*Q&A/);
  await app.type('作文内容', 'x<y{Enter}z');
  await resubmit(app);
  await app.screen.findByText(/提交结果未确认/);
  await resubmit(app);
  expect(outcome(app)).toBe('提交成功');

  const { store } = app.service;
  // The count started at 1, and both taps together raise it to 2. A retry stored as a resubmission
  // of its own would make it 3.
  expect(store.of(jobs.fine).get(5)).toMatchObject({ apprUpNum: 2, apprContext: 'x&lt;y<br />z' });
  expect(store.of(notices).find({})?.msg).toBe('林知夏重新上传了英语二精批作业，请尽快到后台批改');
  await app.pass(2000);
  expect(app.screen.getByRole('region', { name: '精批原文' }).textContent).toContain('x<y');
  await app.userBack();
  expect(listed(app)[0]).toBe('作业ID:s5');
});

it("keeps the typed text through a reload and through another phone's resubmission", async () => {
  const app = await open('editEssay/editEssay?id=5');
  await app.type('作文内容', '三稿');
  await app.reload();
  // Raises the count from 1 to 2 behind the open form, whose own resubmission would also be number
  // 2 and is therefore out of date.
  app.service.store.of(jobs.fine).change(5, { apprUpNum: 2, apprContext: '二稿', handedIn: '二稿' });
  await resubmit(app);
  expect(outcome(app)).toBe('该作业已有更新的提交，请确认内容后再提交一次');
  expect(app.screen.getByLabelText('作文内容')).toHaveProperty('value', '二稿');
  await app.reload();
  // The refusal put the other phone's text into the field, but the typed one was kept and can be
  // swapped back in, even after a reload. Sending it counts on from 2 to 3.
  await app.tap('互换');
  await resubmit(app);
  expect(app.service.store.of(jobs.fine).get(5)).toMatchObject({ apprUpNum: 3, apprContext: '三稿' });
});

it("leaves the teacher's marks alone when the text that she has is sent again after a reload", async () => {
  const app: App = await open('editEssay/editEssay?id=5', { answer: loseReply('updateById', () => app) });
  await app.type('作文内容', '二稿');
  await app.type('备注', '请看结尾');
  await resubmit(app);
  await app.screen.findByText(/提交结果未确认/);
  // The lost request did store the text, and the teacher has begun to mark it. Sending the same
  // words again must not replace her marked version or raise the count to 3.
  app.service.store.of(jobs.fine).change(5, { apprContext: '<s>二稿</s>' });
  await app.reload();
  expect(app.screen.getByLabelText('备注')).toHaveProperty('value', '');
  await resubmit(app);
  expect(outcome(app)).toBe('提交成功');
  const stored = { apprUpNum: 2, apprContext: '<s>二稿</s>', userRemark: '请看结尾' };
  expect(app.service.store.of(jobs.fine).get(5)).toMatchObject(stored);
});

it('takes a corrected retry after a resubmission whose response was lost, also after a reload', async () => {
  const app: App = await open('editEssay/editEssay?id=5', { answer: loseReply('updateById', () => app) });
  await app.type('作文内容', '二稿');
  await resubmit(app);
  await app.screen.findByText(/提交结果未确认/);
  // Unlike a plain repeat, other words after an unconfirmed try are a further resubmission: the
  // first made the count 2, this one makes it 3.
  await app.type('作文内容', '三稿');
  await app.reload();
  await resubmit(app);
  expect(outcome(app)).toBe('提交成功');
  expect(app.service.store.of(jobs.fine).get(5)).toMatchObject({ apprUpNum: 3, apprContext: '三稿' });
});
