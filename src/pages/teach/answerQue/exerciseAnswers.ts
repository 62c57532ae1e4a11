// Converts the answers of a first-exam exercise to the form in which the service stores them, and back.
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
  /** The points for a right answer. */
  score: number;
  attachments: ExamAttachment[];
}

const storedSubject = (question: BankQuestion) => question.subject + (isSubjective(question) ? '写作' : '');

/**
 * Finds the stored entry of a question. Questions of two banks can have the same id, so the subject must match too. An
 * entry is found by its id alone only if its subject belongs to no question with that id.
 */
export function entryFor(question: BankQuestion, among: BankQuestion[], entries: Json[]): Json | undefined {
  const hasId = (id: unknown) => text(id) === text(question.id);
  const withId = entries.filter(({ queId }) => hasId(queId));
  const subjects = among.filter(({ id }) => hasId(id)).map(storedSubject);
  return (
    withId.find(({ subject }) => subject === storedSubject(question)) ??
    withId.find(({ subject }) => !subjects.includes(text(subject)))
  );
}

/** Reads the questions that the service has sent, and fills in the answers of the stored entries. */
export function answeredQuestions(sent: unknown[], entries: Json[]): ExerciseQuestion[] {
  const questions = normalizeQuestions(sent).map((question): ExerciseQuestion => {
    return { ...question, score: number(record(question).score), attachments: [] };
  });
  for (const question of questions)
    photographedAnswers.restore(question, entryFor(question, questions, entries)?.userAnswer);
  return questions;
}

/** Whether the exercise was handed in with exactly the questions that the lesson has now, in the same order. */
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

/** Builds the report from the current questions. Only the time and the weak points come from the stored report. */
export function reportOf(questions: ExerciseQuestion[], stored: Json): PracticeReportData {
  const { useTime, sectionList } = readReport(stored);
  return { ...submissionOf(questions, 0).answerResult, useTime, sectionList };
}
