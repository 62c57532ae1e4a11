// The requests about own questions: cutting a photo, recognising texts, and saving and loading the questions.
import { readPage } from '@/api/pages';
import { list, listOf, number, record, shape, text } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { examUrl, systemUrl } from '@/api/roots';
import { dataOf, service } from '@/api/service';
import { sendFile } from '@/api/upload';
import { currentOwner } from '@/api/user';
import type { PickerOption } from '@/components/sheets/pickerOption';
import type { Frame } from '@/platform/capture/pictures';
import {
  ownQuestionPath,
  ownQuestionsPath,
  readUserPhotoQuestion,
  type UserPhotoQuestion,
} from '@/questions/books/ownQuestion';
import { parseJson } from '@/utils/json';
import { textFields } from './questionForm';

const exam = service(examUrl);

/** A question that was recognised on a photo. Its box is measured in the photo's pixels. */
interface FoundQuestion {
  text: string;
  box: Frame;
}

const readPoint = shape({ x: number, y: number });

function readFound(value: unknown): FoundQuestion {
  const found = record(value);
  const pos = list(record(list(found.content_list_info)[0]).pos);
  const { x, y } = readPoint(pos[0]);
  return { text: text(found.text), box: { x, y, w: readPoint(pos[1]).x - x, h: readPoint(pos[3]).y - y } };
}

export async function cutPaper(photo: string): Promise<FoundQuestion[]> {
  const reply = await sendFile(`${examUrl}/api/exam/paper/recognizeEduPaperCutUploadImg`, photo);
  const result = parseJson(text(dataOf(reply)));
  if (result === undefined) throw new Error('识别失败，请重试');
  const [page] = list(record(result).page_list);
  return list(record(page).subject_list).map(readFound);
}

export const readTexts = shape(textFields);
export type QuestionTexts = ReturnType<typeof readTexts>;

/** Returns the questions on a picture from top to bottom. Rejects if no question could be read. */
export async function recogniseQuestions(picture: string): Promise<QuestionTexts[]> {
  const reply = await sendFile(`${systemUrl}/api/chatGpt/recPictureQueByGpt`, picture);
  const [choice] = list(record(parseJson(text(reply.data))).choices);
  const content = text(record(record(choice).message).content);
  const entries = listOf(readTexts)(parseJson(content.replaceAll('```json\n', '').replaceAll('```', '')));
  if (entries.length === 0) throw new Refusal(reply.msg, reply);
  return entries;
}

function readBranch(value: unknown): PickerOption {
  const branch = record(value);
  const name = text(branch.text) || text(branch.label);
  return { text: name, value: text(branch.value) || name, children: list(branch.children).map(readBranch) };
}

/** The chapters of each subject, with their sections and exam points. */
export type ExamPointTrees = Record<'logic' | 'math', PickerOption[]>;

export async function getSubjectExamPoints(): Promise<ExamPointTrees> {
  const readCatalogues = listOf(shape({ subject: text, queType: listOf(readBranch) }));
  const catalogues = readCatalogues(await exam.get('/api/exam/queType/getByIds', { ids: [17, 18] }));
  const treeOf = (name: string) => catalogues.find(({ subject }) => subject === name)?.queType ?? [];
  return { logic: treeOf('逻辑'), math: treeOf('数学') };
}

export type NewQuestion = Omit<UserPhotoQuestion, 'id' | 'createTime' | 'analysis'> & {
  analysis?: string;
  /**
   * The service stores one question for each id. If the id arrives again with other texts, that question is changed.
   */
  sessionId: string;
};

export const addOwnQuestions = (questions: NewQuestion[], owner: string) =>
  exam.post(`${ownQuestionsPath}/addBatch`, questions, {
    owner,
    accepts: (data) => list(data).length > 0,
  });

export const updateOwnQuestion = (question: UserPhotoQuestion, owner: string) =>
  exam.post(
    `${ownQuestionsPath}/updateById`,
    { ...question, userAnswer: null },
    { owner, accepts: (data) => data === true },
  );

/** Returns undefined if this student has no such question. */
export async function fetchOwnQuestion(id: string): Promise<UserPhotoQuestion | undefined> {
  const owner = currentOwner();
  const data = id && (await exam.get(ownQuestionPath(id), {}, { owner }));
  const question = readUserPhotoQuestion(data);
  return data && [owner, ''].includes(question.recordOpenid) ? question : undefined;
}

export const historyPageSize = 15;

export async function fetchOwnQuestions(page: number) {
  const owner = currentOwner();
  const path = `${ownQuestionsPath}/pageByItems/${page}/${historyPageSize}`;
  return readPage(await exam.post(path, { recordOpenid: owner }, { owner }), readUserPhotoQuestion);
}
