// The questions that students enter from photographs, and the exam points that they can be filed under.
import { grouped } from '@/utils/lists';
import { list, record, text } from '@/api/read';
import { isOptionLetter } from '@/questions/bank/question';
import {
  blankQuestionText,
  isBlankQuestion,
  ownQuestionScore,
  readUserPhotoQuestion,
  type UserPhotoQuestion,
} from '@/questions/books/ownQuestion';
import { addOnce } from '../../attempts';
import { calls, digest, refuse, versioned, type Call } from '../../call';
import type { Stored } from '../../records';
import { timeText } from '../../time';
import { logicBank, mathBank, type Bank } from '../banks/banks';
import { errorEntries, fileOwnQuestion, moveOwnQuestion } from './errorBook';
import { ownQuestions, type OwnQuestion } from './ownQuestionRecords';

/** The error book has a tab for each subject, so a question without a subject takes that of its chapter. */
function subjectOfChapter(chapter: string): string {
  const hasChapter = ({ examPoints }: Bank) =>
    Object.values(examPoints).some((point) => point.chapter === chapter);
  return [logicBank, mathBank].find(hasChapter)?.name ?? refuse('请选择科目', 400);
}

/** The fields that a student may set. The service sets the owner, the score and the time. */
function fieldsOf(question: UserPhotoQuestion) {
  const { selectA, selectB, selectC, selectD, selectE, rightAnswer, analysis, annex } = question;
  const { subject, queType, chapter, section, examPoints } = question;
  const options = { selectA, selectB, selectC, selectD, selectE, rightAnswer };
  const filing = { subject, queType, chapter, section, examPoints };
  return { question: question.question, ...options, analysis, annex, ...filing };
}

const shown = (question: OwnQuestion) => ({ ...question, ...versioned(fieldsOf(question)) });

function written(sent: unknown) {
  const fields = fieldsOf(readUserPhotoQuestion(sent));
  const { rightAnswer, subject, chapter, annex } = fields;
  if (!isOptionLetter(rightAnswer)) refuse('请选择正确答案', 400);
  if (!['数学', '逻辑', ''].includes(subject)) refuse('没有这个科目', 400);
  if (!chapter) refuse('请先绑定题目考点', 400);
  if (isBlankQuestion(fields)) refuse(blankQuestionText, 400);
  if (annex.analysisImg.length > 5) refuse('最多上传5张图片', 400);
  return { ...fields, subject: subject || subjectOfChapter(chapter) };
}

function add(call: Call, sent: unknown): Stored {
  const { userOpenid, nickName } = call.account;
  if (![userOpenid, ''].includes(text(record(sent).recordOpenid))) refuse('没有权限', 403);
  const fields = written(sent);
  const createTime = timeText(call.now);
  // The error book is opened first, because its samples are derived from the questions that are already stored.
  const book = call.records(errorEntries);
  const create = () => {
    const question = call.records(ownQuestions).add({
      ...fields,
      userOpenid,
      recordOpenid: userOpenid,
      recordPerson: nickName,
      courseType: '管理类联考',
      score: ownQuestionScore(fields.subject),
      existQue: true,
      createTime,
    });
    fileOwnQuestion(book, question, createTime);
    return question;
  };
  // Each question of a batch is an attempt of its own, so other words always correct it. One without an id is recognized by
  // its content.
  const sessionId = text(record(sent).sessionId) || digest(fields);
  const { id } = addOnce(call, ownQuestions, fields, create, { sessionId, corrects: true });
  const question = call.records(ownQuestions).get(id);
  if (question) moveOwnQuestion(book, question);
  return question ?? { id };
}

/** As many as an account may upload pictures. The error book reads the chapters of all of them. */
const mostQuestions = 10_000;

function addBatch(call: Call): Stored[] {
  const added = list(call.body).map((sent) => add(call, sent));
  if (call.records(ownQuestions).count({ userOpenid: call.account.userOpenid }) > mostQuestions)
    refuse('您录入的题目已达上限（1万道），请修改不再需要的旧题，或联系客服', 413);
  return added;
}

function update(call: Call): boolean {
  const book = call.records(errorEntries);
  const before = call.owned(ownQuestions);
  call.refuseOutdated(shown(before));
  const changed = call.records(ownQuestions).change(before.id, written(call.body));
  if (changed) moveOwnQuestion(book, changed);
  return !!changed;
}

const branch = (name: string, children?: object[]) => ({ text: name, value: name, children });

const examPointTree = ({ examPoints }: Bank) =>
  grouped(Object.entries(examPoints), ([, point]) => point.chapter).map(([chapter, inChapter]) =>
    branch(
      chapter,
      grouped(inChapter, ([, point]) => point.section).map(([section, points]) =>
        branch(
          section,
          points.map(([name]) => branch(name)),
        ),
      ),
    ),
  );

const catalogues = [
  { id: 17, bank: logicBank },
  { id: 18, bank: mathBank },
];

export default calls({
  'POST /api/exam/queSelectUserPhotoInput/addBatch': addBatch,

  'POST /api/exam/queSelectUserPhotoInput/pageByItems/:page/:size': (call) =>
    call.pageOf(call.records(ownQuestions), { userOpenid: call.owner('recordOpenid') }),

  'GET /api/exam/queSelectUserPhotoInput/getById/:id': (call) => {
    const question = call.records(ownQuestions).get(call.number('id'));
    return question?.userOpenid === call.account.userOpenid ? shown(question) : null;
  },

  'POST /api/exam/queSelectUserPhotoInput/updateById': update,

  'GET /api/exam/queType/getByIds': (call) =>
    catalogues
      .filter(({ id }) => call.list('ids').includes(id))
      .map(({ id, bank }) => ({ id, subject: bank.name, queType: examPointTree(bank) })),
});
