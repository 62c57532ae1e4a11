/*
 * Sends requests to a service that is created anew for each test, so no test sees what another has
 * posted. The clock stands still, which makes the study day predictable. Requests go out as one
 * student unless a test signs in another, and results are mostly read back through further
 * requests.
 */
import { beforeEach, expect, it } from 'vitest';
import { list, record } from '@/api/read';
import { askingAs, type Ask } from '../../asking';
import { createService, type Service } from '../../service';
import type { Question } from '../banks/banks';
import { errorEntries } from './errorBook';

let service: Service;
let ask: Ask;

beforeEach(() => {
  service = createService({ now: () => new Date('2026-03-09T13:00:00+08:00') });
  ask = askingAs(service, '13800000005');
});

const exam = '/exam/api/exam';
const body = async () => (await ask(`GET ${exam}/queSelectLogic/getById/320001`)).data as Question;

// Both students report one answer more than the same starting count, yet the total must rise by
// two, so storing the reported count as sent would fail here.
it('loses no answer of two students who worked from the same copy, and counts each for the day but not for the tree', async () => {
  const before = await body();
  const answerNum = before.answerNum + 1;
  // The average covers the new answer too: 10 answers of 60 seconds and one of 120 are told as 11
  // and about 65.5.
  const told = (seconds: number) => ({
    id: before.id,
    answerNum,
    averageTime: (before.averageTime * before.answerNum + seconds) / answerNum,
  });
  await askingAs(service, '13800000004')(`POST ${exam}/queSelectLogic/updateById`, told(3000));
  await ask(`POST ${exam}/queSelectLogic/updateById`, { ...told(120), rightNum: before.rightNum + 1 });

  expect(await body()).toMatchObject({ answerNum: before.answerNum + 2, rightNum: before.rightNum + 1 });
  const day = await ask(`GET ${exam}/studyRecord/getByStudyDate`, { studyDate: '2026-03-09' });
  // The 120 seconds appear as 2 minutes; the other student's 3000 seconds must not be included.
  expect(day.data).toMatchObject({ learnTime: 2, queNum: 1, queRate: 1 });
  const tree = await ask(`GET ${exam}/queType/app/getCsChapterQueBuild`, { subject: '逻辑' });
  expect(tree.data).toMatchObject({ newAnswer: { queNo: 0, ifNew: true } });
});

// Questions 1, 2 and 3 are missed once, three times and twice. No rank puts the last one missed
// first, rank 2 the most errors and rank 3 the fewest.
it.each([
  ['', [3, 2, 1]],
  [2, [2, 3, 1]],
  [3, [1, 3, 2]],
])('sorts by rank %o', async (rank, order) => {
  const wrong = [1, 2, 2, 2, 3, 3].map((place) => ({ queId: 320000 + place, myAnswer: '' }));
  // Each entry is awaited before the next, so the order of posting is fixed.
  for (const entry of wrong) await ask(`POST ${exam}/userPracticeError/answerAddBatch`, [entry]);
  const { data } = await ask(`POST ${exam}/userPracticeError/getAllQueIdsByItems`, { subject: '逻辑', rank });
  expect(list(record(data).queIdList)).toMatchObject(order.map((place) => ({ queId: 320000 + place })));
});

// The id comes straight from the store, so the requests name an entry that exists and the 403
// cannot stem from a missing one.
it('lets nobody read, correct or remove another student’s entries', async () => {
  const userOpenid = 'qrv100001';
  const { id, queId } = service.store.of(errorEntries).find({ userOpenid }) ?? {};
  const replies = [
    await ask(`POST ${exam}/userPracticeError/pageByItems/1/8`, { userOpenid, subject: '逻辑' }),
    await ask(`POST ${exam}/userPracticeCollect/quePage/1/10`, { userOpenid, subject: '逻辑' }),
    await ask(`POST ${exam}/userPracticeError/updateErrorQueList`, [{ id, myAnswer: 'A' }]),
    await ask(`DELETE ${exam}/userError/removeById/${id}`),
    await ask(`DELETE ${exam}/userError/removeByQueId/${userOpenid}/${queId}`),
  ];
  expect(replies.map(({ code }) => code)).toEqual([403, 403, 403, 403, 403]);
});
