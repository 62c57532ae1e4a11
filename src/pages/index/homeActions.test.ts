// What the home tab's pictures, live classes, free courses and scanned codes lead to.
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { describe, expect, it, vi } from 'vitest';
import { deviceState, type DeviceProfile } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { push } from '@/shell';
import { freeUpload } from './courses';
import { readCourse } from './homeRecords';
import { enterLive, readLive, yyVideo } from '@/features/lessons/liveClasses';
import { goPhotoType } from './scanner';
import { goAIStudy } from './supervisor';
import { goPopInfo, goQcb } from './targets';

const here = 'pages/infoDetails/infoDetails';
/** Any page will do. */
const openHere = (options?: AppOptions) => openApp({ at: `/${here}`, signedIn: student, ...options });

/** Answers the call whose path ends so, and notes what it was sent. */
function answering(path: string, data: unknown, code = 200) {
  // The body is read asynchronously, so `heard` fills a little after the answer is given; tests
  // let the app settle before they compare it. An empty body skips the parse, which would throw on
  // it. Other paths get undefined, which leaves them unanswered here.
  const heard: unknown[] = [];
  const answer = (request: Request) => {
    if (!new URL(request.url).pathname.endsWith(path)) return undefined;
    void request.text().then((body) => heard.push(body && JSON.parse(body)));
    return Response.json({ code, data });
  };
  return { heard, answer };
}

/** What the app last asked of the phone. */
const lastCall = () => {
  // `find` takes the first match, so this relies on the phone listing its newest call first.
  // Changes of orientation are passed over because they would hide the call that a test is about.
  const call = deviceState().calls.find(({ name }) => name !== 'orientation');
  return call && `${call.name} ${call.detail}`;
};

describe('a picture', () => {
  // The test student is enrolled in course 201 but not in 202. That is why the same kind of
  // picture leads to the classroom for one and to this details page for the other.
  const details = 'pages/teach/courseDetails/courseDetails id=202 showBtn=1';
  const popUp = (goType: string, goPath: string) => ({
    id: 7,
    popImgUrl: '',
    goType,
    goPath,
    showNum: 0,
    popSign: 'sign',
  });
  // The path doubles as the course id, so one column of the table serves both page and course
  // rows. A banner names its own mini program, while a pop-up has no such field.
  const banner = (goType: string, path: string) => ({ goType, path, ghId: 'gh_banner', courseId: path });

  // A fourth column is given only where the pop-up ends elsewhere than the banner: "appNoToken"
  // opens a page from a banner and nothing from a pop-up. "constructor" is a name that plain
  // objects inherit, so it guards against a lookup by kind that finds inherited members.
  it.each([
    ['appNoToken', '/pages/examList/examList', 'pages/examList/examList', here],
    ['link', 'https://a.cn/?b=1&c=2%25', 'pages/webview/webview url=https://a.cn/?b=1&c=2%25'],
    ['kefu', '#', '微信 客服会话'],
    ['coursePackage', '155', 'pages/teach/courseMultipleDetail/courseMultipleDetail id=155 showBtn=1'],
    ['appCourse', '201', 'pages/teach/classroomDetail/classroomDetail id=201'],
    ['appCourse', '202', details],
    ['', '/pages/examList/examList', here],
    ['constructor', '/pages/examList/examList', here],
    ['app', '/pages/my/my', 'pages/my/my'],
    ['app', '/pages/nowhere/nowhere', here],
  ])('of kind "%s" leads to %s', async (goType, path, fromBanner, fromPopUp = fromBanner) => {
    // Only the pop-up is counted, and only if it led somewhere. The banner is followed first, so a
    // report sent by it would show up as an extra entry in `heard`.
    const { heard, answer } = answering('appIndexPopData/add', 1);
    const app = await openHere({ answer });
    if (path.includes('nowhere')) vi.spyOn(console, 'error').mockImplementation(() => {});
    await goQcb(banner(goType, path), true);
    await app.settle();
    expect(outcome(app)).toBe(fromBanner);
    await app.userBack();
    await goPopInfo(popUp(goType, path), true);
    await app.settle();
    expect(outcome(app)).toBe(fromPopUp);
    expect(heard).toEqual(fromPopUp === here ? [] : [{ popId: 7, userOpenid: 'qrv100001', goType }]);
  });

  // Course details open without an account, and the false purchase mode arrives as `showBtn=0`.
  // The page "my" asks for the login from a banner, yet opens directly from a pop-up.
  it('leads a signed-out student to the login first, but not from the pop-up', async () => {
    const app = await openHere({ signedIn: undefined });
    await goQcb(banner('appCourse', '202'), false);
    expect(outcome(app)).toBe(details.replace('showBtn=1', 'showBtn=0'));
    await goQcb(banner('app', '/pages/my/my'), true);
    expect(outcome(app)).toBe('提示登录后才能使用该功能！取消去登录');
    await app.tap('去登录');
    expect(outcome(app)).toBe('pages/login/login');
    await goPopInfo(popUp('app', '/pages/my/my'), true);
    expect(outcome(app)).toBe('pages/my/my');
  });

  it('opens a mini program once the student agrees, and counts the pop-up only then', async () => {
    const { heard, answer } = answering('appIndexPopData/add', 1);
    const app = await openHere({ answer });
    // Refusing comes first, so the count must still be 0 then and 1 after agreeing. The call is
    // awaited only after the tap, because it waits for the dialog and would otherwise never
    // finish.
    for (const answered of ['取消', '确定']) {
      const followed = goPopInfo(popUp('applet', '/pages/a/a'), true);
      await app.settle();
      await app.tap(answered);
      await followed;
      expect(heard).toHaveLength(answered === '确定' ? 1 : 0);
    }
    expect(lastCall()).toBe('launchMiniProgram gh_main /pages/a/a');
    const fromBanner = goQcb(banner('applet', '/pages/b/b'), true);
    await app.settle();
    await app.tap('确定');
    await fromBanner;
    expect(lastCall()).toBe('launchMiniProgram gh_banner /pages/b/b');
  });

  // `program` is what a mini program banner leads to and `service` what customer service leads to;
  // the second defaults to the first. With WeChat absent they differ: a picture for the one, a
  // message for the other.
  it.each<[DeviceProfile['wechat'], program: string, service?: string]>([
    ['absent', '图片预览', '当前环境不支持微信操作!确定'],
    ['refusing', '图片预览', '图片预览'],
    ['failing', '获取服务失败，不支持该操作。'],
  ])('has another way where WeChat is %s', async (wechat, program, service = program) => {
    const app = await openHere({ device: { wechat } });
    void goQcb(banner('applet', '/pages/a/a'), true);
    await app.settle();
    await app.tap('确定');
    expect(outcome(app)).toBe(program);
    await app.userBack();
    await app.pass(1500);
    void goQcb(banner('kefu', '#'), true);
    await app.settle();
    expect(outcome(app)).toBe(service);
  });
});

describe('a live class', () => {
  const room = { roomId: 'class-101-2', sessionId: '', stuCode: 'code' };
  // The app's clock has to stand between these two times, since a class that ends at 09:00 counts
  // as still to come and one that ended at 08:00 as over.
  const ahead = '2026-03-09 09:00:00';
  const over = '2026-03-09 08:00:00';
  // The defaults describe a free class that has not ended, in a course without enrolment. The
  // changes are spread last so that they win, and `readLive` turns the result into the record that
  // the app works with.
  const live = (changes: object) =>
    readLive({ id: 5, courseId: 202, ifFree: 0, endTime: ahead, courseRoom: room, ...changes });
  // The spread in `live` replaces `courseRoom` as a whole, so the other room fields are repeated
  // here beside the session.
  const recorded = (sessionId: unknown) => ({ endTime: over, courseRoom: { ...room, sessionId } });

  // The last column is given only where the tab differs from the recommended list. For a paid,
  // recorded class of an enrolled student the list opens the live room and the tab opens the
  // playback.
  it.each([
    ['free, to come', {}, '课堂 直播教室'],
    ['without a room', { courseRoom: null }, '直播房间还未创建！！'],
    ['free, over', { endTime: over }, '直接已结束,视频回放还在更新中！', '直播已结束,视频回放还在更新中！'],
    ['free, recorded', recorded('9'), '课堂 课程回放'],
    [
      'recorded in a room that is gone',
      { ...recorded('9'), courseRoom: { ...room, roomId: '', sessionId: '9' } },
      '回放教室不存在或已删除',
    ],
    ['paid, not enrolled', { ifFree: 1 }, '您还未报名该课程，请先报名'],
    ['paid, enrolled', { ifFree: 1, courseId: 201 }, '课堂 直播教室'],
    [
      'paid, enrolled, recorded',
      { ifFree: 1, courseId: 201, ...recorded('9') },
      '课堂 直播教室',
      '课堂 课程回放',
    ],
  ])('%s, opens what there is', async (_, changes, recommended, tab = recommended) => {
    const app = await openHere();
    void enterLive(live(changes), 'recommended', true);
    await app.settle();
    expect(outcome(app)).toBe(recommended);
    await app.userBack();
    await app.pass(1500);
    void enterLive(live(changes), 'tab', true);
    await app.settle();
    expect(outcome(app)).toBe(tab);
  });

  // A failed enrolment check must not pass for "not enrolled": course 201 is one the student has,
  // so the message speaks of the check, and no page is opened.
  it('stays when the enrolment of a paid class cannot be checked, and says so', async () => {
    const app = await openHere({ answer: answering('getUserRecord', null, 500).answer });
    await enterLive(live({ ifFree: 1, courseId: 201 }), 'tab', true);
    await app.settle();
    expect(outcome(app)).toBe('暂时无法确认报名状态，请稍后再试');
    expect(app.shell.stack.value).toHaveLength(1);
  });

  // A session of 0, as number or as text, means that there is none to name: the playback then
  // starts with the room alone and empty options.
  it.each([
    ['9', { session_id: '9' }],
    [0, {}],
    ['0', {}],
  ])('plays the recording %j', async (sessionId, options) => {
    await openHere();
    await enterLive(live(recorded(sessionId)), 'tab', true);
    expect(lastCall()).toBe(`startPlayback ${JSON.stringify({ roomId: 'class-101-2', options })}`);
  });

  it('is told when its room or its recording does not open', async () => {
    const app = await openHere({ device: { video: 'failing' } });
    for (const changes of [{}, recorded('9')]) {
      void enterLive(live(changes), 'tab', true);
      await app.settle();
      expect(outcome(app)).toBe('课堂打开失败，请稍后再试');
      await app.pass(1500);
    }
  });

  // The service answers with code 200 both times; the number in the data decides. 1 gives true and
  // the success message, 0 gives false and the failure message.
  it.each([
    [1, '预约成功！', true],
    [0, '预约失败，请稍后再试！', false],
  ])('is booked when the service answers %d', async (data, said, booked) => {
    const { heard, answer } = answering('videoPush/add', data);
    const app = await openHere({ answer, stored: { clientid: 'this phone' } });
    expect(await yyVideo(live({ name: '数列', startTime: '2026-03-09 08:30' }))).toBe(booked);
    expect(outcome(app)).toBe(said);
    const { stuCode, roomId } = room;
    // The start time carries no zone and is read as UTC+8, whatever the zone of the phone: 08:30
    // becomes 00:30 UTC. The push is set for the start itself, not for some minutes before it.
    const pushTime = new Date('2026-03-09T08:30+08:00').getTime();
    const who = { userOpenid: 'qrv100001', cid: 'this phone' };
    expect(heard).toEqual([
      { videoId: 5, courseId: 202, roomId, stuCode, ifFree: 0, videoName: '数列', ...who, pushTime },
    ]);
  });
});

it.each([
  ['the supervisor', goAIStudy],
  ['a banner', () => goQcb({ goType: 'appCourse', path: '', ghId: '', courseId: '202' }, true)],
  [
    'a live class',
    () => enterLive(readLive({ courseId: 202, courseRoom: { stuCode: 'code' } }), 'tab', true),
  ],
])('opens %s once for two taps, and never over a page opened meanwhile', async (_, follow) => {
  // Replies come later the more were asked for: the first after 1 second, a second after 2. Two
  // taps that both got through would thus open two pages within the 2 seconds that pass, and the
  // stack would hold three.
  let asked = 0;
  const answer = ({ url }: Request) =>
    /getOneByUserOpenid|getUserRecord/.test(url)
      ? new Promise<Response>((resolve) => {
          asked += 1;
          setTimeout(() => resolve(Response.json({ code: 200, data: null })), 1000 * asked);
        })
      : undefined;
  const app = await openHere({ answer });
  void follow();
  void follow();
  await app.pass(2000);
  expect(app.shell.stack.value).toHaveLength(2);
  await app.userBack();
  // The reply to this tap is still under way when another page is pushed. After 3 seconds it has
  // arrived, and the stack must show that it opened nothing on top.
  void follow();
  await push('/pages/examList/examList');
  await app.pass(3000);
  expect(app.shell.stack.value.map(({ route }) => route)).toEqual([here, 'pages/examList/examList']);
});

// Empty records suffice because the sign-in is checked before any field is used. Both calls give
// false at once; the claim does not wait for the student to answer the offered login.
it('asks a signed-out student to sign in before anything is booked or claimed', async () => {
  const app = await openHere({ signedIn: undefined });
  expect(await yyVideo(readLive({}))).toBe(false);
  expect(outcome(app)).toBe('请先登陆哦~');
  await app.pass(1500);
  expect(await freeUpload(readCourse({}))).toBe(false);
  expect(outcome(app)).toContain('去登录');
});

// A claim answered with 1 first shows its message and has moved on to the classroom 2 seconds
// later. With 0 the student stays on the page.
it.each([
  [1, 'pages/teach/classroomDetail/classroomDetail id=102', '恭喜您已成功领取该课程，快去学习吧！'],
  [0, here, '领取失败，请稍后再试！'],
])('claims a free course when the service answers %d', async (data, page, said) => {
  const app = await openHere({ answer: answering('userEntry/add', data).answer });
  expect(await freeUpload(readCourse({ id: 102, name: '数学公式' }))).toBe(data > 0);
  await app.settle();
  expect(outcome(app)).toBe(said);
  await app.pass(2000);
  expect(outcome(app)).toBe(page);
});

describe('the scanner', () => {
  // The extra field `other` must not reach the address of the answer sheet, which carries just the
  // three fields that `sheet` lists.
  const bookCode = (subject: string, chapter: string) =>
    JSON.stringify({ optionType: 'answerQuestion', queType: '单选题', subject, chapter, other: 1 });
  const sheet = (subject: string, chapter: string) =>
    `pages/practiceReexamine/answerSheet/answerSheet queinfo=${JSON.stringify({ queType: '单选题', subject, chapter })}`;

  // The bare digits are valid JSON and parse to a number, so the reader has to cope with more than
  // broken text. The chapter "会计学原理" becomes "总论" only under "财务会计"; under "税法" it stays.
  it.each([
    ['6901234567892', '非Quorvi二维码'],
    ['{"optionType":"other"}', '非Quorvi二维码'],
    [bookCode('财务会计', '会计学原理'), sheet('财务会计', '总论')],
    [bookCode('税法', '会计学原理'), sheet('税法', '会计学原理')],
    ['{"optionType":"webLogin","uuid":""}', '请刷新二维码重新扫码'],
  ])('reads %s', async (scannedText, expected) => {
    const app = await openHere({ device: { scanner: 'reading', scannedText } });
    void goPhotoType();
    await app.settle();
    expect(outcome(app)).toBe(expected);
  });

  // Scanning alone sends nothing: `heard` is still empty while the question is shown. The service
  // is asked only after "确认", and declining ends on the page without a message.
  it.each([
    ['a confirmed one', '确认', 'uuid', 200, '登录成功'],
    ['a refused one', '确认', null, 500, '登录失败，请稍后再试！'],
    ['one that the student did not want', '取消', 'uuid', 200, here],
  ])('signs the web page in: %s', async (_, answered, data, code, expected) => {
    const { heard, answer } = answering('webStudyLoginAppQrCode', data, code);
    const scannedText = '{"optionType":"webLogin","uuid":"u1"}';
    const app = await openHere({ answer, device: { scanner: 'reading', scannedText } });
    void goPhotoType();
    await app.settle();
    expect([outcome(app), heard.length]).toEqual(['确认登录网页端？取消确认', 0]);
    await app.tap(answered);
    expect(outcome(app)).toBe(expected);
  });

  // With the camera refused, Android explains the permission and offers the settings, while on iOS
  // the scan goes ahead and its text is judged as usual. A cancelled scan stays silent, unlike a
  // failed one.
  it.each([
    ['failing', 'granted', 'android', '扫描失败'],
    ['cancelled', 'granted', 'android', here],
    ['reading', 'refused', 'ios', '非Quorvi二维码'],
    [
      'reading',
      'refused',
      'android',
      '相机权限说明便于您使用该功能扫描书籍二维码，请您确认授权，否则无法使用该功能取消去设置',
    ],
  ] as const)('%s, with the camera %s on %s', async (scanner, camera, platform, expected) => {
    const app = await openHere({ device: { scanner, platform, permissions: { camera } } });
    void goPhotoType();
    await app.settle();
    expect(outcome(app)).toBe(expected);
  });
});

// The daily plan opens for a member with `isVip` 1 and a stored annual plan; the same plan with
// `isVip` 0 leads to the start page. The record is kept in storage only in the first case,
// unchanged, so the start page leaves nothing behind.
it.each([
  [{ isVip: 1, learningTestReport: {}, aiAnnualPlanning: '{}' }, 'dailyPreparationPlan/dailyPreparationPlan'],
  [{ isVip: 1, learningTestReport: {}, aiAnnualPlanning: '' }, 'index/index'],
  [{ isVip: 0, learningTestReport: {}, aiAnnualPlanning: '{}' }, 'index/index'],
  [null, 'index/index'],
])('opens the supervisor for %j', async (member, page) => {
  const app = await openHere({ answer: answering('getOneByUserOpenid', member).answer });
  await goAIStudy();
  expect(outcome(app)).toBe(`pages/AILearningAssistant/${page}`);
  const kept = storage.get('AISupervisorUser');
  expect(kept).toBe(page === 'index/index' ? undefined : JSON.stringify(member));
});
