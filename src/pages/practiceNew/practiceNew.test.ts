/*
 * Drives the practice tab as a whole through an app that `openApp` starts on it: the tests tap
 * controls by their visible names and compare `outcome` with the dialog text or the route that
 * follows. Replies come from `listen`, whose `heard` list tells which requests were made, so a
 * test can also prove that a request was left out. Most of the replies share one fixture tree with
 * a finished and a half-finished chapter. Stored drafts and settings are set up directly in
 * `storage`, and `pass` lets time go by where a toast, a delayed page change or a late reply
 * matters.
 */
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { describe, expect, it } from 'vitest';
import { record } from '@/api/read';
import { storage } from '@/platform/storage';
import { DRAFT_VERSION, draftKey } from '@/questions/bank/practiceKit';
import { callMember, findPage, switchTab } from '@/shell';
import { parseJson } from '@/utils/json';

/**
 * The caller's options are spread last, so a test can replace the clock. The date matters: in June
 * the student starts in 考研初试, whereas the tests with a date in January expect 考研复试 once somebody
 * is signed in.
 */
const openTab = (options: AppOptions = {}) =>
  openApp({ at: '/pages/practiceNew/practiceNew', now: '2026-06-09 08:05', ...options });

/**
 * With 10 questions by default, a `queNo` of 10 makes a finished section and 0 an untouched one.
 */
const section = (name: string, queNo: number, quenum = 10) => ({ section: name, queNo, quenum, rate: 3 });
/**
 * `t: 0` delivers the chapter closed, so a test has to open it before it can tap a section.
 */
const chapter = (name: string, queNo: number, context: unknown[] = []) => ({
  chapter: name,
  queNo,
  quenum: 20,
  rate: 3.5,
  t: 0,
  context,
});

/**
 * The first chapter has 25 answers to 20 questions, which counts as finished and must be shown as
 * 20/20. Its second section has no questions at all and must not appear in the list. The order
 * matters too, because continuing after the first chapter leads to the second.
 */
const questList = [
  chapter('已完成的章', 25, [section('已完成的节', 10), section('没有题目的节', 0, 0)]),
  chapter('做到一半的章', 10, [section('新的节', 0)]),
];

/**
 * The defaults apply only to `undefined`; an explicit `null` for `newAnswer` is sent as it is and
 * means that there is no chapter to continue with. The `id` 7 comes back as `queTypeId` in the
 * practice's argument.
 */
const treeReply = (newAnswer: unknown = { ...questList[1], ifNew: false }, list: unknown[] = questList) =>
  Response.json({ code: 200, data: { muluList: { id: 7, queType: list }, newAnswer } });

/** Answers each request for a chapter tree with the same two chapters. */
const trees = (newAnswer?: unknown) => listen('ChapterQueBuild', () => treeReply(newAnswer));

/**
 * A refusal is an answer whose body carries a failure code and a message, whereas `lost` never
 * brings an answer. The page must show the service's message for the first and its own text for
 * the second. Both are functions because the body of a `Response` can be read only once.
 */
const refused = () => Response.json({ code: 500, msg: '服务繁忙' });
const lost = () => Promise.reject(new Error('lost'));
const later = (reply: () => Response, ms: number) =>
  new Promise<Response>((resolve) => setTimeout(() => resolve(reply()), ms));

const loginToast = '请先登陆哦~';
/**
 * The result is compared as a string, so the keys must stand in the order in which `queinfoOf`
 * builds them. 全部 and 5 are the settings that apply when none are stored, and an empty `section`
 * means the whole chapter.
 */
const openedPractice = (section = '', chapterName = '做到一半的章') =>
  `pages/practice/answerQue/answerQue queinfo=${JSON.stringify({
    courseType: '管理类联考',
    brushType: '全部',
    subject: '逻辑',
    chapter: chapterName,
    section,
    queTypeId: 7,
    pageSize: 5,
    classify: '考研初试',
  })}`;

describe('who is signed out', () => {
  it('sees the open tree, and no figures of a day', async () => {
    const { heard, answer } = trees();
    const { screen } = await openTab({ now: '2026-01-05 08:05', answer });
    // The request carries no `userOpenid`, and it is the only one: the figures of the day are not
    // asked for without a login.
    expect(heard).toEqual(['getCsChapterQueBuild courseType=刷题考点目录 subject=逻辑 remark=全部']);
    expect(screen.getByText('20/20题')).toBeTruthy();
    const day = screen.getByRole('region', { name: '今日学习报告' });
    expect(day.textContent).toBe('今日学习报告--分钟学习时长--题做题数量--%正确率');
  });

  // The pattern for the chapter includes 掌握, so that it does not match the button 做到一半的章的小节 that
  // opens the sections.
  it.each(['题目查询', '模考', '历年真题', '错题回顾', '做题记录', '继续做题', /^做到一半的章 ?掌握/])(
    'is led to one login page by %s, however often it is tapped',
    async (control) => {
      const app = await openTab({ answer: trees().answer });
      await app.tap(control);
      await app.pass(1000);
      await app.tap(control);
      expect(outcome(app)).toBe(loginToast);
      await app.pass(2000);
      // The whole stack is compared, not just the top page, because a second login page from the
      // second tap would otherwise go unnoticed.
      expect(app.shell.stack.value.map(({ route }) => route)).toEqual([
        'pages/practiceNew/practiceNew',
        'pages/login/login',
      ]);
    },
  );

  // The login page opens some time after the toast. If the student has changed the tab by then,
  // that pending step must not pull them away.
  it('is left alone after going elsewhere', async () => {
    const app = await openTab({ answer: trees().answer });
    await app.tap('继续做题');
    await switchTab('/pages/my/my');
    await app.pass(2000);
    expect(outcome(app)).toBe('pages/my/my');
  });

  it('is asked before the camera is used', async () => {
    const app = await openTab();
    await app.pass(1000);
    await app.tap('拍照与扫码');
    await app.tap('扫码对答案');
    expect(outcome(app)).toBe('提示登录后才能使用该功能！取消去登录');
    await app.tap('取消');
    await app.tap('拍照录题');
    await app.tap('去登录');
    expect(outcome(app)).toBe('pages/login/login');
  });
});

describe('a student', () => {
  // The first load asks for 全部 even though 高频考点 is stored; only the refresh uses the stored
  // choice.
  it('sees the whole tree first, and the chosen questions after a refresh', async () => {
    const { heard, answer } = trees();
    const stored = { brushQueSet: { type: '高频考点', num: 10 } };
    const { screen, shell, settle } = await openTab({ signedIn: student, stored, answer });
    await shell.pullDown();
    await settle();
    const asked = 'getCsChapterQueBuild courseType=刷题考点目录 subject=逻辑 remark=';
    expect(heard).toEqual([`${asked}全部 userOpenid=qrv100001`, `${asked}高频考点 userOpenid=qrv100001`]);
    expect(screen.getByText('上次做到：10/20')).toBeTruthy();
  });

  // The half-finished chapter (10 of 20) opens, while the finished one (25 of 20) gives only a
  // toast, since there is no draft for it on the phone.
  it.each([
    ['继续做题', openedPractice()],
    [/^做到一半的章 ?掌握/, openedPractice()],
    [/^已完成的章 ?掌握/, '您已完成该章节答题,请点击下一章节进行答题'],
    ['模考', 'pages/examList/examList'],
    ['历年真题', 'pages/examList/trueQueExamList/trueQueExamList'],
    ['错题回顾', 'pages/userErrorQueList/userErrorQueList'],
    ['做题记录', 'pages/practice/doQueRecord/doQueRecord'],
    ['题目查询', 'pages/practice/searchQue/searchQue'],
  ])('comes by %s to %s', async (control, expected) => {
    const app = await openTab({ signedIn: student, answer: trees().answer });
    await app.tap(control);
    expect(outcome(app)).toBe(expected);
  });

  // In this category the controls lead to pages of their own, which receive the category as
  // `selType`.
  it.each([
    ['题目收藏', 'collectQueList'],
    ['历年真题', 'schoolQueList'],
    ['错题回顾', 'errorQueList'],
    ['做题记录', 'doQueRecord'],
  ])('comes by %s to that of the category', async (control, page) => {
    const app = await openTab({ signedIn: student, now: '2026-01-05 08:05', answer: trees().answer });
    await app.tap(control);
    expect(outcome(app)).toBe(`pages/practiceReexamine/${page}/${page} selType=考研复试`);
  });

  // The rows trace `chapterToContinue`. At 0 of 20 the chapter itself is returned. At 25 of 20 it
  // is finished, so the search finds index 0 and takes index 1. At 20 of 20 in the last chapter,
  // index 2 does not exist, and the toast appears instead.
  it.each([
    ['从头练习', { ...questList[1], queNo: 0, ifNew: true }, openedPractice()],
    ['继续做题', { ...questList[0], ifNew: false }, openedPractice()],
    ['继续做题', { ...questList[1], queNo: 20, ifNew: false }, '您已完成最后一章节答题'],
  ])('goes on with "%s" from %j', async (control, newAnswer, expected) => {
    const app = await openTab({ signedIn: student, answer: trees(newAnswer).answer });
    await app.tap(control);
    expect(outcome(app)).toBe(expected);
  });

  it('opens a chapter and practises one of its sections', async () => {
    const app = await openTab({ signedIn: student, answer: trees().answer });
    expect(app.screen.queryByText('新的节')).toBeNull();
    await app.tap('做到一半的章的小节');
    // Opening a second chapter must leave the first one open, because a section of the first is
    // tapped afterwards.
    await app.tap('已完成的章的小节');
    expect(app.screen.queryByText('没有题目的节')).toBeNull();
    await app.tap(/^新的节/);
    expect(outcome(app)).toBe(openedPractice('新的节'));
  });
});

// The second column is the section of the saved draft, empty for a whole chapter. The lookahead in
// the first pattern keeps it from matching the button 已完成的章的小节.
it.each([
  [/^已完成的章(?!的)/, ''],
  ['继续做题', ''],
  ['继续做题', '已完成的节'],
  ['从头练习', '已完成的节'],
  [/^已完成的节/, '已完成的节'],
])(
  'leads from %s to saved answers, though all is finished and the settings have changed',
  async (control, section) => {
    // This chapter is finished, so without a draft 继续做题 would move on to the next one. The draft
    // has to win, as `unfinished()[0]` is tried before `chapterToContinue`.
    const newAnswer = { ...questList[0], ifNew: control === '从头练习' };
    const app = await openTab({ signedIn: student, answer: trees(newAnswer).answer });
    const opened = openedPractice(section, '已完成的章');
    const queinfo = record(parseJson(opened.split('queinfo=')[1] ?? ''));
    // The draft is stored under a `pageSize` of 10 while the page works with 5. It is found only
    // if the search for drafts disregards the current settings.
    storage.set(draftKey('qrv100001', 'new', { ...queinfo, pageSize: 10 }), {
      version: DRAFT_VERSION,
      userId: 'qrv100001',
      bank: 'new',
      sessionId: 'practice-1',
      questions: [{ id: 1, elapsedMs: 0, userAnswer: 'A' }],
    });
    await app.tap('已完成的章的小节');
    // `getByText` fails on several matches as well as on none, so the mark must appear exactly
    // once.
    expect(app.screen.getByText('练习未完成')).toBeTruthy();
    await app.tap(control);
    expect(outcome(app)).toContain('发现未完成的练习');
    await app.tap('继续练习');
    expect(outcome(app)).toBe('已恢复上次答题进度');
  },
);

describe('a finished section', () => {
  const queinfo = JSON.parse(openedPractice('已完成的节', '已完成的章').split('queinfo=')[1] ?? '') as object;
  const draft = draftKey('qrv100001', 'new', queinfo);
  // This is the same section under other settings. Starting again must remove this draft too, or a
  // later change of the settings would bring the old answers back.
  const draftOfTen = draftKey('qrv100001', 'new', { ...queinfo, brushType: '高频考点', pageSize: 10 });

  async function restart(reply: () => Response | Promise<Response>, stored: Record<string, unknown> = {}) {
    const tree = trees();
    const reset = listen('resetSectionRecord', reply);
    const app = await openTab({
      signedIn: student,
      // A listener yields `undefined` for a request that is not its own, which passes the request
      // on to the next one.
      answer: (request) => tree.answer(request) ?? reset.answer(request),
    });
    // The drafts are written only after the tab has opened. An empty record holds neither
    // questions nor a hand-in, so the section still counts as finished and the question about
    // starting again appears.
    storage.set(draft, stored);
    storage.set(draftOfTen, {});
    await app.tap('已完成的章的小节');
    await app.tap(/^已完成的节/);
    expect(outcome(app)).toBe('温馨提示您已完成该小节题目，是否重头开始练习？ 返回确定');
    await app.tap('确定');
    return { app, treesAsked: tree.heard.length };
  }

  // Two trees are expected: one from opening the tab and one from `updateBatchQueType` after the
  // reset.
  it('begins anew with its tree, and without the old answers', async () => {
    const { app, treesAsked } = await restart(() => Response.json({ code: 200, data: true }));
    expect(outcome(app)).toBe(openedPractice('已完成的节', '已完成的章'));
    expect(treesAsked).toBe(2);
    expect([storage.get(draft), storage.get(draftOfTen)]).toEqual([undefined, undefined]);
  });

  // This draft has a hand-in but lacks fields such as `version` and `questions`. `forgetAnswers`
  // must leave it, and it is then looked for by the start of its new key, as the rest of that key
  // is not fixed here.
  it('keeps what was handed in and not confirmed, even where it cannot be read', async () => {
    const pendingSubmission = { sessionId: 'practice-1', answers: [{ queId: 1 }] };
    await restart(() => Response.json({ code: 200, data: true }), { pendingSubmission });
    expect(storage.keys().some((key) => key.startsWith(`${draft}:unreadable:`))).toBe(true);
  });

  // `resetSection` accepts only `true`, so `false` counts as a failure despite the code 200. In
  // both rows the draft must survive and no second tree may be requested, because the old progress
  // still holds.
  it.each([
    [() => Response.json({ code: 200, data: false }), '重置失败，请稍后再试'],
    [lost, '操作结果未确认'],
  ])('stays as it is when it cannot begin anew', async (reply, said) => {
    const { app, treesAsked } = await restart(reply);
    expect(outcome(app)).toMatch(said);
    expect([treesAsked, storage.get(draft)]).toEqual([1, {}]);
  });
});

it('shows no figures of the day before they are known, keeps them when new ones fail, and reads them at every show', async () => {
  // `listen` gets a function that reads this variable at each request, so a new assignment changes
  // the next reply without opening the app again.
  let reply: () => Response | Promise<Response> = lost;
  const { answer } = listen('getByStudyDate', () => reply());
  const { screen, tap, shell, pass } = await openTab({ signedIn: student, answer });
  const day = () => screen.getByRole('region', { name: '今日学习报告' }).textContent;
  await pass(0);
  expect(day()).toMatch(/--分钟.*--题.*--%.*加载失败/s);
  reply = () => Response.json({ code: 200, data: { learnTime: 12, queNum: 4, queRate: 0.75 } });
  await tap('今日学习数据加载失败，点击重试');
  reply = refused;
  await shell.pullDown();
  await pass(0);
  expect(day()).toMatch(/12分钟.*4题.*75%.*服务繁忙/s);
  reply = () => Response.json({ code: 200, data: { learnTime: 30, queNum: 24, queRate: 0.5 } });
  await tap('我的');
  await tap('练习');
  // The `$` proves that the error text is gone after the successful reading, and the `s` flag lets
  // the dots run across line breaks.
  expect(day()).toMatch(/30分钟.*24题.*50%正确率$/s);
});

describe('the tree', () => {
  const chosen = () =>
    [...document.querySelectorAll('[aria-label="科目"] [aria-current]')].map((one) => one.textContent.trim());

  /** Replaces the answer for mathematics, and leaves the other subjects to the service. */
  const mathematics = (reply: () => Response | Promise<Response>) => {
    const others = trees();
    // Only the request for mathematics has this `courseType`; logic asks with 刷题考点目录 and so keeps
    // getting the usual tree.
    return (request: Request) =>
      new URL(request.url).searchParams.get('courseType') === '刷题目录' ? reply() : others.answer(request);
  };

  it.each([
    [refused, '服务繁忙'],
    [lost, '加载失败，请重试'],
  ])('stays with its subject when another one cannot be had', async (reply, said) => {
    const app = await openTab({ signedIn: student, answer: mathematics(reply) });
    await app.tap('管综数学');
    await app.pass(0);
    expect(outcome(app)).toMatch(said);
    expect(chosen()).toEqual(['管综逻辑']);
    // The old tree must remain usable as well as visible, so a practice is started from it after
    // the failure.
    await app.tap('继续做题');
    await app.pass(1500);
    expect(outcome(app)).toBe(openedPractice());
  });

  it('never shows under a subject that was chosen later, and starts nothing from another one’s', async () => {
    const old = () => treeReply(null, [chapter('迟到的章', 0)]);
    const app = await openTab({ signedIn: student, answer: mathematics(() => later(old, 3000)) });
    await app.tap('管综数学');
    // The new tree is still on its way, so `tree()` is `undefined` and the tap must do nothing,
    // rather than open a chapter of logic under mathematics.
    await app.tap('继续做题');
    expect(outcome(app)).toBe('pages/practiceNew/practiceNew');
    await app.tap('经综数学');
    await app.pass(3000);
    expect(app.screen.queryByText('迟到的章')).toBeNull();
    expect(chosen()).toEqual(['经综数学']);
  });

  it('offers another try when the first one fails', async () => {
    let reply: () => Response | Promise<Response> = lost;
    const { answer } = listen('ChapterQueBuild', () => reply());
    const { screen, tap, pass } = await openTab({ signedIn: student, answer });
    await pass(0);
    reply = treeReply;
    await tap('重新加载');
    expect(screen.getByText('上次做到：10/20')).toBeTruthy();
  });

  it('shows the new progress after a practice, without a word', async () => {
    const { heard, answer } = trees();
    const app = await openTab({ signedIn: student, now: '2026-01-05 08:05', answer });
    // Calls the page's member from outside, as another page would after a practice. The subject
    // named in the call becomes the chosen one, and its request has an empty `remark`, since the
    // choice of questions exists only in the initial exam.
    await callMember(findPage('/pages/practiceNew/practiceNew'), 'updateBatchQueType', '审计');
    await app.settle();
    expect(heard.at(-1)).toBe('getFuShiChapterQueBuild subject=审计 remark= userOpenid=qrv100001');
    expect([chosen(), outcome(app)]).toEqual([['审计'], 'pages/practiceNew/practiceNew']);
  });
});

describe('the settings', () => {
  it('count from "完成" on, and lead back to logic in the initial exam', async () => {
    const { heard, answer } = trees();
    const app = await openTab({ signedIn: student, answer });
    await app.tap('管综数学');
    await app.tap('刷题设置');
    await app.tap('高频考点');
    await app.tap('15道');
    // The choices in the panel are only a draft until 完成 is tapped, so nothing may be stored yet.
    expect(storage.get('brushQueSet')).toBeUndefined();
    await app.tap('完成');
    expect(storage.get('brushQueSet')).toEqual({ type: '高频考点', num: 15 });
    expect(heard.at(-1)).toContain('courseType=刷题考点目录 subject=逻辑 remark=高频考点');
    expect(app.screen.queryByText('考点')).toBeNull();
    await app.pass(1500);
    await app.tap('继续做题');
    expect(outcome(app)).toMatch(/"brushType":"高频考点","subject":"逻辑".*"pageSize":15/);
  });

  it('stay as they were when the panel is closed without it', async () => {
    const stored = { brushQueSet: { type: '高频考点', num: 10 } };
    const { screen, tap } = await openTab({ signedIn: student, stored, answer: trees().answer });
    await tap('刷题设置');
    await tap('重置');
    await tap('刷题设置');
    // The first tap opened the panel, the second closed it without saving, and this one opens it
    // again. It must then show the stored choice, not the reset one: one radio for the type and
    // one for the number.
    await tap('刷题设置');
    expect(screen.getAllByRole('radio', { checked: true })).toHaveLength(2);
    expect(screen.getByRole('radio', { name: '10道', checked: true })).toBeTruthy();
  });

  it('need no new tree in the other categories', async () => {
    const { heard, answer } = trees();
    const { tap, screen } = await openTab({ signedIn: student, answer });
    await tap(/考试类别/);
    await tap('税务师');
    await tap('刷题设置');
    expect(screen.queryByText('考点')).toBeNull();
    await tap('完成');
    expect(screen.queryByText('完成')).toBeNull();
    // One request belongs to the first category and one to 税务师. A third would mean that 完成
    // reloaded a tree that the settings do not affect.
    expect(heard).toHaveLength(2);
  });
});

describe('the camera', () => {
  const camera = 'pages/userInputQue/camera/camera';
  const book = {
    optionType: 'answerQuestion',
    queType: '课后题',
    subject: '财务会计',
    chapter: '会计学原理',
  };
  // The keys are in the order of the expected address. `optionType` is missing because it only
  // tells what the code is for and is not passed on.
  const answers = (chapterName: string) =>
    `pages/practiceReexamine/answerSheet/answerSheet queinfo=${JSON.stringify({
      queType: '课后题',
      subject: '财务会计',
      chapter: chapterName,
    })}`;
  const reading = (code: unknown) => ({ scanner: 'reading', scannedText: JSON.stringify(code) }) as const;
  const album =
    '拍摄相册权限说明便于您使用该功能拍摄/上传您的题目图片，请您确认授权，否则无法使用该功能取消去设置';
  const record =
    '麦克风权限说明便于您使用该功能录制语音、发送语音消息，请您手动打开麦克风授权，否则无法使用该功能取消去设置';

  // With both permissions refused, the album's dialog comes first; on iOS the camera opens without
  // either dialog. The chapter 会计学原理 is opened as 总论, while 存货 keeps its name. A cancelled scan
  // leaves the tab without a message, unlike a failed one.
  it.each<[string, AppOptions['device'], string]>([
    ['拍照录题', {}, camera],
    ['拍照录题', { permissions: { album: 'refused', record: 'refused' } }, album],
    ['拍照录题', { permissions: { record: 'failing' } }, record],
    ['拍照录题', { platform: 'ios', permissions: { album: 'refused', record: 'refused' } }, camera],
    ['扫码对答案', reading(book), answers('总论')],
    ['扫码对答案', reading({ ...book, chapter: '存货' }), answers('存货')],
    ['扫码对答案', reading({ optionType: 'webLogin' }), '该二维码不是Quorvi书籍二维码'],
    ['扫码对答案', { platform: 'ios', ...reading({}) }, '非图书二维码'],
    ['扫码对答案', { scanner: 'failing' }, '扫描失败'],
    ['扫码对答案', { scanner: 'cancelled' }, 'pages/practiceNew/practiceNew'],
  ])('%s on a phone with %j', async (entry, device, expected) => {
    const app = await openTab({ signedIn: student, device, answer: trees().answer });
    await app.tap('拍照与扫码');
    await app.tap(entry);
    expect(outcome(app)).toBe(expected);
    // The menu must be closed after each entry, whether it led to a page, a message or nothing.
    expect(app.screen.queryByRole('button', { name: entry })).toBeNull();
  });
});
