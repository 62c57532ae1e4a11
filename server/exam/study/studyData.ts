// The records of what students have done: one for each practice that was handed in, and one for each answer. All
// progress, statistics and rankings are calculated from these. In a rate, a question counts once, with its latest
// answer. Diligent students have tens of thousands of answers, so a figure looks up those that it shows.
import type { Call } from '../../call';
import { kind } from '../../records';
import { sampleHistory } from '../../samples/practice/history';
import { formatTime2 } from '@/utils/dateUtils';
import { grouped } from '@/utils/lists';
import type { Bank } from '../banks/banks';
import type { Answer, Practice } from '../practice/marking';

export const practices = kind<Practice>('practice', (now) => sampleHistory(now).practices, [
  ['userOpenid', 'bank', 'seconds'],
  ['userOpenid', 'schoolExamId'],
]);
export const answers = kind<Answer>('answer', (now) => sampleHistory(now).answers, [
  'practice',
  ['userOpenid', 'day', 'queId'],
  ['userOpenid', 'arrivedOn', 'seconds'],
  ['userOpenid', 'queId', 'day'],
  ['userOpenid', 'queId', 'movesTree', 'day'],
]);

/** Opens both tables at once, so that their samples are made for the same day. */
export const studyRecords = ({ store }: Pick<Call, 'store'>) => ({
  practices: store.of(practices),
  answers: store.of(answers),
});

/** The latest answer to each question; the answers come with the newest first. */
export const latestOf = (given: Answer[]) =>
  new Map(given.toReversed().map((answer) => [answer.queId, answer]));

/** The day on which most of the answers were given. Of several such days it is the last, and without answers undefined. */
export function mainDayOf(given: Answer[]): string | undefined {
  const days = grouped(given, ({ day }) => day).sort(
    ([day, those], [other, others]) => others.length - those.length || other.localeCompare(day),
  );
  return days[0]?.[0];
}

/** The latest answer to each question, by the question's id. */
export type LatestAnswers = Map<number, Answer>;

/**
 * The student's latest answers to these questions, as they stood at the end of a day, by default today. With `movesTree`,
 * only those of chapter practices count.
 */
export function latestAnswersTo(
  call: Call,
  userOpenid: string,
  questions: { id: number }[],
  { lastDay = formatTime2(call.now), movesTree }: { lastDay?: string; movesTree?: true } = {},
): LatestAnswers {
  const { answers } = studyRecords(call);
  const latest = questions.flatMap(
    ({ id }) => answers.highest({ userOpenid, queId: id, movesTree }, 'day', lastDay) ?? [],
  );
  return new Map(latest.map((answer) => [answer.queId, answer]));
}

/** The student's newest practices in these banks. */
export const newestPractices = (call: Call, userOpenid: string, banks: Bank[], count: number): Practice[] =>
  banks
    .flatMap(({ name }) => studyRecords(call).practices.newest({ userOpenid, bank: name }, count))
    .sort((one, other) => other.id - one.id)
    .slice(0, count);
