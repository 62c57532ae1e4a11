/*
 * Plays whole practices through the page and compares what the student sees with what the service
 * has stored. The helper open signs a student in on the search page and pushes the practice on top
 * of it; press and write then act as the student would, and let time pass so that the page can
 * follow. A test replaces single replies through the answer option, where undefined leaves the
 * request to the service.
 */
import { readUser } from '@/api/user';
import { storage } from '@/platform/storage';
import { back, push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { expect, it } from 'vitest';
import { errorEntries } from '../../../../server/exam/books/errorBook';
import { practices } from '../../../../server/exam/study/studyData';

const newStudent = '13800000005';

const practice = (section: string, pageSize = 5) =>
  pageUrl('/pages/practiceReexamine/answerQue/answerQue', {
    queinfo: { subject: '财务会计', chapter: '总论', section, pageSize, queTypeId: 41, classify: '考研复试' },
  });

/** The section has a 单选题 (A), a 判断题 (B), a 名词解释题 and a 计算分析题 in two parts. */
const basics = practice('会计假设与会计基础');
/** The section has a 不定项选择题 (AB, B), a 简答题 and a 综合题. */
const elements = practice('会计要素');

async function open(url: PageUrl, options: AppOptions = {}) {
  const app = await openApp({ at: '/pages/practice/searchQue/searchQue', signedIn: newStudent, ...options });
  // Tests call this again after the student has left, to come back to a draft or an unconfirmed
  // hand-in within the same app.
  const enter = async () => {
    await push(url);
    await app.pass(400);
  };
  await enter();
  const mine = () => ({ userOpenid: readUser().userOpenid });
  return {
    ...app,
    enter,
    records: () => app.service.store.of(practices).where(mine()),
    errors: () => app.service.store.of(errorEntries).where(mine()),
  };
}

const button = ({ screen }: Pick<App, 'screen'>, name: string | RegExp) =>
  screen.getByRole('button', { name });

async function press(app: App, ...names: (string | RegExp)[]) {
  for (const name of names) {
    button(app, name).click();
    await app.pass(800);
  }
}

async function write(app: App, words: string) {
  const field = app.screen.getByRole<HTMLTextAreaElement>('textbox');
  field.value = words;
  // Setting value from code fires no input event, so the page would not notice the words without
  // this one.
  field.dispatchEvent(new Event('input'));
  await app.pass(100);
}

const isHandIn = (request: Request) => request.url.endsWith('saveBrushQueData');

it('leads through letters, words and photos to the report, the analyses and the questions that went wrong', async () => {
  const app = await open(basics, { device: { pictures: 'sample' } });
  const { screen } = app;
  // A is right for the first question and wrong for the second, whose answer is B, hence 50% and
  // one error below. A chosen letter leads on to the next question by itself.
  await press(app, /^A/, /^A/);
  await write(app, 'a<b 时\n计入当期');
  await press(app, '下一题', '下一小题', '上传照片');
  expect(screen.getAllByRole('button', { name: /^删除第/ })).toHaveLength(9);
  await press(app, '交卷');

  expect(screen.getByText('客观题正确率').parentElement?.textContent).toContain('50%');
  expect(app.errors()).toMatchObject([{ myAnswer: 'A', errorNum: 1 }]);
  expect(app.records()).toMatchObject([{ recordName: '总论（会计假设与会计基础）' }]);
  expect(storage.keys().filter((key) => key.startsWith('qrv:practice:reexamine'))).toEqual([]);

  await press(app, /^名词解释题第1题解析/);
  expect(screen.getByText(/计入当期$/).textContent).toBe('a<b 时\n计入当期');
  await press(app, '返回', /^计算分析题第1.2题解析/);
  expect(screen.getAllByRole('button', { name: /^查看图片/ })).toHaveLength(9);
  await press(app, '返回', '错题解析');
  // The 判断题 is the only question that went wrong. It keeps its number, 2 of 4, and there is no
  // other one to page to.
  expect(screen.getByText('2/4')).toBeTruthy();
  expect(screen.queryByRole('button', { name: /[上下]一题/ })).toBeNull();

  await press(app, '继续答题', /^B/, '交卷并查看结果', '错题解析');
  expect(screen.getByText('恭喜你，客观题全部回答正确！')).toBeTruthy();
  await press(app, '继续练习');
  // The section has no more than these four questions, so asking for more leaves the student on
  // the report.
  expect(screen.getByText('暂时没有更多题目了')).toBeTruthy();
  expect(screen.getByRole('heading', { name: '练习报告' })).toBeTruthy();
});

it('leads to a sub-question without a letter, and judges the letters of each', async () => {
  const app = await open(elements);
  // B and A both go to the first sub-question, where AB is right in either order. The second is
  // still open, so the hand-in is refused and the page moves there. Its answer is B, so C makes it
  // wrong, which gives one error for the whole question.
  await press(app, /^B/, /^A/, '答题卡', '交卷并查看结果');
  expect(app.screen.getByText('请先完成所有客观题后再交卷')).toBeTruthy();
  expect(button(app, '第2小题').getAttribute('aria-current')).toBe('true');
  await press(app, /^C/, '答题卡', '交卷并查看结果');
  expect(button(app, '不定项选择题第1.1题解析，正确')).toBeTruthy();
  expect(button(app, '不定项选择题第1.2题解析，错误')).toBeTruthy();
  expect(app.errors()).toMatchObject([{ errorNum: 1 }]);
});

it('goes on with words and photos that were left, and sends the photos that had failed', async () => {
  let isDown = true;
  const app = await open(elements, {
    device: { pictures: 'sample' },
    // The failure is a code in the body, as the HTTP status is still 200.
    answer: ({ url }) => (isDown && url.endsWith('uploadImg') ? Response.json({ code: 500 }) : undefined),
  });
  await press(app, '答题卡', /^简答题第1.2题/);
  await write(app, '很可能流入');
  await press(app, '上传照片');
  expect(app.screen.getAllByText('上传失败，点此重试')).toHaveLength(9);
  await press(app, '答题卡', /^简答题第1.1题/, '答题卡', '交卷并查看结果');
  expect(app.screen.getByText('请先重试或删除上传失败的图片')).toBeTruthy();
  expect(app.screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('很可能流入');
  await press(app, '返回', '确定');

  isDown = false;
  await app.enter();
  await press(app, '继续练习');
  expect(app.screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('很可能流入');
  // No retry was pressed, so the page itself has sent the nine photos again after the draft was
  // reopened.
  expect(app.screen.getAllByRole('button', { name: /^删除第/ })).toHaveLength(9);
});

it('locks the answers when the reply is lost, and counts the hand-in once, also from the next visit', async () => {
  let losesReply = true;
  // The type is written out because the callback uses app inside its own initializer, which would
  // make the inference circular. The callback can read app since no hand-in is sent before open
  // has returned.
  const app: Awaited<ReturnType<typeof open>> = await open(basics, {
    answer: (request) =>
      losesReply && isHandIn(request)
        ? Promise.resolve(app.service.fetch(request)).then(() => Promise.reject(new Error('lost')))
        : undefined,
  });
  await press(app, /^B/, /^B/, '答题卡', '交卷并查看结果');
  expect((await app.screen.findByRole('alert')).textContent).toBe('交卷尚未确认，请重试');
  await app.userBack();
  expect(app.screen.getByRole<HTMLTextAreaElement>('textbox').disabled).toBe(true);
  await press(app, '返回', '确定');

  losesReply = false;
  await app.pass(60_000);
  await app.enter();
  await press(app, '重试交卷');
  expect(app.screen.getByRole('heading', { name: '练习报告' })).toBeTruthy();
  expect([app.records().length, app.errors()[0]?.errorNum]).toEqual([1, 1]);
});

it('lets the student answer on after a refusal', async () => {
  const app = await open(basics, {
    // A reply of false is a clear refusal, unlike a lost reply. The request never reaches the
    // service here, so nothing was counted and the answers may change again.
    answer: (request) => (isHandIn(request) ? Response.json({ code: 200, data: false }) : undefined),
  });
  await press(app, /^A/, /^B/, '答题卡', '交卷并查看结果');
  expect(app.screen.getByRole('alert').textContent).toBe('提交失败，请重试！');
  await app.userBack();
  expect(app.screen.getByRole<HTMLTextAreaElement>('textbox').disabled).toBe(false);
});

it('keeps the report, and loses no error, when the error book is not reached', async () => {
  const app = await open(basics, {
    answer: ({ url }) => (url.endsWith('answerAddBatch') ? Response.json({ code: 500 }) : undefined),
  });
  await press(app, /^B/, /^B/, '答题卡', '交卷并查看结果');
  expect(app.screen.getByText('答题记录已保存，部分统计同步失败')).toBeTruthy();
  // Every answerAddBatch call fails here, so this entry has reached the store by another way.
  expect(app.errors()).toMatchObject([{ myAnswer: 'B', errorNum: 1 }]);
  expect(app.screen.getByRole('heading', { name: '练习报告' })).toBeTruthy();
});

it('collects a question for good, and takes it out again', async () => {
  const app = await open(basics);
  await press(app, '收藏', '返回', '确定');
  await app.enter();
  await press(app, '取消收藏');
  expect(app.screen.getByText('移除成功')).toBeTruthy();
});

it('shows another student nothing of the work, and keeps it for its owner', async () => {
  const app = await open(basics);
  await press(app, /^A/);
  await push('/pages/practice/searchQue/searchQue');
  await app.switchAccount(student);
  // The practice stayed open under the search page while the account changed, so it has to notice
  // the change on its return.
  await back();
  await app.pass(5000);
  expect(app.screen.getByText('登录账号已变化，请返回重新进入')).toBeTruthy();
  expect(app.screen.queryByRole('group', { name: '选项' })).toBeNull();
  expect(storage.keys().filter((key) => key.startsWith('qrv:practice'))).toHaveLength(1);
});

it.each([
  ['/pages/practiceReexamine/answerQue/answerQue?queinfo=[]', newStudent, '页面参数异常，请返回重新进入'],
  [practice('没有的小节'), newStudent, '暂无题目，请返回重新选择'],
  [basics, undefined, '请先登录后重新进入'],
])('says why there are no questions: %#', async (at, signedIn, words) => {
  const { screen } = await openApp({ at, signedIn });
  expect(screen.getByText(words)).toBeTruthy();
});
