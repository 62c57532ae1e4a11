// An own question while the student works on it: on a card of the editing page, or in the details page's layer.
import { isRecord, list, shape, text } from '@/api/read';
import { isUploadPending, readPhoto, storedPhoto, type Photo } from '@/components/photos/photos';
import { blankQuestionText, photoImages } from '@/questions/books/ownQuestion';

export const textFields = {
  question: text,
  selectA: text,
  selectB: text,
  selectC: text,
  selectD: text,
  selectE: text,
};

/** The addresses of a saved question, or the photos of a form that the phone has kept. */
const readPictures = (field: unknown): Photo[] =>
  list(field).some(isRecord) ? list(field).map(readPhoto) : photoImages(field).map(storedPhoto);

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
  annex: shape({
    /** One picture at most. */
    questionImg: readPictures,
    analysisImg: readPictures,
  }),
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
  const { questionImg, analysisImg } = form.annex;
  const photos = [...questionImg, ...analysisImg];
  if (isUnbound(form)) return '请先将所有题目考点绑定';
  if (form.question.trim() === '' && questionImg.length === 0) return blankQuestionText;
  if (photos.some(isUploadPending)) return '图片上传中，请稍后再保存';
  return photos.some(({ url }) => !url) ? '有图片上传失败，请重试或删除' : '';
}

/** The fields that the service stores as they are in the form. */
export function sentFields({ annex, ...form }: QuestionForm) {
  const [questionImg = ''] = annex.questionImg.map(({ url }) => url);
  return { ...form, annex: { questionImg, analysisImg: annex.analysisImg.map(({ url }) => url) } };
}
