// For tests of the books: a student who begins with nothing, books filled to order, and answers by their outcome.
import { logicBank, type Question } from '@server/exam/banks/banks';
import { errorEntries, fileVerdict } from '@server/exam/books/errorBook';
import { studyRecords } from '@server/exam/study/studyData';
import type { RecordStore } from '@server/records';
import { fireEvent, screen, within } from '@testing-library/dom';
import type { App } from './openApp';

export const newcomer = { phone: '13800000005', userOpenid: 'qrv100005' };
const { userOpenid } = newcomer;

export const logicQuestions = (count: number): Question[] => logicBank.questions.slice(0, count);

/** They are listed in this order. */
export function miss(store: RecordStore, questions: Question[]): void {
  for (const { id: queId } of questions.toReversed()) {
    fileVerdict(store.of(errorEntries), {
      userOpenid,
      queId,
      letter: 'E',
      right: false,
      time: '2026-03-01 09:00:00',
    });
  }
}

export const entriesIn = ({ service }: App) => service.store.of(errorEntries).where({ userOpenid });
export const answersIn = ({ service }: App) => studyRecords(service).answers.where({ userOpenid }).reverse();

export const shownId = (): number => Number(screen.getByText(/^题目ID：/).textContent.split('：')[1]);

export async function chooseLetter(app: App, letter: string): Promise<void> {
  const options = within(screen.getByRole('group', { name: '选项' }));
  fireEvent.click(options.getByText(letter, { selector: '.letter' }));
  await app.pass(1000);
}

/** Answers the question on screen out of these. */
export async function answer(
  app: App,
  outcome: 'right' | 'wrong',
  questions = logicBank.questions,
): Promise<void> {
  const right = questions.find(({ id }) => id === shownId())?.rightAnswer ?? '';
  await chooseLetter(app, outcome === 'right' ? right : right === 'A' ? 'B' : 'A');
}

/** The buttons that remove a row, and what each calls its row. */
export const removeButtons = () => [...document.querySelectorAll('[aria-label^="移除题目："]')];
export const listedRows = () => removeButtons().map((button) => button.getAttribute('aria-label')?.slice(5));
