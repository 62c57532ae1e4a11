import { beforeEach, expect, it } from 'vitest';
import { askingAs } from './asking';
import { calls } from './call';
import { kind, type Stored } from './records';
import { createService, type Service } from './service';

const [student, teacher, administrator] = ['13800000001', '13800000002', '13800000003'];
const otherStudent = '13800000101';
const userOpenid = 'qrv100001';

let service: Service;
beforeEach(() => {
  service = createService();
  return () => service.close();
});

it.each([teacher, administrator])("keeps a student's notices from the member of staff %s", async (phone) => {
  const reply = await askingAs(service, phone)('GET /system/api/system/msgCenter/pageItems/1/10', {
    userOpenid,
  });
  expect(reply.code).toBe(403);
});

const diaries = kind<Stored & { userOpenid: string }>('diary', () => [{ id: 1, userOpenid }]);

const family = calls({
  'GET /owner': (call) => call.owner('userOpenid', 'userData'),
  'GET /owned': (call) => call.owned(diaries, 'id', 'userData', 'studyData'),
  'GET /key': (call) => call.staff('jobCheck'),
  'GET /staff': (call) => call.staff(),
});

it.each([
  ['owner', [student, administrator]],
  ['owned', [student, teacher, administrator]],
  ['key', [administrator]],
  ['staff', [teacher, administrator]],
])('admits to /%s only %j', async (path, expected) => {
  const guarded = createService({ families: { './system/diaries.ts': { default: family } } });
  const admitted = [];
  for (const phone of [student, otherStudent, teacher, administrator]) {
    const { code } = await askingAs(guarded, phone)(`GET /system/${path}`, { userOpenid, id: 1 });
    if (code !== 403) admitted.push(phone);
  }
  guarded.close();
  expect(admitted).toEqual(expected);
});
