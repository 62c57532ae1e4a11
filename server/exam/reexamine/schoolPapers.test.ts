/*
 * Drives the draft, hand-in and record routes through a newly created service, as one signed-in
 * student working on paper 1. Each test builds its own sitting, whose helpers send work and read
 * back what the service shows of it. The first test follows versions and late work, the second
 * follows a draft through the record pages, and the last covers work that is refused. The order of
 * the calls matters, because each expectation rests on the drafts and hand-ins sent before it.
 */
import { list, number, record } from '@/api/read';
import { expect, it } from 'vitest';
import { askingAs } from '../../asking';
import { createService } from '../../service';

const records = 'POST /exam/api/exam/userDoqueFuShiRecord';

function sitting() {
  const service = createService();
  const ask = askingAs(service, '13800000005');
  const { userOpenid } = service.signIn('13800000005').user;
  // The changes are spread last, so a test can override a single field of otherwise valid work.
  const work = (userAnswer: string, changes = {}) => ({
    userOpenid,
    schoolExamId: 1,
    type: 2,
    userAns: [{ queId: 410001, queType: '单选题', userAnswer }],
    ...changes,
  });
  const read = async (path: string, sent = {}) =>
    (await ask(`GET /exam/api/exam/${path}`, { userOpenid, ...sent })).data;
  return {
    read,
    // Returns the whole reply and not just its data, because the test needs the code of the
    // refusal.
    readAsOther: (path: string) => askingAs(service, '13800000001')(`GET /exam/api/exam/${path}`),
    draft: (...given: Parameters<typeof work>) => ask(`${records}/addSchoolExamRecord`, work(...given)),
    handIn: (letter: string) =>
      ask(`${records}/saveBrushSchoolExamData`, { userDoqueRecordReexaminationDao: work(letter) }),
    // Takes the first row of the page, so it relies on paper 1 coming first among the papers of
    // examType 0.
    listed: async () => {
      const path = 'POST /exam/api/exam/paperExaminationSchoolQue/pageByUserOpenid/1/15';
      const { data } = await ask(path, { userOpenid, examType: 0 });
      return record(list(record(data).records)[0]).doqueRecordReexaminationDao;
    },
  };
}

it('keeps one draft of a paper and one hand-in, which nothing replaces', async () => {
  const { draft, handIn, listed } = sitting();
  await draft('B');
  const { version } = record(await listed());
  await draft('C', { version });
  // This version was read before C was stored, so it is outdated now. The reply carries the
  // current draft, and B is not kept.
  expect((await draft('B', { version })).data).toMatchObject({ current: { userAns: [{ userAnswer: 'C' }] } });
  expect(await listed()).toMatchObject({ isFinish: 1, userAns: [{ userAnswer: 'C' }] });

  const { doqueId } = record((await handIn('A')).data);
  // A second run of keepPaper would be refused, so getting the same id shows that call.once
  // answered the repeat.
  expect((await handIn('A')).data).toEqual({ doqueId });
  for (const late of [await draft('D'), await handIn('B')])
    expect(late).toMatchObject({ code: 409, data: { stored: { doqueId } } });
  expect(await listed()).toMatchObject({ id: doqueId, isFinish: 2 });
});

it('lists a draft among the records, for its owner and outside the totals, until it is handed in', async () => {
  const { draft, handIn, read, readAsOther } = sitting();
  const papers = { classify: '考研复试', type: 2 };
  const rows = async () => record(await read('userDoqueFuShiRecord/pageItems/1/15', papers)).records;
  const id = number((await draft('B')).data);
  // toMatchObject also compares the length of an array, so this proves that the draft is the only
  // row.
  expect(await rows()).toMatchObject([{ id, isFinish: 1 }]);
  expect(await read('userDoqueFuShiRecord/jsUserQueRateAndNum', papers)).toMatchObject({ allQueNum: 0 });
  expect(await read(`userDoqueFuShiRecord/getById/${id}`)).toMatchObject({ id, schoolExamId: 1 });
  const questions = list(await read('queSelectReexamination/getQueListByDoQueId', { doQueId: id }));
  // The draft answers one question only, yet the whole paper comes back, with an empty text for a
  // question that has no answer.
  expect(questions.slice(0, 2)).toMatchObject([{ userAnswer: 'B' }, { userAnswer: '' }]);
  expect((await readAsOther(`userDoqueFuShiRecord/getById/${id}`)).code).toBe(403);

  await handIn('A');
  // Handing in removes the draft, so one row remains and not two.
  expect(await rows()).toMatchObject([{ isFinish: 2 }]);
});

// One row for each check in readWork: another student's id, a paper that does not exist, and paper
// 2, which does not contain question 410001.
it.each([
  [{ userOpenid: 'qrv100001' }, 403],
  [{ schoolExamId: 999 }, 404],
  [{ schoolExamId: 2 }, 400],
])('refuses a draft with %j', async (changes, code) => {
  expect((await sitting().draft('A', changes)).code).toBe(code);
});
