// The questions of the mock exams that somebody could already read. A new exam draws its questions from the banks, and
// keeps them, because the banks change: whoever sits it or has printed it must be marked by what she was asked.
import { sum } from '@/utils/lists';
import type { Paper, PaperQuestion } from '../../catalogue/exams/papers';
import { kind, type RecordStore, type Stored } from '../../records';
import { questionById } from '../banks/banks';

interface KeptPaper extends Stored {
  paperId: number;
  questions: Pick<PaperQuestion, 'id' | 'key' | 'score'>[];
}

const keptPapers = kind<KeptPaper>('keptPaper', undefined, ['paperId']);

/** Call this before a paper's questions are shown or marked. */
export function keptPaper(store: RecordStore, paper: Paper): Paper {
  const kept = store.of(keptPapers);
  const drawn = () => paper.questions.map(({ id, key, score }) => ({ id, key, score }));
  const { questions } =
    kept.find({ paperId: paper.id }) ?? kept.add({ paperId: paper.id, questions: drawn() });
  return {
    ...paper,
    totalScore: sum(questions.map(({ score }) => score)),
    questions: questions.flatMap((asked) => {
      const question = questionById(asked.id);
      return question ? { ...question, ...asked } : [];
    }),
  };
}
