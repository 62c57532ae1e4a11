/*
 * Runs the app against a test service and follows a student from the list of school papers through
 * answering, leaving, continuing and handing in. The tests press buttons by their names, then
 * compare the screen, the drafts in the phone's storage and what the service received or stored.
 * `listen` records requests to one path and can replace their replies, which is how lost, refused
 * and late responses are staged. Much of this concerns one rule: an answer stays on the phone
 * until the service has confirmed it.
 */
import { listOf, record } from '@/api/read';
import { LOGIN_EXPIRED } from '@/api/refusal';
import { storage } from '@/platform/storage';
import { pageUrl } from '@/utils/pageUrl';
import { errorEntries } from '@server/exam/books/errorBook';
import { paperDrafts } from '@server/exam/reexamine/schoolPapers';
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';

const papers = '/pages/practiceReexamine/schoolQueList/schoolQueList';
const newStudent = '13800000005';

/**
 * The options are spread last, so a test can replace the account, or pass `signedIn: undefined` to
 * open the list as a guest.
 */
const open = (selType: string, options: AppOptions = {}) =>
  openApp({ at: `${papers}?selType=${selType}`, signedIn: newStudent, ...options });

/**
 * The buttons are looked up one at a time, because a press may bring up the next one. `getByRole`
 * throws unless exactly one button matches, so each press also checks that the button is there.
 */
async function press(app: App, ...names: (string | RegExp)[]) {
  for (const name of names) {
    app.screen.getByRole('button', { name }).click();
    await app.pass(800);
  }
}

const phoneDrafts = () => storage.keys().filter((key) => key.startsWith('qrv:practice'));

/** The paper begins with a 单选题, followed by a 多选题, a 判断题, a 计算分析题 and another 单选题. */
const begin = /^开始练习.*中级财务管理/;
const goOn = /^继续练习.*中级财务管理/;
/**
 * The order of the presses depends on the order of the questions above. The last entry hands the
 * paper in, so `slice(0, -1)` stops at the answer sheet, and `slice(1)` suits a paper whose first
 * question is already answered.
 */
const answerAll = [/^A/, /^A/, /^A/, '下一题', /^A/, '答题卡', '交卷并查看结果'];

it('comes back from the service with letters, words and photos, and sends nothing that was only looked at', async () => {
  const { bodies, answer } = listen('addSchoolExamRecord');
  const app = await open('中级会计', { answer, device: { pictures: 'sample' } });
  const photos = () => app.screen.queryAllByRole('button', { name: /^删除第/ }).length;
  // The paper is opened and left without an answer, so no draft may be sent.
  await press(app, begin, '返回', '确定');
  expect(bodies).toEqual([]);

  await press(app, begin, /^C/, '答题卡', /^计算分析题第1.2题/, '上传照片');
  const field = app.screen.getByRole<HTMLTextAreaElement>('textbox');
  field.value = '经济订货批量';
  field.dispatchEvent(new Event('input'));
  await app.settle();
  // A single press of the upload button adds nine photos here.
  expect(photos()).toBe(9);
  await press(app, '返回', '确定');
  expect(bodies).toMatchObject([{ isFinish: 1, type: 2, queRate: 0, queNum: 5, classify: '中级会计' }]);
  // The phone's draft is gone because the service returned the id of the stored record.
  expect(phoneDrafts()).toEqual([]);

  await press(app, goOn);
  expect(app.screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('经济订货批量');
  expect(photos()).toBe(9);
  await press(app, '答题卡', /^单选题第1题/);
  expect(app.screen.getByRole('button', { name: /^C/, pressed: true })).toBeTruthy();
  await press(app, '返回', '确定');
  // The second visit changed nothing, so the count of requests stays at 1.
  expect([bodies.length, phoneDrafts()]).toEqual([1, []]);
});

// An id of 0 counts as a failure just like code 500, because `sendDraft` demands a new id. A lost
// connection gets another message, since the draft may have arrived.
it.each([
  ['refuses the draft', () => Response.json({ code: 500 }), '草稿保存失败，请检查网络'],
  ['has not stored the draft', () => Response.json({ code: 200, data: 0 }), '草稿保存失败，请检查网络'],
  ['does not answer', () => Promise.reject(new Error('lost')), '草稿同步尚未确认，答案仍在本机'],
])('goes on with the answers on the phone when the service %s', async (_, reply, told) => {
  const app = await open('中级会计', { answer: listen('addSchoolExamRecord', reply).answer });
  await press(app, begin, /^C/, '上一题', '返回', '确定');
  expect(outcome(app)).toBe(told);
  await press(app, goOn);
  expect(app.screen.getByRole('button', { name: /^C/, pressed: true })).toBeTruthy();
});

it.each(['left offline', 'still open'])(
  'lays only what changed in a paper that was %s over what another phone has saved since, an erasure included',
  async (paper) => {
    const staysOpen = paper === 'still open';
    let isDown = false;
    // While `isDown` is false, the reply is undefined and the request goes on to the test service.
    const { answer } = listen('addSchoolExamRecord', () =>
      isDown ? Response.json({ code: 500 }) : undefined,
    );
    const app = await open('中级会计', { answer });
    const field = () => app.screen.getByRole<HTMLTextAreaElement>('textbox');
    async function write(part: number, words: string) {
      await press(app, '答题卡', new RegExp(`^计算分析题第1.${part}题`));
      field().value = words;
      field().dispatchEvent(new Event('input'));
    }
    await press(app, begin);
    await write(1, '写错了');
    await write(2, '旧的开头');
    // The first draft now holds both texts on the service, and the paper is open again. What
    // follows is a change to part 1 that the service refuses.
    await press(app, '返回', '确定', goOn);
    isDown = true;
    await write(1, '');
    // In one case the paper is left, so the erasure waits in the phone's storage. In the other it
    // stays on the open page.
    if (!staysOpen) await press(app, '返回', '确定');

    const drafts = app.service.store.of(paperDrafts);
    const saved = () => drafts.find({ userOpenid: app.service.signIn(newStudent).user.userOpenid });
    // Plays the other phone by rewriting the stored answers. The replacement is made in the JSON
    // text, which avoids walking through the nested answers, and touches part 2 alone.
    const finished = JSON.stringify(saved()?.userAns).replace('旧的开头', '写完的全文');
    drafts.change(saved()?.id ?? 0, { userAns: listOf(record)(JSON.parse(finished)) });
    isDown = false;
    if (!staysOpen) await press(app, goOn);
    await press(app, '返回', '确定');
    // Part 2 was not changed on this phone, so the other phone's text must survive. Part 1 was
    // erased here, so its old text must not come back from the stored draft.
    expect(JSON.stringify(saved())).toContain('写完的全文');
    expect(JSON.stringify(saved())).not.toContain('写错了');
  },
);

it('is not handed in while a photo is uploading', async () => {
  // This promise never settles, so the upload is still running when the student tries to hand in.
  const uploads = listen('upload', () => new Promise(() => {}));
  const app = await open('中级会计', { answer: uploads.answer, device: { pictures: 'sample' } });
  await press(app, begin, ...answerAll.slice(0, -1), /^计算分析题第1.2题/, '上传照片');
  await press(app, '交卷');
  expect(outcome(app)).toBe('图片正在上传，请稍候再交卷');
});

it('keeps the answers on the phone, and does not blame the network, when the login has ended', async () => {
  const { answer } = listen('addSchoolExamRecord', () => Response.json({ code: LOGIN_EXPIRED }));
  const app = await open('中级会计', { answer });
  await press(app, begin, /^C/, '返回', '确定');
  // One draft must remain on the phone, so that the answer is still there after signing in again.
  expect([outcome(app), phoneDrafts().length]).toEqual([expect.stringContaining('登录'), 1]);
});

it('has the answers when the paper is opened again before its draft was confirmed', async () => {
  let delay = 0;
  const app: App = await open('中级会计', {
    // A delay of 0 lets requests pass as usual, so the paper opens normally at first. Later both
    // the saving of the draft and the loading of the questions take 3000 ms, and the paper is
    // reopened while the draft is still on its way.
    answer: (request) =>
      delay && /addSchoolExamRecord|queryAllQuesByItems/.test(request.url)
        ? new Promise((resolve) => setTimeout(() => resolve(app.service.fetch(request)), delay))
        : undefined,
  });
  await press(app, begin, /^C/, '上一题');
  delay = 3000;
  await press(app, '返回', '确定', goOn);
  for (const wait of [2000, 1000, 1000]) await app.pass(wait);
  expect(app.screen.getByRole('button', { name: /^C/, pressed: true })).toBeTruthy();
});

// `heard` must stay empty although the student goes back from the report and leaves the answering
// page, because a draft sent then would follow a finished hand-in.
it('hands a paper in, files its errors, sends no draft after it, and leads to its report', async () => {
  const { heard, answer } = listen('addSchoolExamRecord');
  const app = await open('中级会计', { answer });
  await press(app, begin, ...answerAll);
  const { userOpenid } = app.service.signIn(newStudent).user;
  expect(app.service.store.of(errorEntries).where({ userOpenid })).not.toEqual([]);
  await app.userBack();
  await press(app, '返回', '确定', /中级财务管理.*已提交/);
  expect(app.screen.getByRole('heading', { name: '练习报告' })).toBeTruthy();
  expect([heard, phoneDrafts()]).toEqual([[], []]);
});

it('opens an old address with what the service has by now: the draft, then the hand-in', async () => {
  const app = await open('中级会计');
  await press(app, begin);
  // The address is kept from before the first answer, so the paper in it knows of no draft and no
  // hand-in. Reopening it shows whether `draw` fetches the current record.
  const { query } = app.shell.stack.value.at(-1) ?? {};
  const reopen = async () => {
    await app.shell.push(pageUrl('/pages/practiceReexamine/schoolQueList/answerQue/answerQue', { ...query }));
    await app.pass(800);
  };
  await press(app, /^A/, '返回', '确定');
  await reopen();
  await press(app, '上一题');
  expect(app.screen.getByRole('button', { name: /^A/, pressed: true })).toBeTruthy();

  await press(app, '下一题', ...answerAll.slice(1));
  await app.userBack();
  await press(app, '返回', '确定');
  await reopen();
  expect(app.screen.getByRole('heading', { name: '练习报告' })).toBeTruthy();
});

it('lets a hand-in whose reply was lost be confirmed, though the list knows it as handed in', async () => {
  let losesReply = true;
  const drafts = listen('addSchoolExamRecord');
  const app: App = await open('中级会计', {
    answer: (request) =>
      losesReply && request.url.endsWith('saveBrushSchoolExamData')
        ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new Error('lost')))
        : drafts.answer(request),
  });
  await press(app, begin, ...answerAll);
  expect((await app.screen.findByRole('alert')).textContent).toBe('交卷尚未确认，请重试');
  await app.userBack();
  await press(app, '返回', '确定');
  losesReply = false;
  await app.shell.redirect(`${papers}?selType=中级会计&again=1`);
  await app.pass(800);
  // The list offers to continue despite the completed record, because `stateOf` finds a pending
  // submission in the phone's draft.
  await press(app, goOn, '重试交卷');
  const { userOpenid } = app.service.signIn(newStudent).user;
  // The error book is filled by a request that follows a confirmed hand-in, so entries here show
  // that the retry went through to the end.
  expect(app.service.store.of(errorEntries).where({ userOpenid })).not.toEqual([]);
  expect(drafts.heard).toEqual([]);
});

it('shows each paper once, and offers only what its record allows', async () => {
  // This paper has no id, so its two copies share a key made of school, year and name and appear
  // as one row.
  const unnamed = { school: '甲', year: 2025, paperName: '甲卷' };
  const records = [
    unnamed,
    unnamed,
    null,
    { id: 2, paperName: '乙卷', doqueRecordReexaminationDao: { id: 7, isFinish: 0 } },
    { id: 3, paperName: '丙卷', doqueRecordReexaminationDao: { isFinish: 2 } },
  ];
  const data = { records, current: 1, pages: 1 };
  const { bodies, answer } = listen('pageByUserOpenid', () => Response.json({ code: 200, data }));
  const app = await open('税务师', { answer, signedIn: student });
  expect(bodies).toMatchObject([{ examType: 4 }]);
  // The null entry is dropped. An `isFinish` of 0 is an unknown state, so 乙卷 offers no action. 丙卷
  // counts as handed in, but its record has no id, so pressing it gives a message instead of a
  // report.
  expect(app.screen.getAllByRole('listitem').map((row) => row.textContent)).toEqual([
    '甲卷开始练习',
    '乙卷',
    '丙卷已提交',
  ]);
  await press(app, /已提交/);
  expect(outcome(app)).toBe('报告信息缺失，请刷新后重试');
});

// The guest is asked to sign in. The signed-in student gets a reply without a list of records,
// which must count as a failure and not as an empty list.
it.each([
  [undefined, '请登录后查看历年真题'],
  [student, '真题加载失败'],
])('says why there are no papers: %#', async (signedIn, words) => {
  const { answer } = listen('pageByUserOpenid', () => Response.json({ code: 200, data: {} }));
  const { screen } = await open('', { signedIn, answer });
  expect(screen.getByText(words)).toBeTruthy();
});
