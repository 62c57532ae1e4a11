// Defines a question that a student has entered from a photo. The service adds each one to the error book of the new
// bank.
import { flag, number, record, shape, text, withRest, type Json } from '@/api/read';
import { parseJson } from '@/utils/json';

export const ownQuestionsPath = '/api/exam/queSelectUserPhotoInput';

export const ownQuestionPath = (id: number | string): string =>
  `${ownQuestionsPath}/getById/${encodeURIComponent(id)}`;

/** Reads the addresses of pictures from a list, from the JSON text of a list, or from a single address. */
export function photoImages(field: unknown): string[] {
  const parsed = typeof field === 'string' ? parseJson(field) : field;
  const values: unknown[] = Array.isArray(parsed) ? parsed : [field];
  return [...new Set(values.flatMap((value) => (typeof value === 'string' && value.trim()) || []))];
}

export interface OwnPictures {
  questionImages: string[];
  analysisImages: string[];
}

/** The service may return the annex as JSON text, although it is sent as an object. */
export function ownPictures(annex?: unknown): OwnPictures {
  const { questionImg, analysisImg }: Json = record(typeof annex === 'string' ? parseJson(annex) : annex);
  return { questionImages: photoImages(questionImg), analysisImages: photoImages(analysisImg) };
}

function readAnnex(annex: unknown) {
  const { questionImages, analysisImages } = ownPictures(annex);
  return { questionImg: questionImages[0] ?? '', analysisImg: analysisImages };
}

/** Unknown fields are kept, because a change sends the whole record back. */
export const readUserPhotoQuestion = withRest(
  shape({
    id: number,
    /** The stem as HTML with TeX formulas. The options have the same format. */
    question: text,
    selectA: text,
    selectB: text,
    selectC: text,
    selectD: text,
    selectE: text,
    rightAnswer: text,
    /** The type is "单选题" or "条充题". */
    queType: text,
    /** The subject is "数学" or "逻辑". If the student has chosen none, the service uses that of the exam point. */
    subject: text,
    score: number,
    courseType: text,
    chapter: text,
    section: text,
    examPoints: text,
    analysis: text,
    annex: readAnnex,
    /** The id and the name of the owner's account. */
    recordOpenid: text,
    recordPerson: text,
    existQue: flag,
    createTime: text,
  }),
);
export type UserPhotoQuestion = ReturnType<typeof readUserPhotoQuestion>;

export const blankQuestionText = '请填写题干或补充题目图片';

/** Without a stem and a picture, the question would be an empty row in the error book. */
export const isBlankQuestion = ({
  question,
  annex,
}: Pick<UserPhotoQuestion, 'question' | 'annex'>): boolean =>
  question.trim() === '' && annex.questionImg === '';

export const ownQuestionScore = (subject: string): number => (subject === '数学' ? 3 : 2);
