/*
 * Checks when closing an exercise sends its unfinished answers to the service. A real session,
 * `HandIn` and `LeavingDraft` work together here, and only the requests and the phone are mocked.
 * A draft goes out if an answer has changed and, once any hand-in has ended, the session is back
 * in the `answering` phase.
 */
import { Refusal } from '@/api/refusal';
import { NoResponse } from '@/platform/failure';
import { installStore, openStore, storage } from '@/platform/storage';
import { beforeEach, expect, it, vi } from 'vitest';
import { letterAnswers } from '../answers/answerForms';
import { normalizeQuestions, type BankQuestion } from '../bank/question';
import { HandIn } from './handIn';
import { LeavingDraft } from './leavingDraft';
import { QuestionSession } from './questionSession';
import { newSessionState } from './sessionState';

/** An exercise whose unfinished work the service keeps. */
class Exercise extends QuestionSession<BankQuestion, string, true> {
  readonly submit = vi.fn(() => Promise.resolve());
  readonly sendDraft = vi.fn(() => Promise.resolve());
  readonly handIn = new HandIn<string, true>(this, {
    submit: this.submit,
    accept: () => true,
    // A refusal reopens the answers, so closing may still send a draft. Any other failure leaves
    // the hand-in unconfirmed, which holds the draft back.
    recovery: (failure) => (failure instanceof Refusal ? 'answer' : 'again'),
    unconfirmedText: '提交失败',
  });
  /**
   * Fields are initialised from top to bottom, so `sendDraft` and `handIn` must stand above this
   * one, which reads both.
   */
  override drafts: LeavingDraft<BankQuestion> = new LeavingDraft(this, this.handIn, this.sendDraft);
  protected override readonly answers = letterAnswers;

  protected override load() {
    return Promise.resolve(() =>
      this.begin(normalizeQuestions([{ id: 1, selectA: '1', selectB: '2' }]), 'one'),
    );
  }
}

async function open() {
  const exercise = new Exercise(newSessionState(), { toast: vi.fn(), ask: vi.fn(), leave: vi.fn() });
  await exercise.initialize({});
  return exercise;
}

beforeEach(async () => {
  installStore(await openStore(crypto.randomUUID()));
  storage.set('user', '{"userOpenid":"u1"}');
});

const refusal = new Refusal('练习已更新', { code: 400 });

it.each([
  { case: 'only looked at', drafts: 0 },
  { case: 'answered', letter: 'A', drafts: 1 },
  { case: 'being handed in', letter: 'A', reply: () => Promise.resolve(), drafts: 0 },
  { case: 'being refused', letter: 'A', reply: () => Promise.reject(refusal), drafts: 1 },
  {
    case: 'perhaps handed in',
    letter: 'A',
    // The hand-in may have been stored, and a draft sent after it would hide it, so none is
    // expected.
    reply: () => Promise.reject(new NoResponse('x')),
    drafts: 0,
  },
])('sends $drafts drafts of an exercise that closes $case', async ({ letter, reply, drafts }) => {
  const exercise = await open();
  if (letter) exercise.chooseAnswer(letter, 0);
  if (reply) {
    exercise.submit.mockImplementation(reply);
    void exercise.handIn.send('A');
  }
  exercise.dispose();
  // Lets the pending promise callbacks run before the count. Without this wait, the cases that
  // expect 0 would pass even if a draft followed a moment later.
  await new Promise(setImmediate);
  expect(exercise.sendDraft).toHaveBeenCalledTimes(drafts);
});

it('takes answers again after a refusal, whose words stand until then', async () => {
  const exercise = await open();
  exercise.submit.mockRejectedValue(refusal);
  await exercise.handIn.send('');
  expect([exercise.submissionError, exercise.pendingSubmission]).toEqual(['练习已更新', null]);
  exercise.chooseAnswer('B', 0);
  expect([exercise.submissionError, exercise.currentQuestion?.userAnswer]).toEqual(['', 'B']);
  exercise.dispose();
});

it('builds its draft again when another phone has saved one in between', async () => {
  const exercise = await open();
  exercise.chooseAnswer('A', 0);
  // Only the first call fails. `LeavingDraft` takes this 409 with a `current` record for a newer
  // draft and starts over, and the second call resolves, which makes two.
  exercise.sendDraft.mockRejectedValueOnce(new Refusal('已修改', { code: 409, data: { current: {} } }));
  exercise.dispose();
  await vi.waitFor(() => expect(exercise.sendDraft).toHaveBeenCalledTimes(2));
});
