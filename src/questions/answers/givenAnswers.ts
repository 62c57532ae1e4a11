// Represents answers apart from their questions, so that two versions of the same work can be compared and merged.
import { listOf, record, shape, text } from '@/api/read';
import { readPhoto, type Photo } from '@/components/photos/photos';

/** One answer. A question with sub-questions has one for each of them. */
export interface GivenAnswer {
  /** The chosen letters or the written words. */
  given: string;
  photos: Photo[];
}

/** The answers of a session. Their keys are the same in every visit and on every phone. */
export type GivenAnswers = Record<string, GivenAnswer>;

export const readGivenAnswer = shape({ given: text, photos: listOf(readPhoto) });

/** Returns a text that is the same only for equal answers. */
export const answerText = ({ given, photos }: GivenAnswer): string =>
  JSON.stringify([given, photos.map(({ id, url }) => url || id)]);

export const noAnswer = answerText({ given: '', photos: [] });

export type AnswerTexts = Record<string, string>;

export const answerTexts = (answers: GivenAnswers): AnswerTexts =>
  Object.fromEntries(Object.entries(answers).map(([key, answer]) => [key, answerText(answer)]));

export const readAnswerTexts = (value: unknown): AnswerTexts =>
  Object.fromEntries(Object.entries(record(value)).map(([key, one]) => [key, text(one)]));

/** Returns the texts of the answers as the service has them, without the photos that were not uploaded. */
export const uploadedTexts = (answers: GivenAnswers): AnswerTexts =>
  Object.fromEntries(
    Object.entries(answers).map(([key, { given, photos }]) => [
      key,
      answerText({ given, photos: photos.filter(({ url }) => url) }),
    ]),
  );

/** Returns the keys of the answers that differ. */
export const differing = (texts: AnswerTexts, others: AnswerTexts): string[] =>
  Object.keys(texts).filter((key) => texts[key] !== others[key]);

export const withKeys = (answers: GivenAnswers, keys: string[]): GivenAnswers =>
  Object.fromEntries(Object.entries(answers).filter(([key]) => keys.includes(key)));
