// The records of what students have done: one for each practice that was handed in, and one for each answer. All
// progress, statistics and rankings are calculated from these. In a rate, a question counts once, with its latest
// answer.
import type { Call } from '../../call';
import { kind } from '../../records';
import { sampleHistory } from '../../samples/practice/history';
import type { Answer, Practice } from '../practice/marking';

export const practices = kind<Practice>('practice', (now) => sampleHistory(now).practices, ['userOpenid']);
export const answers = kind<Answer>('answer', (now) => sampleHistory(now).answers, [
  'userOpenid',
  'practice',
  ['day', 'userOpenid', 'seconds'],
  ['userOpenid', 'seconds'],
  ['bank', 'userOpenid', 'seconds'],
]);

/** Opens both tables at once, so that their samples are made for the same day. */
export const studyRecords = ({ store }: Pick<Call, 'store'>) => ({
  practices: store.of(practices),
  answers: store.of(answers),
});

/** The latest answer to each question; the answers come with the newest first. */
export const latestOf = (given: Answer[]) =>
  new Map(given.toReversed().map((answer) => [answer.queId, answer]));
