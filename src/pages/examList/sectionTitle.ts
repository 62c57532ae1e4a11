// Names a group of questions in the report by the examination's own sections.
import type { AnswerCardGroup } from '@/questions/answers/answerStates';
import type { ExamQuestion } from '@/questions/papers/examPaper';
import { isSubjective } from '@/questions/bank/question';

const judgesConditions = ({ queType }: ExamQuestion) => /条充|条件/.test(queType);

export function sectionTitle({ title, indexes }: AnswerCardGroup, questions: ExamQuestion[]): string {
  const first = questions[indexes[0] ?? -1];
  if (!first) return title;
  if (isSubjective(first)) return first.queType;
  if (first.subject === '逻辑') return '逻辑推理';
  if (first.subject !== '数学') return title;
  if (judgesConditions(first)) return '条件充分性判断';
  // The two kinds of mathematics questions get names of their own only if the paper has both.
  const hasBoth = questions.some((question) => question.subject === '数学' && judgesConditions(question));
  return hasBoth ? '问题求解' : '数学';
}
