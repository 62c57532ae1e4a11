/*
 * Tests lesson downloads from the tap in the classroom to playback and deletion without a network.
 * The simulated server hands out a film in ranges and can hold back all but the first, which
 * freezes tasks at a known progress. The cases then compare the service's task list with the
 * stored task cache, the films on disk and the table of downloaded courses. The service, the
 * storage and the disk are shared between cases, so each one is followed by a cleanup.
 */
import { inRange } from '@server/files/ranges';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { makeReturnable } from '@tests/returnableCourse';
import { within } from '@testing-library/dom';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { changeUser, loginChanged } from '@/api/user';
import * as table from '@/features/lessons/downloads/courseDownList';
import { DownloadService, downloadService } from '@/features/lessons/downloads/downloadService';
import { PlatformFailure } from '@/platform/failure';
import { getAllDownloadInfo, readFilm } from '@/platform/player/download';
import { setDevice } from '@/platform/simulated/device';
import * as sqlite from '@/platform/sqlite';
import { openStore, storage } from '@/platform/storage';
import { push, relaunch } from '@/shell';

/** The content of a film, which is downloaded in three parts. */
const film = Uint8Array.from({ length: 20_000 }, (_, index) => index % 251);
const [first, second, third] = ['整除与余数', '质数与合数', '公约数与公倍数'] as const;
const firstFilm = { type: 0, videoId: 'video-201-0-0-0' } as const;

/** Repeats the check in real time, because the disk does not follow the fake clock. */
const until = (check: () => unknown) => vi.waitFor(check, { interval: 5 });
/**
 * The default is the app's own service; the restart case passes a second instance.
 */
const states = (service = downloadService) =>
  service.tasks.map(({ status, progress }) => `${status} ${progress}`);
const untilStates = (...wanted: string[]) => until(() => expect(states()).toEqual(wanted));
/**
 * Finished tasks leave the cache, so an empty stored list means that every film is complete and
 * recorded.
 */
const untilDone = () => until(() => expect(storage.get('download_tasks_cache')).toBe('[]'));

const studentId = 'qrv100001';
const otherId = 'qrv100002';

// The other account's course list has to go first. While it names a course, the films of that
// course would outlive the student's cleanup.
afterEach(async () => {
  storage.remove(`qrv:downloads:["${otherId}"]`);
  await downloadService.forgetDownloads(studentId);
});

/** The download panel of a classroom. Films stop after their first part until `network.holds` is false. */
async function openPanel(answer?: AppOptions['answer'], records?: AppOptions['records']) {
  // An object, so that a case can change `holds` while `answer` is already in use. `ranges` logs
  // each film request in order.
  const network = { holds: true, ranges: new Array<string>() };
  const app = await openApp({
    at: '/pages/teach/classroomDetail/classroomDetail?id=201',
    signedIn: student,
    records,
    answer(request) {
      const range = request.headers.get('Range');
      // Only film requests carry a Range header; the rest go to the case's own answer, if it has
      // one.
      if (!range) return answer?.(request);
      network.ranges.push(range);
      // The first range is served at once, and later ones get a promise that never settles. A task
      // therefore stops at 41: about 8,200 of the 20,000 bytes.
      const isHeld = network.holds && !range.startsWith('bytes=0-');
      return isHeld ? new Promise(() => {}) : inRange(new Response(film), range);
    },
  });
  await app.tap('下载课程');
  return { app, network };
}

async function download(app: App, ...lessons: string[]) {
  for (const lesson of lessons) {
    // The list of running downloads may cover the lessons after a tap, so it is closed first.
    if (app.screen.queryByLabelText(/^关闭正在下载/)) await app.userBack();
    // Searches only inside the panel, because the page behind it can show the same lesson names.
    within(app.screen.getByLabelText('课程下载')).getByText(lesson).click();
    await app.settle();
  }
}

const act = async ({ screen, settle }: App, label: string) => {
  screen.getByLabelText(label).click();
  await settle();
};

describe('the queue', () => {
  it('runs two at a time, gives a freed place to the next, and lets a resumed one go first', async () => {
    const { app } = await openPanel();
    // The second tap on the third lesson must be refused and add no fourth task.
    await download(app, first, second, third, third);
    expect(outcome(app)).toBe('任务已存在');
    await untilStates('downloading 41', 'downloading 41', 'pending 0');

    // The pause frees one of the two places, and the waiting third lesson takes it.
    await act(app, `暂停：${second}`);
    await untilStates('downloading 41', 'paused 41', 'downloading 41');
    await app.userBack();
    within(app.screen.getByLabelText('课程下载')).getByText('比例与绝对值').click();
    await app.settle();
    await download(app, '比与比例');
    // Both places are taken by the first and third lessons. The resumed one gets in at the cost of
    // the first, which is paused, and the newly added lesson keeps waiting.
    await act(app, `继续：${second}`);
    await untilStates('paused 41', 'downloading 41', 'downloading 41', 'pending 0');

    await act(app, `删除：${first}`);
    expect(states()).toHaveLength(3);
    // Two entries remain on disk, for the second and third lessons; the pending one has stored
    // nothing yet.
    await until(async () => expect(await getAllDownloadInfo()).toHaveLength(2));
  });

  it('goes on after a restart where it was, but not by itself, and stores no token', async () => {
    const { app, network } = await openPanel();
    await download(app, first, second, third);
    await untilStates('downloading 41', 'downloading 41', 'pending 0');
    expect(storage.get('download_tasks_cache')).not.toMatch(/"token"|qrv201k3/);

    // Emptied in place, because the server's answer keeps pushing to this same array.
    network.ranges.length = 0;
    // A fresh instance that reads the stored cache stands for the app after a restart.
    const restarted = new DownloadService();
    restarted.restoreDownloadTasks();
    // Running tasks come back paused with their progress kept, and the waiting one stays pending
    // without being started.
    await until(() => expect(states(restarted)).toEqual(['paused 41', 'paused 41', 'pending 0']));
    expect(network.ranges).toEqual([]);

    network.holds = false;
    restarted.resumeTask(firstFilm.videoId);
    // Resuming the first lesson sets the queue going again, so the pending third is fetched too.
    // The second stays paused, which makes two.
    await until(async () => expect((await table.queryDataList(1, 1)).records[0]?.downNum).toBe(2));
    // Only the third lesson starts from byte 0. A second such request would mean that the first
    // had thrown away its stored part.
    expect(network.ranges.filter((range) => range.startsWith('bytes=0-'))).toHaveLength(1);
    expect([...new Uint8Array(await (await readFilm(firstFilm)).arrayBuffer())]).toEqual([...film]);
  });

  it('asks a buyer who could still return the course before it takes a paid lesson, and once for all of them', async () => {
    const { app } = await openPanel(undefined, makeReturnable);
    within(app.screen.getByLabelText('课程下载')).getByText('比例与绝对值').click();
    await app.settle();
    // A function, so that each call looks at the screen as it is then.
    const question = () => app.screen.queryByText(/将不能再退款/);
    // The first two lessons start without a question; the third belongs to the paid ones and
    // brings it up.
    await download(app, first, second, '比与比例');
    await app.tap('取消');
    expect([question(), app.screen.queryByText(/^正在下载（/)]).toEqual([null, null]);
    // Cancelling adds no task for the paid lesson and leaves the other two running.
    await untilStates('downloading 41', 'downloading 41');
    await download(app, '比与比例');
    await app.tap('继续');
    // One consent covers the further paid lessons, so this one joins the queue unasked.
    await download(app, '绝对值的几何意义');
    expect(question()).toBeNull();
    await untilStates('downloading 41', 'downloading 41', 'pending 0', 'pending 0');
  });

  it('keeps a paid lesson in the list, paused, whose buyer has left the page before she could answer', async () => {
    let reply = () => {};
    // Resolved by hand through `reply`, which sets the moment at which the token requests go on to
    // the server.
    const late = new Promise<void>((resolve) => (reply = resolve));
    const { app } = await openPanel(
      (request) => (request.url.includes('Token') ? late.then(() => app.service.fetch(request)) : undefined),
      makeReturnable,
    );
    within(app.screen.getByLabelText('课程下载')).getByText('比例与绝对值').click();
    await app.settle();
    await download(app, '比与比例');
    // Leaves the classroom while the token is still on its way, so the question has no page to
    // appear on.
    await push('/pages/teach/downVideoList/downVideoList');
    reply();
    await untilStates('paused 0');
    await app.userBack();
    await act(app, '继续：比与比例');
    // The consent is still missing, so resuming asks again; cancelling then leaves the task
    // paused.
    expect(app.screen.getByText(/将不能再退款/)).toBeTruthy();
    await app.tap('取消');
    await act(app, '关闭正在下载（1）');
    await download(app, '绝对值的几何意义');
    // This time all pages are replaced right after the second lesson was tapped, and both tasks
    // must end up paused in the list.
    await relaunch('/pages/my/my');
    await untilStates('paused 0', 'paused 0');
  });

  // The vendor's answer is itself JSON text inside the `data` of the server's reply, so a refusal
  // by the vendor still arrives with code 200.
  it.each([
    ['comes', { code: 0, data: { token: 'late' } }],
    ['is refused', { code: 1 }],
  ])('leaves a task paused whose token %s after the pause', async (_, vendor) => {
    let reply = () => {};
    const late = new Promise<Response>(
      (resolve) => (reply = () => resolve(Response.json({ code: 200, data: JSON.stringify(vendor) }))),
    );
    const { app, network } = await openPanel(({ url }) => (url.includes('Token') ? late : undefined));
    await download(app, first);
    await act(app, `暂停：${first}`);
    reply();
    await app.pass(1000);
    await getAllDownloadInfo();
    // Neither answer may change the paused task: the late token starts no film request, and the
    // late refusal does not turn it into an error.
    expect([states(), network.ranges]).toEqual([['paused 0'], []]);
  });

  it('tries a refused token twice, says why it failed, and can be tried again', async () => {
    let refusals = 2;
    const { app, network } = await openPanel(({ url }) =>
      url.includes('Token') && refusals-- > 0 ? Response.json({ code: 403, msg: '课程已到期' }) : undefined,
    );
    await download(app, first);
    expect([outcome(app), refusals]).toEqual(['下载失败', 0]);
    expect(app.screen.getByText('下载失败：课程已到期')).toBeTruthy();

    network.holds = false;
    await act(app, `重试：${first}`);
    await untilDone();
    expect(app.screen.getByText('已下载')).toBeTruthy();
  });

  it('waits while the login has ended, offers the way back, and goes on after it', async () => {
    let hasEnded = true;
    const { app, network } = await openPanel(({ url }) =>
      hasEnded && url.includes('Token') ? Response.json({ code: 28004 }) : undefined,
    );
    // Copies the login before the reply with code 28004 ends it, so that it can be put back below.
    const [token = '', user = ''] = [storage.get('token'), storage.get('user')];
    await download(app, first, second);
    // An ended login is not a failure of the task: both wait instead of showing an error.
    expect(states()).toEqual(['pending 0', 'pending 0']);
    expect(app.screen.getByRole('button', { name: '重新登录' })).toBeTruthy();

    [hasEnded, network.holds] = [false, false];
    storage.set('token', token);
    storage.set('user', user);
    // Writing the two keys does not by itself tell the service; this call announces the login and
    // sets the waiting tasks going.
    loginChanged();
    await untilDone();
    expect(await table.selectTableData()).toMatchObject([{ downNum: 2 }]);
  });

  it('starts no task of another account, unless it is asked to', async () => {
    const { app } = await openPanel();
    await download(app, first, second, third);
    await untilStates('downloading 41', 'downloading 41', 'pending 0');
    changeUser(studentId, { userOpenid: otherId });
    downloadService.pauseTask(firstFilm.videoId);
    // The pause frees a place, but the waiting task belongs to the account that is no longer
    // signed in, so it is not started.
    expect(states()).toEqual(['paused 41', 'downloading 41', 'pending 0']);
    // Restores the student, under whose id the cleanup runs.
    changeUser(otherId, { userOpenid: studentId });
  });

  it('keeps the tasks of another window, and gives up one that it takes over', async () => {
    const { app } = await openPanel();
    await download(app, first, second);
    await untilStates('downloading 41', 'downloading 41');
    const [one, two] = downloadService.tasks;
    const theirs = { ...two, id: 'theirs', status: 'pending', progress: 0, windowId: 2 };
    // Waits for this window's own writes, which could otherwise land after those of the other
    // window and undo them.
    await storage.settled();
    const otherWindow = await openStore(app.storeName);
    // The other window claims the second task by putting its own `windowId` on it, and adds a task
    // of its own.
    await otherWindow.save('download_tasks_cache', JSON.stringify([one, { ...two, windowId: 2 }, theirs]));
    await otherWindow.close();
    // This window keeps its first task running, gives up the second and shows the foreign one
    // without starting it.
    await untilStates('downloading 41', 'paused 41', 'pending 0');

    await act(app, `暂停：${first}`);
    expect(states()).toEqual(['paused 41', 'paused 41', 'pending 0']);
    // When this window saves its list after the pause, the task of the other window must still be
    // in it.
    expect(storage.get('download_tasks_cache')).toContain('theirs');
  });

  // The type of the stored value tells the two writes apart: film parts are written as
  // `ArrayBuffer`, the table as `Uint8Array`.
  it.each([
    ['a part of the film', ArrayBuffer, '下载失败：手机存储空间不足'],
    ['the table of courses', Uint8Array, '下载失败：下载记录未能保存'],
  ])('keeps the task and lists no course when the disk has no room for %s', async (_, kind, words) => {
    const { app, network } = await openPanel();
    network.holds = false;
    const put = vi.spyOn(IDBObjectStore.prototype, 'put');
    // Needs `function`, since `this` is the object store. Other values are written by `delete` and
    // `add`, because calling `put` here would run into the mock again.
    put.mockImplementation(function (this: IDBObjectStore, value: unknown, key = '') {
      if (Object.prototype.toString.call(value) === `[object ${kind.name}]`)
        throw new PlatformFailure('disk:fail QuotaExceededError');
      this.delete(key);
      return this.add(value, key);
    });
    await download(app, first);
    await until(() => app.screen.getByText(words));
    // A film that could not be stored or recorded must leave no course in the table.
    expect(await table.queryCount()).toBe(0);
  });

  it('downloads no live class without a recording', async () => {
    const { app } = await openPanel();
    // The groups are nested, so the outer one has to be opened before the inner one can be found.
    for (const group of ['直播课', '每周直播']) {
      within(app.screen.getByLabelText('课程下载')).getByText(group).click();
      await app.settle();
    }
    await download(app, '本周答疑');
    expect([outcome(app), states()]).toEqual(['回放视频暂未生成，暂时无法下载', []]);
  });
});

describe('what is downloaded', () => {
  async function withTwoLessons() {
    const { app, network } = await openPanel();
    // Lets all ranges through before the first tap, so both films run to their end.
    network.holds = false;
    await download(app, first, third);
    await untilDone();
    return app;
  }

  it('plays without a network, and is deleted lesson by lesson until its course is gone', async () => {
    const app = await withTwoLessons();
    const { screen, tap } = app;
    setDevice({ network: 'none' });
    await push('/pages/teach/downVideoList/downVideoList');
    await until(() => screen.getByText('2个视频'));
    await tap('2个视频');
    await until(() => screen.getByText(third));
    // The second lesson was not downloaded, so the course must list only what is on disk.
    expect(screen.queryByText(second)).toBeNull();
    await tap(third);
    // A `blob:` address shows that the film is played from stored data and not from the network.
    await until(() => expect(document.querySelector('video')?.src).toMatch(/^blob:/));
    await app.userBack();

    await tap('编辑');
    await act(app, `删除：${first}`);
    await app.userBack();
    await until(() => screen.getByText('1个视频'));
    await tap('1个视频');
    await until(() => screen.getByText(third));
    await tap('编辑');
    await act(app, `删除：${third}`);
    await until(() => screen.getByText('这门课没有已下载的课时'));
    await app.userBack();
    await until(() => screen.getByText('暂无课程下载记录'));
    // With the last lesson gone, no film and no `hasDownloads` mark may remain.
    expect([await getAllDownloadInfo(), storage.get('hasDownloads')]).toEqual([[], undefined]);
  });

  it('is listed without a network when the app had ended before SQLite was loaded', async () => {
    const { app, network } = await openPanel();
    await download(app, first);
    await untilStates('downloading 41');
    // Keeps the cache as it was at 41, to be put back once the film is complete.
    const beforeTheEnd = storage.get('download_tasks_cache') ?? '';
    network.holds = false;
    // The running request never gets its reply. Pausing and resuming replaces it with a new one,
    // which is now answered.
    await act(app, `暂停：${first}`);
    await act(app, `继续：${first}`);
    await untilDone();
    // The service forgets its list, as it does when the app ends.
    await downloadService.forgetDownloads(otherId);
    await table.removeCourseDownList();
    // Now the film is whole on disk, the table has no row for it, and the cache still holds the
    // unfinished task, as if the app had ended between the two steps.
    storage.set('download_tasks_cache', beforeTheEnd);

    setDevice({ network: 'none' });
    await push('/pages/teach/downVideoList/downVideoList');
    await until(() => app.screen.getByText('1个视频'));
    // The task was finished from the disk alone, as there is no network, and has left the cache.
    expect(storage.get('download_tasks_cache')).toBe('[]');
  });

  it('is listed as soon as SQLite can be loaded, and the list says in words that it cannot be opened before', async () => {
    const { app, network } = await openPanel();
    const aborted = new Error('Aborted(both async and sync fetching of the wasm failed)');
    // Makes every use of the database fail until the mock is restored.
    const loading = vi.spyOn(sqlite, 'withDatabase').mockRejectedValue(aborted);
    network.holds = false;
    await download(app, first);
    // The film itself is complete, hence 100; only its entry in the table could not be written.
    await untilStates('error 100');
    await push('/pages/teach/downVideoList/downVideoList');
    await until(() => app.screen.getByText('下载记录暂时无法打开，请联网后重试'));
    loading.mockRestore();
    // Loading the list again also makes up for the missing entry, without another download.
    await app.tap('重新加载');
    await until(() => app.screen.getByText('1个视频'));
  });

  it('is listed again once its classroom has opened, where the table was lost', async () => {
    await withTwoLessons();
    await table.removeCourseDownList();
    await push('/pages/teach/classroomDetail/classroomDetail?id=201');
    // Opening the classroom rebuilds the row from the films on disk, with both lessons counted.
    await until(async () =>
      expect((await table.queryDataList(1, 15)).records).toMatchObject([{ downNum: 2 }]),
    );
  });

  it.each([
    ['goes with a deleted account', [], 0],
    ['goes with it where another account uses only other courses', [301], 0],
    ['stays for another account that uses the course', [201], 2],
  ])('%s', async (_, othersCourses, films) => {
    const app = await withTwoLessons();
    // Writes the course ids of another account straight into its stored list. Only the row with
    // 201 shares a course with the deleted account, so only there do the two films stay.
    storage.set(`qrv:downloads:["${otherId}"]`, othersCourses);
    await push('/pages/my/systemSet/systemSet');
    await app.tap('注销账号');
    await app.tap('确定');
    // The login page appears when the deletion is through, so the disk is not checked before that.
    await until(() => expect(app.shell.stack.value.at(-1)?.route).toBe('pages/login/login'));
    expect(await getAllDownloadInfo()).toHaveLength(films);
    expect(await table.selectTableData()).toMatchObject(films ? [{ downNum: 2, userOpenid: '' }] : []);
    // The mark must agree with what is left: set while films remain, gone without them.
    expect(!!storage.get('hasDownloads')).toBe(films > 0);
  });
});
