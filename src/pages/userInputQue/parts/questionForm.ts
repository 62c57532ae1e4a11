// The form of an own question, which the cards of the editing page and the editing layer of the details page share.
import { listOf, shape, text } from '@/api/read';
import { isUploadPending, readPhoto, storedPhoto, type Photo } from '@/components/photos/photos';
import { blankQuestionText, ownPictures } from '@/questions/books/ownQuestion';

export const textFields = {
  question: text,
  selectA: text,
  selectB: text,
  selectC: text,
  selectD: text,
  selectE: text,
};

/** Returns the photos that the phone has kept with the form or, for a saved question, those at its addresses. */
const readPictures = (kept: unknown, saved: string[]): Photo[] =>
  kept ? listOf(readPhoto)(kept) : saved.map(storedPhoto);

export const readQuestionForm = shape({
  ...textFields,
  rightAnswer: (letter) => text(letter) || 'A',
  /** The subject is one of `subjectChoices`, the stored subject, or empty. */
  subject: text,
  /** The exam point of the question. All three fields are empty until the student has chosen one. */
  chapter: text,
  section: text,
  examPoints: text,
  analysis: text,
  /** The list has at most one picture. */
  questionImg: (kept, { annex }) => readPictures(kept, ownPictures(annex).questionImages),
  analysisImg: (kept, { annex }) => readPictures(kept, ownPictures(annex).analysisImages),
});
export type QuestionForm = ReturnType<typeof readQuestionForm>;

export const sufficiencyChoice = '数学（条充题）';

export const subjectChoices = [
  { text: '数学（单选题）', subject: '数学', queType: '单选题' },
  { text: sufficiencyChoice, subject: '数学', queType: '条充题' },
  { text: '逻辑', subject: '逻辑', queType: '单选题' },
];

export const choiceOf = ({ subject }: QuestionForm) => subjectChoices.find(({ text }) => text === subject);

export const isUnbound = ({ chapter }: QuestionForm): boolean => chapter === '';

/** Returns the reason why a question can't be saved yet, or an empty text if it can. */
export function faultOf(form: QuestionForm): string {
  const photos = [...form.questionImg, ...form.analysisImg];
  if (isUnbound(form)) return '请先将所有题目考点绑定';
  if (form.question.trim() === '' && form.questionImg.length === 0) return blankQuestionText;
  if (photos.some(isUploadPending)) return '图片上传中，请稍后再保存';
  return photos.some(({ url }) => !url) ? '有图片上传失败，请重试或删除' : '';
}

/** Returns the fields in the format of the service. */
export function sentFields({ questionImg, analysisImg, ...form }: QuestionForm) {
  const annex = { questionImg: questionImg[0]?.url ?? '', analysisImg: analysisImg.map(({ url }) => url) };
  return { ...form, annex };
}
