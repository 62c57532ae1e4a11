/*
 * Drives the exam service as one signed-in student would, from opening a paper to the places where
 * its result appears. A test usually opens a paper with `running`, sends it with `handIn`, and
 * then reads reports, rankings or overviews through `get`. Opened questions carry no solutions, so
 * tests that need the right answers take them from the catalogue with `paperOf`. The service, the
 * account and the clock are shared variables that are set anew before each test, and the helpers
 * read them at every call, so a test can move the time or change the student midway.
 */
import { chinaDate, DateAddDay } from '@/utils/dateUtils';
import { sum } from '@/utils/lists';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { othersIn, paperOf } from '../../catalogue/exams/papers';
import { createService, type Service } from '../../service';
import { questionById } from '../banks/banks';
import { errorEntries } from '../books/errorBook';
import { recordOf } from './mockMarking';
import { paperRecords } from './paperRecords';

interface Paper {
  id: number;
  name: string;
  version: number;
  submitFormat: string;
  paperDate: string;
  timeStamp: number;
  ansPdf: string;
}
/**
 * `rightAnswer` is optional because questions opened before the hand-in must come without it.
 */
interface Question {
  id: number;
  key: string;
  queType: string;
  score: number;
  rightAnswer?: string;
}
interface Opened {
  paper: Paper;
  questions: Question[];
}
/**
 * What a successful hand-in replies. Its answers are the first place where the student gets the
 * solutions.
 */
type Receipt = Record<'record' | 'report', Record<string, number>> & {
  answers: { key: string; score: number; rightAnswer: string }[];
};

// A Monday: Saturday's full exam and last Wednesday's test are running.
let now: Date;
let service: Service;
let ask: Ask;

beforeEach(() => {
  now = new Date('2026-03-09T13:00:00+08:00');
  // The service gets a function and not a date, so assigning `now` later moves the clock of the
  // service that is already running.
  service = createService({ now: () => now });
  ask = askingAs(service, '13800000005');
});
afterEach(() => service.close());

/**
 * The type is only asserted, and the reply's code is dropped. Tests that expect a refusal by its
 * code call `ask` directly.
 */
const get = async <Data>(path: string, sent: object = {}) =>
  (await ask(`GET /exam/api/exam/${path}`, sent)).data as Data;

/**
 * Three coming papers are asked for although two are expected, so one too many would show in the
 * count.
 */
const current = () =>
  get<{ soonPapers: Paper[]; alreadyPapers: Paper[] }>('paper/wechat/getRecPaperByMajor', {
    soonNum: 3,
    alreadyNum: 2,
  });

/**
 * The hand-in format tells the two running papers apart: the empty one belongs to the full exam
 * with written questions, `compact-v1` to the shorter test.
 */
async function running(format: '' | 'compact-v1') {
  const { alreadyPapers } = await current();
  const paper = alreadyPapers.find(({ submitFormat }) => submitFormat === format);
  return get<Opened>('paperAnswer/questions', { paperId: paper?.id });
}

/** Every answer an A, every written one a photo. */
const handIn = ({ paper, questions }: Opened, changes: object = {}) =>
  ask('POST /exam/api/exam/paperAnswer/submit', {
    sessionId: 'exam-0123456789',
    paperId: paper.id,
    version: paper.version,
    elapsedSeconds: 3725,
    expired: false,
    answers: questions.map(({ id, key, queType }) => ({
      key,
      queId: id,
      userAnswer: queType === '写作题' ? '' : 'A',
      answerTime: 60,
      images: queType === '写作题' ? ['https://files.example/1.jpg'] : [],
    })),
    ...changes,
  });

it('always has two papers that run, two that come and six that are over', async () => {
  now = chinaDate(2026, 12, 20);
  // The account is set up again after the jump from March to December, so that it belongs to the
  // new time.
  ask = askingAs(service, '13800000005');
  // Two weeks are sampled in steps of five hours. Five shares no factor with 24, so each hour of
  // the day comes up within 24 steps. The hours run up to 335, and `chinaDate` has to carry them
  // into the following days.
  for (let hour = 0; hour < 14 * 24; hour += 5) {
    now = chinaDate(2026, 12, 20, hour);
    const { soonPapers, alreadyPapers } = await current();
    const past = await get<Paper[]>('paper/wechat/getBefPaperByMajor');
    expect([soonPapers, alreadyPapers, past].map(({ length }) => length)).toEqual([2, 2, 6]);
    // 2 + 2 + 6 papers must have ten different names, so no paper stands in two lists and no two
    // share a name.
    expect(new Set([...soonPapers, ...alreadyPapers, ...past].map(({ name }) => name)).size).toBe(10);
  }
});

it('gives a student the same place in report, chart and ranking, also after others have sat the paper', async () => {
  const opened = await running('compact-v1');
  const paperId = opened.paper.id;
  // `expect.unreachable()` throws, which fails the test here if the paper is unknown and lets the
  // type lose its `undefined`.
  const paper = paperOf(paperId) ?? expect.unreachable();
  const perfect = paper.questions.map((question) => ({
    question,
    letter: question.rightAnswer,
    images: [],
    seconds: 60,
  }));
  // Leaves the first `missed` answers blank and stores the record directly, so classmates can sit
  // the paper without signing in. There are no photos, so the record counts as marked at once.
  // `recordOf` writes no rank, which is why the place can change when others sit later.
  const sit = (userOpenid: string, missed: number) => {
    const given = perfect.map((one, index) => (index < missed ? { ...one, letter: '' } : one));
    const student = { userOpenid, nickName: '' };
    const sat = recordOf({ student, paper, given, elapsedSeconds: 60, at: now });
    return service.store.of(paperRecords).add(sat);
  };
  const report = (id: number) => get<Record<string, number>>(`userTest/getUserTestDetailById/${id}`);

  // Some sample candidates have the same score.
  const others = othersIn(paper).map((one) => one.paperScore);
  // Looks for a number of blanks that gives exactly the score of a sample candidate. With
  // questions of 3, 3, 2 and 2 points and a candidate at 4, it would be 2. Place 0 is left out
  // because it means a full score, and the perfect sitter below must be better than her.
  const missed = paper.questions.findIndex(
    (_, place) => place > 0 && others.includes(sum(paper.questions.slice(place).map(({ score }) => score))),
  );
  sit('qrv100001', missed);
  const { id, paperScore } = sit('qrv100005', missed);
  const before = await report(id);
  // One of the 2 is her own place, the other the classmate who was filed just before with the same
  // score. Sample candidates with that score do not push her down: with four better ones she is
  // sixth.
  expect(before.examRank).toBe(others.filter((score) => score > paperScore).length + 2);
  // A perfect paper comes in after hers and has to move her down by exactly one place.
  sit('qrv100004', 0);
  const { examRank = 0, examUserNums } = await report(id);

  expect([examRank - 1, examUserNums]).toEqual([before.examRank, (before.examUserNums ?? 0) + 1]);
  const ranking = await get<{ userNickName: string }[]>('userTest/list50UpDataByPaperId', { paperId });
  // The list counts from 0 and ranks from 1, so her entry is at `examRank - 1` and the one just
  // ahead of her at `examRank - 2`.
  expect(ranking[examRank - 2]?.userNickName).toBe('林知夏');
  expect(ranking[examRank - 1]).toMatchObject({ paperScore });
  const { scatterList } = await get<{ scatterList: [number, number][] }>('userTest/getPaperUserData', {
    testId: id,
  });
  // Each point of the chart is a score with the number of students who have it, so the counts must
  // add up to everybody, herself included.
  expect(sum(scatterList.map(([, count]) => count))).toBe(examUserNums);
  expect(await get('userTest/getUserTestDataByTimePeriod')).toMatchObject({ latestTest: { examRank } });
});

it('compares a student by the choice questions everywhere until her essays are marked', async () => {
  const opened = await running('');
  const { id: paperId } = opened.paper;
  const paper = paperOf(paperId) ?? expect.unreachable();
  // Every choice question is right and every essay is a photo that no teacher has marked, so only
  // the choice score is known.
  const answers = paper.questions.map(({ id, key, rightAnswer, queType }) => ({
    key,
    queId: id,
    userAnswer: queType === '写作题' ? '' : rightAnswer,
    answerTime: 60,
    images: queType === '写作题' ? ['https://files.example/1.jpg'] : [],
  }));
  const { record } = (await handIn(opened, { answers })).data as Receipt;
  // Nobody can have more than the full choice score, so she is first, and the others are the
  // sample candidates plus herself.
  const own = { examRank: 1, examUserNums: othersIn(paper).length + 1 };
  // While the essays wait, the total shrinks to the choice questions as well, which makes it 135
  // of 135 and not 135 of the whole paper. `overallIsUp` is 0 in this view although photos were
  // handed in.
  expect(await get(`userTest/getUserTestDetailById/${record.id}`)).toMatchObject({
    ...own,
    userGetScore: 135,
    totalScore: 135,
    overallIsUp: 0,
  });
  expect(await get('userTest/getUserTestDataByTimePeriod')).toMatchObject({
    latestTest: { ...own, paperScore: 135, overallIsUp: 0 },
  });
  const overview = { classify: '考研初试', subject: '全科', months: 1 };
  // The title in the trend says that the score covers the choice questions only.
  expect(await get('studyData/overview', overview)).toMatchObject({
    exam: { trend: [{ title: `${paper.name}（选择题）`, score: 135 }] },
  });
  const ranking = () => get<object[]>('userTest/list50UpDataByPaperId', { paperId });
  expect((await ranking())[0]).toMatchObject({ paperScore: 135, overallIsUp: 0 });

  // For everybody else, whole scores are compared, and she has none yet.
  const best = Math.max(...othersIn(paper).map(({ paperScore }) => paperScore));
  // `get` reads `ask` at each call, so from here on the same `ranking` is requested by another
  // student.
  ask = askingAs(service, '13800000001');
  expect((await ranking())[0]).toMatchObject({ paperScore: best, overallIsUp: 1 });
  ask = askingAs(service, '13800000003');
  // She is already counted among those who sat the exam, but her choice score does not compete for
  // the maximum.
  expect(await get(`paper/wechat/getMockExamData/${paperId}`)).toMatchObject({
    testCount: own.examUserNums,
    maxScore: best,
  });
});

it('marks an exam once, and shows it in the records, the overview and the report', async () => {
  const opened = await running('');
  expect(opened.questions).toHaveLength(57);
  // The check is for the field itself and not for its value, so even an empty `rightAnswer` would
  // fail.
  expect(opened.questions.filter((question) => 'rightAnswer' in question)).toEqual([]);

  const first = await handIn(opened);
  const { record, report, answers } = first.data as Receipt;
  // `handIn` answers A everywhere, so the right answers are those whose solution is A.
  const right = answers.filter(({ rightAnswer }) => rightAnswer === 'A');
  // A maths question is worth 3 points and any other choice question 2: six in maths and five
  // others make 28.
  const score = right.reduce((sum, { key }) => sum + (key.includes('math') ? 3 : 2), 0);
  expect(record).toMatchObject({ paperScore: score, isCorrect: 0, overallIsUp: 1 });
  // 3725 seconds are 62 minutes and 5 seconds, and hours are not split off. The essays count as
  // answered because they have photos.
  expect(report).toMatchObject({ rightNum: right.length, useTime: '62分05秒', answeredNum: 57 });
  expect(answers.map(({ key }) => key)).toEqual(opened.questions.map(({ key }) => key));
  // A repeat with the same session id gets the first receipt, even with another elapsed time, so
  // an app that missed the reply can send again without being marked twice.
  expect(await handIn(opened, { elapsedSeconds: 1 })).toEqual(first);
  expect(await handIn(opened, { answers: [] })).toMatchObject({ code: 409, data: { rejected: true } });

  const filed = service.store.of(errorEntries).where({ userOpenid: 'qrv100005' });
  // 55 of the 57 questions are choice questions, and each wrong one is filed once. A count of 2
  // would mean that the repeated hand-in was filed again; the essays are not filed at all.
  expect(filed.map(({ errorNum }) => errorNum)).toEqual(Array(55 - right.length).fill(1));
  expect(await get('studyRecord/getByStudyDate', { studyDate: '2026-03-09' })).toMatchObject({ queNum: 57 });
  const tree = await get('queType/app/getCsChapterQueBuild', { subject: '逻辑' });
  expect(tree).toMatchObject({ newAnswer: { ifNew: true } });

  const { id } = opened.paper;
  // Once the exam is handed in, opening it leads to the record and no longer gives the questions.
  expect(await get('paperAnswer/questions', { paperId: id })).toEqual({ recordId: record.id });
  expect(await get('userTest/adjUserTest', { paperId: id })).toBe(true);
  expect(await get('userTest/pageByOpenid/1/15')).toMatchObject({ total: 1, records: [{ id: record.id }] });
  const period = { startTime: '2026-02-07 00:00', endTime: '2026-03-09 23:59' };
  expect(await get('userTest/getUserTestDataByTimePeriod', period)).toMatchObject({
    latestTest: { paperScore: score },
    scoreList: [score],
  });
  const overview = { classify: '考研初试', subject: '全科', months: 1 };
  expect(await get('studyData/overview', overview)).toMatchObject({ exam: { latest: { score } } });
});

it('marks a short hand-in too, and only then sends the solutions', async () => {
  const opened = await running('compact-v1');
  expect(opened.questions.filter((question) => 'rightAnswer' in question || 'analysis' in question)).toEqual(
    [],
  );
  const questions = paperOf(opened.paper.id)?.questions ?? [];
  // The short form has no field names: an item is the bank's letter with the question id, the
  // chosen letter and the seconds, such as `m:310007`, `B`, 60.
  const items = questions.map(({ id, key, rightAnswer }) => [
    `${key.includes('math') ? 'm' : 'l'}:${id}`,
    rightAnswer,
    60,
  ]);
  // The changes are spread last in `handIn`, so `undefined` removes the long answers and leaves
  // only the items.
  const reply = await handIn(opened, { answers: undefined, format: 'compact-v1', items });
  expect(reply.data).toMatchObject({
    report: { rightRate: 1 },
    answers: questions.map(({ key, score, rightAnswer, analysis }) => ({
      key,
      score,
      rightAnswer,
      analysis,
    })),
  });
});

it('closes nothing to a student who looks at an exam, and ranks her by her score when she sits it the next day', async () => {
  const opened = await running('');
  const solved = paperOf(opened.paper.id)?.questions ?? [];
  const own = { userOpenid: 'qrv100005', paperId: opened.paper.id };
  // The paper with its solutions stays closed until she has handed it in; the same request
  // succeeds at the end of this test.
  expect((await ask('GET /exam/api/exam/link/getExamQueListById', own)).code).toBe(403);

  const math = solved.find(({ key }) => key.includes('math')) ?? expect.unreachable();
  // The bank knows the chapter and section of the exam question, so practice of that section can
  // be expected to offer the very same question.
  const { chapter, section } = questionById(math.id) ?? expect.unreachable();
  const ofSection = { subject: '数学', courseType: '管理类联考', chapter, section, size: 50 };
  const practised = await ask('POST /exam/api/exam/queSelect/brushQueApp', ofSection);
  expect(practised.data).toContainEqual(expect.objectContaining({ id: math.id }));
  const answer = { queId: math.id, userAnswer: 'A' };
  // Each of these calls shows or judges an answer to that one question, in the banks, the
  // comments, practice or the error book. All must still work after the exam was merely opened.
  const others: [string, object?][] = [
    ['GET /exam/api/exam/queSelectMath/getQueById', { queId: math.id }],
    ['GET /exam/api/exam/queComments/getByQueId', { queId: math.id }],
    ['GET /exam/api/exam/queSelectMath/getByTimuTypePage/1/20', { timuType: '2026年管综数学真题' }],
    ['POST /exam/api/exam/practice/submit', { sessionId: 'a', answers: [answer] }],
    ['POST /exam/api/exam/userError/answerAddBatch', [{ queId: math.id, myAnswer: 'A' }]],
  ];
  for (const [call, sent] of others)
    expect({ call, ...(await ask(call, sent)) }).toMatchObject({ code: 200 });

  now = DateAddDay(now, 1);
  // These answers carry no question id, so the key alone must be enough to match them to the
  // paper.
  const answers = solved.map(({ key, rightAnswer, queType }) =>
    queType === '写作题'
      ? { key, images: ['https://files.example/1.jpg'] }
      : { key, userAnswer: rightAnswer, answerTime: 60 },
  );
  const { record } = (await handIn(opened, { answers })).data as Receipt;
  // All choice answers are right, so the place is the first, even though the exam was opened a day
  // before the hand-in.
  expect(record).toMatchObject({
    examRank: 1,
    examUserNums: othersIn(paperOf(opened.paper.id) ?? expect.unreachable()).length + 1,
  });
  expect((await ask('GET /exam/api/exam/link/getExamQueListById', own)).data).toHaveLength(57);
});

it('refuses for good what no retry can mend, and keeps nothing of it', async () => {
  const opened = await running('');
  // The number of answers stays right, but an added 0 turns every key into one that the paper does
  // not have.
  const changed = { ...opened, questions: opened.questions.map((one) => ({ ...one, key: `${one.key}0` })) };
  const unfit = [
    await handIn(opened, { version: 2 }),
    await handIn(opened, { answers: [] }),
    await handIn(changed),
  ];
  // `rejected` marks a refusal that sending the same again cannot change.
  for (const reply of unfit) expect(reply).toMatchObject({ code: 409, data: { rejected: true } });
  // This uses the same session id as the refused attempts. It would fail if one of them had been
  // stored as the hand-in.
  expect((await handIn(opened)).code).toBe(200);
  // A new session id does not open a second try: an exam can be handed in once per student.
  const again = await handIn(opened, { sessionId: 'exam-9876543210' });
  expect(again).toMatchObject({ code: 409, data: { rejected: true } });
});

it('books a paper that comes, and keeps its questions and prints to itself until then', async () => {
  const { soonPapers, alreadyPapers } = await current();
  const [soon] = soonPapers;
  const [runs] = alreadyPapers;
  const booking = { paperId: soon?.id, pushTime: soon?.timeStamp, cid: '' };
  expect(await get('appt/adjApptExam', { paperId: soon?.id })).toBe(false);
  expect((await ask('POST /exam/api/exam/appt/add', booking)).data).toBe(true);
  expect(await get('appt/adjApptExam', { paperId: soon?.id })).toBe(true);
  // A paper that already runs can be sat at once, so booking it is refused and the reply has no
  // data.
  expect((await ask('POST /exam/api/exam/appt/add', { ...booking, paperId: runs?.id })).data).toBeNull();
  expect((await ask('GET /exam/api/exam/paperAnswer/questions', { paperId: soon?.id })).code).toBe(403);

  // Five characters are enough to tell a PDF, which begins with `%PDF-`, from the empty body of a
  // print that is held back.
  const print = async (id: number | undefined, name: string) =>
    (await (await service.request(`/exam/papers/${id}/${name}.pdf`)).text()).slice(0, 5);
  expect(await print(soon?.id, 'paper')).toBe('');
  // The questions of a running exam may be printed, but the print with the answers waits until the
  // exam has ended.
  expect(await print(runs?.id, 'answers')).toBe('');
  expect(await print(runs?.id, 'paper')).toBe('%PDF-');
  const [past] = await get<Paper[]>('paper/wechat/getBefPaperByMajor');
  expect(await print(past?.id, 'answers')).toBe('%PDF-');
});
