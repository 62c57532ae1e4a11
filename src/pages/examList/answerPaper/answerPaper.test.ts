/*
 * Takes a student through a mock exam from the first question to the report, and checks what
 * becomes of the answers kept on the phone. The first tests stub the exam calls with one fixed
 * receipt, so the figures on the report and in the day task are known beforehand. The later group
 * uses the app's own service instead, because there the stored record decides whether the phone's
 * draft is kept or deleted.
 */
import { list, record } from '@/api/read';
import { storage } from '@/platform/storage';
import { pageUrl } from '@/utils/pageUrl';
import { askingAs } from '@server/asking';
import { paperRecords } from '@server/exam/papers/paperRecords';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { describe, expect, it } from 'vitest';

const questions = [
  { id: 1, key: 'q1', subject: '数学', queType: '单选题', question: '1+1=?', selectA: '一', selectB: '二' },
  { id: 2, key: 'q2', subject: '写作', queType: '写作题', question: '写一篇短文' },
];
/**
 * `totalTime` is in minutes: 60 has to appear as 01:00:00 on the clock.
 */
const paper = { id: 12, name: '管综模考', version: 1, totalTime: 60, totalScore: 100, examTag: 1 };

/**
 * The rate of 0.8567 deliberately differs from 1 right answer out of 2. The report must show the
 * given rate as 85.7%, whereas the day task gets 0.5, so the test can tell the two sources apart.
 */
const receipt = {
  record: { id: 9, paperScore: 3, overallIsUp: 1 },
  report: {
    elapsedSeconds: 89,
    useTime: '1分29秒',
    answeredNum: 2,
    rightNum: 1,
    rightRate: 0.8567,
    subjectiveNum: 1,
  },
  answers: questions.map(({ key }) => ({
    key,
    score: 3,
    userAnswer: 'B',
    rightAnswer: 'B',
    analysis: '因为',
  })),
};

const reply = (data: unknown) => Response.json({ code: 200, data });

function openExam({ args = {}, taskFails = () => false }: { args?: object; taskFails?: () => boolean } = {}) {
  const sent: Promise<unknown>[] = [];
  const answer: AppOptions['answer'] = (request) => {
    const { pathname } = new URL(request.url);
    if (pathname.endsWith('/paperAnswer/questions')) return reply({ paper, questions });
    if (pathname.includes('/paperAnswerSettings/')) return reply({ uploadNote: '逐页拍照' });
    if (pathname.endsWith('/paperAnswer/submit')) return reply(receipt);
    // Returning undefined leaves the request to the app's service.
    if (!pathname.endsWith('/updateExamTaskData')) return undefined;
    // A body can be read once, so a clone is read here. The array holds promises, which the test
    // awaits together at the end.
    sent.push(request.clone().json());
    return taskFails() ? Response.json({ code: 500, msg: '忙' }) : reply(true);
  };
  const at = pageUrl('/pages/examList/answerPaper/answerPaper', { exam: { id: 12 }, ...args });
  return openApp({ at, signedIn: student, device: { pictures: 'sample' }, answer }).then((app) => ({
    app,
    sent,
  }));
}

/** Answers the choice, photographs the essay and hands in. */
async function sit({ screen, tap, pass }: App) {
  await tap(/^B/);
  // Gives the page time to move on from the answered choice to the essay, where the photo button
  // is.
  await pass(800);
  await tap(/拍照 \/ 相册/);
  await tap('答题卡');
  await tap('交卷并查看结果');
  expect(screen.getByText('已完成本轮作答。确定提交试卷吗？')).toBeTruthy();
  await tap('确认交卷');
}

it('leads from the first question over photos and the hand-in to the report and the analyses', async () => {
  const { app } = await openExam();
  const { screen, tap, userBack } = app;
  expect(screen.getByAltText('剩余时间').parentElement?.textContent).toBe('01:00:00');
  await sit(app);
  expect(screen.getByRole('heading', { name: '管综模考' })).toBeTruthy();
  for (const text of ['选择题得分，试卷满分100分', '85.7%', '1分29秒', '注：主观题等待老师批改']) {
    expect(screen.getByText(text)).toBeTruthy();
  }
  await tap('第1题，正确');
  expect(screen.getByText('本题得分：').textContent).toContain('3分');
  expect(screen.getByText('因为')).toBeTruthy();
  // The first step back leaves the analysis for the report; the second would leave the report, and
  // so asks first.
  await userBack();
  await userBack();
  expect(screen.getByText('考试结果已保存，确定返回？')).toBeTruthy();
});

it('tells the day task of its exam, and tries again until that has worked', async () => {
  // Read anew at each request, so the same open page sees the failure first and the success after
  // the retry.
  let isDown = true;
  const taskInfo = { id: 5, sort: 2, taskType: '模考' };
  const { app, sent } = await openExam({ args: { taskInfo }, taskFails: () => isDown });
  const { screen, tap } = app;
  await sit(app);
  expect(await screen.findByText('考试已保存，督学任务暂未同步，可重试')).toBeTruthy();
  isDown = false;
  await tap('重新同步');
  expect(await screen.findByText('督学任务已同步')).toBeTruthy();
  // Expects two equal bodies, the failed one and its repeat. The 89 seconds of the receipt become
  // 1 minute, and `doqueRecordId` is the id of the receipt's record.
  expect(await Promise.all(sent)).toEqual(
    Array.from({ length: 2 }, () => ({
      ...taskInfo,
      useTime: 1,
      queNum: 2,
      rightRate: 0.5,
      examType: 3,
      doqueRecordId: 9,
    })),
  );
});

describe('an exam that was handed in elsewhere', () => {
  const paperId = 1001;
  const examUrl = pageUrl('/pages/examList/answerPaper/answerPaper', { exam: { id: paperId } });
  // Reads the phone's storage directly, since a draft can outlive the page that wrote it.
  const drafts = () => storage.keys().filter((key) => key.startsWith('qrv:exam:'));

  async function handIn({ tap }: App) {
    await tap('答题卡');
    await tap('交卷并查看结果');
    await tap('确认交卷');
  }

  /** Another phone of the same student hands in the paper without an answer. */
  async function handInElsewhere({ service }: App) {
    // Asks the service without going through the app, so the draft on this phone stays as it is.
    // The answers carry nothing but their keys, which makes this record differ from the C chosen
    // here.
    const ask = askingAs(service, student);
    const { data } = await ask('GET /exam/api/exam/paperAnswer/questions', { paperId });
    const answers = list(record(data).questions).map((question) => ({ key: record(question).key }));
    const sent = { sessionId: 'exam-0123456789', paperId, version: 1, elapsedSeconds: 60, answers };
    expect(await ask('POST /exam/api/exam/paperAnswer/submit', sent)).toMatchObject({ code: 200 });
  }

  it('shows its report, and keeps the answers of this phone until they are given up', async () => {
    const app = await openApp({ at: examUrl, signedIn: student });
    const { screen, tap, userBack } = app;
    await tap(/^C/);
    await handInElsewhere(app);
    await handIn(app);
    expect(outcome(app)).toBe('这份试卷已在别处交卷，成绩以那次为准');
    await tap(/这份试卷已在别处交卷/);
    expect(screen.getByText('这份试卷已在别处交卷。本机的作答没有提交，仍可查看')).toBeTruthy();
    await userBack();
    expect(screen.getByRole('button', { name: /^C/, pressed: true })).toBeTruthy();
    await userBack();
    // Neither the refused hand-in nor looking at the report may delete the draft. That takes the
    // explicit choice below, which names the 1 answer that would be lost.
    expect(drafts()).toHaveLength(1);

    await tap(/这份试卷已在别处交卷/);
    await tap('放弃本机作答');
    expect(screen.getByText('本机的 1 题作答将被删除，无法找回。')).toBeTruthy();
    await tap('放弃作答');
    expect(screen.queryByText('这份试卷已在别处交卷')).toBeNull();
    expect(drafts()).toEqual([]);
  });

  it('was handed in here if the record holds exactly the answers of this phone', async () => {
    const app: App = await openApp({
      at: examUrl,
      signedIn: student,
      // Lets the service store the hand-in first and then rejects, so the record exists while the
      // phone has no confirmation.
      answer: (request) =>
        request.url.endsWith('/paperAnswer/submit')
          ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new TypeError('lost')))
          : undefined,
    });
    await app.tap(/^C/);
    await handIn(app);
    // Polls the store because the page can't tell when the record has been written.
    await expect.poll(() => app.service.store.of(paperRecords).find({ paperId })).toBeDefined();
    expect(drafts()).toHaveLength(1);
    const { id } = app.service.store.of(paperRecords).find({ paperId }) ?? {};
    // Opening the record is what settles the matter: its answers equal those of the draft, so the
    // draft is deleted without a notice about another place.
    await app.shell.relaunch(pageUrl('/pages/examRecord/paperDetail/paperDetail', { id }));
    await app.settle();
    expect(app.screen.queryByText('这份试卷已在别处交卷')).toBeNull();
    expect(drafts()).toEqual([]);
  });
});
