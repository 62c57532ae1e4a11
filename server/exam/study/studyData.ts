// What students did: one record a practice that was handed in, and one an answer, in a practice or elsewhere. All
// progress, statistics and rankings follow from these two. For a rate, a question counts once, with its latest answer.
import type { Call } from '../../call';
import { kind } from '../../records';
import { sampleHistory } from '../../samples/history';
import type { Answer, Practice } from '../practice/marking';

export const practices = kind<Practice>('practice', (now) => sampleHistory(now).practices, ['userOpenid']);
const answers = kind<Answer>('answer', (now) => sampleHistory(now).answers, [
  'userOpenid',
  'practice',
  ['day', 'userOpenid', 'seconds'],
]);

/** Both at once, so that the samples of both are made for the same day. */
export const studyRecords = ({ store }: Pick<Call, 'store'>) => ({
  practices: store.of(practices),
  answers: store.of(answers),
});

/** The latest answer to each question; the answers come with the newest first. */
export const latestOf = (given: Answer[]) =>
  new Map(given.toReversed().map((answer) => [answer.queId, answer]));
