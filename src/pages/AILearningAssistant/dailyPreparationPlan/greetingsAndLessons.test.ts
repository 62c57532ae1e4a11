/*
 * Checks the pop-ups that greet a member on the daily plan, and the minutes that are counted while
 * a lesson of a task plays. The app starts at 13:00 on 2026-03-11 unless a test says otherwise.
 * Lesson tests start with a stored greeting, so that no pop-up stands before the tasks. They open
 * a lesson, let its film play on the simulated clock, and compare the reports to `updateLiveData`
 * with the figures on the page.
 */
import { dailyPlanRoute } from '@/features/supervisor/supervisorPages';
import { askingAs } from '@server/asking';
import { greeted } from '@tests/greeted';
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { playFilm } from '@tests/playFilm';
import { screenText } from '@tests/screenText';
import { expect, it } from 'vitest';
import { number, record } from '@/api/read';
import { setDevice } from '@/platform/simulated/device';
import { push } from '@/shell';
import { readDate } from '@/utils/dateUtils';

const open = (options?: AppOptions) =>
  openApp({ at: dailyPlanRoute, signedIn: student, now: '2026-03-11 13:00', ...options });
const stored = greeted('2026/03/11');

/** The minutes for which the sample student has answered questions on that day. */
const practised = 11;
/**
 * A total on the page includes the practice of that day: 2 minutes of lessons give 11 + 2 =
 * "13分钟".
 */
const minutes = (inLessons: number) => `${practised + inLessons}分钟`;

it('greets with the day, the stage and the week, one at a time, and not again after a reload', async () => {
  const { screen, tap, reload } = await open();
  const popup = () => screenText(screen.getByRole('dialog'));
  // The day comes first although its priority is the lowest. It needs no request and finds the
  // screen free, while the stage and the week wait for their texts and are then sorted in the
  // queue.
  expect(popup()).toContain('今天处于B阶段');
  await tap('继续昨日学习');
  expect(popup()).toMatch(/A学习阶段已结束.*亲爱的知夏，本阶段的课程都学完了.*A阶段安排了/s);
  await tap('进入新阶段');
  expect(popup()).toMatch(/上周安排了.*本周目标 \| 数学/s);
  // Yesterday's plan was loaded while the week's pop-up was unanswered, but it does not come twice.
  await tap('开始学习');
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(screen.getByText('3月10日的计划')).toBeTruthy();
  // The answers lie in the phone's storage and not only in the page, so they outlast the reload.
  await reload();
  expect(screen.queryByRole('dialog')).toBeNull();
});

it('does not congratulate on a stage whose lessons are open', async () => {
  const data = { dayTask: {}, stageChanged: true, oldStage: 'A', newStage: 'D', isOldStageOpen: true };
  const { answer } = listen('generateDayTask', () => Response.json({ code: 200, data }));
  // The stored greeting keeps the pop-ups of the day and the week away. `stageVisible` is set to
  // the day before, because the pop-up of a stage appears only when that date is not today.
  const { screen } = await open({ answer, stored: { ...stored, stageVisible: '2026/03/10' } });
  expect(screenText(screen.getByRole('dialog'))).toMatch(/A学习阶段未完成.*本阶段还有课程未完成/s);
});

it('finishes a lesson after a minute, and counts it until its film is closed', async () => {
  const { heard, answer } = listen('updateLiveData');
  const app = await open({ stored, answer });
  await app.tap('逻辑名师课堂，去学习');
  expect(outcome(app)).toBe('课堂 课程视频');
  await playFilm(app, 2);
  await app.userBack();
  expect(app.screen.getByRole('button', { name: '逻辑名师课堂，已完成' })).toBeTruthy();
  expect(app.screen.getByText('学习时长').nextElementSibling?.textContent).toBe(minutes(2));
  // A film that plays elsewhere belongs to no task.
  await push('/pages/teach/classroomDetail/classroomDetail?id=201');
  await app.settle();
  await app.tap('听课推荐');
  await playFilm(app, 2);
  // Both reports come from the two minutes of the task's lesson. The film opened from the
  // classroom adds none.
  expect(heard).toHaveLength(2);
});

it('counts a lesson that plays over midnight on both days, but not a whole night without a touch', async () => {
  const app = await open({ stored: greeted('2026/03/12'), now: '2026-03-11 23:40' });
  await app.tap('逻辑名师课堂，去学习');
  await playFilm(app, 60);
  await app.pass(10 * 60_000);
  await playFilm(app, 20);
  expect(app.screen.getByText('3月12日的计划')).toBeTruthy();
  await playFilm(app, 8 * 60, 10);
  await app.userBack();
  // 220 minutes are 3.67 hours, shown as 3.7. Counting all eight hours of the last film would give
  // far more, so the study must have stopped during the night.
  expect(app.screen.getByText('学习时长').nextElementSibling?.textContent).toBe('3.7小时');
  await app.tap(/3月11日/);
  const studied = async (studyDate: string) => {
    const { data } = await askingAs(app.service, student)('GET /exam/api/exam/studyRecord/getByStudyDate', {
      studyDate,
    });
    return number(record(data).learnTime);
  };
  // The lesson started at 23:40, so 20 of its minutes belong to 11 March, in addition to the 11 of
  // practice. The rest falls on 12 March.
  expect([await studied('2026-03-11'), await studied('2026-03-12')]).toEqual([practised + 20, 220]);
});

it('counts the minutes of a lesson without a network later, on the day on which they were studied', async () => {
  const { bodies, answer } = listen('updateLiveData');
  const app = await open({ stored: greeted('2026/03/12'), answer, now: '2026-03-11 23:50' });
  await app.tap('逻辑名师课堂，去学习');
  setDevice({ network: 'none' });
  await playFilm(app, 8);
  await app.userBack();
  await app.tap(/3月10日/);
  await app.reload();
  // Eight hours without a network lead into the next morning, so the minutes are sent on another
  // day than the one on which they were studied. The reload before shows that they outlast the
  // page.
  await app.pass(8 * 3_600_000);

  setDevice({ network: 'wifi' });
  await app.tap('重新加载');
  await push('/pages/my/systemSet/systemSet');
  await app.userBack();
  await app.tap(/3月11日/);
  expect(app.screen.getByRole('button', { name: '逻辑名师课堂，已完成' })).toBeTruthy();
  expect(app.screen.getByText('学习时长').nextElementSibling?.textContent).toBe(minutes(8));
  // The film ran from 23:50 for 8 minutes. The report carries that end, 23:58 on 11 March, and not
  // the time at which it was sent.
  expect(bodies.at(-1)).toMatchObject({ useTime: 8, endedAt: readDate('2026-03-11 23:58').getTime() });
});

it('counts no minutes when the member has left before the lesson could open', async () => {
  let grant = () => {};
  // Inside this test `minutes` is the listener and hides the function of the same name.
  const minutes = listen('updateLiveData');
  const app: App = await open({
    stored,
    // The token is held back until `grant` is called, which leaves time to go to another tab while
    // the lesson is still opening.
    answer: (request) =>
      request.url.includes('getBjyOnDemandToken')
        ? new Promise((reply) => (grant = () => reply(app.service.fetch(request))))
        : minutes.answer(request),
  });
  await app.tap('逻辑名师课堂，去学习');
  await app.shell.switchTab('/pages/index/index');
  grant();
  await app.pass(500);
  // Two minutes would be enough for a report if the timer had started.
  await app.pass(120_000);
  expect(minutes.heard).toEqual([]);
});

const live = { sectionType: '直播', roomId: 'class-203-2', sessionId: '2', stuCode: 'code' };

// At 13:00 on 11 March a class that ends at 21:00 that day opens as a live room, and one that
// ended the day before as a replay. The other cases open nothing: the time, the missing code, the
// enrolment or the missing section type stops them, and no minute may be reported.
it.each([
  [{ videoInfo: live, endTime: '2026-03-11 21:00:00' }, '课堂 直播教室', 1],
  [{ videoInfo: live, endTime: '2026-03-10 21:00:00' }, '课堂 课程回放', 1],
  [{ videoInfo: live, endTime: '' }, '时间格式错误', 0],
  [{ videoInfo: { ...live, stuCode: '' }, endTime: '2026-03-11 21:00:00' }, '该直播还未创建！！', 0],
  [{ videoInfo: { sectionType: '点播', videoId: 'video-204-1-0-0' } }, '您还未报名该课程，请先报名', 0],
  [{}, '视频信息缺失', 0],
])('counts minutes only for a lesson that has opened: %j', async (data, expected, reports) => {
  const minutes = listen('updateLiveData');
  const lesson = listen('getVideoInfoById', () => Response.json({ code: 200, data }));
  const app = await open({ stored, answer: (request) => minutes.answer(request) ?? lesson.answer(request) });
  await app.tap('逻辑名师课堂，去学习');
  expect(outcome(app)).toBe(expected);
  if (reports > 0) await playFilm(app, 1);
  expect(minutes.heard).toHaveLength(reports);
});
