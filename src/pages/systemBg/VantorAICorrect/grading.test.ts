/*
 * Checks the page on which a teacher has an essay assessed by the model, adds a text of their own
 * and saves all three as a record. Some tests let the simulated relay answer, while others take
 * over the connections and send each frame by hand, to control order and timing. Time moves only
 * as far as the tests pass it, which makes the limits on silence and closing exact. The saving
 * tests then compare the service's store with what the page sent, also after lost replies and
 * reloads. The last group covers the list of saved records.
 */
import { gradings } from '@server/exam/essays/gradingRecords';
import { sampleAssessment } from '@server/outside/assessment';
import { fireEvent } from '@testing-library/vue';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { administrator, openApp, teacher, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it, vi } from 'vitest';
import { gradingTitle } from '@/features/essays/gradingRecord';
import { setDevice } from '@/platform/simulated/device';
import { useSocketTransport, type SocketRequest } from '@/platform/sockets';

const folder = '/pages/systemBg/VantorAICorrect';
const [essayField, ownField] = ['文章内容', '优化后的文章'];
const brokenText = '连接发生错误，请重试！';

const fill = ({ screen }: App, label: string, text: string) =>
  fireEvent.update(screen.getByLabelText(label), text);
const valueOf = ({ screen }: App, label: string) => screen.getByLabelText<HTMLTextAreaElement>(label).value;
/**
 * Without an assessment on the page this is an empty string, so a comparison fails instead of
 * throwing.
 */
const assessment = () => document.querySelector('.assessment')?.textContent ?? '';
/**
 * The page drops each "$" from what it receives, so the expected text must lose them too.
 */
const wholeAssessment = (essay: string) => sampleAssessment(essay).replaceAll('$', '');
const mayGrade = ({ screen }: App) => !screen.getByText<HTMLButtonElement>('AI批改').disabled;
const saved = ({ service }: App) => service.store.of(gradings).where({ userOpenid: 'qrv100002' });

async function openWith(essay: string, options: AppOptions = {}): Promise<App> {
  const app = await openApp({ at: `${folder}/VantorAICorrect`, signedIn: teacher, ...options });
  await fill(app, essayField, essay);
  return app;
}

/** Replaces the service with connections whose frames the test sends by hand. */
function scriptedLines() {
  const lines: (SocketRequest & { isClosed: boolean })[] = [];
  useSocketTransport((request) => {
    const line = { ...request, isClosed: false };
    lines.push(line);
    // Closing only sets the flag. It reports no close event, so a test that needs a late one calls
    // `onClose` itself.
    return { send: () => true, close: () => (line.isClosed = true) };
  });
  return lines;
}

/**
 * Status 1 marks a frame in the middle of the answer, and 2 the final one.
 */
const frame = (content: string, status = 1) =>
  JSON.stringify({ header: { code: 0, status }, payload: { choices: { text: [{ content }] } } });

describe('grading', () => {
  it.each([
    ['an error frame', '出错的文章', '提问失败，请重试！'],
    ['a close before the final frame', '断线的文章', brokenText],
  ])('keeps what has arrived after %s, and grades again', async (_, essay, message) => {
    const app = await openWith(essay);
    await app.tap('AI批改');
    expect(mayGrade(app)).toBe(false);
    await app.pass(2000);
    expect(app.screen.getByText(message)).toBeTruthy();
    expect(assessment()).toMatch(/^这是本地演示/);
    // The beginning has arrived but the closing words have not, so the text on the page is the
    // partial one.
    expect(assessment()).not.toContain('全文共');

    await fill(app, essayField, '好文章');
    await app.tap('AI批改');
    await app.pass(4000);
    // Equality, not mere containment, shows that the second grading began with an empty text.
    expect(assessment()).toBe(wholeAssessment('好文章'));
    expect(app.screen.queryByRole('alert')).toBeNull();
  });

  it('fails at once without a network', async () => {
    const app = await openWith('文章');
    setDevice({ network: 'none' });
    await app.tap('AI批改');
    // No time is passed before this check, so the failure cannot come from the limit on silence.
    expect(app.screen.getByText(brokenText)).toBeTruthy();
    expect(mayGrade(app)).toBe(true);
  });

  it('gives up 30 seconds after the last reply, and ignores frames of another shape', async () => {
    const app = await openWith('文章');
    const lines = scriptedLines();
    await app.tap('AI批改');
    await app.pass(29_000);
    // This frame restarts the 30 seconds, so the grading outlives 58 seconds in all.
    lines[0]?.onMessage(frame('开头'));
    await app.pass(29_000);
    // Unreadable frames must not restart the limit. After 29 seconds of silence and these frames,
    // one more second ends the grading.
    for (const junk of ['<html>', 'null', '{"header":{}}']) lines[0]?.onMessage(junk);
    expect(lines[0]?.isClosed).toBe(false);
    await app.pass(1000);
    expect(app.screen.getByText(brokenText)).toBeTruthy();
    expect([assessment(), lines[0]?.isClosed]).toEqual(['开头', true]);
  });

  it('asks before it empties the own text, and never mixes two assessments', async () => {
    const app = await openWith('文章');
    const lines = scriptedLines();
    await app.tap('AI批改');
    lines[0]?.onMessage(frame('旧的'));
    await app.tap('复制到下方');
    // The own text would be lost by a new grading, so the page asks. After the refusal the text
    // stays and no second connection opens.
    await app.tap('AI批改');
    await app.tap('取消');
    expect([valueOf(app, ownField), lines.length]).toEqual(['旧的', 1]);

    await app.pass(500);
    await app.tap('AI批改');
    await app.tap('确定');
    // The first connection was replaced, so neither its late frame nor its close may touch the new
    // grading.
    lines[0]?.onMessage(frame('迟到的'));
    lines[0]?.onClose();
    lines[1]?.onMessage(frame('新的$x$', 2));
    // After the final frame the connection stays open for 1000 ms: it is still open at 999 and
    // closed one step later.
    await app.pass(999);
    expect([assessment(), valueOf(app, ownField)]).toEqual(['新的x', '']);
    expect(lines.map(({ isClosed }) => isClosed)).toEqual([true, false]);
    await app.pass(1);
    expect(lines[1]?.isClosed).toBe(true);
    // The page closed the connection itself after a complete answer, which is no failure.
    expect(app.screen.queryByText(brokenText)).toBeNull();
  });

  it('closes the connection silently when the page is left', async () => {
    const app = await openWith('文章');
    const lines = scriptedLines();
    await app.tap('AI批改');
    // Reloading disposes the page's scope, which closes the connection and clears its timer.
    // Neither the late close nor 30 more seconds may then raise a message.
    await app.reload();
    expect(lines[0]?.isClosed).toBe(true);
    lines[0]?.onClose();
    await app.pass(30_000);
    expect(app.screen.queryByText(brokenText)).toBeNull();
  });

  it('offers the sign-in when the relay finds that the login has ended', async () => {
    let hasEnded = false;
    const app = await openWith('文章', {
      // The login ends only after the page has opened, so that the page loads as usual and the
      // relay is first to notice.
      answer: () => (hasEnded ? Response.json({ code: 28004 }) : undefined),
    });
    const lines = scriptedLines();
    await app.tap('AI批改');
    hasEnded = true;
    lines[0]?.onMessage('{"header":{"code":28004}}');
    expect(await app.screen.findByText('去登录')).toBeTruthy();
  });
});

describe('saving', () => {
  it.each(['AI批改', '保存作业'])('asks for an essay on %s', async (button) => {
    // An essay of nothing but blanks counts as empty.
    const app = await openWith(' \n');
    await app.tap(button);
    expect(app.screen.getByText('请输入文章内容')).toBeTruthy();
  });

  it('saves a record without an assessment', async () => {
    const app = await openWith('短文');
    await app.tap('保存作业');
    await app.screen.findByText('保存成功');
    // The teacher starts with 23 records, and the new one comes first.
    expect(saved(app)).toHaveLength(24);
    expect(saved(app)[0]).toMatchObject({
      jobTitle: '2026-03-09 08:05:00 短文',
      gptContext: '',
      tchContext: null,
    });
  });

  // Code 200 alone is no success: the data must be the id of a new record, which 0 is not.
  it.each([
    [{ code: 200, data: 0 }, '保存失败'],
    [{ code: 28004 }, '去登录'],
  ])('keeps all three texts after the response %j', async (reply, message) => {
    const app = await openWith('文章', { answer: listen('gpt/add', () => Response.json(reply)).answer });
    await app.tap('AI批改');
    await app.pass(4000);
    await fill(app, ownField, '我的话');
    await app.tap('保存作业');
    expect(app.screen.getByText(message)).toBeTruthy();
    // A failed save must leave the page as it was, so that the teacher can try again.
    expect([valueOf(app, essayField), assessment(), valueOf(app, ownField)]).toEqual([
      '文章',
      wholeAssessment('文章'),
      '我的话',
    ]);
  });

  it('has all texts again after a reload, and makes one record of a corrected retry', async () => {
    // The service carries out the first save, but the page does not learn of it.
    const app: App = await openWith('文章', { answer: loseReply('gpt/add', () => app) });
    const lines = scriptedLines();
    await app.tap('AI批改');
    lines[0]?.onMessage(frame('开头'));
    await fill(app, ownField, '我的话');
    await app.reload();
    expect([valueOf(app, essayField), assessment(), valueOf(app, ownField)]).toEqual([
      '文章',
      '开头',
      '我的话',
    ]);
    // The grading was still streaming at the reload and its connection is gone, so the page marks
    // it as failed and keeps the part that arrived.
    expect(app.screen.getByText(/批改没有完成/)).toBeTruthy();

    await app.tap('保存作业');
    await app.screen.findByText('网络异常，操作结果未确认，请稍后查看');
    await fill(app, essayField, '另一篇');
    await fill(app, ownField, '改过的话');
    await app.tap('保存作业');
    // The teacher chooses to correct the earlier save. That record takes the new texts and a new
    // title, so there are 24 records and not 25.
    await app.tap('修改上一条');
    expect(saved(app)).toHaveLength(24);
    expect(saved(app)[0]?.tchContext).toBe('改过的话');
    expect(saved(app)[0]?.jobTitle).toMatch(/ 另一篇$/);
  });

  it('cuts no character of the title in half', () => {
    // The title keeps eight visible characters. The seventh takes two UTF-16 units and the family
    // emoji eight, so cutting by string length would split them.
    expect(gradingTitle('T', '一二三四五六𠮷👨‍👩‍👧九')).toBe('T 一二三四五六𠮷👨‍👩‍👧');
  });
});

describe('records', () => {
  it('tells a staff member that there are none', async () => {
    const { screen } = await openApp({ at: `${folder}/jobList/jobList`, signedIn: administrator });
    expect(screen.getByText('暂时还没有AI批改作业')).toBeTruthy();
  });

  it('lists twenty at a time, and copies nothing of a missing own text', async () => {
    const app = await openApp({ at: `${folder}/jobList/jobList`, signedIn: teacher });
    // Spying before the record is opened catches every write to the clipboard.
    const copy = vi.spyOn(navigator.clipboard, 'writeText');
    expect(app.screen.getAllByRole('listitem')).toHaveLength(20);
    await app.tap('加载更多');
    expect(app.screen.getAllByRole('listitem')).toHaveLength(23);

    await app.tap(saved(app)[1]?.createTime ?? '');
    // The first button is left out. Behind the others this record has no text, so they must leave
    // the clipboard alone.
    for (const button of app.screen.getAllByText('复制全文').slice(1)) await fireEvent.click(button);
    expect(await app.screen.findByText('没有内容可以复制的')).toBeTruthy();
    expect(copy).not.toHaveBeenCalled();
  });
});
