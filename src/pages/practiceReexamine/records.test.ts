/*
 * Follows a stored practice from the list of records over its report to the analyses of its
 * questions, and checks the detail page of a single question. The tests open pages of the whole
 * app with the sample student's data and compare visible texts. Where `listen` is given a reply,
 * it replaces only the matching calls, so single failures and odd records can be set against an
 * otherwise working service.
 */
import { back, push } from '@/shell';
import { withArguments } from '@/utils/pageUrl';
import { listen } from '@tests/listen';
import { openApp, student, type App } from '@tests/openApp';
import { describe, expect, it } from 'vitest';
import { practices } from '../../../server/exam/study/studyData';

/**
 * Page and folder share a name, so "queDetail" becomes
 * /pages/practiceReexamine/queDetail/queDetail.
 */
const page = <Name extends string>(name: Name, query: Parameters<typeof withArguments>[1] = {}) =>
  withArguments(`/pages/practiceReexamine/${name}/${name}` as const, query);

const reply = (data: unknown) => Response.json({ code: 200, data });

/** The sample student's first practice of 财务会计 has a 单选题, a 判断题, a 名词解释题, a 计算分析题 in two parts and a 多选题. */
const firstPractice = ({ service }: App) =>
  service.store.of(practices).where({ bank: '财务会计' }).at(-1)?.id;

/**
 * Labels and figures run together in this text, as in 累积做题15题平均正确率 followed by the rate.
 */
const totals = ({ screen }: App) => screen.getByText('累积做题').closest('dl')?.textContent;

describe('the list', () => {
  it('shows each kind with its totals, and leads over the report to the wrong answers', async () => {
    // A blank category has to fall back to the interview round, which has 管理会计 but not 初级实务.
    const app = await openApp({ at: page('doQueRecord', { selType: ' ' }), signedIn: student });
    const { screen, tap, pass } = app;
    expect(screen.getAllByText('管理会计').length).toBeGreaterThan(0);
    expect(screen.queryByText('初级实务')).toBeNull();

    await tap('扫码答题');
    const row = screen.getByRole('button', { name: /总论.*共15题/ });
    // The rate is read from the row and then expected in the totals and the report, so the test
    // holds for whatever the sample contains. Without a rate, the "?" makes those checks fail.
    const rate = /[\d.]+%/.exec(row.textContent)?.[0] ?? '?';
    expect(totals(app)).toBe(`累积做题15题平均正确率${rate}`);
    row.click();
    await pass(500);
    expect(screen.getByText('客观题正确率').parentElement?.textContent).toContain(rate);

    const wrong = screen.getAllByRole('button', { name: /解析，错误$/ }).length;
    await tap('错题解析');
    // With three wrong answers this taps twice and stands on the last one, where 下一题 must be gone.
    // The position still counts among all 15 questions.
    for (let seen = 1; seen < wrong; seen++) await tap('下一题');
    expect(screen.getByText(/^\d+\/15$/)).toBeTruthy();
    expect(screen.queryByRole('button', { name: '下一题' })).toBeNull();
  });

  it('takes the figures of a paper from its record, and knows no rate without sections', async () => {
    // The second record holds the same result as JSON text, and both forms have to be read.
    const judged = { sectionList: [{}], useTime: '01分00秒' };
    const records = [
      { id: 1, recordName: '甲卷', queNum: 8, queRate: 0.6, answerResult: judged },
      { id: 2, recordName: '乙卷', queNum: 8, queRate: 0.855, answerResult: JSON.stringify(judged) },
      { id: 3, recordName: '丙卷', queNum: 9, queRate: 0.5, isFinish: 1 },
    ];
    const { answer } = listen('pageItems', () => reply({ records, current: 1, pages: 1 }));
    const app = await openApp({ at: page('doQueRecord'), signedIn: '13800000005', answer });
    await app.tap('真题套卷');
    // 0.6 becomes 60%, which is not above 60 and thus still low.
    expect(['60%', '85.5%'].map((rate) => app.screen.getByText(rate).className)).toEqual(['low', 'high']);
    // This record has no result and so no sections, which is why its `queRate` of 0.5 is not
    // shown.
    expect(app.screen.getByRole('button', { name: /丙卷/ }).textContent).toBe('丙卷共9题暂无评分未完成—');
    expect(totals(app)).toBe('累积做题0题平均正确率—');
  });

  it('keeps its rows when the totals fail, and asks for those again at a tap', async () => {
    let isDown = true;
    // Only the totals fail here, and `undefined` lets the call reach the service again.
    const { answer } = listen('jsUserQueRateAndNum', () =>
      isDown ? Response.json({ code: 500 }) : undefined,
    );
    const app = await openApp({ at: page('doQueRecord', { selType: '税务师' }), signedIn: student, answer });
    expect(totals(app)).toBe('累积做题—平均正确率—');
    expect(app.screen.getAllByText('税法一').length).toBeGreaterThan(0);
    expect(app.screen.getByText('统计加载失败，点击统计区域重试')).toBeTruthy();
    isDown = false;
    await app.tap('统计加载失败，点击统计区域重试');
    expect(totals(app)).toMatch(/^累积做题\d+题平均正确率[\d.]+%$/);
  });

  it('asks for rows and totals again with one tap where both have failed', async () => {
    let isDown = true;
    // The pattern matches the calls for the rows and for the totals, so both fail together.
    const { answer } = listen('userDoqueFuShiRecord', () =>
      isDown ? Response.json({ code: 500, msg: '忙' }) : undefined,
    );
    const app = await openApp({ at: page('doQueRecord'), signedIn: student, answer });
    expect(app.screen.getByRole('alert').textContent).toBe('记录加载失败');
    isDown = false;
    await app.tap('点击重试');
    expect(totals(app)).toMatch(/^累积做题\d+题/);
  });
});

describe('the report', () => {
  it.each([
    ['0', student, '报告信息缺失或账号已变化，请返回重试'],
    ['../1', student, '报告信息缺失或账号已变化，请返回重试'],
    ['1', undefined, '请登录后查看报告'],
  ])('asks for no record with the id %s', async (id, signedIn, words) => {
    // The empty `heard` shows that a bad id or a missing login is noticed before any request goes
    // out.
    const { heard, answer } = listen('userDoqueFuShiRecord');
    const { screen } = await openApp({ at: page('practiceReport', { id }), signedIn, answer });
    expect([screen.getByRole('alert').textContent, heard]).toEqual([words, []]);
  });

  it('is cleared for another student, whom the service refuses its questions too', async () => {
    const app = await openApp({ at: page('doQueRecord'), signedIn: student });
    await push(page('practiceReport', { id: firstPractice(app) }));
    await app.pass(400);
    await push('/pages/practice/searchQue/searchQue');
    // The account changes while another page covers the report, so the report has to check its
    // owner when it comes back into view.
    await app.switchAccount('13800000005');
    await back();
    await app.pass(400);
    expect(app.screen.getByRole('alert').textContent).toBe('登录账号已变化，请返回记录列表');

    // The id still belongs to the first student. This page is opened afresh by the second one, so
    // the refusal comes from the service.
    await push(page('queAnalysis', { param: { doQueId: firstPractice(app) } }));
    await app.pass(400);
    expect(app.screen.getByRole('alert').textContent).toBe('没有权限');
  });
});

// Places count from 0. Index 7 of five questions falls back to the first, whereas part 4 of a
// question in two parts becomes the second part. Index 1 is a question without parts, so its
// `tabindex` has no effect.
it.each([
  [{ index: 7 }, '1/5', undefined],
  [{ index: 3, tabindex: 4 }, '4/5', '第2小题'],
  [{ index: 1, tabindex: 1 }, '2/5', undefined],
])('opens the analyses at a place that exists: %o', async (place, position, part) => {
  const app = await openApp({ at: page('doQueRecord'), signedIn: student });
  await push(page('queAnalysis', { param: { doQueId: firstPractice(app), type: 'all', ...place } }));
  await app.pass(400);
  expect(app.screen.getByText(position)).toBeTruthy();
  if (part) expect(app.screen.getByRole('button', { name: part }).getAttribute('aria-current')).toBe('true');
});

it('shows a single question with the sub-answers that its row holds', async () => {
  // The answers to the parts come as one JSON text, in the order of the parts, so the second entry
  // belongs to 第2小题.
  const userAnswer = JSON.stringify([{ answerText: '收入80%' }, { answerText: '费用12万' }]);
  const param = { queId: 410004, queType: '计算分析题', type: 'look', userAnswer };
  const { screen, tap } = await openApp({ at: page('queDetail', { param }), signedIn: student });
  expect(screen.getByText('收入80%')).toBeTruthy();
  // A single question has no neighbours, hence neither an answer card nor a way on.
  expect(screen.queryByRole('button', { name: /答题卡|下一/ })).toBeNull();
  await tap('第2小题');
  expect(screen.getByText('费用12万')).toBeTruthy();
});
