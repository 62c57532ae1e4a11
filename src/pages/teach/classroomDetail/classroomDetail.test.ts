/*
 * Drives the classroom page and its video player as a student would, and checks both the screen
 * and the records that reach the service. No film really plays: `film` gives the video element a
 * length and fires the media events by hand, so a test calls `prepare` at the point where a
 * browser would have loaded the next film. Requests go first to the `answer` of a test, and those
 * for which it returns undefined go on to the simulated service. Most player tests start from
 * `openPlayer`, move the film, leave, and then compare the saved positions.
 */
import { askingAs } from '@server/asking';
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { playFilm } from '@tests/playFilm';
import { courseOrder, makeReturnable } from '@tests/returnableCourse';
import { fireEvent } from '@testing-library/dom';
import { describe, expect, it, vi } from 'vitest';
import { number, record } from '@/api/read';
import { setDevice } from '@/platform/simulated/device';
import { push } from '@/shell';
import { sum } from '@/utils/lists';

const classroom = (id: number): PageUrl => `/pages/teach/classroomDetail/classroomDetail?id=${id}`;
const open = (options: AppOptions = {}) => openApp({ at: classroom(201), signedIn: student, ...options });
const topPage = ({ shell }: App) => shell.stack.value.at(-1)?.route.split('/').at(-1);
const row = ({ screen }: App, name: string) => screen.getByText(name).closest('button')?.textContent;
/**
 * The vendor's answer travels as JSON text inside `data`, so even a refusal by the vendor arrives
 * in a response with code 200.
 */
const vendorSays = (answer: object) => Response.json({ code: 200, data: JSON.stringify(answer) });

/** The player's film element, with the properties that a browser gives a film of two minutes. */
function film(app: App) {
  const video = document.querySelector('video');
  if (!video) throw new Error('No film is on the screen.');
  // The fraction is deliberate in its effect: the records must carry the whole second, 120, as
  // `courseTime`.
  Object.defineProperty(video, 'duration', { value: 120.2, configurable: true });
  const reach = async (seconds: number) => {
    video.currentTime = seconds;
    fireEvent.timeUpdate(video);
    await app.settle();
  };
  return {
    reach,
    /** Loads the film, and returns the second at which it starts. */
    prepare() {
      // Goes back to 0 first, so that the returned second is the one the page has set on loading
      // and not a remnant of the previous film.
      video.currentTime = 0;
      fireEvent.loadedMetadata(video);
      return video.currentTime;
    },
    async end() {
      await reach(120.2);
      // The event is fired twice, so every test that ends a film also checks that a repeated event
      // does not skip a lesson.
      fireEvent.ended(video);
      fireEvent.ended(video);
      await app.settle();
    },
    at: () => video.currentTime,
  };
}

/** Continues the second lesson, of which the sample student has watched 45 s. */
async function openPlayer(refuse?: AppOptions['answer'], records?: AppOptions['records']) {
  const saved = listen('userLookCourseDetail/add');
  // `refuse` is asked first, and a request that it answers never reaches `saved`. So the list
  // holds only the records that were let through. It is the live array, which keeps filling after
  // this function has returned.
  const app = await open({ records, answer: (request) => refuse?.(request) ?? saved.answer(request) });
  await app.tap('听课推荐');
  const video = film(app);
  expect(video.prepare()).toBe(45);
  return { app, video, saved: saved.bodies };
}

describe('the classroom', () => {
  it('opens the player once for two taps, and tells the service which lesson was started', async () => {
    const { bodies, answer } = listen('userLookRecord/add');
    const app = await open({ answer });
    const lesson = app.screen.getByText('公约数与公倍数');
    // Nothing settles between the two taps, so the second one comes while the first is still
    // opening the player. The stack must then hold just the classroom and one player.
    fireEvent.click(lesson);
    fireEvent.click(lesson);
    await app.settle();
    expect(app.shell.stack.value).toHaveLength(2);
    expect(bodies).toMatchObject([
      {
        studyDate: '2026-03-09',
        courseId: 201,
        courseChapter: '整数',
        courseSection: '公约数与公倍数',
        schedule: 0.12,
      },
    ]);
  });

  it.each([
    ['开班导学', 'pages/teach/videoPlayer/videoPlayer'],
    ['作业讲评', '课堂 课程回放'],
    ['本周答疑', '课堂 直播教室'],
    ['阶段串讲', '该直播还未创建！！'],
  ])('opens of the live class %s what there is', async (name, expected) => {
    const app = await open({ at: classroom(101) });
    await app.tap('直播课');
    await app.tap(name);
    expect(outcome(app)).toContain(expected);
  });

  // A refusal by the vendor is shown in the vendor's own words, an answer that is not JSON gets a
  // general text, and a request that never gets through gets the network text.
  it.each([
    [() => vendorSays({ code: 7, msg: '视频已过期' }), '视频已过期'],
    [() => Response.json({ code: 200, data: '<html>' }), '课堂信息加载失败，请稍后再试'],
    [() => Promise.reject(new Error('lost')), '网络异常，请稍后重试'],
  ])('stays, and says why, when no token comes (%#)', async (reply, said) => {
    const app = await open({ answer: listen('OnDemandToken', reply).answer });
    await app.tap('听课推荐');
    await app.pass(10);
    expect([outcome(app), topPage(app)]).toEqual([said, 'classroomDetail']);
  });

  it.each([
    [999, student, '该课程已经下架了哦！'],
    [202, student, '您还未报名该课程，请先报名'],
    [201, undefined, '请先登录'],
  ])('says why course %d does not open', async (id, signedIn, said) => {
    const { screen } = await open({ at: classroom(id), signedIn });
    expect(screen.getByRole('alert').textContent).toBe(said);
  });

  it('leads from a closed classroom to the enrolment, and does not come back to it', async () => {
    const app = await open({ at: '/pages/teach/myCourse/myCourse' });
    await push(classroom(202));
    await app.settle();
    await app.tap('去报名');
    expect(outcome(app)).toBe('pages/teach/courseDetails/courseDetails id=202');
    // One step back reaches the course list, so the enrolment page must take the place of the
    // closed classroom in the stack instead of lying on top of it.
    await app.userBack();
    expect(topPage(app)).toBe('myCourse');
  });

  it('says so when a paper is missing or does not come', async () => {
    const answer = listen('notes.pdf', () => new Response('', { status: 404 })).answer;
    const app = await open({ at: classroom(101), answer });
    await app.tap('图书答案');
    expect(outcome(app)).toBe('图书答案还未上传，请稍等');
    await app.tap('电子讲义');
    await app.tap(/要点讲义/);
    expect(outcome(app)).toBe('资料下载失败，请稍后重试');
    expect(app.screen.queryByText('加载中...')).toBeNull();
  });

  it('counts what plays, also behind a locked screen, and short pauses, but no night with an open film', async () => {
    const { bodies, answer } = listen('studyRecord/add');
    const app = await open({ at: '/pages/teach/myCourse/myCourse', answer });
    const lock = (state: DocumentVisibilityState) => {
      // The state has to change before the event is sent, because a listener reads it at that
      // moment.
      vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
      document.dispatchEvent(new Event('visibilitychange'));
    };
    const studied = () => sum(bodies.map((body) => number(record(body).learnTime)));
    await push(classroom(201));
    await app.pass(600_000);
    await app.tap('听课推荐');
    await playFilm(app, 30);
    lock('hidden');
    await playFilm(app, 180);
    lock('visible');
    // `learnTime` is in minutes: 30 with the screen on and 180 behind the lock make 210. The ten
    // minutes spent in the classroom before the film was opened do not count.
    expect(studied()).toBe(210);
    await app.pass(10 * 60_000);
    await playFilm(app, 5);
    lock('hidden');
    await app.pass(9 * 3_600_000);
    lock('visible');
    await playFilm(app, 5);
    await app.userBack();
    await app.pass(3 * 3_600_000);
    await app.userBack();
    // The pause of ten minutes and the two stretches of five bring 210 to 230. The nine hours
    // behind the lock without a playing film add nothing, nor do the three hours in the classroom.
    expect(studied()).toBe(230);
  });
});

describe('the player', () => {
  it('saves each position under its own lesson, however quickly they are switched and closed', async () => {
    const { app, video, saved } = await openPlayer();
    await video.reach(60.7);
    await app.tap('退出全屏');
    await app.tap('公约数与公倍数');
    // The old film reports its position once more before the new one has loaded.
    await video.reach(61);
    await app.tap('整除与余数');
    await app.tap('返回');
    // `threeMulu` counts from 0, so 1 is 质数与合数, between 整除与余数 and 公约数与公倍数. The position 60.7 is
    // cut to 60, and the late 61 goes to neither lesson. The two lessons chosen afterwards never
    // loaded a film, so they leave no record. 60 of 120 s is the 50.0% expected below.
    expect(saved).toEqual([
      {
        userOpenid: 'qrv100001',
        courseId: 201,
        oneMulu: 0,
        twoMulu: 0,
        threeMulu: 1,
        muluNum: 3,
        lookTime: 60,
        courseTime: 120,
        isFinish: 0,
        lookedAt: new Date('2026-03-09T08:05+08:00').getTime(),
      },
    ]);
    expect(row(app, '质数与合数')).toContain('学习进度50.0%');
    expect(row(app, '公约数与公倍数')).not.toContain('学习进度');
  });

  it('goes on with the next lesson, once, and the classroom follows', async () => {
    const { app, video, saved } = await openPlayer();
    await video.end();
    expect(video.prepare()).toBe(0);
    await video.reach(12);
    await app.userBack();
    expect(saved).toMatchObject([
      { threeMulu: 1, lookTime: 120 },
      { threeMulu: 2, lookTime: 12 },
    ]);
    expect(row(app, '质数与合数')).toContain('已完成');
    expect(row(app, '听课推荐')).toContain('继续学习: 公约数与公倍数');
  });

  it('goes on with the first paid lesson only when its buyer gives up her right to a refund', async () => {
    const started = listen('userLookRecord/add');
    // `started.answer` refuses nothing here. It only records the starts and lets the requests pass
    // on.
    const { app, video } = await openPlayer(started.answer, makeReturnable);
    const question = () => app.screen.queryByText(/将不能再退款/);
    const objection = async () => {
      const { data } = await askingAs(app.service, student)('GET /store/api/order/detail/wxGetAfterOrder', {
        orderId: courseOrder,
      });
      return record(data).refundObjection;
    };
    // The first film leads to another free lesson without a question. Only the end of that one
    // reaches 比与比例, the first paid lesson.
    await video.end();
    video.prepare();
    await video.end();
    expect(question()).toBeTruthy();
    await app.tap('取消');
    expect([video.at(), question(), await objection()]).toEqual([120.2, null, '']);

    await app.userBack();
    await app.tap('听课推荐');
    expect(question()).toBeTruthy();
    await app.tap('取消');
    // The one start heard is that of `openPlayer`. Declining must neither open the player nor
    // report a start, though the classroom goes on offering the paid lesson.
    expect([topPage(app), started.heard.length]).toEqual(['classroomDetail', 1]);
    expect(row(app, '听课推荐')).toContain('继续学习: 比与比例');

    await app.tap('公约数与公倍数');
    const again = film(app);
    again.prepare();
    await again.end();
    await app.tap('继续');
    expect([again.prepare(), await objection()]).toEqual([0, '已观看或下载过试听以外的课时']);
    // Once the objection is stored, the change to the following lesson must not bring the question
    // up again.
    await again.end();
    expect([again.prepare(), question()]).toEqual([0, null]);
  });

  it('says nothing of the refund to a buyer who has left the classroom before she was asked', async () => {
    // The type is written out because `app` is used inside its own initializer, where TypeScript
    // cannot infer it. The callback reads `app` only for a token request, which comes after `open`
    // has returned.
    const app: App = await open({
      at: '/pages/teach/myCourse/myCourse',
      records: makeReturnable,
      // Holds the token back for three seconds, so that it arrives when the student has already
      // left the classroom.
      answer: (request) =>
        request.url.includes('OnDemandToken')
          ? new Promise((reply) => setTimeout(() => reply(app.service.fetch(request)), 3000))
          : undefined,
    });
    await push(classroom(201));
    await app.settle();
    await app.tap('比例与绝对值');
    await app.tap('比与比例');
    await app.userBack();
    await app.pass(3000);
    expect(outcome(app)).toBe('pages/teach/myCourse/myCourse');
  });

  it('is at the lesson that played last after a reload, and knows how far the others got', async () => {
    const { app, video } = await openPlayer();
    await video.reach(60);
    await app.tap('退出全屏');
    await app.tap('公约数与公倍数');
    video.prepare();
    await video.reach(80);
    await app.reload();
    await app.tap('退出全屏');
    expect(app.screen.getByRole('button', { current: true }).textContent).toContain('公约数与公倍数');
    // The reload builds a new page, so the video element has to be looked up again.
    expect(film(app).prepare()).toBe(80);
    await app.tap('质数与合数');
    expect(film(app).prepare()).toBe(60);
  });

  it('starts a finished lesson anew when it comes next', async () => {
    const { app, video } = await openPlayer();
    await video.end();
    await app.tap('退出全屏');
    await app.tap('整除与余数');
    expect(video.prepare()).toBe(0);
    await video.end();
    expect(app.screen.getByRole('button', { current: true }).textContent).toContain('质数与合数');
    // 质数与合数 was already played to its end at 120 s. If it resumed there, it would be over at once,
    // so it has to start at 0.
    expect(video.prepare()).toBe(0);
  });

  it('stays on the last lesson with a video', async () => {
    const { bodies, answer } = listen('userLookCourseDetail/add');
    const app = await open({ at: classroom(101), answer });
    await app.tap('直播课');
    await app.tap('开班导学');
    const video = film(app);
    video.prepare();
    await video.end();
    expect(outcome(app)).toBe('暂无新的课程可以播放了');
    // The position is saved even though no lesson follows.
    expect(bodies).toMatchObject([{ oneMulu: -1, twoMulu: 2, threeMulu: 0, muluNum: 2, lookTime: 120 }]);
  });

  it('keeps the old lesson when the token of the new one is refused', async () => {
    // The URL ends with the course and the three positions of the lesson, so only the token of
    // 公约数与公倍数 is refused.
    const { app, video, saved } = await openPlayer(({ url }) =>
      url.endsWith('201-0-0-2') ? vendorSays({ code: 1, msg: '还在转码' }) : undefined,
    );
    await video.reach(50);
    await app.tap('退出全屏');
    await app.tap('公约数与公倍数');
    // A refused switch is no switch: the position 50 is not saved yet, and the old film goes on to
    // 55 under its own lesson.
    expect([outcome(app), saved]).toEqual(['还在转码', []]);
    await video.reach(55);
    await app.userBack();
    expect(saved).toMatchObject([{ threeMulu: 1, lookTime: 55 }]);
  });

  it('tries a record that was lost while it played again when it closes', async () => {
    let isLost = true;
    const { app, video, saved } = await openPlayer(({ url }) =>
      isLost && url.includes('userLookCourseDetail') ? new Response('', { status: 502 }) : undefined,
    );
    await app.pass(30_000);
    await video.reach(75);
    isLost = false;
    await app.userBack();
    // The attempts answered with 502 never reach `saved`, so the single record must come from
    // closing the player.
    expect(saved).toMatchObject([{ lookTime: 75 }]);
  });

  it('keeps positions and time without a network, and hands them on when the classroom opens again', async () => {
    const [saved, time] = [listen('userLookCourseDetail/add'), listen('studyRecord/add')];
    const answer: AppOptions['answer'] = (request) => saved.answer(request) ?? time.answer(request);
    const app = await open({ at: '/pages/teach/myCourse/myCourse', answer });
    await push(classroom(201));
    await app.settle();
    await app.tap('听课推荐');
    const video = film(app);
    video.prepare();
    setDevice({ network: 'none' });
    await app.pass(30_000);
    await video.reach(75);
    await app.userBack();
    // 75 of 120 s is 62.5%. The classroom shows it although the service has not received the
    // record.
    expect(row(app, '质数与合数')).toContain('学习进度62.5%');
    await app.userBack();
    expect([saved.bodies, time.bodies]).toEqual([[], []]);

    setDevice({ network: 'wifi' });
    // The first visit sends what was kept, and the second shows that it is not sent again. The 30
    // seconds that passed offline arrive as 0.5 minutes.
    for (let visit = 0; visit < 2; visit += 1) {
      await push(classroom(201));
      await app.settle();
      expect(row(app, '质数与合数')).toContain('学习进度62.5%');
      await app.userBack();
    }
    expect([saved.bodies, time.bodies]).toMatchObject([[{ lookTime: 75 }], [{ learnTime: 0.5 }]]);
  });

  it('gives way to what another phone has played since, also with a position that is sent late', async () => {
    const app = await open({ at: '/pages/teach/myCourse/myCourse' });
    const openClassroom = () => push(classroom(201)).then(app.settle);
    const playElsewhere = async (threeMulu: number, lookTime: number) => {
      // Time passes before each record, so that what the other phone plays is later than what this
      // one played before it.
      await app.pass(60_000);
      await askingAs(app.service, student)('POST /plan/api/teach/userLookCourseDetail/add', {
        ...{ courseId: 201, oneMulu: 0, twoMulu: 0, threeMulu, lookTime, courseTime: 120 },
      });
    };
    await openClassroom();
    await playElsewhere(1, 70);
    await app.tap('听课推荐');
    const video = film(app);
    // The classroom was loaded while the service still had 45, so the player must not rely on the
    // position known then.
    expect(video.prepare()).toBe(70);

    setDevice({ network: 'none' });
    await video.reach(75);
    await app.userBack();
    await app.userBack();
    await playElsewhere(1, 118);
    await playElsewhere(2, 12);
    setDevice({ network: 'wifi' });
    // The late 75 must not replace the 118 that was played after it: 118 of 120 s is 98.3%. The
    // second visit shows what the service holds once the late record has been handed on.
    for (let visit = 0; visit < 2; visit += 1) {
      await openClassroom();
      expect(row(app, '质数与合数')).toContain('学习进度98.3%');
      expect(row(app, '听课推荐')).toContain('公约数与公倍数');
      await app.userBack();
    }

    await openClassroom();
    // Here the classroom stays open beneath another page, so it has to take up the newer record
    // when the student comes back to it.
    await push('/pages/teach/downVideoList/downVideoList').then(app.settle);
    await playElsewhere(0, 60);
    await app.userBack();
    expect(row(app, '听课推荐')).toContain('整除与余数');
  });

  it('skips ten seconds, and back no further than the start', async () => {
    const { app, video } = await openPlayer();
    await video.reach(4);
    await app.tap('快进10秒');
    expect(video.at()).toBe(14);
    await video.reach(4);
    await app.tap('后退10秒');
    // Ten seconds back from 4 would be -6, which is held at 0.
    expect(video.at()).toBe(0);
  });

  it('stops showing that it waits once the film moves again, whether the browser says so or not', async () => {
    const { app, video } = await openPlayer();
    const element = document.querySelector('video') ?? document;
    Object.defineProperty(element, 'paused', { value: false });
    fireEvent.waiting(element);
    // The film started at 45, so this event shows no movement and the notice has to stay. Only the
    // step to 45.3 proves that the film runs, without any `playing` event.
    await video.reach(45);
    expect(app.screen.queryByLabelText('视频加载中')).not.toBeNull();
    await video.reach(45.3);
    expect(app.screen.queryByLabelText('视频加载中')).toBeNull();
  });

  it('goes on where the film broke off', async () => {
    const { app, video } = await openPlayer();
    await video.reach(80);
    fireEvent.error(document.querySelector('video') ?? document);
    await app.settle();
    await app.tap('重新播放');
    // The replay resumes at the 80 reached before the error, not at the 45 with which this visit
    // began.
    expect(video.prepare()).toBe(80);
  });
});
