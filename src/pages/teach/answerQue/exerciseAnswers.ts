// The answers of a first-exam exercise in the form in which the service keeps them, and the way back from it.
import { number, record, text, type Json } from '@/api/read';
import { photographedAnswers } from '@/questions/answers/answerForms';
import {
  isSubjective,
  normalizeQuestions,
  type BankQuestion,
  type ExamAttachment,
} from '@/questions/bank/question';
import { readReport, type PracticeReportData } from '@/questions/bank/report';
import { isAnsweredRight } from '@/questions/books/bookApi';
import { answerResult, scored } from '@/questions/reexamine/marking';
import { divPrecision } from '@/utils/decimalUtils';
import { sum } from '@/utils/lists';
import { queListOf, type ExerciseParam } from '../exercise';

export interface ExerciseQuestion extends BankQuestion {
  /** What a right answer earns. */
  score: number;
  attachments: ExamAttachment[];
}

const storedSubject = (question: BankQuestion) => question.subject + (isSubjective(question) ? '写作' : '');

/** Ids repeat from one bank to another. An entry goes by its id alone only where no other question has its subject. */
export function entryFor(question: BankQuestion, among: BankQuestion[], entries: Json[]): Json | undefined {
  const hasId = (id: unknown) => text(id) === text(question.id);
  const withId = entries.filter(({ queId }) => hasId(queId));
  const subjects = among.filter(({ id }) => hasId(id)).map(storedSubject);
  return (
    withId.find(({ subject }) => subject === storedSubject(question)) ??
    withId.find(({ subject }) => !subjects.includes(text(subject)))
  );
}

/** The questions that the service sent, with the answers of these entries. */
export function answeredQuestions(sent: unknown[], entries: Json[]): ExerciseQuestion[] {
  const questions = normalizeQuestions(sent).map((question): ExerciseQuestion => {
    return { ...question, score: number(record(question).score), attachments: [] };
  });
  for (const question of questions)
    photographedAnswers.restore(question, entryFor(question, questions, entries)?.userAnswer);
  return questions;
}

/** Handed in, with the questions that the lesson has now and in their order. */
export function isDone({ exerciseList, exerciseRecord: { isCorrect, userAns } }: ExerciseParam): boolean {
  const ids = (entries: Json[]) => entries.map(({ queId }) => text(queId)).join();
  return isCorrect === 1 && ids(userAns) === ids(queListOf(exerciseList));
}

const earned = (question: ExerciseQuestion) => (isAnsweredRight(question) ? question.score : 0);

const givenTo = (question: ExerciseQuestion) => ({
  userAnswer: photographedAnswers.stored(question),
  score: earned(question),
  queId: question.id,
});

export const draftEntries = (questions: ExerciseQuestion[]): Json[] =>
  questions
    .map((question) => ({
      ...givenTo(question),
      queType: question.queType,
      subject: storedSubject(question),
      ...(isSubjective(question) ? { remark: '' } : { rightAnswer: question.rightAnswer }),
    }))
    .filter(({ userAnswer }) => userAnswer !== '');

function handedInEntry(question: ExerciseQuestion): Json {
  const subject = storedSubject(question);
  return isSubjective(question)
    ? { ...givenTo(question), remark: '', subject }
    : { ...givenTo(question), subject, rightAnswer: question.rightAnswer };
}

export function submissionOf(questions: ExerciseQuestion[], seconds: number) {
  const marked = questions.map((question) => ({
    question,
    score: isSubjective(question) ? undefined : Number(isAnsweredRight(question)),
  }));
  const objective = scored(marked);
  const result = answerResult(marked, seconds, ({ section }) => section);
  return {
    totalScore: sum(objective.map(({ question }) => question.score)),
    paperScore: sum(questions.map(earned)),
    isCorrect: 1,
    userAns: questions.map(handedInEntry),
    selData: objective.map(({ score }) => score),
    answerResult: {
      ...result,
      objectiveNum: objective.length,
      rightRate: divPrecision(result.rightRate, 100),
      sectionList: result.sectionList.map((row) => ({ ...row, rightRate: Number(row.rightRate) })),
    },
  };
}

/** Counted anew from the questions as they are today; time and weak points are the stored ones. */
export function reportOf(questions: ExerciseQuestion[], stored: Json): PracticeReportData {
  const { useTime, sectionList } = readReport(stored);
  return { ...submissionOf(questions, 0).answerResult, useTime, sectionList };
}
