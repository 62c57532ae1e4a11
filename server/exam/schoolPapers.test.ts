/*
 * Checks through the service's routes how a draft of a paper gives way to its hand-in. Every
 * sitting creates a service, signs one student in and offers helpers that send a draft, hand in,
 * or read the first listed paper's record. The tests depend on the order of these calls.
 */
import { list, record } from '@/api/read';
import { expect, it } from 'vitest';
import { askingAs } from '../asking';
import { createService } from '../service';

const records = 'POST /exam/api/exam/userDoqueFuShiRecord';

function sitting() {
  const service = createService();
  const ask = askingAs(service, '13800000005');
  const { userOpenid } = service.signIn('13800000005').user;
  const work = (userAnswer: string, changes = {}) => ({
    userOpenid,
    schoolExamId: 1,
    type: 2,
    userAns: [{ queId: 410001, queType: '单选题', userAnswer }],
    ...changes,
  });
  return {
    draft: (...given: Parameters<typeof work>) => ask(`${records}/addSchoolExamRecord`, work(...given)),
    handIn: (letter: string) =>
      ask(`${records}/saveBrushSchoolExamData`, { userDoqueRecordReexaminationDao: work(letter) }),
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
  await draft('C');
  expect(await listed()).toMatchObject({ isFinish: 1, userAns: [{ userAnswer: 'C' }] });

  const { doqueId } = record((await handIn('A')).data);
  await draft('D');
  // The same answers sent again get the first id back through call.once, while other answers reach
  // keepPaper and are refused. The late draft D before them has changed nothing.
  expect([(await handIn('A')).data, (await handIn('B')).code]).toEqual([{ doqueId }, 409]);
  expect(await listed()).toMatchObject({ id: doqueId, isFinish: 2 });
});

it.each([
  [{ userOpenid: 'qrv100001' }, 403],
  [{ schoolExamId: 999 }, 404],
  [{ schoolExamId: 2 }, 400],
])('refuses a draft with %j', async (changes, code) => {
  expect((await sitting().draft('A', changes)).code).toBe(code);
});
