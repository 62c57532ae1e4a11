import { describe, expect, it, vi } from 'vitest';
import { accounts } from './accounts';
import { asking } from './asking';
import { Call } from './call';
import { kind, RecordStore, type Stored } from './records';
import { createService } from './service';
import { SmsCodes } from './smsCodes';

interface Note extends Stored {
  text: string;
  done: boolean;
}

const notes = kind<Note>('note', () => [{ id: 5, text: 'sample', done: true }]);
const now = new Date('2026-03-09T08:00:00+08:00');

describe('records', () => {
  it('are found by their values, the newest first, and ids never come back', () => {
    const kept = new RecordStore(':memory:', () => now).of(notes);
    const { id } = kept.add({ text: 'new', done: false });
    expect(kept.where().map(({ text }) => text)).toEqual(['new', 'sample']);
    expect(kept.find({ done: true })).toMatchObject({ id: 5, text: 'sample' });
    kept.remove(id);
    expect(kept.add({ text: 'newer', done: false }).id).toBe(id + 1);
  });

  it('stay as they were when the work fails', () => {
    const store = new RecordStore(':memory:', () => now);
    const work = () => {
      store.of(notes).add({ text: 'half', done: false });
      throw new Error('stop');
    };
    expect(() => store.whole(work)).toThrow('stop');
    expect(store.of(notes).where()).toHaveLength(1);
  });
});

it('does a repeated submission once, for each account', () => {
  const store = new RecordStore(':memory:', () => now);
  const handIn = (phonenumber: string) => {
    const caller = store.of(accounts).find({ phonenumber });
    const around = { store, now, smsCodes: new SmsCodes(() => {}) };
    const call = new Call({ path: {}, query: {}, body: {} }, caller, around);
    return call.once('session-1', () => call.records(notes).add({ text: phonenumber, done: true }));
  };
  const first = handIn('13800000001');
  expect(handIn('13800000001')).toEqual(first);
  expect(handIn('13800000002')).not.toEqual(first);
  expect(store.of(notes).where()).toHaveLength(3);
});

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
  expect(join('13800000001', 'qrv100002').line).toBeUndefined();
  const message = { fromOpenid: 'qrv100003', toOpenid: 'qrv100002', type: 1, content: '老师好' };
  student.line?.hear(JSON.stringify({ content: 'chatHeartBeat' }));
  student.line?.hear('no message');
  student.line?.hear(JSON.stringify(message));
  expect(student.heard).toEqual(['chatHeartBeat']);
  expect(teacher.heard.map((text) => JSON.parse(text) as unknown)).toEqual([
    expect.objectContaining({ content: '老师好', fromOpenid: 'qrv100001', isRead: 1 }),
  ]);
});

it('keeps phones, passwords and codes out of the log of a failure', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const service = createService();
  service.close();
  const path = 'GET /system/user/code/resetPwd/13800000001/246810/secret';
  expect(await asking(service)(path)).toMatchObject({ code: 500, data: null });
  expect(log.mock.calls.flat().map(String).join(' ')).not.toMatch(/138|2468|secret/);
  expect(log).toHaveBeenCalledOnce();
});
