/*
 * Follows essay corrections through their approval, from the queue to a single job and back. Each
 * test prepares jobs in the service's store, decides through the page and then checks the job, its
 * annotations and the notice to the student. Several tests lose the reply to a decision or change
 * a job while it is open, because the decision must then apply once and to the content that was
 * seen. The last test covers looking up a teacher's jobs for reading.
 */
import { passed, waiting } from '@/features/essays/job';
import { jobs } from '@server/exam/essays/essayJobs';
import { notices } from '@server/system/notices';
import { loseReply } from '@tests/loseReply';
import { administrator, openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';

const open = (page: string, options: AppOptions = {}) =>
  openApp({ at: `/pages/systemBg/${page}`, signedIn: administrator, ...options });

/**
 * An empty condition matches any notice, and the tests rely on the newest coming first.
 */
const newestNotice = ({ service }: App) => service.store.of(notices).find({});

/**
 * A decision takes effect only after the second tap, in the confirmation dialog.
 */
async function decide(app: App, decision: string) {
  await app.tap(decision);
  await app.tap('确定');
}

it.each([
  [
    'the review queue',
    administrator,
    'systemBg/checkCorrect/checkCorrect',
    /批改人：周老师 \| [^|]+ \| 作业ID:6 /,
  ],
  ["the student's page", student, 'essayCorrect/jobDetail/jobDetail?id=6&role=stu', /周老师 \| 批改老师/],
])(
  'names on %s who has written a correction that a colleague holds by now',
  async (_, signedIn, page, named) => {
    await openApp({
      at: `/pages/${page}`,
      signedIn,
      // The job now belongs to another teacher, but the correction was written by 周老师, whose name
      // must stay on it.
      records: (store) => store.of(jobs.fine).change(6, { tchOpenid: 'qrv100006', actualName: '顾老师' }),
    });
    expect(screenText(document.body)).toMatch(named);
  },
);

it("passes the last job of the queue's last page, tells the student, and shows page 1", async () => {
  const app = await open('checkCorrect/checkCorrect', {
    records: (store) => store.of(jobs.simple).change(4, passed),
  });
  app.screen.getByRole('button', { name: '简批' }).click();
  await app.settle();
  await app.tap('下一页');
  await app.tap(/^作业ID:/);
  await decide(app, '审核通过');
  expect(outcome(app)).toBe('审核完成');
  expect(newestNotice(app)?.msg).toBe('您的【简批】作业已批改完成，请到App的“批改记录”中查看');
  // The buttons are locked once the decision is made, so it cannot be reversed in the moment
  // before the page returns to the queue.
  expect(app.screen.getByText('审核不通过')).toHaveProperty('disabled', true);
  await app.pass(1500);
  // The eight jobs left fit on one page. Page 2 is gone, so staying there would show an empty
  // list.
  expect(app.screen.getByText('第1/1页')).toBeTruthy();
  expect(app.screen.getByText('共8条数据')).toBeTruthy();
});

// The first decision reaches the service with either no remark or a short one, and the second must
// replace it in both cases.
it.each(['', '请补'])('rejects with the last remark when a response is lost after "%s"', async (first) => {
  const app: App = await open('checkCorrect/correctMsg/correctMsg?id=6', {
    answer: loseReply('updateById', () => app),
  });
  if (first) await app.type('审核批注', first);
  await decide(app, '审核不通过');
  await app.screen.findByText(/审核结果未确认/);
  await app.type('审核批注', '请补总评');
  await decide(app, '审核不通过');
  expect(outcome(app)).toBe('审核完成');
  const { annotations, ...job } = app.service.store.of(jobs.fine).get(6) ?? {};
  expect(job).toMatchObject(waiting);
  // The match also checks the array's length, so the retry has changed the one annotation and not
  // added another.
  expect(annotations).toMatchObject([{ checkRemark: '请补总评' }]);
  expect(newestNotice(app)).toMatchObject({ userOpenid: 'qrv100002', msgTitle: '作业审核通知' });
});

it('keeps a remark through a reload and a refusal, and then shows the job as it is', async () => {
  const app = await open('checkCorrect/correctMsg/correctMsg?id=6');
  await app.type('审核批注', '请补总评');
  await app.reload();
  // The student hands in a second version while the page still shows the first, so the decision
  // would judge a text that was not read.
  app.service.store.of(jobs.fine).change(6, { ...waiting, apprUpNum: 2, apprContext: '二稿' });
  await decide(app, '审核不通过');
  expect(outcome(app)).toBe('学生已重新提交该作业，请核对新的内容');
  expect(app.screen.getByText('二稿')).toBeTruthy();
  expect(app.screen.getByLabelText('审核批注')).toHaveProperty('value', '请补总评');
});

it('does not offer the remark of a decision whose response was lost for the next one', async () => {
  const app: App = await open('checkCorrect/correctMsg/correctMsg?id=6', {
    answer: loseReply('updateById', () => app),
  });
  await app.type('审核批注', '请补总评');
  await decide(app, '审核不通过');
  await app.screen.findByText(/审核结果未确认/);
  await app.reload();
  // This remark has already been sent with a decision, unlike a mere draft, so the reload must not
  // bring it back.
  expect(app.screen.getByLabelText('审核批注')).toHaveProperty('value', '');
});

it('refuses to decide on a job that is not corrected', async () => {
  const app = await open('checkCorrect/correctMsg/correctMsg?id=7');
  // The refusal comes at the first tap, without a confirmation dialog.
  await app.tap('审核通过');
  expect(outcome(app)).toBe('该作业还未批改完，不能审核哦');
});

it('looks up the jobs of a typed teacher with the next jump, and opens one for reading', async () => {
  const app = await open('lookJobList/lookJobList');
  await app.type('教师openid', 'qrv100006');
  await app.type('页数', '1');
  // Typing alone loads nothing; the jump applies both the teacher and the page number.
  await app.tap('跳转');
  const held = app.service.store.of(jobs.fine).where({ tchOpenid: 'qrv100006' });
  expect(app.screen.getByText(`共${held.length}条数据`)).toBeTruthy();
  await app.tap('作业ID:14');
  // The job opens in the role "example", not as the teacher who holds it.
  expect(outcome(app)).toBe('pages/essayCorrect/jobDetail/jobDetail id=14 role=example');
});
