/*
 * Runs chapter practices against the app's own store and a phone made of mock functions, from
 * drawing a batch to the report and the next batch. `open` builds and loads a practice, `answer`
 * taps letters while it moves the faked clock, and the tests then read the session state, the
 * calls to the phone and the draft under `key`. Each `open` makes a new state and phone, but the
 * store lasts for the whole test, so a second `open` stands for a restart of the app.
 */
import { listOf, record } from '@/api/read';
import { NoResponse, PlatformFailure } from '@/platform/failure';
import { installStore, openStore, storage, type Store } from '@/platform/storage';
import { draftKey, type PracticeSubmission } from '@/questions/bank/practiceKit';
import { Refusal } from '@/api/refusal';
import { newSessionState } from '@/questions/session/sessionState';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ChapterPractice, type PracticePhone } from './chapterPractice';

const queinfo = { queTypeId: 3, pageSize: 3, courseType: '管理类联考', subject: '数学', chapter: '数列' };
const key = draftKey('u1', 'new', queinfo);

/**
 * Options A and B have a text and the others have none, which is what makes a tap on C invalid in
 * the tests below.
 */
const batchOf = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ id: at + 1, subject: '数学', selectA: '1', selectB: '2' }));

/** Builds the service's response to a hand-in. The right answer to every question is A. */
const mark = ({ answers }: PracticeSubmission): Record<string, unknown> => ({
  report: { rightNum: 1, allQueNum: answers.length, rightRate: 0.5, useTime: '1分', sectionList: [] },
  answers: answers.map(({ queId }) => ({ queId, rightAnswer: 'A' })),
});

let store: Store;
let storeName: string;
/**
 * Changes just the stored user. A practice that is already open is not told, so a test can switch
 * accounts underneath it.
 */
const signIn = (userOpenid: string) => storage.set('user', JSON.stringify({ userOpenid }));

beforeEach(async () => {
  // Fakes only the clocks that the tests move by hand. Things like `setImmediate` and microtasks
  // stay real, so awaited work can go on without the clock being advanced.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  });
  // A new name for each test keeps drafts from leaking into the next one. It is remembered because
  // one test opens the same store a second time, as another window.
  storeName = crypto.randomUUID();
  store = await openStore(storeName);
  installStore(store);
  signIn('u1');
});

afterEach(async () => {
  // Waits for pending writes before the store is closed, and gives the real clock back last.
  await store.settled();
  await store.close();
  vi.useRealTimers();
});

/** Opens the practice as its page does. Every question that it asks is answered with `agrees`. */
async function open({ agrees = true, batch = batchOf(3), pageSize = 3 } = {}) {
  // A test changes a single reply by overriding its mock. By default dialogs get the answer
  // `agrees`, leaving succeeds and a hand-in is marked at once.
  const phone = {
    toast: vi.fn<(text: string) => void>(),
    ask: vi.fn<PracticePhone['ask']>(() => Promise.resolve(agrees)),
    leave: vi.fn(() => Promise.resolve(true)),
    collect: vi.fn(() => Promise.resolve<unknown>(null)),
    drawBatch: vi.fn(() => Promise.resolve(batch)),
    submitPractice: vi.fn((sent: PracticeSubmission) => Promise.resolve(mark(sent))),
    tellPageBelow: vi.fn(),
  };
  const practice = new ChapterPractice(newSessionState(), phone, 'new');
  practice.activate();
  await practice.initialize({ queinfo: JSON.stringify({ ...queinfo, pageSize }) });
  return { practice, phone, state: practice.state };
}

/** Answers from the first question on, each after a second and a half, and waits for the answer card. */
async function answer(practice: ChapterPractice, letters: string) {
  // Each letter takes 1500 ms of thinking and the 500 ms after which the page moves on, so it adds
  // 2 seconds to the practice time. `queIndex` is read again in each round because that move has
  // changed it.
  for (const letter of letters) {
    vi.advanceTimersByTime(1500);
    practice.chooseAnswer(letter, practice.queIndex);
    vi.advanceTimersByTime(500);
  }
  await store.settled();
}

describe('a practice that was left', () => {
  it('goes on where it was, with its answers and its time', async () => {
    const before = await open();
    await answer(before.practice, 'AB');
    before.practice.dispose();
    // This hour lies between two visits and must not count: two answers of 2 seconds each still
    // give 4 seconds below.
    vi.advanceTimersByTime(3_600_000);

    const { practice, phone, state } = await open();
    expect(phone.ask.mock.lastCall?.[0].title).toBe('继续上次练习');
    expect(state.questionList.map(({ userAnswer }) => userAnswer)).toEqual(['A', 'B', '']);
    expect([practice.queIndex, practice.timeData]).toEqual([2, 4]);
    expect(phone.drawBatch).not.toHaveBeenCalled();
  });

  it('is kept until the new batch is there, when the student begins anew', async () => {
    const before = await open();
    await answer(before.practice, 'A');
    before.practice.dispose();

    // Declining to go on means beginning anew. The empty batch makes the load fail before the new
    // practice replaces anything, so the old draft must still be there.
    const offline = await open({ agrees: false, batch: [] });
    expect(offline.state.loadError).toBe('暂时没有更多题目了');
    expect(storage.get(key)).toBeDefined();

    // With questions available, the retry goes through and the old draft goes away. The new batch
    // has no answers yet, so nothing is stored in its place.
    offline.phone.drawBatch.mockResolvedValue(batchOf(3));
    await offline.practice.getQueData();
    expect(offline.state.questionList).toHaveLength(3);
    expect(storage.get(key)).toBeUndefined();
  });

  // The last column is the number of copies set aside. The first draft can be read but holds just
  // a blank answer, so there is nothing to offer and nothing to rescue. The other three fail the
  // check of user, time or version and are kept under an `:unreadable:` key instead of being lost.
  it.each([
    ['without an answer', { questions: [{ id: 1, elapsedMs: 900, userAnswer: ' ' }] }, 0],
    ['of another account', { userId: 'u2', questions: [{ id: 1, elapsedMs: 900, userAnswer: 'A' }] }, 1],
    ['with a broken time', { questions: [{ id: 1, elapsedMs: '900', userAnswer: 'A' }] }, 1],
    ['of a later version', { version: 2, questions: [{ id: 1, elapsedMs: 900, userAnswer: 'A' }] }, 1],
  ])('is not offered %s, and set aside where it can’t be read', async (_, change, setAside) => {
    storage.set(key, { version: 1, userId: 'u1', bank: 'new', sessionId: 's', ...change });
    const { phone, state } = await open();
    expect(phone.ask).not.toHaveBeenCalled();
    expect(state.questionList).toHaveLength(3);
    expect(storage.keys().filter((one) => one.startsWith(`${key}:unreadable:`))).toHaveLength(setAside);
  });

  it('is found after the number of questions was changed, and is gone once it was handed in', async () => {
    const before = await open();
    await answer(before.practice, 'AB');
    before.practice.dispose();
    // The draft was begun with 3 questions and is found although 10 are asked for now. One more
    // answer therefore completes it. The marks call A right everywhere, so the B at index 1 is the
    // one mistake.
    const { practice } = await open({ pageSize: 10 });
    await answer(practice, 'A');
    await practice.finishAnswer();
    const drafts = storage.keys().filter((one) => one.startsWith('qrv:practice:v1'));
    expect([practice.errorTagList, drafts]).toEqual([[1], []]);
  });
});

it('leaves its draft to another window that has written it, until the student takes over what is stored', async () => {
  const { practice, phone, state } = await open();
  await answer(practice, 'A');
  await practice.saveDraft();
  const otherWindow = await openStore(storeName);
  // Every answer becomes B here, which tells the other window's draft apart from the A given in
  // this one.
  const questions = state.questionList.map((question) => ({ ...question, userAnswer: 'B' }));
  await otherWindow.save(key, { ...storage.get(key), questions });
  await otherWindow.close();
  // The news of the other window's write arrives asynchronously, so the test has to wait for it
  // before it goes on.
  await vi.waitFor(() => expect(state.elsewhere).toBe(true));

  // Answering, handing in and covering the page could each write the draft or send it. While
  // `elsewhere` is set, none of them may: the stored questions stay those of the other window, and
  // nothing is submitted.
  await answer(practice, 'AA');
  await practice.finishAnswer();
  practice.deactivate();
  expect([storage.get(key)?.questions, phone.submitPractice.mock.calls]).toEqual([questions, []]);

  // Taking over replaces the answers on screen with the stored ones and unlocks the practice,
  // without a dialog, since the student has already decided.
  await practice.drafts?.takeOver();
  expect(state.questionList.map(({ userAnswer }) => userAnswer)).toEqual(['B', 'B', 'B']);
  expect([practice.locked, phone.ask.mock.calls]).toEqual([false, []]);
});

it('keeps the last answer when another student has signed in, and says why it takes no tap and hands nothing in', async () => {
  const { practice, phone } = await open();
  practice.chooseAnswer('B', 0);
  signIn('u2');
  practice.chooseAnswer('A', 0);
  expect(phone.toast).toHaveBeenLastCalledWith('登录账号已变化，请返回重新进入');
  // The same text is expected twice. Without clearing the mock, the second check would pass on the
  // toast of the refused tap.
  phone.toast.mockClear();
  await practice.finishAnswer();
  expect(phone.toast).toHaveBeenLastCalledWith('登录账号已变化，请返回重新进入');
  await practice.goBack();
  // The draft under the key of u1 still holds the B that was chosen before the switch, and not the
  // A that was tapped after it.
  expect(storage.get(key)).toMatchObject({ questions: [{ userAnswer: 'B' }, {}, {}] });
});

// The first text is not valid JSON, while the second one is valid but no object. They fail at
// different checks in `load` and so show different messages.
it.each([
  ['{"half', '练习参数无效，请返回重新选择'],
  ['3', '练习参数无效'],
])('opens nothing for the arguments %s', async (given, problem) => {
  const { practice, phone, state } = await open();
  // `open` has already drawn one batch, so the count has to start again before the bad arguments
  // are tried.
  phone.drawBatch.mockClear();
  await practice.initialize({ queinfo: given });
  expect(state.loadError).toBe(problem);
  expect(phone.drawBatch).not.toHaveBeenCalled();
});

describe('the time', () => {
  it('counts only while the question is on screen', async () => {
    const { practice, state } = await open();
    vi.advanceTimersByTime(1600);
    practice.moveTo(1);
    vi.advanceTimersByTime(1600);
    practice.deactivate();
    vi.advanceTimersByTime(60_000);
    // Time is kept in milliseconds for each question, and the total is shown in whole seconds:
    // 1600 + 1600 = 3200 ms gives 3. The minute under another page adds nothing. One more second
    // after `activate` makes 4200 ms, which gives 4.
    expect(state.questionList.map(({ elapsedMs }) => elapsedMs)).toEqual([1600, 1600, 0]);
    expect(practice.timeData).toBe(3);
    practice.activate();
    vi.advanceTimersByTime(1000);
    expect(practice.timeData).toBe(4);
  });

  it('stands still while the student is asked whether to leave, and goes on for the same question', async () => {
    const { practice, phone } = await open({ agrees: false });
    practice.chooseAnswer('A', 0);
    // Lets a minute pass while the dialog is open. Afterwards only the 2 seconds on the question
    // may count. The index stays 0, so the move that was due 500 ms after the answer has been
    // dropped as well.
    phone.ask.mockImplementation(() => {
      vi.advanceTimersByTime(60_000);
      return Promise.resolve(false);
    });
    await practice.goBack();
    vi.advanceTimersByTime(2000);
    expect([practice.queIndex, practice.timeData, phone.leave.mock.calls.length]).toEqual([0, 2, 0]);
  });
});

describe('after an answer', () => {
  it('comes the next question, and after the last one the answer card', async () => {
    const { practice, state } = await open();
    await answer(practice, 'AA');
    expect([state.queIndex, state.panel]).toEqual([2, null]);
    // There is no fourth question to move to, so the index stays at 2 and the answer card opens
    // instead.
    await answer(practice, 'B');
    expect([state.queIndex, state.panel]).toEqual([2, 'card']);
  });

  // Each action comes 400 ms after the answer, shortly before the move is due at 500 ms. The 5
  // seconds that follow show that the move is cancelled and not just put off.
  it.each<[string, (practice: ChapterPractice) => unknown]>([
    ['a finger moves the questions', (practice) => practice.setMoving(true)],
    ['the answer card opens', (practice) => practice.togglePanel('card')],
    ['the scratch paper opens', (practice) => practice.togglePanel('scratch')],
    ['the page is covered', (practice) => practice.deactivate()],
  ])('the question stays when %s', async (_, act) => {
    const { practice } = await open();
    practice.chooseAnswer('A', 0);
    vi.advanceTimersByTime(400);
    act(practice);
    vi.advanceTimersByTime(5000);
    expect(practice.queIndex).toBe(0);
  });

  it('the wait begins again with another answer', async () => {
    const { practice, state } = await open();
    practice.chooseAnswer('A', 0);
    vi.advanceTimersByTime(400);
    practice.chooseAnswer('B', 0);
    vi.advanceTimersByTime(400);
    // 800 ms have passed since the first answer but 400 ms since the second. The question changes
    // after another 100 ms, so the wait counts from the latest answer.
    expect([state.questionList[0]?.userAnswer, practice.queIndex]).toEqual(['B', 0]);
    vi.advanceTimersByTime(100);
    expect(practice.queIndex).toBe(1);
  });
});

// The number is the index that the tap names. In the first case it is 1 while question 0 is on
// screen, as when a tap arrives late for a question that has moved away.
it.each<[string, string, number, (practice: ChapterPractice) => unknown]>([
  ['on another question', 'A', 1, () => undefined],
  ['on an option without a text', 'C', 0, () => undefined],
  ['while the questions move', 'A', 0, (practice) => practice.setMoving(true)],
  ['of another student', 'A', 0, () => signIn('u2')],
])('takes no tap %s', async (_, letter, index, act) => {
  const { practice, state } = await open();
  act(practice);
  practice.chooseAnswer(letter, index);
  expect(state.questionList.every(({ userAnswer }) => !userAnswer)).toBe(true);
});

describe('a hand-in', () => {
  it('leads to the report, and leaves no draft', async () => {
    const { practice, phone, state } = await open();
    await answer(practice, 'ABA');
    // Two taps on the button start two hand-ins at the same moment, and only one may reach the
    // service.
    await Promise.all([practice.finishAnswer(), practice.finishAnswer()]);
    expect(phone.submitPractice).toHaveBeenCalledOnce();
    expect(state.stage).toMatchObject({ phase: 'marked', showReport: true });
    expect([practice.errorTagList, state.panel, storage.get(key)]).toEqual([[1], null, undefined]);
    expect(phone.tellPageBelow).toHaveBeenCalledWith('数学');
  });

  it('waits for every answer, and shows the one that is missing', async () => {
    const { practice, phone, state } = await open();
    await answer(practice, 'A');
    practice.moveTo(2);
    practice.togglePanel('card');
    await practice.finishAnswer();
    // Question 0 is answered and question 2 is on screen, so the first gap is index 1. The card
    // closes as well, because it would cover the question that the student is sent to.
    expect([state.queIndex, state.panel]).toEqual([1, null]);
    expect(phone.toast).toHaveBeenLastCalledWith('请先完成所有题目后再交卷');
  });

  it('is on the disk before it is sent, and is sent again exactly so after a restart', async () => {
    const before = await open();
    await answer(before.practice, 'ABA');
    const sent: string[] = [];
    before.phone.submitPractice.mockImplementation((submission) => {
      // The check runs inside the call, so it proves that the submission was already stored at the
      // moment of sending. Stored afterwards, it could be lost if the app stopped before the
      // reply.
      expect(storage.get(key)?.pendingSubmission).toEqual(submission);
      sent.push(JSON.stringify(submission));
      return Promise.reject(new NoResponse('request:fail timeout'));
    });
    await before.practice.finishAnswer();
    expect(before.state.stage).toMatchObject({ submissionError: '交卷未确认，答案已保存，请重试' });
    // After a hand-in without a reply the answers are locked, because the service may have counted
    // them. If this tap had an effect, the second sending would differ from the first.
    before.practice.chooseAnswer('B', 0);
    before.practice.dispose();

    // A pending hand-in is restored without asking, even with a phone that would say no: beginning
    // anew is not on offer while the result is open.
    const { practice, phone, state } = await open({ agrees: false });
    expect(phone.ask).not.toHaveBeenCalled();
    expect([state.panel, practice.locked]).toEqual(['card', true]);
    expect(state.stage).toMatchObject({ submissionError: '上次交卷尚未确认，答案已保存，请重试' });
    // Ten more seconds would change any figure that was computed again. Comparing the full texts
    // shows that the stored submission itself is sent.
    vi.advanceTimersByTime(10_000);
    await practice.finishAnswer();
    sent.push(JSON.stringify(phone.submitPractice.mock.lastCall?.[0]));
    expect(sent[1]).toBe(sent[0]);
    expect(practice.ifAllAnswer).toBe(true);
  });

  // With three questions, the first reply has two marks and the second has four, so the numbers
  // differ. The third has three, but 'AB' is not a single option letter. In each case the
  // submission has to stay stored for another try.
  it.each([
    ['lacks a question', (answers: unknown[]) => answers.slice(1)],
    ['names another one', (answers: unknown[]) => [...answers, { queId: 9, rightAnswer: 'A' }]],
    ['has no letter', (answers: unknown[]) => [{ queId: 1, rightAnswer: 'AB' }, ...answers.slice(1)]],
  ])('stays unconfirmed when the reply %s', async (_, change) => {
    const { practice, phone, state } = await open();
    await answer(practice, 'AAA');
    phone.submitPractice.mockImplementation((sent) => {
      const reply = mark(sent);
      return Promise.resolve({ ...reply, answers: change(reply.answers as unknown[]) });
    });
    await practice.finishAnswer();
    expect(state.stage).toMatchObject({ submissionError: '交卷结果不完整，请重试确认' });
    expect(storage.get(key)?.pendingSubmission).toBeTruthy();
  });

  // Of these refusals, just code 400 in a reply with status 200 is final and offers a new start.
  // After the others the same submission is to be sent again, since a later try may still succeed.
  it.each([
    { status: 200, code: 400, canGiveUp: true },
    { status: 404, code: 0, canGiveUp: false },
    { status: 200, code: 500, canGiveUp: false },
    { status: 502, code: 0, canGiveUp: false },
    { status: 200, code: 28004, canGiveUp: false },
  ])('refused with $status and $code can be given up: $canGiveUp', async ({ status, code, canGiveUp }) => {
    const { practice, phone, state } = await open();
    await answer(practice, 'AAA');
    phone.submitPractice.mockRejectedValue(new Refusal('题目已更新', { status, code }));
    await practice.finishAnswer();
    expect(state.stage).toMatchObject({ submissionError: '题目已更新' });
    expect(practice.recovery === 'anew').toBe(canGiveUp);
  });

  it('that is given up stays stored until the new questions are there', async () => {
    const { practice, phone, state } = await open();
    await answer(practice, 'AAA');
    phone.submitPractice.mockRejectedValue(new Refusal('题目已更新', { code: 400 }));
    await practice.finishAnswer();
    // The first draw fails after the student has given up. The old submission must survive that,
    // and it goes once the retry has brought new questions.
    phone.drawBatch.mockRejectedValueOnce(new PlatformFailure('request:fail'));
    await practice.giveUp();
    expect(state.loadError).toBe('加载失败，请重试');
    expect(storage.get(key)?.pendingSubmission).toBeTruthy();
    await practice.getQueData();
    expect([practice.locked, storage.get(key)]).toEqual([false, undefined]);
  });

  it('that was stored with other answers shows those, and keeps the others beside them', async () => {
    const { practice, phone, state } = await open();
    await answer(practice, 'ABA');
    const userAnswers = ['A', 'A', 'A'];
    phone.submitPractice.mockImplementation((sent) => {
      const { report, answers } = mark(sent);
      // Unlike the usual reply, this one also carries the answers that the service has on record.
      // They differ from the student's at index 1, where B was given and A is stored.
      const stored = {
        report,
        answers: listOf(record)(answers).map((one, at) => ({ ...one, userAnswer: userAnswers[at] })),
      };
      return Promise.reject(new Refusal('后来的修改没有包括在内', { code: 409, data: { stored } }));
    });
    await practice.finishAnswer();
    expect(phone.toast).toHaveBeenLastCalledWith('后来的修改没有包括在内');
    expect(state.stage).toMatchObject({ phase: 'marked', showReport: true });
    expect(state.questionList.map(({ userAnswer }) => userAnswer)).toEqual(userAnswers);
    expect([state.panel, storage.get(key)]).toEqual(['unused', undefined]);
    // The stored answers now fill the questions, so the B that did not count would be gone. It is
    // kept under a key of its own, next to that of the draft.
    expect(storage.get(`${key}:unused`)).toMatchObject({ answers: [{ given: 'B' }] });
  });

  it('changes nothing for a student who has signed in meanwhile, and keeps the draft for its owner', async () => {
    const { practice, phone, state } = await open();
    await answer(practice, 'AAA');
    phone.submitPractice.mockImplementation((sent) => {
      // The account changes between the sending and the reply, which therefore reaches a page
      // whose student is no longer signed in.
      signIn('u2');
      return Promise.resolve(mark(sent));
    });
    await practice.finishAnswer();
    expect(state.stage.phase).toBe('unconfirmed');
    expect(storage.get(key)?.pendingSubmission).toBeTruthy();
    practice.activate();
    expect(phone.toast).toHaveBeenLastCalledWith('登录账号已变化，请返回重新进入');
  });
});

it('warns once of a full disk, and does not say that the answers are kept', async () => {
  const { practice, phone } = await open();
  // Every save fails from here on. Two answers mean more than one failed save, yet the warning may
  // appear once, and the dialog for leaving must not promise that the progress is kept.
  const full = vi.spyOn(store, 'save').mockRejectedValue(new PlatformFailure('disk:fail'));
  await answer(practice, 'AB');
  expect(phone.toast.mock.calls).toEqual([['本机进度保存失败，请勿关闭页面']]);
  await practice.goBack();
  expect(phone.ask.mock.lastCall?.[0].content).toBe('本机进度保存失败，返回后答案会丢失。确定返回？');
  full.mockRestore();
});

describe('the report', () => {
  // Needs three letters, one for each question, because a hand-in with a gap is refused and no
  // report would open.
  async function openReport(letters: string) {
    const opened = await open();
    await answer(opened.practice, letters);
    await opened.practice.finishAnswer();
    return opened;
  }

  it('leads to the wrong questions, and from there to any other', async () => {
    const { practice, state } = await openReport('ABB');
    practice.lookAnalysis({ type: 'error' });
    // B is wrong at the indexes 1 and 2, so just these two can be swiped through. They keep their
    // index in the whole batch. The key names the subject and the id, and the question at index 1
    // has the id 2.
    expect(practice.swiperQuestions.map(({ index }) => index)).toEqual([1, 2]);
    expect([practice.queIndex, practice.reviewedKey]).toEqual([1, '数学:2']);
    // Question 0 was answered correctly and is not in the list of mistakes, so choosing it
    // switches the view to all three questions.
    practice.selectQue(0);
    expect([state.lookQue, practice.swiperQuestions.length]).toEqual(['all', 3]);
    practice.handleBack();
    expect(practice.reviewedKey).toBe('');
  });

  it('says that nothing was wrong', async () => {
    const { practice, phone } = await openReport('AAA');
    practice.lookAnalysis({ type: 'error' });
    expect(phone.toast).toHaveBeenLastCalledWith('恭喜你，全部答对，没有错题');
    expect(practice.reviewedKey).toBe('');
  });

  it('stays until the next questions are there', async () => {
    const { practice, phone, state } = await openReport('AAA');
    // Only the next draw is empty. The failure is told in a toast and `loadError` stays empty, so
    // the report remains on screen, and the second try gets the usual batch.
    phone.drawBatch.mockResolvedValueOnce([]);
    await practice.continueAnswer();
    expect(phone.toast).toHaveBeenLastCalledWith('暂时没有更多题目了');
    expect([practice.showReport, state.loadError]).toEqual([true, '']);
    await practice.continueAnswer();
    expect([state.stage.phase, practice.queIndex, practice.timeData]).toEqual(['answering', 0, 0]);
  });
});

describe('the back key', () => {
  it('leaves at once where nothing was done', async () => {
    const { practice, phone } = await open();
    practice.handleBack();
    await vi.waitFor(() => expect(phone.leave).toHaveBeenCalledOnce());
    expect(phone.ask).not.toHaveBeenCalled();
  });

  it('closes what lies on top, then asks', async () => {
    const { practice, phone, state } = await open();
    await answer(practice, 'AAA');
    // The last answer has opened the answer card. The first press closes it without a question,
    // and the second one asks and leaves.
    practice.handleBack();
    expect([state.panel, phone.ask.mock.calls.length]).toEqual([null, 0]);
    practice.handleBack();
    await vi.waitFor(() => expect(phone.leave).toHaveBeenCalledOnce());
    expect(phone.ask.mock.lastCall?.[0].content).toBe('答题进度已保存在本机，下次进入可继续。确定返回？');
  });

  it('leads out at once during a hand-in, which is settled when its response comes', async () => {
    const { practice, phone } = await open();
    // Keeps the reply back until `respond` is called, so the test can leave and dispose of the
    // practice while the hand-in is under way.
    let respond = () => {};
    phone.submitPractice.mockImplementation(
      (sent) => new Promise((resolve) => (respond = () => resolve(mark(sent)))),
    );
    await answer(practice, 'AAA');
    const handingIn = practice.finishAnswer();
    await vi.waitFor(() => expect(phone.submitPractice).toHaveBeenCalledOnce());
    practice.handleBack();
    await vi.waitFor(() => expect(phone.leave).toHaveBeenCalledOnce());
    expect(phone.ask).not.toHaveBeenCalled();
    practice.dispose();
    expect(storage.get(key)?.pendingSubmission).toBeTruthy();
    // The reply comes after the page has gone. It must still settle the hand-in, or the next visit
    // would restore one that the service has already confirmed.
    respond();
    await handingIn;
    expect(phone.toast).toHaveBeenLastCalledWith('交卷成功');
    expect(storage.get(key)).toBeUndefined();
  });
});

it('collects the question that was on screen, once for two taps', async () => {
  const { practice, phone, state } = await open();
  // Deliberately not awaited: the second tap and the move to question 1 both happen before the
  // reply, which must mark question 0 all the same.
  const collecting = practice.toggleCollect();
  void practice.toggleCollect();
  practice.moveTo(1);
  await collecting;
  expect(phone.collect).toHaveBeenCalledOnce();
  expect(state.questionList.map(({ userCollectQue }) => userCollectQue)).toEqual([true, false, false]);
  expect(phone.toast).toHaveBeenLastCalledWith('收藏成功');
});
