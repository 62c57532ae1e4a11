/*
 * Runs the teacher's desk and the two correction pages inside the whole app, signed in as a
 * teacher. The tests tap and type as a user would, then compare the message shown, the fields on
 * the page and the job in the service's store. Many of them change the store while a page is open,
 * which plays the part of a student, a reviewer or another phone. The page learns of such a change
 * only with its next request or a reload, so the order of typing, changing and saving is what each
 * of these tests is about.
 */
import { jobs } from '@server/exam/essays/essayJobs';
import { notices } from '@server/system/notices';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, teacher, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

/**
 * `options` comes last, so a test can replace the page or the user as well as add its own answers.
 */
const open = (page: string, options: AppOptions = {}) =>
  openApp({ at: `/pages/systemBg/myCorrect/${page}`, signedIn: teacher, ...options });

/**
 * Fine jobs are listed with an s before the number and simple ones without it, so s7 is fine job
 * 7.
 */
const listed = ({ screen }: App) => screen.queryAllByText(/^作业ID:/).map(({ textContent }) => textContent);
/**
 * Reads the stored job, which shows what was really saved rather than what the page displays.
 */
const fineJob = ({ service }: App, id: number) => service.store.of(jobs.fine).get(id);

it('loads as many pages as the longer of the two lists has', async () => {
  const sent = listen('pageTchFineAndSimpleJob');
  const app = await open('myCorrect', { answer: sent.answer });
  await app.tap('加载更多');
  // The second request has to return the page count from the first response. With the simple list
  // alone in mind, the page could stop too early.
  expect(sent.bodies[1]).toMatchObject({ page: 2, finePages: 2 });
  expect(listed(app)).toHaveLength(
    [jobs.fine, jobs.simple].flatMap((kind) => app.service.store.of(kind).where({ tchOpenid: 'qrv100002' }))
      .length,
  );
  expect(app.screen.queryByText('加载更多')).toBeNull();
});

it('claims a fine job on opening, finishes it, tells the reviewers and shows the desk without it', async () => {
  const app = await open('myCorrect');
  app.screen.getByRole('button', { name: '未批改' }).click();
  await app.settle();
  await app.tap('作业ID:s7');
  expect(outcome(app)).toBe('自动占位成功');
  // The claim was sent by opening the job, before anything was typed.
  expect(fineJob(app, 7)).toMatchObject({ actualName: '周老师', roborder: 4 });

  await app.tap('批改完成');
  expect(outcome(app)).toBe('请输入分数~');
  // JavaScript reads 1e2 as 100, which is within the range, so this input is refused for the way
  // it is written.
  await app.type('得分', '1e2');
  await app.tap('批改完成');
  expect(outcome(app)).toBe('分数应为0到100之间的数字');
  // Zero is a valid score and must not be taken for an empty field.
  await app.type('得分', '0');
  await app.tap('批改完成');
  expect(outcome(app)).toBe('精批作业批改成功');
  expect(app.service.store.of(notices).find({})).toMatchObject({
    userOpenid: 'qrv100003',
    msg: '【精批】作业ID为7的作业已批改完成，请及时审核！',
  });
  // The page goes back to the desk only after a delay.
  await app.pass(2000);
  expect(listed(app)).toEqual(['作业ID:5', '作业ID:s8']);
});

it('only saves after a finish has failed, and leaves the remark pending', async () => {
  // The first update is answered with 0, which is neither of the two results that `updateJob`
  // accepts, so finishing fails. The list is empty afterwards, and the second update is stored.
  const replies = [Response.json({ code: 200, data: 0 })];
  const app = await open('onlineCorrect/onlineCorrect?id=8', {
    answer: listen('updateByIdNew', () => replies.pop()).answer,
  });
  expect(app.screen.getByText('总评太简略，请补充结构方面的建议。')).toBeTruthy();
  await app.tap('批改完成');
  expect(outcome(app)).toBe('网络有点问题，精批作业批改失败，请稍后再试！');
  await app.tap('保存作业');
  expect(outcome(app)).toBe('精批作业保存成功');
  // Finishing would have set `isHandle` to 2. The 1 proves that the failed attempt left no trace
  // in the job that the later save sends.
  expect(fineJob(app, 8)).toMatchObject({ isApproved: 1, annotations: [{ isHandle: 1 }] });
});

const score = ({ screen }: App) => screen.getByLabelText<HTMLInputElement>('得分').value;

it('stays open with the typed work when the job has gone to another teacher', async () => {
  const app = await open('onlineSimpleCorrect/onlineSimpleCorrect?id=5');
  await app.type('得分', '27');
  // From here the job belongs to someone else, but the open page still holds the old owner.
  app.service.store.of(jobs.simple).change(5, { tchOpenid: 'qrv100006' });
  await app.tap('保存作业');
  expect(outcome(app)).toBe('该篇简批作业已转给其他老师，如有疑问，请联系教务处理！');
  await app.pass(4000);
  // Enough time has passed for a page that leaves after its message, yet this one is still open.
  expect(outcome(app)).toContain('onlineSimpleCorrect');
  expect(score(app)).toBe('27');
});

it('leads to the typed work from the desk when the job has gone to another teacher', async () => {
  const app = await open('myCorrect');
  await app.tap('作业ID:5');
  await app.type('得分', '27');
  app.service.store.of(jobs.simple).change(5, { tchOpenid: 'qrv100006' });
  await app.userBack();
  await app.tap('批改未保存');
  expect(app.screen.getByText('27')).toBeTruthy();
});

/**
 * `isHandle` 1 marks a remark as pending, since finishing sets it to 2.
 */
const remark = { checkRemark: '再看看结尾', checkOpenid: 'qrv100003', checkTime: 0, isHandle: 1 };

it('shows the work on the first draft beside the second one, and never in its place', async () => {
  const app = await open('onlineCorrect/onlineCorrect?id=8');
  await app.type('得分', '27');
  // The new submission arrives after the score was typed, so 27 belongs to the first draft.
  app.service.store.of(jobs.fine).change(8, { apprUpNum: 2, apprContext: '二稿' });
  await app.tap('保存作业');
  expect(outcome(app)).toBe('学生已重新提交该作业，请核对新的内容');
  const left = app.screen.getByText('未保存的批改（第1次提交）').closest('section');
  expect(left?.textContent).toContain('27');
  // The field shows the stored 24, and no swap is offered, because a score for the old text must
  // not slip into the new one.
  expect([score(app), app.screen.queryByText('互换')]).toEqual(['24', null]);
  await app.type('得分', '30');
  await app.tap('保存作业');
  expect(fineJob(app, 8)).toMatchObject({ apprContext: '二稿', apprScore: 30 });
  expect(left?.textContent).toContain('27');
});

it('goes on with the typed work when the job was sent back meanwhile', async () => {
  const change = { reviewCount: 2, annotations: [remark] };
  const app = await open('onlineCorrect/onlineCorrect?id=8');
  await app.type('得分', '27');
  // The change touches none of the typed fields, so 27 can stay in place while the new remarks
  // appear.
  app.service.store.of(jobs.fine).change(8, change);
  await app.tap('保存作业');
  expect(outcome(app)).toBe('该作业已被审核退回，请查看审核批注');
  expect(app.screen.getByText(/再看看结尾/)).toBeTruthy();
  expect(score(app)).toBe('27');
  await app.tap('保存作业');
  expect(outcome(app)).toBe('精批作业保存成功');
  // The second save has to carry the reviewer's changes along, not overwrite them with the job as
  // first loaded.
  expect(fineJob(app, 8)).toMatchObject({ ...change, apprScore: 27 });
});

it('has unsaved work again after a reload, and offers it when both sides have changed the same', async () => {
  const app = await open('onlineCorrect/onlineCorrect?id=8');
  await app.type('得分', '27');
  // Store and teacher have changed different fields, so both changes are kept.
  app.service.store.of(jobs.fine).change(8, { apprContext: '二稿' });
  await app.reload();
  expect(score(app)).toBe('27');
  // Now both sides have changed the score. The stored 29 is shown, and the typed 27 is one tap
  // away.
  app.service.store.of(jobs.fine).change(8, { apprScore: 29 });
  await app.reload();
  expect(score(app)).toBe('29');
  await app.tap('互换');
  expect(score(app)).toBe('27');
});

it('leaves alone what another phone has saved meanwhile', async () => {
  const app = await open('onlineCorrect/onlineCorrect?id=8');
  // The page loaded the job before this review was written, so sending its old copy unchanged
  // would erase the review.
  app.service.store.of(jobs.fine).change(8, { apprReview: '另一台手机的总评' });
  await app.type('得分', '27');
  await app.tap('保存作业');
  expect(outcome(app)).toBe('精批作业保存成功');
  expect(fineJob(app, 8)).toMatchObject({ apprReview: '另一台手机的总评', apprScore: 27 });
});

it('brings back what was typed after a save whose response was lost', async () => {
  // The type is written out because `app` occurs in its own initializer. The callback reads it
  // only once a request is answered, when it has been assigned.
  const app: App = await open('onlineCorrect/onlineCorrect?id=8', {
    answer: loseReply('updateByIdNew', () => app),
  });
  await app.type('得分', '27');
  await app.tap('保存作业');
  expect(outcome(app)).toBe('保存结果未确认，请再保存一次');
  // Typed after the save of 27 whose fate is unknown, so the reload has to bring back 28 and not
  // the older score.
  await app.type('得分', '28');
  await app.reload();
  expect(app.screen.getByLabelText('得分')).toHaveProperty('value', '28');
});
