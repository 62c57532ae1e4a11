/*
 * Checks the wish wall through its two calls, adding as a signed-in student and listing without an
 * account. Each test starts its own service, whose 20 sample wishes are the baseline for the
 * expected lengths.
 */
import { expect, it, onTestFinished } from 'vitest';
import { asking, askingAs } from '../asking';
import { createService } from '../service';

function start() {
  const service = createService();
  onTestFinished(service.close);
  const ask = askingAs(service, '13800000001');
  return {
    add: (sent: object) => ask('POST /system/api/sysUgc/interactiveArea/add', sent),
    list: async () => (await asking(service)('GET /system/api/noToken/interactiveArea/getListByDesc')).data,
  };
}

it("stores a wish once under the account's name, counts people, and lists no account ids", async () => {
  const { add, list } = start();
  // Each emoji takes two UTF-16 units, so this passes only if the limit of 15 counts characters.
  await add({ content: '🎓'.repeat(15) });
  await add({ content: '上岸', nickName: '别人' });
  expect((await add({ content: ' 上岸 ' })).data).toMatchObject({ sendNum: 21 });
  expect(await list()).toHaveLength(22);
  // The comparison covers the whole object, so an account id in it would fail the test.
  expect(await list()).toHaveProperty('0', {
    nickName: '林知夏',
    avatar: '/static/sample/avatar-1.svg',
    content: '上岸',
  });

  // Adds 98 wishes to the two stored above, which makes the 100 that one account may have.
  for (let wish = 2; wish < 100; wish++) await add({ content: `心愿${wish}` });
  expect(await add({ content: '再来一个' })).toMatchObject({ code: 409 });
  // One student never fills the wall.
  expect(await list()).toHaveLength(23);
});

it.each([
  [{ content: '找人代 考' }, { data: { riskLevel: 'high' } }],
  [{ content: '加微信聊' }, { data: { riskLevel: 'medium' } }],
  [{ content: ' ' }, { code: 400 }],
  [{ content: '岸'.repeat(16) }, { code: 400 }],
  [{ content: '上岸', userOpenid: 'qrv100005' }, { code: 403 }],
])('does not store %j', async (sent, reply) => {
  const { add, list } = start();
  expect(await add(sent)).toMatchObject(reply);
  expect(await list()).toHaveLength(20);
});
