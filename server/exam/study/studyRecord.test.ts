/*
 * Tests the daily study record, the rankings, the practice history and the question search through
 * requests to a service. Each test gets a new service and two signed-in students, one who
 * practises and one who looks on. The clock is a variable that the service reads anew at each use,
 * so a test can move to a later minute or the next day between requests. Most tests hand in right
 * answers with `practise` and then compare what several requests report about them.
 */
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { createService } from '../../service';
import { economicsBank, logicBank } from '../banks/banks';

/**
 * The service receives a function that reads this variable, so assigning to it changes the time
 * for a running service.
 */
let now: Date;
let ask: Ask;
let other: Ask;

beforeEach(() => {
  now = new Date('2026-03-09T13:00:00+08:00');
  const service = createService({ now: () => now });
  ask = askingAs(service, '13800000005');
  other = askingAs(service, '13800000004');
});

const [question] = logicBank.questions;

function practise(sessionId: string, minutes: number, asked = question) {
  // The clock moves on before the hand-in, so the reported time fits into the time that has really
  // passed.
  now = new Date(now.getTime() + 60_000 * minutes);
  return ask('POST /exam/api/exam/practice/submit', {
    sessionId,
    answers: [{ queId: asked?.id, userAnswer: asked?.rightAnswer, answerTime: 60 * minutes }],
  });
}

it('adds up a day’s time and questions, repeats too', async () => {
  await practise('one', 12);
  await practise('two', 8);
  const on = async (studyDate: string) =>
    (await ask('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate })).data;
  // The minutes are 12 + 8. The same question counts twice, while the rate of 1 comes from its
  // latest answer.
  expect(await on('2026-03-09')).toMatchObject({ learnTime: 20, queNum: 2, queRate: 1 });
  // A day without study gives null, not a record of zeros.
  expect(await on('2026-03-08')).toBeNull();
});

it('ranks the asking student first, then everybody in order', async () => {
  // Starts at 13:00 and ends at 16:20, so all 200 minutes fall on 9 March.
  await practise('yesterday', 200);
  now = new Date('2026-03-10T13:00:00+08:00');
  await practise('today', 30);
  // Type 1 ranks by time. The ranking of seven days takes its days from the clock, so `studyDate`
  // matters only for the other one.
  const rank = async (who: Ask, period: string) => {
    const reply = await who(`GET /exam/api/exam/studyRecord/rank${period}LearnTimeOrQueNum`, {
      type: 1,
      studyDate: '2026-03-10',
    });
    return reply.data as { userOpenid: string; rank: number; learnTime: number }[];
  };
  // The first entry is the student's own and is sent in addition to the ranking, so it must be
  // taken off before the places are checked.
  const [own, ...board] = await rank(ask, 'Today');
  expect(own).toMatchObject({ userOpenid: 'qrv100005', nickName: '许念安', learnTime: 30 });
  expect(board.map((entry) => entry.rank)).toEqual(board.map((_, index) => index + 1));
  // The own entry appears again at its place in the ranking. This holds only while the student is
  // among the places that are sent.
  expect(board[(own?.rank ?? 0) - 1]).toEqual(own);
  expect((await rank(ask, '7Days'))[0]).toMatchObject({ sevenDaysLearnTime: 200 + 30 });
  const seenByOther = await rank(other, 'Today');
  // The other student has not studied on that day, so no own entry is put in front and the list
  // begins with place 1. All account ids are blank for the same reason.
  expect(seenByOther[0]).toMatchObject({ rank: 1 });
  expect(seenByOther.filter(({ userOpenid }) => userOpenid)).toEqual([]);
});

it('shows no place without a name after an account was deleted', async () => {
  // A long practice puts the student high enough to be in the part of the ranking that is sent.
  await practise('one', 200);
  now = new Date('2026-03-10T13:00:00+08:00');
  const names = async () => {
    const reply = await other('GET /exam/api/exam/studyRecord/rank7DaysLearnTimeOrQueNum', { type: 1 });
    return (reply.data as { nickName: string }[]).map(({ nickName }) => nickName);
  };
  expect(await names()).toContain('许念安');
  // Deletes the account of the student who practised; the other one remains signed in to look at
  // the ranking.
  await ask('DELETE /system/api/sys/user/delUserById/5');
  const left = await names();
  expect(left).not.toContain('许念安');
  // An entry whose account can't be found must get a substitute name instead of an empty one.
  expect(left).not.toContain('');
});

it('counts days as China does, and adds up the seven', async () => {
  // Two practices end at 23:51 and 23:52. The third ends at 00:11, which is a new day in China but
  // still 9 March in UTC.
  now = new Date('2026-03-09T23:50:00+08:00');
  await practise('late', 1);
  await practise('later', 1);
  now = new Date('2026-03-10T00:10:00+08:00');
  await practise('after midnight', 1);
  const { data } = await ask('GET /exam/api/exam/studyRecord/rank7DaysLearnTimeOrQueNum', { type: 2 });
  // Type 2 ranks by questions: 2 before midnight and 1 after it make 3 over the seven days.
  expect(data).toHaveProperty('0.sevenDaysQueNum', 3);
  const day = await ask('GET /exam/api/exam/studyRecord/getByStudyDate', { studyDate: '2026-03-10' });
  expect(day.data).toMatchObject({ queNum: 1 });
});

it('counts a question three times a day at most, for the student as in the rankings', async () => {
  // Five answers to one question count as three, and one to another question makes four.
  for (let time = 0; time < 5; time += 1) await practise(`time ${time}`, 1);
  await practise('another question', 1, economicsBank.questions[0]);
  const counted = { queNum: 4 };
  // Serves both requests: the ranking also needs the type, to order by questions.
  const ofDay = { studyDate: '2026-03-09', type: 2 };
  // The day, the total and the ranking each have to apply the limit, so all three are compared
  // with the same number.
  expect((await ask('GET /exam/api/exam/studyRecord/getByStudyDate', ofDay)).data).toMatchObject(counted);
  expect((await ask('GET /exam/api/exam/userChapData/getAccumulateDoQue')).data).toMatchObject({
    totalQueNum: 4,
  });
  const { data } = await ask('GET /exam/api/exam/studyRecord/rankTodayLearnTimeOrQueNum', ofDay);
  expect(data).toHaveProperty('0', expect.objectContaining(counted));
});

it('refuses more answers a day than anybody can give, and takes them the next day', async () => {
  const answers = logicBank.questions
    .slice(0, 50)
    .map(({ id, rightAnswer }) => ({ queId: id, userAnswer: rightAnswer, answerTime: 1 }));
  // Each practice needs its own session id to count as a new hand-in.
  const handIn = (sessionId: string) => ask('POST /exam/api/exam/practice/submit', { sessionId, answers });
  // Forty practices of up to fifty answers are accepted on one day; the next one is refused as a
  // whole.
  for (let practice = 0; practice < 40; practice += 1) expect((await handIn(`${practice}`)).code).toBe(200);
  expect(await handIn('one more')).toMatchObject({
    code: 500,
    msg: '今天提交的题目太多了，答案会保留，请明天再提交',
  });
  now = new Date('2026-03-10T07:00:00+08:00');
  // The refused practice is sent again under the same session id. A refusal must therefore not
  // mark the session as handed in, or these answers would be lost.
  expect((await handIn('one more')).code).toBe(200);
});

it('keeps a practice for its student alone, with every answer', async () => {
  await practise('one', 2);
  await practise('two', 3, economicsBank.questions[0]);
  const { data } = await ask('GET /exam/api/exam/userDoqueRecord/page/1/15');
  const { records } = data as { records: { id: number }[] };
  // The newest practice comes first, so the one in 逻辑 is second, with its two minutes given as 120
  // seconds.
  expect(records).toMatchObject([{ subject: '经综数学' }, { subject: '逻辑', useTime: 120 }]);
  const record = `GET /exam/api/exam/userDoqueRecord/getById/${records[1]?.id}`;
  expect((await ask(record)).data).toMatchObject({
    userOpenid: 'qrv100005',
    answerResult: { rightNum: 1, useTime: '2分00秒' },
    userAns: [{ queId: question?.id, rightAnswer: question?.rightAnswer, ifRight: 1, answerTime: 120 }],
  });
  // The record exists, but another student gets a refusal without any of its data.
  expect(await other(record)).toMatchObject({ code: 403, data: null });
});

it('finds questions by what is read of them, and by id', async () => {
  const search = async (sent: object) => {
    const reply = await ask('POST /exam/api/exam/queSelectLogic/pageByItems/1/10', sent);
    return (reply.data as { records: { id: number; accuracy: number }[] }).records;
  };
  expect(await search({ queId: question?.id })).toMatchObject([{ id: question?.id }]);
  // Takes the first twelve characters after the tags are removed, as a student would read and type
  // them.
  const words = question?.question.replace(/<[^>]+>/g, '').slice(0, 12);
  expect((await search({ question: words })).map(({ id }) => id)).toContain(question?.id);
  // A tag is no part of the text that is read, so searching for it finds nothing.
  expect(await search({ question: '<p>' })).toEqual([]);
  // An empty search text must not match every question.
  expect(await search({ question: '' })).toEqual([]);
});
