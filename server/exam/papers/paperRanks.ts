// The ranking of a mock exam. Ranks are never stored, because each hand-in may change those of the others.
import type { Call } from '../../call';
import { othersIn, paperOf, type Candidate, type Paper } from '../../catalogue/exams/papers';
import { paperRecords, type PaperRecord } from './paperRecords';

/** A student with the id of the record, or one of the paper's sample candidates by its number. */
type Ranked = Candidate & ({ id: number; userOpenid: string } | { sample: number });

/**
 * The best score comes first. Among equal scores, students come before sample candidates, in the order of their
 * hand-ins. A ranking by the whole score leaves out the students whose written answers nobody has marked.
 */
export function standings(call: Call, paper: Paper, by: keyof Candidate): Ranked[] {
  const ranked = { paperId: paper.id, ...(by === 'paperScore' && { isCorrect: 1 }) };
  const students = call.records(paperRecords).pick(ranked, ['selectScore', 'paperScore', 'userOpenid']);
  const others = othersIn(paper).map((other, sample) => ({ ...other, sample }));
  return [...students.reverse(), ...others].sort((one, other) => other[by] - one[by]);
}

/** Until a student's written answers are marked, everybody is compared without theirs. */
export const comparedBy = ({ isCorrect }: PaperRecord): keyof Candidate =>
  isCorrect === 1 ? 'paperScore' : 'selectScore';

/** Both figures are 0 for a paper that has no ranking. */
export function rankOf(call: Call, sat: PaperRecord, by = comparedBy(sat)) {
  const paper = paperOf(sat.paperId);
  const all = paper ? standings(call, paper, by) : [];
  return {
    examRank: all.findIndex((one) => 'id' in one && one.id === sat.id) + 1,
    examUserNums: all.length,
  };
}

/** The share of the candidates that rank below this record, from 0 to 1. */
export function beaten(call: Call, sat: PaperRecord): number {
  const { examRank, examUserNums } = rankOf(call, sat);
  return 1 - examRank / examUserNums;
}
