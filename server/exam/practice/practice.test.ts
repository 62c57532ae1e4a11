/*
 * Tests chapter practice through the service's own requests: a batch of questions is fetched,
 * handed in, and its effect read back from the chapter tree, the error book or the question's
 * statistics. Further tests cover the sample student's error book, the public tree, collected
 * questions, comments and exam points. Each test gets a new service with a clock that stands
 * still, so expected times are exact and no test depends on another. The helpers build on each
 * other: the batch takes its chapter from the tree, and the hand-in takes its questions from the
 * batch.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { createService, type Service } from '../../service';
import type { Question } from '../banks/banks';
import { errorEntries } from '../books/errorBook';
import { latestOf, studyRecords } from '../study/studyData';

interface Row {
  queNo: number;
  quenum: number;
  rate: number;
}
interface Chapter extends Row {
  chapter: string;
  context: ({ section: string } & Row)[];
  /**
   * Set only on `newAnswer`; the chapters in `queType` come without it.
   */
  ifNew: boolean;
}
interface Tree {
  muluList: { id: number; queType: Chapter[] };
  newAnswer: Chapter;
}

let service: Service;
let ask: Ask;

// The clock never advances, so within a test the order of two hand-ins shows in their ids and not
// in their times. The student asking here is the one stored as `qrv100005`.
beforeEach(() => {
  service = createService({ now: () => new Date('2026-03-09T13:00:00+08:00') });
  ask = askingAs(service, '13800000005');
});

const logic = { courseType: '管理类联考', subject: '逻辑' };

async function tree(remark = '全部'): Promise<Tree> {
  const reply = await ask('GET /exam/api/exam/queType/app/getCsChapterQueBuild', { ...logic, remark });
  return reply.data as Tree;
}

/**
 * Asks for questions of the tree's first chapter, which is why the tests then look at
 * `queType[0]`.
 */
async function firstBatch(size = 5): Promise<Question[]> {
  const [chapter] = (await tree()).muluList.queType;
  const asked = { ...logic, chapter: chapter?.chapter, section: '', size };
  return (await ask('POST /exam/api/exam/queSelect/brushQueApp', asked)).data as Question[];
}

/**
 * Two calls with the default session id count as the same hand-in, so a test that wants a second
 * practice must pass another id. `studied` maps a question's id to its periods on screen, each a
 * start and an end in milliseconds. The 61 seconds for each question are what the report shows as
 * 1分01秒 for a batch of one.
 */
const handIn = (
  questions: Question[],
  letter: (question: Question) => string,
  sessionId = 'practice-1',
  studied = {},
) =>
  ask('POST /exam/api/exam/practice/submit', {
    ...{ sessionId, studied },
    answers: questions.map((question) => ({
      queId: question.id,
      userAnswer: letter(question),
      answerTime: 61,
    })),
  });

const right = (question: Question) => question.rightAnswer;
/**
 * Gives a real option letter, since anything else would be refused and not marked as wrong.
 */
const wrong = (question: Question) => (question.rightAnswer === 'A' ? 'B' : 'A');

describe('a chapter practice', () => {
  it('moves the tree, and the next batch begins with what is new', async () => {
    expect((await tree()).newAnswer.ifNew).toBe(true);
    const first = await firstBatch(1);
    const reply = await handIn(first, right);
    expect(reply.data).toMatchObject({
      report: { rightNum: 1, allQueNum: 1, rightRate: 1, useTime: '1分01秒' },
      answers: [{ queId: first[0]?.id, rightAnswer: first[0]?.rightAnswer }],
    });
    const { muluList, newAnswer } = await tree();
    // One right answer has a mean score of 1, which makes the full five stars.
    expect(muluList.queType[0]).toMatchObject({ queNo: 1, rate: 5 });
    expect(newAnswer).toMatchObject({ chapter: first[0]?.chapter, ifNew: false });
    // The batch is large enough to reach the question just answered, which has moved to the end
    // behind the new ones.
    expect((await firstBatch(100)).at(-1)?.id).toBe(first[0]?.id);
  });

  it('counts a repeated hand-in once and answers it the same, but refuses it with other answers', async () => {
    const batch = await firstBatch(1);
    const first = await handIn(batch, right);
    expect(await handIn(batch, right)).toEqual(first);
    // The session id is the same but the letter differs, so this is a conflict and not a retry.
    // The tree below still shows the first answer.
    expect(await handIn(batch, wrong)).toMatchObject({ code: 409, data: { rejected: true } });
    expect((await tree()).muluList.queType[0]).toMatchObject({ queNo: 1, rate: 5 });
  });

  // The two sessions are separate practices and both are stored. `queNo` stays 1 because the tree
  // looks at the latest answer to a question, and the rate goes from 0 to 5 with it.
  it('counts a question once, with its latest answer', async () => {
    const batch = await firstBatch(1);
    await handIn(batch, wrong, 'practice-1');
    expect((await tree()).muluList.queType[0]).toMatchObject({ queNo: 1, rate: 0 });
    await handIn(batch, right, 'practice-2');
    expect((await tree()).muluList.queType[0]).toMatchObject({ queNo: 1, rate: 5 });
  });

  it('files what is wrong in the error book, and counts each student once in the statistics of a question', async () => {
    const batch = await firstBatch(2);
    const [missed] = batch;
    if (!missed) throw new Error('There is no question.');
    const book = () => service.store.of(errorEntries).where({ userOpenid: 'qrv100005' });
    // Compares objects, not ids, so it works only with the questions of this very batch.
    const missOne = (question: Question) => (question === missed ? wrong : right)(question);
    // The second `one` is a retry and adds nothing, so three requests leave an `errorNum` of 2.
    for (const session of ['one', 'one', 'two']) await handIn(batch, missOne, session);
    const entry = { queId: missed.id, bank: '逻辑', myAnswer: wrong(missed), errorNum: 2 };
    expect(book()).toMatchObject([{ ...entry, isCorrect: 0, errorTime: '2026-03-09 13:00:00' }]);
    // A right answer marks the entry as corrected but keeps its count of errors.
    await handIn(batch, right, 'three');
    expect(book()).toMatchObject([{ ...entry, isCorrect: 1 }]);

    // Three sessions were counted for this student, yet `answerNum` grows by one. Her first answer
    // was wrong, so `rightNum` stays as it was when the batch was fetched.
    const { data } = await ask('GET /exam/api/exam/queSelectLogic/getQueById', { queId: missed.id });
    expect(data).toMatchObject({ answerNum: missed.answerNum + 1, rightNum: missed.rightNum });
  });

  it('counts a wrong answer that arrives late, but keeps the entry corrected that was put right since', async () => {
    const batch = await firstBatch(1);
    const book = () => service.store.of(errorEntries).where({ userOpenid: 'qrv100005' });
    await handIn(batch, wrong, 'one');
    await handIn(batch, right, 'two');
    const [minute, noon] = [60_000, new Date('2026-03-09T12:00:00+08:00').getTime()];
    // Arrives last, but its period on screen ends at noon, an hour before the other two answers.
    // The error count therefore rises to 2, while the correction and the later error time stay.
    await handIn(batch, wrong, 'late', { [Number(batch[0]?.id)]: [[noon - minute, noon]] });
    expect(book()).toMatchObject([{ errorNum: 2, isCorrect: 1, errorTime: '2026-03-09 13:00:00' }]);
  });

  it('refuses for good what no retry can mend, and keeps nothing of it', async () => {
    const [question] = await firstBatch(1);
    if (!question) throw new Error('There is no question.');
    const gone = { ...question, id: 999 };
    // In turn: no answers, an unknown question, a known one beside an unknown one, and the same
    // one twice. All use one session id with different answers, and the expected code is still
    // 400, not the 409 of a conflict.
    for (const given of [[], [gone], [question, gone], [question, question]]) {
      expect(await handIn(given, right)).toMatchObject({ code: 400, data: null });
    }
    expect(await handIn([question], () => 'F')).toMatchObject({ code: 400 });
    // The valid question in the mixed hand-ins was not stored either: a hand-in is kept whole or
    // not at all.
    expect((await tree()).newAnswer.ifNew).toBe(true);
  });

  it('begins a section anew, and only that', async () => {
    const batch = await firstBatch(100);
    await handIn(batch, right);
    // Read after the hand-in, so that the sections hold progress which the reset could wrongly
    // touch.
    const { muluList } = await tree();
    const [chapter] = muluList.queType;
    const [section, ...others] = chapter?.context ?? [];
    const reset = {
      queTypeId: muluList.id,
      chapterMark: chapter?.chapter,
      sectionMark: section?.section,
    };
    expect((await ask('POST /exam/api/exam/userChapRecord/resetSectionRecord', reset)).data).toBe(true);
    const [after] = (await tree()).muluList.queType;
    // The number of questions in the section stays; only its progress and rate return to 0.
    // Hand-in and reset happen at the same instant of the fixed clock, so the reset has to tell
    // old answers by their ids.
    expect(after?.context).toEqual([{ ...section, queNo: 0, rate: 0 }, ...others]);
  });
});

it('begins the error books with all that the sample student got wrong', () => {
  const book = service.store.of(errorEntries).where({ userOpenid: 'qrv100001' });
  const given = latestOf(studyRecords(service).answers.where({ userOpenid: 'qrv100001' }));
  // Only the latest answer to a question counts here, and unjudged answers, whose `right` is
  // undefined, are not errors. The book may hold more than these, such as errors that were put
  // right since.
  const missed = [...given.values()].filter(({ right }) => right === false).map(({ queId }) => queId);
  expect(book.map(({ queId }) => queId)).toEqual(expect.arrayContaining(missed));
  // Her mock exams asked many a question again.
  expect(book.some(({ errorNum }) => errorNum > 1)).toBe(true);
  expect(book.some(({ isCorrect }) => isCorrect === 1)).toBe(true);
});

it('shows the tree to everyone, without anybody’s progress', async () => {
  // Without this hand-in, a count of 0 would not show that the progress is withheld.
  await handIn(await firstBatch(), right);
  const reply = await ask('GET /exam/api/noToken/getCsChapterQueBuild', logic);
  expect((reply.data as Tree).muluList.queType[0]?.queNo).toBe(0);
});

it('remembers collected questions in both banks', async () => {
  const [question] = await firstBatch(1);
  // Fetches the batch anew each time, because the mark is added when the questions are sent.
  // Nothing is answered in between.
  const collected = async () => (await firstBatch(1))[0];
  const named = { queId: question?.id, userOpenid: 'qrv100005' };
  // The mark is set through one collection's route and removed through the other's, so both must
  // act on the same question.
  await ask('POST /exam/api/exam/userPracticeCollect/collectAdd', named);
  expect(await collected()).toMatchObject({ userCollectQue: true });
  await ask(`DELETE /exam/api/exam/userCollect/removeByQueId/qrv100005/${question?.id}`);
  expect(await collected()).toMatchObject({ userCollectQue: false });
});

it('keeps the discussion of a question in two levels, under the writers’ own names', async () => {
  const [question] = await firstBatch(1);
  const about = { queId: question?.id };
  // The name sent here is not the writer's own. The expected comments carry the account's name, so
  // the one in the request must be ignored.
  const say = (said: object) =>
    ask('POST /exam/api/exam/queComments/add', {
      ...about,
      parentId: 0,
      replyId: 0,
      nickName: '别人',
      ...said,
    });
  const { data: id } = await say({ content: '为什么不选 A？' });
  const { data: reply } = await say({ content: '看逆否命题', parentId: id, replyId: id });
  // Replies to the reply but keeps the first comment as its parent, so it is listed beside that
  // reply and `childNums` is 2.
  await say({ content: '懂了', parentId: id, replyId: reply });
  expect(await say({ content: ' ' })).toMatchObject({ code: 400 });
  expect(await say({ content: '？', parentId: 9999 })).toMatchObject({ code: 404 });

  const { data } = await ask('GET /exam/api/exam/queComments/getByQueId', about);
  // The writer's account id must not appear anywhere in the public answer.
  expect(JSON.stringify(data)).not.toContain('qrv100005');
  expect(data).toEqual(
    expect.arrayContaining([
      expect.objectContaining({
        nickName: '许念安',
        content: '为什么不选 A？',
        childNums: 2,
        childCommentsDao: [
          expect.objectContaining({ content: '看逆否命题', replyName: '许念安' }),
          expect.objectContaining({ content: '懂了' }),
        ],
      }),
    ]),
  );
});

it('explains the exam point of every question', async () => {
  const [question] = await firstBatch(1);
  const { subject = '', examPoints = '' } = question ?? {};
  const path = 'GET /exam/api/exam/pointsKnowledgeLink/getBySubjectAndExamPoints';
  const { data } = await ask(path, { subject, examPoints });
  expect(data).toMatchObject({ knowledgePoints: expect.stringContaining('<p>') as string });
  // An unknown exam point is answered with null data.
  expect((await ask(path, { subject, examPoints: '没有的考点' })).data).toBeNull();
});
