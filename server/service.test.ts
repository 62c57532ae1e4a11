/*
 * Checks the record store alone and then the whole service through its requests and sockets. The
 * store tests use databases in memory, or temporary files where two stores or processes must meet
 * in the same data. The service tests pass in small handler families where they need a handler of
 * their own, and otherwise use the discovered ones. Many expected ids and counts rest on the
 * single sample note, which is there before a test adds anything.
 */
import Database from 'libsql';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { asking, askingAs } from './asking';
import { calls } from './call';
import { kind, RecordStore, type Stored } from './records';
import { createService } from './service';
import { hearing } from './sockets';

interface Note extends Stored {
  text: string;
  done: boolean;
}

/**
 * The sample has id 5, so the first note that a test adds gets id 6.
 */
const notes = kind<Note>('note', () => [{ id: 5, text: 'sample', done: true }]);
/**
 * Fixes the clock of the stores that are opened directly. The services below are created without
 * it and run on the real time.
 */
const now = new Date('2026-03-09T08:00:00+08:00');

describe('records', () => {
  it('are found by their values, the newest first, and ids never come back', () => {
    const kept = new RecordStore(':memory:', () => now).of(notes);
    const { id } = kept.add({ text: 'new', done: false });
    expect(kept.where().map(({ text }) => text)).toEqual(['new', 'sample']);
    expect(kept.find({ done: true })).toMatchObject({ id: 5, text: 'sample' });
    // The removed note had the highest id. Its successor must still get the next number, not the
    // one that came free.
    kept.remove(id);
    expect(kept.add({ text: 'newer', done: false }).id).toBe(id + 1);
  });

  it('stay as they were when the work fails', () => {
    const store = new RecordStore(':memory:', () => now);
    const work = () => {
      store.of(notes).add({ text: 'half', done: false });
      throw new Error('stop');
    };
    // The error must come out of `transaction` unchanged. The one note left is the sample,
    // although its kind was first used inside the work that failed.
    expect(() => store.transaction(work)).toThrow('stop');
    expect(store.of(notes).where()).toHaveLength(1);
  });
});

describe('a data file', () => {
  function newFile() {
    const folder = mkdtempSync(join(tmpdir(), 'quorvi-'));
    // Runs after a failed test too, so no folder stays behind.
    onTestFinished(() => rmSync(folder, { recursive: true }));
    return join(folder, 'quorvi.db');
  }

  it('of an earlier version gets the samples of a later kind, which may follow from its records', () => {
    const file = newFile();
    const earlier = new RecordStore(file, () => now);
    earlier.of(notes).add({ text: 'own', done: false });
    earlier.close();
    // The samples of this kind are computed from the notes in the store. The sample note is done,
    // so only 'own' passes the filter.
    const open = kind<Note>('openNote', (_, store) => store.of(notes).where({ done: false }));
    const later = new RecordStore(file, () => now);
    expect(later.of(open).where()).toMatchObject([{ text: 'own' }]);
    later.close();
  });

  it('is refused when its samples are those of another build', () => {
    const file = newFile();
    const store = new RecordStore(file, () => now);
    store.of(notes);
    store.check();
    store.close();
    const database = new Database(file);
    // Overwrites the version number that SQLite keeps in the file itself, which no store method is
    // used for here.
    database.exec('pragma user_version = 0');
    database.close();
    expect(() => new RecordStore(file, () => now).check()).toThrow('another build');
  });

  it('is waited for while another service writes to it', async () => {
    const file = newFile();
    const store = new RecordStore(file, () => now);
    store.of(notes);
    // Runs in a process of its own. `begin immediate` takes the write lock at once, and the commit
    // comes 200 ms later.
    const writing = `
      const database = new (require('libsql'))(process.argv[1]);
      database.exec("begin immediate; insert into note (value) values ('{}')");
      console.log('locked');
      setTimeout(() => database.exec('commit'), 200);`;
    // Waits for the word 'locked'. Otherwise this process might write first, and there would be
    // nothing to wait for.
    await once(spawn(process.execPath, ['-e', writing, file]).stdout, 'data');
    // The count is taken before the note is added. It is 2 only if the other process has
    // committed: the sample and its row.
    store.transaction(() =>
      store.of(notes).add({ text: `after ${store.of(notes).where().length}`, done: true }),
    );
    expect(store.of(notes).find({})).toMatchObject({ text: 'after 2' });
    store.close();
  });
});

it('counts a hand-in once for each account, by its session or else by all that it sent', async () => {
  // Returns the id of the note it adds, so a repeated id in the replies shows that nothing new was
  // stored.
  const handIn = calls({
    'POST /:what': (call) => call.once(() => call.records(notes).add({ text: '', done: true }).id),
  });
  // The service takes the root from the part after the first slash, so this key puts the handler
  // under `/exam`.
  const service = createService({ families: { './exam/': { default: handIn } } });
  const [student, other] = [askingAs(service, '13800000001'), askingAs(service, '13800000005')];
  const replies = [
    await student('POST /exam/one', { sessionId: 's', letter: 'A' }),
    await student('POST /exam/one', { sessionId: 's', letter: 'A' }),
    await student('POST /exam/one', { sessionId: 's', letter: 'B' }),
    await other('POST /exam/one', { sessionId: 's', letter: 'A' }),
    await student('POST /exam/one', [{ letter: 'A' }]),
    await student('POST /exam/one', [{ letter: 'A' }]),
    await student('POST /exam/one', [{ letter: 'B' }]),
    await student('POST /exam/another', [{ letter: 'B' }]),
  ];
  // The same session with another letter is rejected and names the stored id 6, while the other
  // account gets 7 for the same session. Without a session, the repeated list keeps 8, but another
  // letter gives 9 and another path 10.
  expect(replies.map(({ data }) => data)).toEqual([6, 6, { rejected: true, stored: 6 }, 7, 8, 8, 9, 10]);
});

it('stands in for other hosts: forms and sockets without a token, replies as they are', async () => {
  const host = {
    default: calls({ 'POST /hear': (call) => ({ result: [call.text('q')] }) }),
    sockets: hearing({ '/v1.0/chat': (call, _, line) => line.send(call.text('key') + call.text('ask')) }),
  };
  const service = createService({ families: { './outside/': host } });
  const reply = await service.request('/outside/hear', {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: 'q=a%2Bb%3D',
  });
  // The form is decoded, and the reply lacks the usual `code` and `data` around it.
  expect(await reply.json()).toEqual({ result: ['a+b='] });
  const send = vi.fn();
  // The token is empty. `1%2B` in the query is decoded to `1+`, and the message adds the 2.
  service.connect('/outside/v1.0/chat?key=1%2B', '', { send, close() {} })?.hear('{"ask":"2"}');
  expect(send).toHaveBeenCalledExactlyOnceWith('1+2');
});

it.each(['application/json', 'multipart/form-data; boundary=x'])(
  'refuses a broken body: %s',
  async (type) => {
    const sent = { method: 'POST', headers: { 'Content-Type': type }, body: '{"half' };
    const reply = await createService().request('/system/user/login', sent);
    expect(await reply.json()).toMatchObject({ code: 400, msg: '请求格式有误' });
  },
);

it('carries chat messages to the other party, and lets nobody speak for another', () => {
  const service = createService();
  const join = (phone: string, address: string) => {
    const heard: string[] = [];
    const { token } = service.signIn(phone);
    const peer = { send: (text: string) => heard.push(text), close: () => {} };
    return { heard, line: service.connect(`/system/websocket/${address}`, token, peer) };
  };
  const student = join('13800000001', 'qrv100001');
  const teacher = join('13800000002', 'qrv100002');
  // An account can't open the socket of another.
  expect(join('13800000001', 'qrv100002').line).toBeUndefined();
  const message = {
    sessionIds: 'chat-2',
    fromOpenid: 'qrv100003',
    type: 1,
    content: '老师好',
    createTimer: 1,
  };
  student.line?.hear(JSON.stringify({ content: 'chatHeartBeat' }));
  student.line?.hear(JSON.stringify(message));
  // The heartbeat returns to its sender alone, while the chat message reaches both parties as the
  // same text.
  expect(student.heard).toEqual(['chatHeartBeat', ...teacher.heard]);
  // The message claimed to be from qrv100003, but arrives with the id of the account that is
  // connected.
  expect(teacher.heard.map((text) => JSON.parse(text) as unknown)).toEqual([
    expect.objectContaining({ content: '老师好', fromOpenid: 'qrv100001', isRead: 1 }),
  ]);
});

it('keeps phones, passwords and codes out of the log of a failure', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const service = createService();
  // With its store closed, the service fails at the next request that reads a record.
  service.close();
  const path = 'GET /system/user/code/resetPwd/13800000001/246810/secret';
  expect(await asking(service)(path)).toMatchObject({ code: 500, data: null });
  expect(log.mock.calls.flat().map(String).join(' ')).not.toMatch(/138|2468|secret/);
  // Without this, the check above would also pass if nothing were logged.
  expect(log).toHaveBeenCalledOnce();
});
