/*
 * Drives `useKeptForm` through what can interrupt a form: a closed page, a change of account, a
 * lost response, a refused version and a second window. `openWith` mounts an otherwise empty Vue
 * app for each visit to the page, so opening again after `close` shows what was kept in the store.
 * The store gets a new name before each test, and opening another store under the same name plays
 * a second window. The functions passed to `send` and `add` play the service, and their result
 * decides what the form may forget: success settles an attempt, while `NoResponse` leaves it open.
 */
import type { Attempt } from '@/api/attempt';
import { listOf, shape, text } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { changeUser } from '@/api/user';
import { readPhoto } from '@/components/photos/photos';
import { NoResponse } from '@/platform/failure';
import { useTransport } from '@/platform/http';
import { installStore, openStore, storage } from '@/platform/storage';
import { pageContext } from '@/shell';
import { ownedKey } from '@/utils/ownedKey';
import { createApp, defineComponent, nextTick } from 'vue';
import { screen } from '@testing-library/dom';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { useKeptForm, type KeptForm } from './useKeptForm';

/**
 * A field missing from a record reads as empty. That is why tests can pass `{ title: '旧' }` alone
 * and still expect `remark: ''`.
 */
const readNote = shape({ title: text, remark: text });
type Note = ReturnType<typeof readNote>;
const blank = { title: '', remark: '' };

/** Opens the page with the form. `close` is what the way back, a reload and a killed browser have in common. */
function openWith<Fields extends object>(
  read: (value: unknown) => Fields,
  saved?: object,
  repeat?: () => void,
) {
  // The form is created in `setup`, which runs synchronously during `mount`, so the array is
  // filled by the time it is read below.
  const opened: KeptForm<Fields>[] = [];
  const page = defineComponent({
    setup() {
      const form = useKeptForm(['note'], read, saved);
      // Without `repeat`, a form has nothing to call after a lost response, so the other tests see
      // only the writes they start themselves.
      if (repeat) form.repeatWith(repeat);
      opened.push(form);
      return () => undefined;
    },
  });
  const app = createApp(page);
  app.provide(pageContext, { query: {}, visible: true, hooks: new Set<never>() });
  app.mount(document.createElement('div'));
  const [form] = opened;
  if (!form) throw new Error('The page has no form.');
  // Tests close the page in mid-course and the clean-up closes it once more, so a second call must
  // do nothing.
  let isOpen = true;
  function close(): void {
    if (isOpen) app.unmount();
    isOpen = false;
  }
  onTestFinished(close);
  // `close` is added to the form itself. A spread copy would read `hasEdits`, `setAside` and the
  // like just once and show old values from then on.
  return Object.assign(form, { close });
}

const open = (saved?: object, repeat?: () => void) => openWith(readNote, saved, repeat);

/**
 * Leaves unsent text behind, as an earlier visit would. `saved` is the record on which the typing
 * was based.
 */
function typeAndClose(saved: object | undefined, typed: Partial<Note>): void {
  const form = open(saved);
  Object.assign(form.fields, typed);
  form.close();
}

/**
 * A function, so that the rejection arises only when a write is under way. A shared rejected
 * promise would be reported as unhandled before its first use.
 */
const lost = () => Promise.reject(new NoResponse('lost'));

/**
 * Kept outside `beforeEach` so that a test can open the same store again as another window.
 */
let storeName = '';

beforeEach(async () => {
  storeName = crypto.randomUUID();
  installStore(await openStore(storeName));
  storage.set('user', '{"userOpenid":"u1"}');
});

// The text is bound to the account: u2 sees blank fields, and u1 finds its own text on returning.
// Both a successful `send` and `discard` must also empty the store, which the freshly opened forms
// show.
it('keeps typed text for its account until it is saved or given up', async () => {
  typeAndClose(undefined, { title: '一' });
  storage.set('user', '{"userOpenid":"u2"}');
  expect(open().fields).toEqual(blank);
  storage.set('user', '{"userOpenid":"u1"}');

  const form = open();
  expect([form.fields, form.hasEdits]).toEqual([{ title: '一', remark: '' }, true]);
  await form.send(() => Promise.resolve());
  expect([form.hasEdits, open().fields]).toEqual([false, blank]);

  typeAndClose(undefined, { title: '二' });
  open().discard();
  expect(open().fields).toEqual(blank);
});

it('hands the text of a guest to the account that signs in, and keeps that of each account apart', async () => {
  storage.remove('user');
  typeAndClose(undefined, { title: '客' });
  storage.set('user', '{"userOpenid":"u1"}');
  const form = open();
  expect(form.fields.title).toBe('客');
  // The account changes while the page stays open. The form reacts in a watcher, so its fields are
  // read only after the next tick.
  changeUser('u1', { userOpenid: 'u2' });
  await nextTick();
  expect(form.fields).toEqual(blank);
  form.close();
  storage.set('user', '{"userOpenid":"u1"}');
  expect(open().fields.title).toBe('客');
});

// The two texts are merged field by field. The account's own title wins and the guest's waits in
// `setAside`, while the guest's remark fills the field that the account had left empty. After that
// the text belongs to u1, so u2 finds nothing.
it("offers a guest's text beside the account's own, and leaves it to no other account", () => {
  typeAndClose(undefined, { title: '一' });
  storage.remove('user');
  typeAndClose(undefined, { title: '客', remark: '言' });
  storage.set('user', '{"userOpenid":"u1"}');
  expect(open()).toMatchObject({ fields: { title: '一', remark: '言' }, setAside: { title: '客' } });
  storage.set('user', '{"userOpenid":"u2"}');
  expect(open()).toMatchObject({ fields: blank, setAside: {} });
});

// After the save only the remark is new, yet the next visit starts from a blank record. The saved
// title therefore has to be kept along with the remark, or it would be missing beside it.
it('takes up a new form that was changed after it had been saved', async () => {
  const form = open();
  form.fields.title = '一';
  await form.send(() => Promise.resolve());
  form.fields.remark = '二';
  form.close();
  expect(open()).toMatchObject({ fields: { title: '一', remark: '二' }, setAside: {} });
});

// Each visit starts from the same saved record and changes one field. The second one must add to
// the kept edits instead of replacing them, or the title would be lost when the photo is stored.
it('keeps what is added to a list after an earlier visit has changed another field', () => {
  const read = shape({ title: text, photos: listOf(text) });
  for (const change of [
    (fields: ReturnType<typeof read>) => (fields.title = '一'),
    (fields: ReturnType<typeof read>) => fields.photos.push('photo.jpg'),
  ]) {
    const form = openWith(read, { title: '旧' });
    change(form.fields);
    form.close();
  }
  expect(openWith(read, { title: '旧' }).fields).toEqual({ title: '一', photos: ['photo.jpg'] });
});

// A three-way comparison per field, with '旧' as the base and '新' as the typed text. If the record
// still holds '旧', the typed text goes into the field. If it holds '他', both sides have changed
// it: the record's value is shown and '新' is set aside.
it.each([
  { other: 'nothing', now: { title: '旧', remark: '' }, fields: { title: '新', remark: '' }, setAside: {} },
  {
    other: 'another field',
    now: { title: '旧', remark: '他' },
    fields: { title: '新', remark: '他' },
    setAside: {},
  },
  {
    other: 'the same field',
    now: { title: '他', remark: '' },
    fields: { title: '他', remark: '' },
    setAside: { title: '新' },
  },
])('lays kept text over a record in which others have changed $other', ({ now, fields, setAside }) => {
  typeAndClose({ title: '旧', remark: '' }, { title: '新' });
  const form = open(now);
  expect([form.fields, form.setAside]).toEqual([fields, setAside]);
  form.close();
  // Opening the form a second time must not use up the text that waits.
  const again = open(now);
  expect(again.setAside).toEqual(setAside);
  // `exchange` swaps the field with the waiting text, so doing it twice restores the start. Where
  // nothing waits, the title is '新' already and neither call changes it.
  again.exchange();
  expect(again.fields.title).toBe('新');
  again.exchange();
  expect([again.fields.title, again.setAside]).toEqual([fields.title, setAside]);
});

// The exchange is itself kept: after reopening, '新' is still in the field and '他' waits in its
// place.
it('lets the newer text wait where the restored one has waited', () => {
  typeAndClose({ title: '旧' }, { title: '新' });
  const form = open({ title: '他' });
  form.exchange();
  form.close();
  expect(open({ title: '他' })).toMatchObject({ fields: { title: '新' }, setAside: { title: '他' } });
});

// Four sends use three ids. The lost one and the one after the reload share the first id, although
// the words have changed from '一' to '一二'. The refusal that names a stored record settles that
// attempt, so the third send gets a new id, and its success gives the fourth another.
it('stays one attempt until its outcome is known, also with other words and after a reload', async () => {
  const ids: string[] = [];
  const send = (form: KeptForm<Note>, reply: () => Promise<unknown>) =>
    form
      .send(({ sessionId }) => {
        ids.push(sessionId);
        return reply();
      })
      .catch(() => undefined);
  const first = open();
  first.fields.title = '一';
  await send(first, lost);
  first.close();

  const second = open();
  second.fields.title = '一二';
  const stored = new Refusal('已经提交成功', { code: 409, data: { stored: 7 } });
  expect(second.isMaybeStored).toBe(true);
  await send(second, () => Promise.reject(stored));
  expect([new Set(ids).size, second.fields.title, second.isMaybeStored]).toEqual([1, '一二', false]);
  await send(second, () => Promise.resolve());
  await send(second, () => Promise.resolve());
  expect(new Set(ids).size).toBe(3);
});

// The first two writes are lost. Repeating '一' is no correction, because the service may hold just
// these words. '一二' differs from what may be stored, so it is sent with `corrects`. That write
// succeeds, and '三' starts a new record with `corrects` false again.
it('corrects only other words that may be stored, so that a try which arrives late undoes nothing', async () => {
  const tries: boolean[] = [];
  function write({ corrects }: Attempt): Promise<void> {
    tries.push(corrects);
    return tries.length < 3 ? lost() : Promise.resolve();
  }
  const form = open();
  for (const title of ['一', '一', '一二', '三']) {
    form.fields.title = title;
    await form.send(write).catch(() => undefined);
  }
  expect(tries).toEqual([false, false, true, false]);
});

describe('a form for one record after the other', () => {
  /** The service as far as the form knows it: the records by the ids of their attempts. */
  function openShelf() {
    // One entry per attempt id: the same words under a known id are accepted again without a
    // second record, and other words are refused unless they are meant as a correction.
    const records = new Map<string, string>();
    const isLost = { value: false };
    function write({ sessionId, corrects, title }: Note & Attempt): Promise<void> {
      const words = records.get(sessionId) ?? title;
      if (!corrects && words !== title)
        return Promise.reject(new Refusal('已经提交成功', { code: 409, data: { stored: 7, words } }));
      // The record is stored before the response is lost. This is the case in which the form
      // cannot know the outcome and the service can.
      records.set(sessionId, title);
      return isLost.value ? lost() : Promise.resolve();
    }
    return { records, isLost, write, titles: () => [...records.values()] };
  }

  // '甲' is stored but its response is lost, so '乙' goes out under the same id and is refused with
  // the stored words. "另外新增" ends the attempt, and '乙' gets an id and a record of its own. "修改上一条"
  // keeps the id, and '乙' replaces '甲'.
  it.each([
    { answer: '另外新增', titles: ['甲', '乙'] },
    { answer: '修改上一条', titles: ['乙'] },
  ])('asks what follows a record without a response, and takes "$answer"', async ({ answer, titles }) => {
    const shelf = openShelf();
    const form = open();
    form.fields.title = '甲';
    shelf.isLost.value = true;
    await form.add(shelf.write).catch(() => undefined);
    form.close();

    const next = open();
    next.fields.title = '乙';
    shelf.isLost.value = false;
    // Not awaited yet: the write finishes only after the question has been answered below.
    const sending = next.add(shelf.write);
    await screen.findByText(/上一条：“甲”/);
    (await screen.findByText(answer)).click();
    await sending;
    expect(shelf.titles()).toEqual(titles);
    // The answer has settled the earlier record, so the next one is added without a question,
    // whichever answer was given.
    next.fields.title = '丙';
    await next.add(shelf.write);
    expect(shelf.titles()).toEqual([...titles, '丙']);
  });

  it('asks also about what was typed while the record was being stored', async () => {
    const shelf = openShelf();
    const form = open();
    Object.assign(form.fields, { title: '甲', remark: '备注' });
    // '甲' is already on its way when the title becomes '乙'. The new words may correct the stored
    // record or begin another one, so `clear` leaves the untouched remark in place too, and the
    // next `add` has to ask.
    await form.add((sent) => {
      form.fields.title = '乙';
      return shelf.write(sent);
    });
    form.clear();
    expect(form.fields).toEqual({ title: '乙', remark: '备注' });
    const sending = form.add(shelf.write);
    (await screen.findByText('修改上一条')).click();
    await sending;
    expect(shelf.titles()).toEqual(['乙']);
  });

  // The first write never reaches the shelf. Its id is unknown there, so '乙' is stored at once,
  // and '甲' must not turn up as a record.
  it('sends only what stands in the fields, and asks nothing if the earlier words have not arrived', async () => {
    const shelf = openShelf();
    const form = open();
    form.fields.title = '甲';
    await form.add(lost).catch(() => undefined);
    form.fields.title = '乙';
    await form.add(shelf.write);
    expect(shelf.titles()).toEqual(['乙']);
  });

  // `submit` only counts calls and sends nothing, so the outcome stays unknown and the repeating
  // goes on. The first try comes after 1000 ms, hence the 1500, and the pause then grows to 10,000
  // ms.
  it('sends a record without a response again by itself, as soon as the service can be reached', async () => {
    vi.useFakeTimers();
    storage.set('token', 't');
    const line = { isDead: false };
    useTransport(() =>
      line.isDead ? Promise.reject(new Error('dead')) : Promise.resolve(Response.json({ code: 200 })),
    );
    const submit = vi.fn();
    const form = open(undefined, submit);
    form.fields.title = '甲';
    await form.add(lost).catch(() => undefined);
    await vi.advanceTimersByTimeAsync(1500);
    expect(submit).toHaveBeenCalledTimes(1);
    line.isDead = true;
    // The try after 10,000 ms falls within this minute, but the service cannot be reached and
    // `submit` is not called. The next one would be 100,000 ms later.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(submit).toHaveBeenCalledTimes(1);
    line.isDead = false;
    // The return of the network triggers a try at once, without waiting for the long pause.
    window.dispatchEvent(new Event('online'));
    await vi.advanceTimersByTimeAsync(0);
    expect(submit).toHaveBeenCalledTimes(2);
    form.close();

    // The new page finds the unanswered attempt in the store and begins again with the short
    // pause. Changing the words then ends the repeating, because the student is at work on the
    // form again.
    const next = open(undefined, submit);
    await vi.advanceTimersByTimeAsync(1500);
    expect(submit).toHaveBeenCalledTimes(3);
    next.fields.title = '甲，改';
    await vi.advanceTimersByTimeAsync(60_000);
    expect(submit).toHaveBeenCalledTimes(3);
    vi.useRealTimers();
  });
});

// The record has changed from '旧' to '新', which looks like somebody else's edit. As '新' is what
// the form had sent, it becomes the new base, and '更新' stays in the field without a conflict.
it('recognizes its own text in a record whose save was not confirmed', async () => {
  const form = open({ title: '旧' });
  form.fields.title = '新';
  await form.send(lost).catch(() => undefined);
  form.fields.title = '更新';
  form.close();
  expect(open({ title: '新' })).toMatchObject({ fields: { title: '更新' }, setAside: {} });
});

it('no longer offers a text that the record has shown, once somebody else has replaced it', async () => {
  const form = open({ title: '旧' });
  form.fields.title = '新';
  await form.send(lost).catch(() => undefined);
  form.close();
  // This visit sees '新' in the record, which proves that the save arrived. '新' is no unsaved text
  // from then on, so it does not wait beside '她' afterwards.
  open({ title: '新' }).close();
  expect(open({ title: '她' })).toMatchObject({ fields: { title: '她' }, setAside: {} });
});

it('repeats a save on the newest version, and stops when both sides have changed the same field', async () => {
  const form = open({ title: '旧', version: 'v1' });
  form.fields.title = '新';
  const sent: unknown[] = [];
  // Refuses the first write since `sent` was last emptied and reports `current` as the newest
  // record. Later writes succeed.
  const refuseFirst = (current: object) => (fields: object) => {
    sent.push(fields);
    const isOutdated = sent.length === 1;
    return isOutdated
      ? Promise.reject(new Refusal('已修改', { code: 409, data: { current } }))
      : Promise.resolve();
  };
  // Only the remark was changed elsewhere, so the form merges it, takes over version v2 and sends
  // again without involving the caller.
  await form.send(refuseFirst({ title: '旧', remark: '他', version: 'v2' }));
  expect(sent).toMatchObject([
    { title: '新', remark: '', version: 'v1' },
    { title: '新', remark: '他', version: 'v2' },
  ]);

  sent.length = 0;
  // The base is '新' by now, and both sides have replaced it. A repeat would overwrite '她', so the
  // refusal is passed on after a single write, and '我' is set aside.
  form.fields.title = '我';
  await expect(form.send(refuseFirst({ title: '她', remark: '他', version: 'v3' }))).rejects.toThrow(
    '已修改',
  );
  expect([sent.length, form.fields.title, form.setAside]).toEqual([1, '她', { title: '我' }]);
});

it('leaves in its field what is typed while a save whose response was lost is repeated', async () => {
  const form = open({ title: '旧', version: 'v1' });
  form.fields.title = '新';
  await form.send(lost).catch(() => undefined);
  const sent: string[] = [];
  await form.send(({ title }) => {
    sent.push(title);
    form.fields.title = '新的';
    // The lost save had arrived after all: the record already holds '新' under v2, so v1 is
    // refused. The repeat must send '新' again, not '新的', which was typed since and still counts as
    // unsaved.
    const current = { title: '新', version: 'v2' };
    return sent.length > 1
      ? Promise.resolve()
      : Promise.reject(new Refusal('已修改', { code: 409, data: { current } }));
  });
  expect(sent).toEqual(['新', '新']);
  expect(form).toMatchObject({ fields: { title: '新的' }, setAside: {} });
});

it.each([
  { form: 'a new record', saved: undefined, left: '' },
  { form: 'a changed record', saved: { title: '旧' }, left: '一二三四' },
])('shows what another window types into $form, also once that has been saved', async ({ saved, left }) => {
  const key = ownedKey('form', 'u1', ['note']);
  const form = open(saved);
  form.fields.title = '一';
  await vi.waitFor(() => expect(storage.get(key)).toBeTruthy());
  // The entry must have reached the shared store before the other window opens it, or that window
  // would start without it.
  await storage.settled();
  const other = await openStore(storeName);
  onTestFinished(() => other.close());
  // Writes the edits as the other window would and waits until the open form shows them. The
  // remark is sent as empty, so a form that adopted the entry as a whole would lose its own
  // remark.
  async function typeThere(title: string): Promise<void> {
    other.set(key, { ...other.get(key), edits: { title, remark: '' } });
    await vi.waitFor(() => expect(form.fields.title).toBe(title));
  }
  await typeThere('一二');
  // Both windows change the form at the same moment, one the title and the other the remark.
  // Neither change may displace the other, in the open form or in the store.
  const typing = typeThere('一二三');
  form.fields.remark = '备注';
  await typing;
  expect(form.fields.remark).toBe('备注');
  await vi.waitFor(() => expect(JSON.stringify(storage.get(key))).toContain('备注'));
  expect(open(saved).fields).toEqual({ title: '一二三', remark: '备注' });

  await storage.settled();
  const stored = { title: '一二三', remark: '备注' };
  const sent = { title: '一二三四', remark: '备注' };
  // `bases` lists the states that the record may have. With the sent words beside the stored ones,
  // the other window's write has an unknown outcome, and this form must show that as well.
  other.set(key, { ...other.get(key), edits: sent, bases: [stored, sent] });
  await vi.waitFor(() => expect(form.isMaybeStored).toBe(true));
  expect(form).toMatchObject({ fields: sent, setAside: {} });
  // The other window reports the save by leaving the sent words as the only base, and then removes
  // the entry. A new record leaves an empty form, while a changed one keeps the saved title. The
  // second round checks that this also holds when '删去' was typed just before.
  for (const change of [() => undefined, () => typeThere('删去')]) {
    await change();
    other.set(key, { edits: sent, bases: [sent] });
    other.remove(key);
    await vi.waitFor(() => expect(form.hasEdits).toBe(false));
    expect(form.fields.title).toBe(left);
  }
});

/** Opens the form in a second window. `use` chooses the window in which the next steps happen. */
async function openInTwoWindows(saved: object, repeat?: () => void) {
  // `storage` is shared by the whole module, so a window is played by the store installed beneath
  // it. A test has to call `use` before it acts in the other window.
  const stores = { first: await openStore(storeName), second: await openStore(storeName) };
  onTestFinished(() => Promise.all([stores.first.close(), stores.second.close()]).then(() => undefined));
  const use = (name: keyof typeof stores) => installStore(stores[name]);
  use('second');
  // Only the second window gets `repeat`, so a call of it shows that this window has taken over
  // the sending.
  const second = open(saved, repeat);
  use('first');
  return { first: open(saved), second, use };
}

it.each([
  { end: 'sent', title: '新', finish: (form: KeptForm<Note>): unknown => form.send(() => Promise.resolve()) },
  { end: 'saved in a way of its own', title: '新', finish: (form: KeptForm<Note>) => form.markSaved() },
  { end: 'given up', title: '旧', finish: (form: KeptForm<Note>) => form.discard() },
])('shows "$title" when another window has typed and $end before this one hears of it', async (test) => {
  const { first, second, use } = await openInTwoWindows({ title: '旧' });
  const { sessionId } = second;
  first.fields.title = '新';
  await test.finish(first);
  use('second');
  // The new id is the sign that this window has heard of the end. Checking earlier could pass or
  // fail on the old state.
  await vi.waitFor(() => expect(second.sessionId).not.toBe(sessionId));
  expect(second).toMatchObject({ fields: { title: test.title }, hasEdits: false, isMaybeStored: false });
});

it('leaves a save to the window that sends it, until that one has ended', async () => {
  // Only the timeouts are faked, so the other clocks and the events between the two stores keep
  // running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  let last = Promise.resolve();
  // A single queue in place of the browser's Web Locks: each piece of work starts when the one
  // before has ended, whatever name is asked for. The property is configurable so that the
  // clean-up can delete it.
  const request = (_: string, __: object, work: () => Promise<void>) => (last = last.then(work));
  Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'locks'));
  useTransport(() => Promise.resolve(Response.json({ code: 200 })));
  storage.set('token', 't');
  await storage.settled();

  const submit = vi.fn();
  const { first, second, use } = await openInTwoWindows({ title: '旧' }, submit);
  first.fields.title = '新';
  // Gets its real value once the write starts. Until it is called, the first window keeps the save
  // open and with it its turn.
  let lose: (reason: NoResponse) => void = () => undefined;
  const sending = first.send(() => new Promise((_, reject) => (lose = reject))).catch(() => undefined);
  use('second');
  await vi.waitFor(() => expect(second.isMaybeStored).toBe(true));
  // The second window's try begins after the first pause and then waits for its turn, so even a
  // minute brings no call. Once the response is lost and the turn is free, that same try goes on
  // to `submit`.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(submit).not.toHaveBeenCalled();

  lose(new NoResponse('lost'));
  await sending;
  await vi.waitFor(() => expect(submit).toHaveBeenCalledOnce());
  // A repeat from the second window thus counts as the same attempt and cannot store the change
  // twice.
  expect(second.sessionId).toBe(first.sessionId);
});

it('goes on with an upload while the student types in another window', async () => {
  const key = ownedKey('form', 'u1', ['note']);
  const form = openWith(shape({ title: text, photos: listOf(readPhoto) }));
  form.fields.photos.push({ id: 'p', path: 'p.jpg', url: '', status: 'uploading' });
  await vi.waitFor(() => expect(storage.get(key)).toBeTruthy());
  await storage.settled();
  const other = await openStore(storeName);
  onTestFinished(() => other.close());
  const photos = [{ id: 'p', path: 'p.jpg', url: '', status: 'error' }];
  // The other window's entry carries a new title and calls the photo failed. The title is adopted,
  // but the upload runs on this page, so its own status for photo 'p' has to stand.
  other.set(key, { ...other.get(key), edits: { title: '一', photos } });
  await vi.waitFor(() => expect(form.fields.title).toBe('一'));
  expect(form.fields.photos).toMatchObject([{ status: 'uploading' }]);
});

describe('a form that was left during its write, and opened again', () => {
  /** Sends "甲", types on and closes the page. `end` is the response. */
  function sendAndClose(saved?: object, typedOn = '甲') {
    const sent: string[] = [];
    let end: (response?: Promise<never>) => void = () => undefined;
    // The first write waits for `end`, and further ones succeed at once. `end` may be given a
    // rejected promise, which the response adopts, so one function serves for success and refusal.
    const response = new Promise<void>((resolve) => (end = resolve));
    const form = open(saved);
    form.fields.title = '甲';
    const sending = form.send(({ title }) => {
      sent.push(title);
      return sent.length === 1 ? response : Promise.resolve();
    });
    form.fields.title = typedOn;
    form.close();
    return { sent, end, sending };
  }

  // The write belongs to the closed page, yet its refusal leads to a repeat on v2. That repeat
  // sends '甲' again and not '甲乙', and the open form takes over the remark '他' while its own title
  // stays unsaved.
  it('sends on the newest version only what had been sent, and keeps what was typed since', async () => {
    const { sent, end, sending } = sendAndClose({ title: '旧', version: 'v1' });
    const form = open({ title: '旧', version: 'v1' });
    form.fields.title = '甲乙';
    const current = { title: '旧', remark: '他', version: 'v2' };
    end(Promise.reject(new Refusal('已修改', { code: 409, data: { current } })));
    await sending;
    expect(sent).toEqual(['甲', '甲']);
    expect(form).toMatchObject({ fields: { title: '甲乙', remark: '他' }, hasEdits: true, setAside: {} });
  });

  it.each([
    { order: 'first', page: 'left' },
    { order: 'last', page: 'left' },
    { order: 'last', page: 'open' },
  ])('stores her newer words from a page that was $page when the older save arrives $order', async (test) => {
    // Each accepted write lengthens the version, v1 to v1+, so the one of the two saves that
    // arrives second is refused as outdated.
    let stored = { title: '旧', version: 'v1' };
    function write({ title, version }: { title: string; version: string }): Promise<void> {
      if (version !== stored.version)
        return Promise.reject(new Refusal('已修改', { code: 409, data: { current: stored } }));
      stored = { title, version: `${version}+` };
      return Promise.resolve();
    }
    const saved = stored;
    let arrive = () => {};
    const way = new Promise<void>((resolve) => (arrive = resolve));
    const older = open(saved);
    older.fields.title = '甲';
    // `way` holds the older save back until `arrive` is called, which sets the order of arrival.
    // In the order "first", the newer save waits for the older one. It is then refused, recognizes
    // '甲' as her own text and is repeated with '乙'. In the order "last", the older save must give
    // way instead of putting '甲' over '乙'.
    const sending = older.send((sent) => way.then(() => write(sent)));
    older.close();

    const newer = open(saved);
    newer.fields.title = '乙';
    const sendingNewer = newer.send((sent) =>
      test.order === 'first' ? sending.then(() => write(sent)) : write(sent),
    );
    if (test.page === 'left') newer.close();
    if (test.order === 'last') await sendingNewer;
    arrive();
    await Promise.all([sending, sendingNewer]);
    expect(stored.title).toBe('乙');
    expect(open(stored)).toMatchObject({ fields: { title: '乙' }, setAside: {} });
  });

  it('has nothing to give up until something else is typed', () => {
    sendAndClose();
    const form = open();
    // '甲' has been sent, though its outcome is open, so it does not count as an edit that could be
    // given up.
    expect(form.hasEdits).toBe(false);
    form.fields.title = '甲乙';
    expect(form.hasEdits).toBe(true);
  });

  it('adds no second record when the same words are sent again', async () => {
    const { end, sending } = sendAndClose();
    const form = open();
    const { sessionId } = form;
    end();
    await sending;
    // The open page still shows '甲' after the success and keeps the id. Sending the same words
    // again therefore repeats the stored attempt. Only the next visit starts blank.
    expect([form.fields.title, form.hasEdits, form.sessionId]).toEqual(['甲', false, sessionId]);
    form.close();
    expect(open().fields).toEqual(blank);
  });

  it('takes the outcome for no other account', async () => {
    const { end, sending } = sendAndClose();
    const form = open();
    // The account changes while the write of u1 is pending. Its success must not empty the form of
    // u2, and u1 later finds '甲' still marked as possibly stored.
    changeUser('u1', { userOpenid: 'u2' });
    await nextTick();
    form.fields.title = '她';
    end();
    await sending;
    form.close();
    expect(open().fields.title).toBe('她');
    storage.set('user', '{"userOpenid":"u1"}');
    expect(open()).toMatchObject({ fields: { title: '甲' }, isMaybeStored: true });
  });

  // The second write ends after '甲乙丙' was typed. Its success concerns older words only and must
  // not remove the newer text from the store.
  it('keeps what was typed last when two writes were left', async () => {
    const first = sendAndClose();
    const second = sendAndClose(undefined, '甲乙');
    first.end();
    await first.sending;
    typeAndClose(undefined, { title: '甲乙丙' });
    second.end();
    await second.sending;
    expect(open().fields.title).toBe('甲乙丙');
  });

  it('is not emptied by the page that was left', () => {
    const left = open();
    left.fields.title = '甲';
    left.close();
    typeAndClose(undefined, { title: '甲乙' });
    // The closed page still has its form object, but the kept text has since been changed by a
    // later visit and is no longer its to discard.
    left.discard();
    expect(open().fields.title).toBe('甲乙');
  });

  it('keeps what another window has typed on', async () => {
    const { end, sending } = sendAndClose();
    await storage.settled();
    const other = await openStore(storeName);
    const key = ownedKey('form', 'u1', ['note']);
    other.set(key, { ...other.get(key), edits: { title: '甲乙', remark: '' } });
    // This window must have received the other's text before the write ends, since the success is
    // to be compared with the newer entry.
    await vi.waitFor(() => expect(JSON.stringify(storage.get(key))).toContain('甲乙'));
    end();
    await sending;
    expect(open().fields.title).toBe('甲乙');
    await other.close();
  });
});

it('empties itself for the next record, except for what was typed after sending', async () => {
  const form = open();
  Object.assign(form.fields, { title: '一', remark: '备注' });
  await form.send(() => {
    // Typed after '一' was handed over, so `clear` must leave it, while the remark went out with
    // the record and is emptied.
    form.fields.title = '一，还有';
    return Promise.resolve();
  });
  form.clear();
  expect(form.fields).toEqual({ title: '一，还有', remark: '' });
});
