/*
 * Sends requests for photographed questions to a service that is created anew for each case, and
 * checks what is stored and filed. `add` sends a batch as one student and returns the stored
 * questions. `book` reads that student's entries straight from the store, so the error book is
 * checked without its own requests.
 */
import { beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { createService, type Service } from '../../service';
import { errorEntries } from './errorBook';
import type { OwnQuestion } from './ownQuestionRecords';

const path = '/exam/api/exam/queSelectUserPhotoInput';
const written = { question: '1 + 1 =', rightAnswer: 'B', subject: '数学', chapter: '算术' };

let service: Service;
let ask: Ask;

beforeEach(() => {
  service = createService();
  ask = askingAs(service, '13800000005');
});

const add = async (...questions: object[]) =>
  (await ask(`POST ${path}/addBatch`, questions)).data as OwnQuestion[];
const book = () => service.store.of(errorEntries).where({ userOpenid: 'qrv100005', isUserInput: 1 });

it('files a question once however often it is sent, with a score of its own working out', async () => {
  const [first] = await add({ ...written, score: 99 });
  await add(written);

  expect(first?.score).toBe(3);
  expect(book()).toMatchObject([{ queId: first?.id, bank: '数学' }]);
  expect((await ask(`POST ${path}/pageByItems/1/15`)).data).toMatchObject({ total: 1 });
});

it('files a question without a subject under that of its exam point', async () => {
  await add({ ...written, subject: '', chapter: '形式逻辑' }, { ...written, subject: '', chapter: '数列' });
  // The chapter 形式逻辑 belongs to logic and 数列 to mathematics. The question sent second comes first,
  // because the store lists the newest entry first.
  expect(book().map(({ bank }) => bank)).toEqual(['数学', '逻辑']);
});

it.each([{ chapter: '' }, { question: ' ' }, { rightAnswer: 'F' }, { recordOpenid: 'qrv100001' }])(
  'keeps nothing of a batch in which one has %o',
  async (fault) => {
    // The valid question goes first, so an empty book shows that it was undone along with the
    // faulty one.
    expect(await add(written, { ...written, ...fault })).toBeNull();
    expect(book()).toEqual([]);
  },
);

it('moves the entry along with the subject, but brings back none that was taken out', async () => {
  const [question] = await add(written);
  await ask(`POST ${path}/updateById`, { ...question, subject: '逻辑' });
  expect(book()).toMatchObject([{ bank: '逻辑' }]);

  // The entry is removed directly, as if the student had taken it out. The update that follows
  // must then find nothing to move and add nothing.
  for (const { id } of book()) service.store.of(errorEntries).remove(id);
  await ask(`POST ${path}/updateById`, question);
  expect(book()).toEqual([]);
});

it("neither shows nor changes another student's question", async () => {
  // Sample question 1 belongs to another student. Reading it gives null, while changing it or
  // listing by a foreign `recordOpenid` gives 403.
  expect((await ask(`GET ${path}/getById/1`)).data).toBeNull();
  expect((await ask(`POST ${path}/updateById`, { ...written, id: 1 })).code).toBe(403);
  expect((await ask(`POST ${path}/pageByItems/1/15`, { recordOpenid: 'qrv100001' })).code).toBe(403);
});
