/*
 * Sends forms again under the same `sessionId` and checks that an attempt takes effect once. A
 * plain repeat gets the first response, other words get 409 with the stored record's id, and
 * `corrects` lets them through. Requests go in through `ask` and `add`, while the tests look into
 * `service.store` to see what has really changed. Each test opens its own service, whose clock
 * `pass` moves on by days.
 */
import { expect, it } from 'vitest';
import { askingAs } from './asking';
import { createService } from './service';
import { addresses } from './store/addresses';
import { wishes } from './system/wishes';

const book = '/store/api/store/userAddress';
const fields = { name: '周岚', phone: '1', address: '北京市/北京市/海淀区', addressDetail: '1 号' };

function open() {
  let now = new Date('2026-03-09T13:00+08:00').getTime();
  const service = createService({ now: () => new Date(now) });
  const ask = askingAs(service, '13800000005');
  // What is sent goes over the usual fields, so a test names just what matters to it.
  const add = (sent: object) => ask(`POST ${book}/add`, { ...fields, ...sent });
  const pass = (days: number) => (now += days * 24 * 3600 * 1000);
  return { service, ask, add, pass };
}

it('changes the record of an attempt that is sent again with other words only if they correct it', async () => {
  const { service, ask, add } = open();
  const { data: id } = await add({ sessionId: 'one' });
  await ask(`PUT ${book}/updateById`, { ...fields, id, phone: '2' });

  const moved = { sessionId: 'one', addressDetail: '3 号' };
  expect(await add(moved)).toMatchObject({ code: 409, data: { stored: id, words: '1 号' } });
  // The other phone's number stays, because the correction has not changed it.
  expect((await add({ ...moved, corrects: true })).data).toBe(id);
  expect(service.store.of(addresses).get(Number(id))).toMatchObject({ phone: '2', addressDetail: '3 号' });
  // This correction does change the phone, from 1 to 4, while the record has held 2 since the
  // update above. So even `corrects` gets 409.
  expect(await add({ sessionId: 'one', corrects: true, phone: '4' })).toMatchObject({
    code: 409,
    data: { stored: id },
  });

  expect((await add({ sessionId: 'two', phone: '5' })).data).not.toBe(id);
});

it('changes nothing when a repeat brings nothing new, whatever has become of the record', async () => {
  const { service, ask, add } = open();
  const { data: id } = await add({ sessionId: 'one' });
  const stored = () => service.store.of(addresses).where({ name: fields.name });
  await ask(`PUT ${book}/updateById`, { ...fields, id, phone: '2' });
  const edited = stored();
  expect([(await add({ sessionId: 'one' })).data, stored()]).toEqual([id, edited]);

  await ask(`DELETE ${book}/removeById/${Number(id)}`);
  expect([(await add({ sessionId: 'one' })).data, stored()]).toEqual([id, []]);
  // The record is gone, but new words with `corrects` store one again, and exactly one.
  await add({ sessionId: 'one', corrects: true, phone: '3' });
  expect(stored()).toMatchObject([{ phone: '3' }]);
});

it('compares and corrects a long text whole, although the attempt keeps only its beginning', async () => {
  const { service, add } = open();
  // 150 characters, so the two addresses differ only in the 151st. Comparing just their beginnings
  // would take the second for a plain repeat.
  const long = '学院路'.repeat(50);
  const send = (addressDetail: string, corrects = false) =>
    add({ sessionId: 'one', addressDetail, corrects });
  const { data: id } = await send(`${long}1号`);
  expect((await send(`${long}1号`)).data).toBe(id);
  expect(await send(`${long}2号`)).toMatchObject({ code: 409, data: { stored: id } });
  expect((await send(`${long}2号`, true)).data).toBe(id);
  expect(service.store.of(addresses).get(Number(id))?.addressDetail).toBe(`${long}2号`);
});

it('keeps an id to its own kind of record', async () => {
  const { service, ask, add } = open();
  await add({ sessionId: 'one' });
  await ask('POST /system/api/sysUgc/interactiveArea/add', { sessionId: 'one', content: '上岸' });
  expect(service.store.of(wishes).find({ userOpenid: 'qrv100005' })?.content).toBe('上岸');
});

it('deletes its responses after 90 days, and still neither counts nor adds anything twice', async () => {
  const { service, pass } = open();
  const wrong = [{ queId: 320_001, userAnswer: 'A', answerTime: 60 }];
  const kept = () => service.store.all().get('submission')?.where().length;
  const send = async (sessionId: string) => {
    // Signs in anew each time, since a token lasts 30 days and the clock moves on by 89.
    const ask = askingAs(service, '13800000005');
    const handedIn = await ask('POST /exam/api/exam/practice/submit', { sessionId, answers: wrong });
    const added = await ask(`POST ${book}/add`, { ...fields, phone: sessionId, sessionId });
    return [handedIn, added];
  };
  const first = await send('one');
  pass(89);
  expect(await send('one')).toEqual(first);
  pass(2);
  await send('two');
  // After 91 days the first hand-in's entry has gone, and the one left is that of "two".
  expect(kept()).toBe(1);
  service.store.of(addresses).remove(Number(first[1]?.data));
  // A form may keep its attempt for good, so it must never be refused for its age.
  expect(await send('one')).toMatchObject([{ code: 409, data: { stored: null } }, first[1]]);
  expect(service.store.of(addresses).where({ phone: 'one' })).toEqual([]);
});
