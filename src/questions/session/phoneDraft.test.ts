/*
 * Checks that a closed page can't delete what a newer page has written under the same key. Each
 * `PhoneDraft` remembers the `savedAt` of its own last write, and `remove` deletes the stored
 * draft only if that time matches.
 */
import { installStore, openStore, storage } from '@/platform/storage';
import { expect, it, onTestFinished, vi } from 'vitest';
import { letterAnswers } from '../answers/answerForms';
import { normalizeQuestions } from '../bank/question';
import { PhoneDraft } from './phoneDraft';
import { QuestionSession } from './questionSession';
import { newSessionState } from './sessionState';

const key = 'qrv:practice:test';

class Practice extends QuestionSession {
  override drafts = new PhoneDraft(this, key, () => ({ given: this.currentQuestion?.userAnswer }), '');
  protected override readonly answers = letterAnswers;

  protected override load() {
    const questions = normalizeQuestions([{ id: 1, selectA: '1', selectB: '2' }]);
    return Promise.resolve(() => this.begin(questions, 'one'));
  }
}

async function answer(letter: string): Promise<Practice> {
  const phone = { toast: vi.fn(), ask: vi.fn(), leave: vi.fn() };
  const practice = new Practice(newSessionState(), phone);
  onTestFinished(() => practice.dispose());
  await practice.initialize({});
  practice.chooseAnswer(letter, 0);
  // Writes at once instead of after the painting delay, so the draft is stored before the caller
  // goes on.
  await practice.saveDraft();
  return practice;
}

it('keeps what was answered after the page was opened again, while the closed page was still being sent', async () => {
  // Only `Date` is faked, so real timers and storage still run.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  installStore(await openStore(crypto.randomUUID()));
  storage.set('user', '{"userOpenid":"u1"}');

  const closed = await answer('A');
  closed.dispose();
  // Gives the second draft a later `savedAt`. With equal times, the closed page would take B for
  // its own draft and delete it.
  vi.advanceTimersByTime(1000);
  const open = await answer('B');
  // The service has confirmed what the closed page had sent.
  closed.drafts.remove();
  expect(storage.get(key)).toMatchObject({ given: 'B' });
  open.drafts.remove();
  expect(storage.get(key)).toBeUndefined();
});
