// A question that a student has entered from a photograph. The service files each one in the new bank's error book.
import { flag, number, record, shape, text, withRest, type Json } from '@/api/read';
import { parseJson } from '@/utils/json';

export const ownQuestionsPath = '/api/exam/queSelectUserPhotoInput';

export const ownQuestionPath = (id: number | string): string =>
  `${ownQuestionsPath}/getById/${encodeURIComponent(id)}`;

/** The addresses in a picture field: a list, the JSON text of one, or a single address. */
export function photoImages(field: unknown): string[] {
  const parsed = typeof field === 'string' ? parseJson(field) : field;
  const values: unknown[] = Array.isArray(parsed) ? parsed : [field];
  return [...new Set(values.flatMap((value) => (typeof value === 'string' && value.trim()) || []))];
}

export interface OwnPictures {
  questionImages: string[];
  analysisImages: string[];
}

/** An annex is written as an object, but may come back as the JSON text of one. */
export function ownPictures(annex?: unknown): OwnPictures {
  const { questionImg, analysisImg }: Json = record(typeof annex === 'string' ? parseJson(annex) : annex);
  return { questionImages: photoImages(questionImg), analysisImages: photoImages(analysisImg) };
}

function readAnnex(annex: unknown) {
  const { questionImages, analysisImages } = ownPictures(annex);
  return { questionImg: questionImages[0] ?? '', analysisImg: analysisImages };
}

/** Fields that are not named stay as they came: a change sends the whole record back. */
export const readUserPhotoQuestion = withRest(
  shape({
    id: number,
    /** HTML with TeX, like the options. */
    question: text,
    selectA: text,
    selectB: text,
    selectC: text,
    selectD: text,
    selectE: text,
    rightAnswer: text,
    /** "单选题" or "条充题". */
    queType: text,
    /** "数学" or "逻辑"; when none was chosen, the service takes that of the exam point. */
    subject: text,
    score: number,
    courseType: text,
    chapter: text,
    section: text,
    examPoints: text,
    analysis: text,
    annex: readAnnex,
    /** The owner's account id, and their name. */
    recordOpenid: text,
    recordPerson: text,
    existQue: flag,
    createTime: text,
  }),
);
export type UserPhotoQuestion = ReturnType<typeof readUserPhotoQuestion>;

export const blankQuestionText = '请填写题干或补充题目图片';

/** A question with neither a stem nor a picture would be an empty row in the error book. */
export const isBlankQuestion = ({
  question,
  annex,
}: Pick<UserPhotoQuestion, 'question' | 'annex'>): boolean =>
  question.trim() === '' && annex.questionImg === '';

export const ownQuestionScore = (subject: string): number => (subject === '数学' ? 3 : 2);
