// Answers as the student has given them, apart from their questions: for comparing and exchanging versions of one work.
import { listOf, record, shape, text } from '@/api/read';
import { readPhoto, type Photo } from '@/components/photos/photos';

/** One answer. A question with sub-questions has one for each. */
export interface GivenAnswer {
  /** Letters or words. */
  given: string;
  photos: Photo[];
}

/** The answers of a session. The keys stay the same from one visit to the next, and on other phones. */
export type GivenAnswers = Record<string, GivenAnswer>;

export const readGivenAnswer = shape({ given: text, photos: listOf(readPhoto) });

/** A text that differs when the answer does. */
export const answerText = ({ given, photos }: GivenAnswer): string =>
  JSON.stringify([given, photos.map(({ id, url }) => url || id)]);

export const noAnswer = answerText({ given: '', photos: [] });

export type AnswerTexts = Record<string, string>;

export const answerTexts = (answers: GivenAnswers): AnswerTexts =>
  Object.fromEntries(Object.entries(answers).map(([key, answer]) => [key, answerText(answer)]));

export const readAnswerTexts = (value: unknown): AnswerTexts =>
  Object.fromEntries(Object.entries(record(value)).map(([key, one]) => [key, text(one)]));

/** The same for the answers as the service gets them, without the photos that are only on this phone. */
export const uploadedTexts = (answers: GivenAnswers): AnswerTexts =>
  Object.fromEntries(
    Object.entries(answers).map(([key, { given, photos }]) => [
      key,
      answerText({ given, photos: photos.filter(({ url }) => url) }),
    ]),
  );

/** The keys whose answers differ. */
export const differing = (texts: AnswerTexts, others: AnswerTexts): string[] =>
  Object.keys(texts).filter((key) => texts[key] !== others[key]);

export const withKeys = (answers: GivenAnswers, keys: string[]): GivenAnswers =>
  Object.fromEntries(Object.entries(answers).filter(([key]) => keys.includes(key)));
