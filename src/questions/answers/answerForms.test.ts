/*
 * Checks two answer forms where stored work meets present data: a recorded verdict against the
 * current key, and photos on their way through `stored` and `restore`.
 */
import { expect, it } from 'vitest';
import { readQuestion, type ExamAttachment } from '../bank/question';
import { cellsOf, letterAnswers, photographedAnswers, recordedAnswers } from './answerForms';

it('lets a stored verdict win over the key of today, on the card too', () => {
  // A against B is wrong by letters, so only `recordCorrect` can make it right.
  const question = { ...readQuestion({ userAnswer: 'A', rightAnswer: 'B' }), recordCorrect: true };
  expect([recordedAnswers.isRight(question), letterAnswers.isRight(question)]).toEqual([true, false]);
  expect(cellsOf(recordedAnswers, question, 0, true)).toMatchObject([{ state: 'correct' }]);
});

it('stores the photos that were uploaded, and finds them again', () => {
  const attachments: ExamAttachment[] = [
    { id: '1', path: 'a', url: "https://files.example/it's.jpg", status: 'done' },
    { id: '2', path: 'b', url: '', status: 'error' },
  ];
  // The question type matters: for one that is not subjective, `stored` would return the letter.
  const question = { ...readQuestion({ queType: '写作题' }), attachments };
  photographedAnswers.restore(question, photographedAnswers.stored(question));
  // The failed upload is filtered out, and the apostrophe comes back encoded as %27.
  expect(question.attachments).toMatchObject([{ url: 'https://files.example/it%27s.jpg', status: 'done' }]);
});
