// The ranking of a mock exam. Ranks are never stored, because each hand-in may change those of the others.
import type { Call } from '../../call';
import { othersIn, paperOf, type Candidate, type Paper } from '../../catalogue/exams/papers';
import { paperRecords, type PaperRecord } from './paperRecords';

/** A student, or one of the paper's sample candidates by its number. */
type Ranked = Candidate & ({ userOpenid: string } | { sample: number });

/** A ranking by the whole score leaves out the students whose written answers nobody has marked. */
const rankedIn = ({ id: paperId }: Paper, by: keyof Candidate) =>
  by === 'paperScore' ? { paperId, isCorrect: 1 } : { paperId };

/**
 * The best score comes first. Among equal scores, students come before sample candidates, in the order of their
 * hand-ins.
 */
export function standings(call: Call, paper: Paper, by: keyof Candidate): Ranked[] {
  const students = call
    .records(paperRecords)
    .pick(rankedIn(paper, by), ['selectScore', 'paperScore', 'userOpenid']);
  return [...students.reverse(), ...othersIn(paper)].sort((one, other) => other[by] - one[by]);
}

/** Until a student's written answers are marked, everybody is compared without theirs. */
export const comparedBy = ({ isCorrect }: Pick<PaperRecord, 'isCorrect'>): keyof Candidate =>
  isCorrect === 1 ? 'paperScore' : 'selectScore';

/** The record's place in the standings, which are not needed for it. Both figures are 0 for a paper without a ranking. */
export function rankOf(call: Call, { id, ...sat }: PaperRecord, by = comparedBy(sat)) {
  const paper = paperOf(sat.paperId);
  if (!paper) return { examRank: 0, examUserNums: 0 };
  const students = call.records(paperRecords).place(rankedIn(paper, by), by, { id, value: sat[by] });
  const others = othersIn(paper);
  return {
    examRank: students.before + others.filter((other) => other[by] > sat[by]).length + 1,
    examUserNums: students.total + others.length,
  };
}

/** The share of the candidates that rank below this record, from 0 to 1. */
export function beaten(call: Call, sat: PaperRecord): number {
  const { examRank, examUserNums } = rankOf(call, sat);
  return 1 - examRank / examUserNums;
}
