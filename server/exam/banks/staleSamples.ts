// A question's id follows from its place in its bank. In a data file from before the banks of the interview round and the
// certificates were written, the sample student's practices therefore name other questions, or none.
import type { RecordStore } from '../../records';
import type { Practice } from '../practice/marking';
import { findReexamineQuestion, reexamineBanks } from '../reexamine/reexamineBanks';
import { studyRecords } from '../study/studyData';

const isSample = ({ sessionId, bank }: Practice) =>
  sessionId.startsWith('sample-') && reexamineBanks.some(({ name }) => name === bank);

const isStale = ({ reply }: Practice) =>
  reply.answers.some(({ queId, rightAnswer }) => findReexamineQuestion(queId)?.rightAnswer !== rightAnswer);

/** They go together, since one may fit by chance. What a student has handed in stays. */
export function dropStaleSamples(store: RecordStore): void {
  const { practices, answers } = studyRecords({ store });
  const samples = practices.where().filter(isSample);
  if (!samples.some(isStale)) return;
  for (const { id } of samples) {
    for (const answer of answers.where({ practice: id })) answers.remove(answer.id);
    practices.remove(id);
  }
}
