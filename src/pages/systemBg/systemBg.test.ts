/*
 * Drives the back-office page in a fully opened app and checks where each action ends. A test
 * signs someone in, taps a tool or calls its function, and compares `outcome(app)`, a message or a
 * page path, with what that person should get. Tests that need a particular reply pass an `answer`
 * made by `listen`. The tool lists are also checked as data, against the declared routes and the
 * keys of an administrator.
 */
import { accounts } from '@server/accounts';
import { listen } from '@tests/listen';
import { administrator, openApp, teacher } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';
import { changeUser, readUser } from '@/api/user';
import { keyOfPage } from '@/features/staff/staffPages';
import { routes } from '@/routes';
import { push } from '@/shell';
import { correctingTools, furtherTools, generalTools, jobTools } from './tools';

const at = '/pages/systemBg/systemBg';
const denied = '您没有该功能的权限,请联系管理员处理';
/**
 * Makes a new `Response` for each request, since a body can be read only once. `body` is spread
 * last, so a `code` in it would replace the 200.
 */
const replying = (part: string, body: object) => listen(part, () => Response.json({ code: 200, ...body }));

it.each([
  [teacher, '我的批改', 'pages/systemBg/myCorrect/myCorrect'],
  [teacher, '作业审核', denied],
  [teacher, '简批转让记录', 'pages/systemBg/jobTransferRecord/jobTransferRecord'],
])('answers %s on "%s" with %s', async (signedIn, name, expected) => {
  const app = await openApp({ at, signedIn });
  await app.tap(name);
  expect(outcome(app)).toBe(expected);
});

it('has a declared page for every tool, and its key in the role of an administrator', async () => {
  await openApp({ at, signedIn: administrator });
  const closed = [...generalTools, ...jobTools, ...correctingTools].filter(({ url }) => {
    const key = keyOfPage(url);
    // A tool is listed when its page is undeclared, or when it has a key that the administrator
    // lacks. A page without a key passes, because `openTool` opens it without asking for a right.
    return !routes.some(({ route }) => route === url) || (key && !readUser().appAuth.includes(key));
  });
  expect(closed).toEqual([]);
});

it('works on the keys of an earlier visit when no role comes', async () => {
  const { answer } = replying('role/getById', { data: null });
  const app = await openApp({ at: '/pages/my/my', signedIn: teacher, answer });
  // The teacher's own role does not open 作业审核, as the first table shows. If the tap below
  // succeeds, the key must come from this stored list, which the empty role reply must not wipe.
  changeUser('qrv100002', { appAuth: ['jobCheck'] });
  await push(at);
  await app.settle();
  expect(app.screen.getByText(/权限加载失败/)).toBeTruthy();
  await app.tap('作业审核');
  expect(outcome(app)).toBe('pages/systemBg/checkCorrect/checkCorrect');
});

it.each([
  [null, '您还不是答疑老师,请联系管理员处理'],
  [{ tchName: '周&顾' }, 'pages/AIQue/tchSession/tchSession tch={"tchName":"周&顾"}'],
])('opens the workbench only for a tutor: %j', async (data, expected) => {
  const app = await openApp({ at, signedIn: teacher, ...replying('aiAnswerQueTeacher', { data }) });
  await furtherTools.queAnswer();
  // The workbench first says that it is connected.
  await app.pass(1000);
  expect(outcome(app)).toBe(expected);
});

it.each([
  ['头像更新成功', listen('nothing'), /^\/system\/files\//],
  ['图片上传失败', replying('uploadImg', { name: '' }), /avatar-2/],
  ['头像更新失败', replying('updateById', { data: false }), /avatar-2/],
])('ends a change of the avatar with "%s"', async (words, { answer }, avatar) => {
  const app = await openApp({ at, signedIn: teacher, answer, device: { pictures: 'sample' } });
  await app.tap('编辑');
  expect(outcome(app)).toBe(words);
  expect(readUser().avatar).toMatch(avatar);
  expect(app.service.store.of(accounts).get(2)?.avatar).toMatch(avatar);
  // Storing a new avatar must leave the rest of the user in place, above all the permission keys.
  expect(readUser().appAuth).toContain('jobCorrect');
});
