/*
 * Tests the interview and certificate practices through the service's own requests, from a hand-in
 * to the record, the next batch, the study figures and the error book. Each test starts with a new
 * service and a signed-in student, so nothing stored by one reaches the next. Most tests send the
 * same three answers through `handIn` and change single fields where needed. The last test sends
 * nothing and checks the question banks themselves.
 */
import { record } from '@/api/read';
import { optionLetters, optionOf } from '@/questions/bank/question';
import {
  isObjectiveQuestion,
  partsOf,
  readReexamineQuestion,
  reexamineTypes,
} from '@/questions/reexamine/question';
import { formatTime2 } from '@/utils/dateUtils';
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { createService, type Service } from '../../service';
import { errorEntries } from '../books/errorBook';
import { reexamineBank, reexamineBanks } from './reexamineBanks';

let service: Service;
let ask: Ask;
let userOpenid: string;

beforeEach(() => {
  service = createService();
  ask = askingAs(service, '13800000005');
  // Signing in with the same number as `ask` gives the id that hand-ins must carry, as the service
  // refuses any other with 403.
  ({ userOpenid } = service.signIn('13800000005').user);
});

/** 单选题 (B), 多选题 (ABD), 判断题, 不定项选择题 (B, BC). */
const [single, several, , inParts] = reexamineBank('初级实务').questions.map(({ id }) => id);
/**
 * Every answer claims to be right, though the second lacks D and the last lacks B in its second
 * part. The expected verdicts can therefore only come from the service's own marking.
 */
const userAns = [
  { queId: single, userAnswer: 'B', ifRight: 1 },
  { queId: several, userAnswer: 'AB', ifRight: 1 },
  { queId: inParts, userAnswer: [{ answerText: 'B' }, { answerText: 'C' }], ifRight: 1 },
];

const handIn = (changes = {}) =>
  ask('POST /exam/api/exam/userFuShiChapRecord/saveBrushQueData', {
    userDoqueRecordReexaminationDao: {
      userOpenid,
      recordName: '概述',
      useTime: 100,
      type: 0,
      userAns,
      ...changes,
    },
  });

it('judges a hand-in by itself, keeps it once, and asks next what is left', async () => {
  const { doqueId } = record((await handIn()).data);
  // Sending the identical hand-in again must return the first record's id instead of storing a
  // second practice.
  expect((await handIn()).data).toEqual({ doqueId });
  const path = `GET /exam/api/exam/userDoqueFuShiRecord/getById/${Number(doqueId)}`;
  // AB out of ABD earns two thirds. In the last question one part is right and the other half
  // right, which gives (1 + 0.5) / 2 = 0.75. The overall rate is about the mean of 1, 0.67 and
  // 0.75.
  expect((await ask(path)).data).toMatchObject({
    classify: '初级会计',
    useTime: 100,
    queRate: 0.806,
    userAns: [{ ifRight: 1 }, { ifRight: 0.67 }, { ifRight: 0.75, userAnswer: [{}, { answerText: 'C' }] }],
  });
  expect((await askingAs(service, '13800000001')(path)).code).toBe(403);

  const asked = { subject: '初级实务', chapter: '概述', section: '', userOpenid };
  const next = await ask('POST /exam/api/exam/queSelectReexamination/pageAppKz/1', asked);
  // The 判断题 was left out of the hand-in, so it is the only new question, and new ones are drawn
  // before wrongly answered ones.
  expect(next.data).toMatchObject({ records: [{ queType: '判断题' }] });
});

it('lets no scanned sheet or paper use up a chapter, and gives the tabs the rate of the report', async () => {
  await handIn({ type: 1 });
  await handIn({ type: 2 });
  const read = async (path: string, asked = {}) => (await ask(`GET /exam/api/exam/${path}`, asked)).data;
  const tree = () => read('queType/app/getFuShiChapterQueBuild', { subject: '初级实务' });
  expect(await tree()).toMatchObject({ newAnswer: { queNo: 0, ifNew: true } });
  // Both hand-ins count here, 2 × 3 = 6 answers, although the chapter tree above still shows no
  // progress.
  expect(await read('userChapData/getAccumulateDoQue')).toEqual({ totalQueNum: 6, aveQueRate: '81%' });
  const day = record(await read('studyRecord/getByStudyDate', { studyDate: formatTime2(new Date()) }));
  expect(day.queRate).toBeCloseTo(0.806, 2);

  await handIn();
  expect(await tree()).toMatchObject({ newAnswer: { queNo: 3, rate: 4 } });
});

// The refusals come from different steps: the owner check, the missing first answer, and the
// question lookup.
it.each([
  [{ userOpenid: 'qrv100001' }, 403],
  [{ userAns: [] }, 400],
  [{ userAns: [{ queId: 310001, userAnswer: 'A' }] }, 404],
])('refuses a hand-in with %j', async (changes, code) => {
  expect((await handIn(changes)).code).toBe(code);
});

it('files an error with its hand-in, counts it once with the entry that follows, and marks it when it was put right', async () => {
  const file = (myAnswer: string) =>
    ask('POST /exam/api/exam/userFuShiPracticeError/answerAddBatch', [
      { userOpenid, queId: several, myAnswer },
    ]);
  const book = () => service.store.of(errorEntries).where({ userOpenid, queId: several });
  await handIn();
  expect(book()).toMatchObject([{ bank: '初级实务', myAnswer: 'AB', errorNum: 1, isCorrect: 0 }]);
  // This entry only repeats the error that the hand-in has just filed, so the count stays at 1.
  // The next one is a new mistake and raises it to 2.
  await file('AB');
  expect(book()).toMatchObject([{ errorNum: 1 }]);
  await file('AB');
  expect(book()).toMatchObject([{ errorNum: 2 }]);
  // The order of the letters does not matter, so DBA is right for ABD. The entry stays in the book
  // with its count and is only marked as corrected.
  await file('DBA');
  expect(book()).toMatchObject([{ errorNum: 2, isCorrect: 1 }]);
});

it('has questions that can be answered, of all nine types in each interview subject', () => {
  for (const { classify, questions } of reexamineBanks) {
    const read = questions.map(readReexamineQuestion);
    const unfit = read.filter((question) =>
      partsOf(question).some(({ asked, right }) => {
        if (!isObjectiveQuestion(question)) return !asked.rightAnswer && !asked.analysis;
        // An objective part fails without a right answer, or when that answer names a letter that
        // has no option, such as D among three options.
        return !right || optionLetters.some((letter) => right.includes(letter) && !optionOf(asked, letter));
      }),
    );
    expect(unfit).toEqual([]);
    if (classify === '考研复试')
      expect(new Set(read.map(({ queType }) => queType)).size).toBe(reexamineTypes.length);
  }
});
