/*
 * Lets two `UnusedAnswers` with separate session states share one storage key, as two windows
 * would, and checks that neither loses what the other has stored.
 */
import { installStore, openStore, storage } from '@/platform/storage';
import { beforeEach, expect, it, vi } from 'vitest';
import { newSessionState } from './sessionState';
import { UnusedAnswers } from './unusedAnswers';

const key = 'qrv:practice:paper:unused';
const answer = (given: string) => ({ [given]: { given, photos: [] } });
const kept = () => storage.get(key);

beforeEach(async () => installStore(await openStore(crypto.randomUUID())));

function open({ takes = true } = {}) {
  const state = newSessionState();
  const ask = vi.fn(() => Promise.resolve(true));
  const takeAnswers = vi.fn(() => takes);
  return {
    state,
    answers: new UnusedAnswers({ state, ask, takeAnswers, saveDraft: () => Promise.resolve(true) }, key),
  };
}

it('keeps an answer that the session could not take, and what another window has added', async () => {
  const { state, answers } = open({ takes: false });
  answers.add(answer('A'), 1);
  const other = open();
  other.answers.add(answer('B'), 2);

  // While the dialog was open, the other window has taken over the work.
  for (const unused of state.unused) await answers.takeOver(unused);
  expect(kept()).toMatchObject({ answers: [{ given: 'A' }, { given: 'B' }] });
  // The loop walks the array it began with, A alone, although `delete` replaces the list in the
  // state with the stored rest, B.
  for (const unused of state.unused) await answers.delete(unused);
  expect(kept()).toMatchObject({ answers: [{ given: 'B' }] });
  // This window still lists A and B. Dropping A, already gone, changes nothing; dropping B empties
  // the list, so the key is removed.
  for (const unused of other.state.unused) await other.answers.takeOver(unused);
  expect(kept()).toBeUndefined();
});
