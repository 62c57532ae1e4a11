// An own question while the student works on it: on a card of the editing page, or in the details page's layer.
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

/** The photos of a form that the phone has kept, or the addresses of a saved question. */
const readPictures = (kept: unknown, saved: string[]): Photo[] =>
  kept ? listOf(readPhoto)(kept) : saved.map(storedPhoto);

export const readQuestionForm = shape({
  ...textFields,
  rightAnswer: (letter) => text(letter) || 'A',
  /** As it is shown: one of `subjectChoices`, a stored subject, or empty. */
  subject: text,
  /** The exam point. All three are empty while none is bound. */
  chapter: text,
  section: text,
  examPoints: text,
  analysis: text,
  /** One picture at most. */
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

/** Why a question cannot be saved yet, or an empty text if it can. */
export function faultOf(form: QuestionForm): string {
  const photos = [...form.questionImg, ...form.analysisImg];
  if (isUnbound(form)) return '请先将所有题目考点绑定';
  if (form.question.trim() === '' && form.questionImg.length === 0) return blankQuestionText;
  if (photos.some(isUploadPending)) return '图片上传中，请稍后再保存';
  return photos.some(({ url }) => !url) ? '有图片上传失败，请重试或删除' : '';
}

/** The fields that the service stores as they are in the form. */
export function sentFields({ questionImg, analysisImg, ...form }: QuestionForm) {
  const annex = { questionImg: questionImg[0]?.url ?? '', analysisImg: analysisImg.map(({ url }) => url) };
  return { ...form, annex };
}
