/*
 * Tests the list of exam records, the reports it leads to and the ranking, mostly through the
 * running app. Listeners replace single replies to imitate a lost, endless or failing request. The
 * screen is read as one text with separators, so the patterns check the order of the figures as
 * well as their values. Two tests call the report readers directly with malformed or sparse
 * replies.
 */
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { screenText } from '@tests/screenText';
import { expect, it, vi } from 'vitest';
import { normalizePaperReport, paperReportGroups } from './paperDetail/paperReport';
import { readCertificateReport } from './paperReportKz/certificateReport';

const open = (page: string, answer?: AppOptions['answer'], signedIn = student) =>
  openApp({ at: `/pages/examRecord/${page}`, signedIn, answer });
const openReport = (id: number | string, answer?: AppOptions['answer']) =>
  open(`paperDetail/paperDetail?id=${id}`, answer);

const onScreen = () => screenText(document.body);
/**
 * Takes each label from 第 up to the closing bracket, so a cell's number and its verdict are
 * compared together.
 */
const cellsIn = (text: string) => text.match(/第[\d-]+题，[^\]]+/g) ?? [];

it('leads each kind of record to its report', async () => {
  const app = await open('examRecord');
  for (const [name, page] of [
    ['中级会计实务基础摸底卷', 'paperReportKz id=8'],
    ['管综全真模考第09场', 'paperDetail id=7'],
    ['2022年管综逻辑真题', 'paperDetail id=1'],
  ] as const) {
    await app.tap(new RegExp(name));
    expect(outcome(app)).toContain(page);
    // Going back returns to the list, where the next record can be tapped.
    await app.userBack();
  }
});

it('has the same verdicts in the report and in the review, for a removed question too', async () => {
  const app = await openReport(6);
  const reported = cellsIn(onScreen());
  const right = reported.filter((cell) => cell.endsWith('正确'));
  expect(reported).toHaveLength(57);
  // The rate covers 55 of the 57 cells and is rounded to one decimal: 40 right answers would give
  // 727.27, then 727, then 72.7%.
  expect(onScreen()).toContain(`选择题正确率 | ${Math.round((1000 * right.length) / 55) / 10}%`);
  // The last right cell belongs to the removed question, whose points must still be shown.
  await app.tap(right.at(-1) ?? '');
  expect(onScreen()).toContain('该题已删除或不在当前试卷中，以下保留原作答记录。 | 本题得分： | 2分');
  await app.tap('答题卡');
  // The card draws its first cells at once and the others after a paint.
  await vi.waitFor(() => expect(cellsIn(onScreen())).toEqual(reported));
});

it('counts written answers in score and rank only once they are marked', async () => {
  const app = await open('examRecord');
  await app.shell.push('/pages/examRecord/paperDetail/paperDetail?id=7');
  await app.settle();
  expect(onScreen()).toMatch(/排名\(含主观题\).*主观题 \| 43 \| 分.*成绩分布图/);
  expect(onScreen()).not.toContain('耐心等待老师批阅');
  await app.shell.push('/pages/examRecord/paperDetail/paperDetail?id=2');
  await app.settle();
  // The \1 requires the rank in the second place to equal the first one, as both leave the written
  // answers out.
  expect(onScreen()).toMatch(
    /选择题得分.*选择题排名 \| (\d+) \|.*主观题 \| -- \| 分.*仅选择题.*排名 \| \1 \|.*耐心等待老师批阅/,
  );
  expect(onScreen()).not.toContain('含主观题');
});

it('shows a past paper without ranks, and opens its own review', async () => {
  const app = await openReport(1);
  expect(onScreen()).toContain('20 | /28');
  expect(onScreen()).not.toMatch(/排名|排行榜/);
  await app.tap('考试详情');
  expect(outcome(app)).toMatch(/trueExamParse param=.*"recordId":"1","queNo":0,"subject":"逻辑"/);
});

it('shows the report while the scores of the others stay away', async () => {
  // The promise never settles, so the report has to appear without waiting for it.
  await openReport(7, listen('getPaperUserData', () => new Promise(() => {})).answer);
  expect(onScreen()).toContain('问题求解');
  expect(onScreen()).not.toContain('成绩分布图');
});

it('ends the download of the analyses without a word when the report is left', async () => {
  let signal: AbortSignal | undefined;
  // Holds the PDF request open and keeps its signal, which shows after leaving whether the page
  // aborted the download.
  const app = await open('examRecord', (request) => {
    if (!request.url.endsWith('answers.pdf')) return undefined;
    signal = request.signal;
    return new Promise(() => {});
  });
  await app.tap(/管综全真模考第09场/);
  await app.tap('PDF解析');
  await app.shell.back();
  await app.settle();
  expect(signal?.aborted).toBe(true);
  expect(onScreen()).not.toMatch(/解析打开失败|加载中/);
});

it.each([
  ['paperDetail/paperDetail?id=12a', student, '报告编号无效'],
  ['paperDetail/paperDetail?id=999', student, '该试卷报告不存在'],
  ['paperDetail/paperDetail?id=7', '13800000005', '没有权限'],
  ['paperReportKz/paperReportKz?id=999', student, '该试卷已删除~'],
  ['paperReportKz/paperReportKz?id=8', '13800000002', '没有权限'],
  ['answerDetails/answerDetails?param={"paperId":1001}', student, '交卷后才能查看解析'],
])('shows nothing at %s for %s', async (page, who, words) => {
  expect((await open(page, undefined, who)).screen.getByText(words)).toBeTruthy();
});

it('refuses a report whose numbers repeat or are none, and reads verdicts strictly', () => {
  // Each value leaves one valid place for two rows: 3 repeats, 2.5 is no integer, 'x' becomes NaN
  // and -1 is negative.
  for (const queNo of [3, 2.5, 'x', -1]) {
    const reply = { mathList: [{ queNo: 3 }], logicList: [{ queNo }] };
    expect(() => normalizePaperReport(reply, '7')).toThrow('报告题号异常，请重新加载');
  }
  // The null is dropped before numbering is checked, so the seven rows with places 0 to 6 pass.
  const mathList = [
    null,
    ...[1, '1', true, 'true', 0, 'yes', 2].map((isRight, queNo) => ({ queNo, isRight })),
  ];
  const report = normalizePaperReport({ mathList, answerResult: '{"rightRate":0.5}' }, '7');
  // Only 1 and true, as values or as text, count as right. Another truthy value such as 'yes' or 2
  // does not.
  expect(report.queList.map(({ isRight }) => Number(isRight))).toEqual([1, 1, 1, 1, 0, 0, 0]);
  expect(report.answerResult).toEqual({ rightRate: 0.5, useTime: '' });
  // Seven mathematics rows are below the 25 needed for a split, and empty sections get no group.
  expect(paperReportGroups(report).map(({ title }) => title)).toEqual(['数学']);
});

it('ranks the best fifty', async () => {
  // In the address, %25 stands for a percent sign and %20 for a space, so the title must read "40%
  // 模考" after decoding once.
  const { screen } = await open('examRank/examRank?paperId=1001&paperName=40%25%20模考');
  const scores = screen.getAllByRole('listitem').map((row) => Number(/(\d+)分/.exec(row.textContent)?.[1]));
  expect(scores).toHaveLength(50);
  // toSorted returns a copy, so the order on the screen is compared with a sorted one and equal
  // scores are allowed.
  expect(scores).toEqual(scores.toSorted((one, other) => other - one));
  expect(onScreen()).toMatch(/40% 模考.*\| 04 \|.*\| 50 \|/);
});

it('reports a certificate paper after a lost reply, and opens the sub-question that was tapped', async () => {
  // Only the first request fails. A server error must offer a retry and not claim that the paper
  // was deleted.
  const lost = listen('getById', () =>
    lost.heard.length === 1 ? new Response('', { status: 502 }) : undefined,
  );
  const app = await open('paperReportKz/paperReportKz?id=8', lost.answer);
  expect(onScreen()).not.toContain('已删除');
  await app.tap('重新加载');
  expect(onScreen()).toContain('32 | /60');
  expect(onScreen()).toContain('不定项选择题 | 0/1 | 8 | 12 | 67% | 计算分析题 | --/1 | -- | 14 | --');
  await app.tap('第1-3题，错误');
  // Both places count from 0: queNo 8 is the ninth question and tabindex 2 its third part.
  expect(JSON.parse(app.shell.stack.value.at(-1)?.query.param ?? '')).toMatchObject({
    queNo: 8,
    tabindex: 2,
    type: 'all',
  });
});

it('gives cells to the known types of a certificate paper, and takes any written content as an answer', () => {
  // The second entry has a type without cells, yet the later ones keep their indexes 2 and 3 in
  // the answers. Photos alone make a written part answered, while an empty part is blank.
  const userAns = [
    { queType: '简答题', userAnswer: [{ answerImages: ['a.jpg'] }, {}] },
    { queType: '名词解释题' },
    { queType: '单选题', isRight: '0' },
    { queType: '单选题' },
  ];
  const answerResult = { answerDataList: [{ queType: '单选题', fullScore: 0 }] };
  const report = readCertificateReport({ userAns, answerResult }, 'qrv100001');
  // A full score of 0 must give the placeholder, since a rate would divide by zero.
  expect(report?.rows[0]?.rate).toBe('--');
  expect(
    report?.parts.flatMap(({ cells }) =>
      cells.map(({ index, label, state }) => `${index} ${label} ${state}`),
    ),
  ).toEqual(['2 1 wrong', '3 2 unknown', '0 1-1 answered', '0 1-2 blank']);
});
