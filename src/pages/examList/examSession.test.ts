/*
 * Runs `ExamSession` through whole visits to an exam: opening, answering, handing in, leaving and
 * coming back. The session, its draft handling and the storage are real, while the phone is a set
 * of mocks and time moves when a test advances it. A restart is played by calling `dispose` on one
 * session and `open` again, so what the second session knows comes from the store that both share.
 * Because of that, signing in and installing the store must come before `open`, and the tests
 * check screen state together with what is left in storage.
 */
import { NoResponse, PlatformFailure } from '@/platform/failure';
import { useTransport } from '@/platform/http';
import { installStore, openStore, storage, type Store } from '@/platform/storage';
import { examDraftKey, examResultKey, readPaper } from '@/questions/papers/examPaper';
import { examRequest } from '@/questions/papers/examRequest';
import { Refusal } from '@/api/refusal';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { reactive } from 'vue';
import { ExamSession } from './examSession';
import { newExamState, type ExamPhone } from './examState';
import type { ExamSubmission } from './examSubmission';

const paper = readPaper({ id: 12, name: '模考一', version: 1, totalTime: 60 });
/**
 * The keys run from q1 to q3, and the last question has a different type from the two choice
 * questions. No question carries an answer, so a fresh exam reads as three empty strings.
 */
const questions = ['选择题', '选择题', '写作题'].map((queType, at) => ({
  id: at + 1,
  key: `q${at + 1}`,
  queType,
  selectA: '甲',
  selectB: '乙',
}));

/**
 * Echoes the submitted answers, because a reply is taken as a receipt when it has a record and its
 * answers belong to the questions on screen. The tests for unconfirmed replies break one of these
 * two conditions at a time.
 */
const accept = (sent: ExamSubmission) => ({
  record: { id: 9 },
  report: { elapsedSeconds: sent.elapsedSeconds },
  answers: 'answers' in sent ? sent.answers : [],
});

let store: Store;
const signIn = (userOpenid: string) => storage.set('user', JSON.stringify({ userOpenid }));

beforeEach(async () => {
  // `Date` and `performance` are both faked because the session compares the two to notice a
  // changed clock. Advancing the timers moves both together, whereas `vi.setSystemTime` moves the
  // time of day alone.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  });
  store = await openStore(crypto.randomUUID());
  installStore(store);
  storage.set('token', 'token');
  signIn('u1');
});

afterEach(async () => {
  await store.settled();
  await store.close();
  vi.useRealTimers();
});

/** Opens the exam as its page does. Every question that it asks is answered with `agrees`. */
async function open({ agrees = true, sheet = false, version = 1, taskInfo = '', recordId = '' } = {}) {
  const phone = {
    toast: vi.fn<(text: string) => void>(),
    ask: vi.fn<ExamPhone['ask']>(() => Promise.resolve(agrees)),
    leave: vi.fn(() => Promise.resolve(true)),
    collect: vi.fn(() => Promise.resolve<unknown>(1)),
    openPaper: vi.fn<ExamPhone['openPaper']>(() =>
      Promise.resolve(recordId ? { recordId } : { paper: { ...paper, version }, questions }),
    ),
    getUploadNote: vi.fn(() => Promise.resolve('')),
    submitExam: vi.fn((sent: ExamSubmission) => Promise.resolve<unknown>(accept(sent))),
    openRecord: vi.fn(),
    tellHandedIn: vi.fn(),
  };
  const exam = new ExamSession(reactive(newExamState()), phone, sheet);
  // Activation comes first and notes the offset between the two clocks, so later clock changes are
  // measured against the state at opening.
  exam.activate();
  await exam.initialize({ exam: '{"id":12}', taskInfo });
  return { exam, phone, state: exam.state };
}

const minute = 60_000;
const letters = (exam: ExamSession) => exam.state.questionList.map(({ userAnswer }) => userAnswer);
const said = ({ toast }: Awaited<ReturnType<typeof open>>['phone']) => toast.mock.calls.flat();

describe('an exam that was left', () => {
  it('goes on with its answers, and its time has gone on as well', async () => {
    const before = await open();
    before.exam.chooseAnswer('B', 0);
    // Leaves time for the automatic move to the next question. The restored index is therefore 1
    // and not 0.
    vi.advanceTimersByTime(500);
    before.exam.dispose();
    vi.advanceTimersByTime(10 * minute);

    const { exam, phone } = await open();
    expect(phone.ask.mock.lastCall?.[0].title).toBe('继续上次考试');
    expect([exam.queIndex, ...letters(exam)]).toEqual([1, 'B', '', '']);
    // The deadline is stored as an absolute time: 60 minutes less the 10 spent away leaves 50. The
    // extra half second does not show in the text.
    expect(exam.timerText).toBe('50:00');
  });

  it('begins anew with the whole time, when the student wants that', async () => {
    const before = await open();
    before.exam.chooseAnswer('B', 0);
    before.exam.dispose();
    vi.advanceTimersByTime(10 * minute);
    const { exam, state } = await open({ agrees: false });
    expect([exam.timerText, ...letters(exam)]).toEqual(['01:00:00', '', '', '']);
    expect(state.session).not.toBe(before.state.session);
  });

  it('shows its answers to a paper that has changed until they are given up', async () => {
    const before = await open();
    before.exam.chooseAnswer('B', 0);
    before.exam.dispose();
    // The old draft is looked up with its own paper version, so it is found, but it fails the
    // check against version 2. It is then held as left over, without the question about
    // continuing.
    const { exam, phone } = await open({ version: 2 });
    expect([exam.submissionError, exam.locked]).toEqual(['试卷内容已变化，旧草稿未自动套用', true]);
    expect(letters(exam)).toEqual(['B', '', '']);
    // The first request is declined and must change nothing. The second one is agreed to, and
    // since the stored draft has the session on screen, it is not offered again as an earlier
    // visit.
    phone.ask.mockResolvedValueOnce(false);
    await exam.reloadRejected();
    expect(phone.ask.mock.lastCall?.[0].content).toContain('本机的 1 题作答将被删除');
    expect(storage.get(examDraftKey('u1', 12))).toBeDefined();
    await exam.reloadRejected();
    expect([exam.locked, ...letters(exam)]).toEqual([false, '', '', '']);
    expect(storage.get(examDraftKey('u1', 12))).toBeUndefined();
  });

  it('leaves nothing behind without an answer, and asks nothing', async () => {
    const { exam, phone } = await open();
    await exam.goBack();
    expect(phone.leave).toHaveBeenCalledOnce();
    expect([phone.ask.mock.calls.length, storage.keys()]).toEqual([0, ['token', 'user']]);
  });
});

it.each([60 * minute, -60 * minute])(
  'leaves the time as it is when the clock is moved by %i ms',
  async (moved) => {
    const { exam, state } = await open();
    vi.advanceTimersByTime(10 * minute);
    // The next tick sees the offset between the clocks jump by 60 minutes and shifts start and
    // deadline by the same amount. The remaining time therefore follows the 11 minutes that really
    // passed: 60 - 11 = 49.
    vi.setSystemTime(Date.now() + moved);
    vi.advanceTimersByTime(minute);
    expect(exam.timerText).toBe('49:00');
    expect(state.questionList[0]?.elapsedMs).toBe(11 * minute);
    exam.deactivate();
    // Both clocks advance while the page is in the background, so the offset stays the same and
    // this minute counts as exam time.
    vi.advanceTimersByTime(minute);
    exam.activate();
    expect(exam.timerText).toBe('48:00');
  },
);

it.each(['in front', 'closed'])(
  'gives no time again when the clock was set back and the exam was not %s',
  async (place) => {
    const before = await open();
    before.exam.chooseAnswer('A', 0);
    vi.advanceTimersByTime(10 * minute);
    if (place === 'closed') before.exam.dispose();
    else before.exam.deactivate();
    // In the background case, `activate` keeps the larger, older offset, so the next look at the
    // clock shifts the exam back by 60 minutes. A closed exam has no offset left and relies on the
    // time worked: now minus start is -50 minutes, less 10 worked gives -60, and start and
    // deadline move by that much. Both ways leave 50 minutes.
    vi.setSystemTime(Date.now() - 60 * minute);
    if (place === 'in front') before.exam.activate();
    const { exam } = place === 'closed' ? await open() : before;
    expect(exam.timerText).toBe('50:00');
  },
);

describe('the end of the time', () => {
  it('is told once, and answers are still taken', async () => {
    const { exam, phone } = await open();
    // This leaves 301 seconds, just above the limit. One second later exactly 300 remain, which
    // already counts as urgent.
    vi.advanceTimersByTime(55 * minute - 1000);
    expect(exam.isUrgent).toBe(false);
    vi.advanceTimersByTime(1000);
    expect(exam.isUrgent).toBe(true);
    vi.advanceTimersByTime(6 * minute);
    // Coming back looks at the clock again after the deadline, which must not repeat the message.
    exam.deactivate();
    exam.activate();
    expect(said(phone)).toEqual(['考试时间已到，可继续答题，完成后请手动交卷']);
    exam.chooseAnswer('A', 0);
    await exam.finishAnswer();
    // The elapsed time is not capped at the 60 minutes of the paper: 61 minutes are sent as 3660
    // seconds and marked as expired.
    expect(phone.submitExam.mock.lastCall?.[0]).toMatchObject({ expired: true, elapsedSeconds: 61 * 60 });
  });
});

describe('a hand-in', () => {
  it('leaves the exam open when it was never sent, but not after an earlier try that may have arrived', async () => {
    const { exam, phone } = await open();
    exam.chooseAnswer('A', 0);
    // A platform failure on the first try means that nothing was sent, so the exam opens again and
    // the answer can still change to B.
    phone.submitExam.mockRejectedValueOnce(new PlatformFailure('request:fail'));
    await exam.finishAnswer();
    expect(exam.submissionError).toBe('网络未连接，答案还在，请联网后再交卷');
    exam.chooseAnswer('B', 0);
    // The order matters. After `NoResponse` the hand-in may have arrived, so even a later failure
    // to send must keep the exam locked.
    for (const Failure of [NoResponse, PlatformFailure]) {
      phone.submitExam.mockRejectedValueOnce(new Failure('request:fail'));
      await exam.finishAnswer();
      expect([exam.submissionError, exam.locked]).toEqual(['交卷尚未确认，请重试', true]);
    }
    exam.chooseAnswer('A', 0);
    expect(letters(exam)).toEqual(['B', '', '']);
  });

  it('goes out again field for field after a lost reply and a restart, and nothing is asked', async () => {
    const before = await open();
    before.exam.chooseAnswer('A', 0);
    before.phone.submitExam.mockRejectedValue(new NoResponse('request:fail'));
    await before.exam.finishAnswer();
    expect(before.exam.submissionError).toBe('交卷尚未确认，请重试');
    before.exam.chooseAnswer('B', 0);
    before.exam.dispose();
    // A day is far beyond the deadline. A fresh snapshot would differ in elapsed time and
    // lateness, so equal calls prove that the stored submission itself is sent again.
    vi.advanceTimersByTime(24 * 60 * minute);

    const { exam, phone } = await open();
    expect(exam.submissionError).toBe('上次交卷尚未确认，答案已保留，请重试');
    await exam.finishAnswer();
    expect(phone.submitExam.mock.lastCall).toEqual(before.phone.submitExam.mock.lastCall);
    // A pending hand-in is restored before the paper is requested, and `finishAnswer` sends it
    // without the confirmation dialog.
    expect([phone.ask.mock.calls.length, phone.openPaper.mock.calls.length]).toEqual([0, 0]);
    expect(exam.showReport).toBe(true);
    await vi.waitFor(() => expect(storage.get(examDraftKey('u1', 12))).toBeUndefined());
  });

  it.each([
    ['the service', () => Response.json({ code: 200, data: false }), '请求失败，请重试'],
    ['a gateway', () => new Response('', { status: 504 }), '交卷尚未确认，请重试'],
  ])('that %s turns down without a message is kept for a retry', async (_, respond, shown) => {
    useTransport(() => Promise.resolve(respond()));
    const { exam, phone } = await open();
    exam.chooseAnswer('A', 0);
    // Sends the hand-in through the real request code over the replaced transport, so the failure
    // that the session sees is the one made from this response.
    phone.submitExam.mockImplementation((sent) => examRequest('post', '/submit', sent, 'u1'));
    await exam.finishAnswer();
    expect([exam.submissionError, exam.locked]).toEqual([shown, true]);
  });

  it('that the service refuses can be given up for a new session', async () => {
    const { exam, phone, state } = await open();
    exam.chooseAnswer('A', 0);
    // A refusal with `rejected` but no `recordId` gives the recovery `anew`. With a `recordId` it
    // would be `records`.
    phone.submitExam.mockRejectedValue(new Refusal('试卷已下线', { code: 500, data: { rejected: true } }));
    await exam.finishAnswer();
    const { session } = state;
    expect([exam.submissionError, exam.recovery === 'anew']).toEqual(['试卷已下线', true]);
    await exam.reloadRejected();
    expect(letters(exam)).toEqual(['', '', '']);
    expect([exam.locked, state.session === session]).toEqual([false, false]);
  });

  it('that is taken after the paper did not load again shows its questions', async () => {
    const { exam, phone, state } = await open();
    exam.chooseAnswer('A', 0);
    phone.submitExam.mockRejectedValueOnce(
      new Refusal('试卷已下线', { code: 500, data: { rejected: true } }),
    );
    await exam.finishAnswer();
    // The failed reload must leave the refused hand-in in place, so that `finishAnswer` can send
    // it again. The rejection above was for one call, so this time the default reply accepts it.
    phone.openPaper.mockRejectedValue(new PlatformFailure('request:fail'));
    await exam.reloadRejected();
    expect([state.loadError, exam.recovery === 'anew']).toEqual(['加载试卷失败，请重试', true]);
    await exam.finishAnswer();
    exam.lookAnalysis({ type: 'all' });
    expect([exam.reviewedKey, state.loadError]).toEqual(['q1', '']);
  });

  it.each([
    ['no record', { report: {}, answers: questions }],
    ['answers to other questions', { record: { id: 9 }, report: {}, answers: [{}, {}, {}] }],
  ])('is not confirmed by a reply with %s', async (_, reply) => {
    const { exam, phone } = await open();
    exam.chooseAnswer('A', 0);
    phone.submitExam.mockResolvedValue(reply);
    await exam.finishAnswer();
    expect([exam.locked, exam.marked]).toEqual([true, undefined]);
    expect(exam.submissionError).toMatch(/请重试确认$/);
  });

  it('is nobody else’s: the answers stay with their owner', async () => {
    const { exam, phone } = await open();
    exam.chooseAnswer('A', 0);
    exam.deactivate();
    // The account changes while the page is in the background, and the same session object then
    // wakes up under another user.
    signIn('u2');
    exam.activate();
    await exam.finishAnswer();
    expect(phone.submitExam).not.toHaveBeenCalled();
    expect(said(phone)).toEqual(['登录账号已变化，请重新进入', '登录账号已变化，请重新进入']);
    signIn('u1');
    expect(storage.get(examDraftKey('u1', 12))).toBeDefined();
  });
});

describe('an exam for a day task', () => {
  it('shows its report again after a restart, until the task knows of it', async () => {
    const taskInfo = '{"id":5,"sort":1}';
    useTransport(() => Promise.reject(new Error('no network')));
    const before = await open({ taskInfo });
    before.exam.chooseAnswer('A', 0);
    await before.exam.finishAnswer();
    // The exam itself is handed in, but the report to the task fails. The result stays stored for
    // the next visit.
    await vi.waitFor(() => expect(before.state.taskError).toBe(true));
    before.exam.dispose();

    useTransport(() => Promise.resolve(Response.json({ code: 200, data: true })));
    const { exam, phone, state } = await open({ taskInfo });
    // The stored result is looked up before drafts and before the paper, so the report returns
    // without a request for the paper.
    expect([exam.showReport, letters(exam)]).toEqual([true, ['A', '', '']]);
    await vi.waitFor(() => expect(state.taskState).toBe('督学任务已同步'));
    expect(phone.openPaper).not.toHaveBeenCalled();
    expect(storage.get(examResultKey('u1', 12))).toBeUndefined();
  });
});

it('shows the note on photos also when it comes after the questions', async () => {
  let answer: (note: string) => void = () => {};
  const { exam, phone, state } = await open();
  phone.getUploadNote.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const loading = exam.loadUploadNote();
  // Loading the questions again while the note is still on its way must not make the note
  // obsolete, because the note has its own request gate.
  await exam.getQueData();
  answer('逐页拍照');
  await loading;
  expect([state.uploadNote, state.uploadNoteLoading]).toEqual(['逐页拍照', false]);
});

it('says once that the disk is full, and warns again before the student leaves', async () => {
  const { exam, phone } = await open();
  vi.spyOn(store, 'save').mockRejectedValue(new Error('QuotaExceededError'));
  exam.chooseAnswer('A', 0);
  // The async variant lets rejected saves settle between timers. Repeated failures in these ten
  // seconds still give one message.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(said(phone)).toEqual(['本机草稿保存失败，请勿关闭页面']);
  await exam.goBack();
  expect(phone.ask.mock.lastCall?.[0].content).toBe('本机草稿保存失败，请勿关闭页面。确定返回？');
});

it('opens the record of a paper that was sat already, and leaves nothing of this try behind', async () => {
  const { exam, phone } = await open();
  exam.chooseAnswer('A', 0);
  phone.submitExam.mockRejectedValue(
    new Refusal('这份试卷已经交过了', { code: 500, data: { rejected: true } }),
  );
  await exam.finishAnswer();
  phone.openPaper.mockResolvedValue({ recordId: '31' });
  await exam.reloadRejected();
  // Closing the page would normally save the draft once more. The draft has been ended before the
  // record opens, so nothing comes back.
  exam.dispose();
  expect(phone.openRecord).toHaveBeenCalledWith('31');
  expect(storage.get(examDraftKey('u1', 12))).toBeUndefined();
});

it('leads to the record of an exam that was handed in elsewhere, and keeps its own answers until they are given up', async () => {
  const before = await open();
  before.exam.chooseAnswer('A', 0);
  const data = { rejected: true, recordId: 31 };
  before.phone.submitExam.mockRejectedValue(new Refusal('这份试卷已经交过了', { code: 400, data }));
  await before.exam.finishAnswer();
  // The second try stops before sending, which is why one submission and one opened record are
  // expected. The numeric id 31 reaches the phone as text.
  await before.exam.finishAnswer();
  before.exam.dispose();
  expect(before.phone.submitExam).toHaveBeenCalledOnce();
  expect(before.phone.openRecord.mock.calls).toEqual([['31']]);

  // A left-over draft is stored without a pending submission, so this visit asks for the paper,
  // learns of the record and shows the old answers locked.
  const { exam, phone } = await open({ recordId: '31' });
  expect(exam.submissionError).toContain('这份试卷已在别处交卷');
  exam.chooseAnswer('B', 0);
  expect([phone.openRecord.mock.calls, letters(exam)]).toEqual([[], ['A', '', '']]);
  await exam.reloadRejected();
  exam.dispose();
  expect(phone.openRecord.mock.calls).toEqual([['31']]);
  expect(storage.get(examDraftKey('u1', 12))).toBeUndefined();
});

it('counts the time on the bubble sheet for the row that was tapped last', async () => {
  const { exam, state } = await open({ sheet: true });
  vi.advanceTimersByTime(2000);
  exam.chooseAnswer('A', 1);
  vi.advanceTimersByTime(3000);
  exam.chooseAnswer('B', 0);
  // The first 2000 ms belong to row 0, which is current at the start, and the next 3000 ms to row
  // 1. The sheet does not move on by itself after an answer, so row 1 stays current until row 0 is
  // tapped.
  expect(state.questionList.map(({ elapsedMs }) => elapsedMs)).toEqual([2000, 3000, 0]);
  expect(letters(exam)).toEqual(['B', 'A', '']);
});
