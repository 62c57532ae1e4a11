/*
 * Runs the error book's list page, and the practices and recitings opened from it, against a
 * service in the same process. Each test opens the app with prepared records, taps through it by
 * the visible texts, and then compares the screen with what the service has stored. Failures are
 * staged through the device's network state, or through a hook that answers requests in place of
 * the service. Order matters in many tests: a back step, a reload or a change of account decides
 * which answers are kept, sent or dropped.
 */
import { economicsBank } from '@server/exam/banks/banks';
import { errorEntries, fileOwnQuestion } from '@server/exam/books/errorBook';
import { ownQuestions } from '@server/exam/books/ownQuestionRecords';
import type { RecordStore } from '@server/records';
import { fireEvent } from '@testing-library/dom';
import {
  answer,
  answersIn,
  chooseLetter,
  entriesIn,
  listedRows,
  logicQuestions,
  miss,
  newcomer,
  removeButtons,
  shownId,
} from '@tests/books';
import { listen } from '@tests/listen';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import { describe, expect, it } from 'vitest';
import { setDevice } from '@/platform/simulated/device';
import { storage } from '@/platform/storage';
import { readUserPhotoQuestion } from '@/questions/books/ownQuestion';

const at = '/pages/userErrorQueList/userErrorQueList';
const { userOpenid } = newcomer;
/**
 * The tests use a place in this array as a place in the error book. So `logicQuestions` has to
 * return the same questions in the same order for any count, and `miss` has to keep that order.
 */
const ids = logicQuestions(12).map(({ id }) => id);

/**
 * The options are spread last and replace whole fields. A test that passes its own `records` thus
 * makes `missed` meaningless and gives 0, and `stored: {}` also takes away the note that the
 * camera tip was shown.
 */
const open = (missed: number, options: AppOptions = {}) =>
  openApp({
    at,
    signedIn: newcomer.phone,
    stored: { InputQueTip1: true },
    records: (store) => miss(store, logicQuestions(missed)),
    ...options,
  });

function photograph(store: RecordStore, count: number) {
  const fields = { subject: '逻辑', question: '见图', rightAnswer: 'D', annex: { questionImg: '/own.png' } };
  // The error book is opened first, because its samples are derived from the questions that are already stored.
  const book = store.of(errorEntries);
  // Every entry is filed with the same time, so the time alone gives no order among them.
  for (let made = 0; made < count; made++) {
    const question = store.of(ownQuestions).add({ ...readUserPhotoQuestion(fields), userOpenid });
    fileOwnQuestion(book, question, '2026-03-02 09:00:00');
  }
}

/**
 * Needs one outcome for each question of the batch, because a practice with a gap refuses to be
 * handed in.
 */
async function handIn(app: App, outcomes: ('right' | 'wrong')[]) {
  for (const outcome of outcomes) await answer(app, outcome);
  await app.tap('交卷并查看结果');
}

describe('the list', () => {
  it('sends each filter in the form of its bank, forgets a cancelled chapter, and clears all with a tab', async () => {
    const { bodies, answer } = listen('pageByItems');
    const { screen, tap } = await open(3, { answer });
    const first = {
      userOpenid,
      subject: '逻辑',
      chapter: '',
      examPoints: '',
      isUserInput: null,
      isCorrect: 0,
      rank: '',
    };
    // Opening the page sends exactly one request. `isCorrect: 0` asks for entries that are not
    // corrected yet, which is why rightly answered questions leave the list in later tests.
    expect(bodies).toEqual([first]);

    for (const name of ['章节', '形式逻辑', '三段论', '确定', '排序', '做错时间降序', '题目类型', '真题'])
      await tap(name);
    expect(bodies.at(-1)).toEqual({
      ...first,
      chapter: '形式逻辑',
      examPoints: '三段论',
      rank: 0,
      isUserInput: 0,
    });
    expect(screen.getByText('当前目录下暂无错题')).toBeTruthy();

    // The filter now goes by the name of the chosen chapter, so 形式逻辑 opens it again. 综合推理 is
    // picked and cancelled, and the second opening must show the confirmed pair.
    for (const name of ['形式逻辑', '综合推理', '取消', '形式逻辑']) await tap(name);
    expect(screen.getAllByRole('radio', { checked: true }).map((one) => one.textContent)).toEqual([
      '形式逻辑',
      '三段论',
    ]);

    await tap('经综数学');
    // `toEqual` treats an undefined field like a missing one. So this demands that `examPoints` is
    // not sent with a value for this bank, which gets `section` instead, and that the filters set
    // above are back at their initial values.
    expect(bodies.at(-1)).toEqual({
      ...first,
      examPoints: undefined,
      section: '',
      subject: '数学',
      courseType: '396经济类联考',
    });
  });

  it('skips no row and repeats none, with 30 removals in a list of 100', async () => {
    const app = await open(0, {
      records: (store) => (miss(store, logicQuestions(40)), photograph(store, 60)),
    });
    const more = () => app.screen.queryByText('加载更多');
    // Each removal moves the later entries forward, so the borders of the pages shift between two
    // loads. Even rounds remove the last loaded row and odd rounds the first. Rounds 2, 5, 8 and
    // so on load another page before they remove.
    for (let removed = 0; removed < 30; removed++) {
      if (removed % 3 === 2) await app.tap('加载更多');
      // If no button is left, the click goes to the document and removes nothing, so the count of
      // 70 below fails.
      fireEvent.click(removeButtons().at(removed % 2 ? 0 : -1) ?? document);
      await app.settle();
    }
    while (more()) await app.tap('加载更多');
    const left = entriesIn(app).map(({ isUserInput, queId }) => `${isUserInput ? '外录题' : '题目'}${queId}`);
    expect(left).toHaveLength(70);
    // Compares the order too, so a row that was loaded twice, left out or misplaced shows up here.
    expect(listedRows()).toEqual(left);
  });

  it('keeps a row whose removal did not reach the service', async () => {
    const { screen, tap } = await open(1);
    setDevice({ network: 'none' });
    await tap(`移除题目：题目${ids[0]}`);
    expect(screen.getByText('移除失败，请重试')).toBeTruthy();
    expect(listedRows()).toHaveLength(1);
  });

  it('walks through the batches and begins again, also after reciting', async () => {
    const app = await open(12);
    const firsts = [];
    for (const mode of ['练习模式', '练习模式', '练习模式', '练习模式', '背题模式', '练习模式']) {
      await app.tap(mode);
      firsts.push(shownId());
      await app.userBack();
    }
    // The 12 entries make batches that start at 0, 5 and 10, the last with two entries. The fourth
    // practice finds nothing new and starts over at 0. Reciting starts at 0 and clears what was
    // shown, so the practice after it is at 0 again, not at 5.
    expect(firsts).toEqual([0, 5, 10, 0, 0, 0].map((place) => ids[place]));
  });

  it('goes on from a report with questions that no earlier review has shown', async () => {
    const app = await open(15);
    await app.tap('练习模式');
    await app.userBack();
    await app.tap('练习模式');
    // Wrong answers leave the entries in the filtered list. Place 10 can therefore be reached only
    // by leaving out the five of the first review and the five of this one, and this has to
    // outlast the reload.
    await handIn(app, Array<'wrong'>(5).fill('wrong'));
    await app.reload();
    await app.tap('继续答题');
    expect(shownId()).toBe(ids[10]);
  });

  it('goes on after the last question shown when corrections have shortened the list', async () => {
    const app = await open(12);
    const batches = [];
    for (const count of [5, 5, 2]) {
      await app.tap('练习模式');
      batches.push([shownId(), app.screen.getByText(/ 1\/\d$/).textContent]);
      // Right answers take the batch out of the list. After the first five, the list begins with
      // `ids[5]`, and counting five places on from there would land on `ids[10]` and skip a batch.
      await handIn(app, Array<'right'>(count).fill('right'));
      await app.userBack();
    }
    expect(batches).toEqual([
      [ids[0], '单选题 1/5'],
      [ids[5], '单选题 1/5'],
      [ids[10], '单选题 1/2'],
    ]);
    expect(listedRows()).toEqual([]);
  });

  it('points at the camera once, and leads there', async () => {
    const { tap, shell } = await open(0, { stored: {}, device: { platform: 'ios' } });
    // The app was opened without this note, so it is the page that has set it.
    expect(storage.get('InputQueTip1')).toBe(true);
    await tap('去添加');
    expect(shell.stack.value.at(-1)?.route).toBe('pages/userInputQue/camera/camera');
  });
});

describe('a practice', () => {
  it('counts each answer once, corrects the entries, and goes on with those that were not seen', async () => {
    const app = await open(12);
    await app.tap('练习模式');
    await app.pass(7000);
    await handIn(app, ['right', 'wrong', 'right', 'wrong', 'right']);
    expect(app.screen.getByText(/答对\s+题/).textContent).toContain('答对 3 题 / 5 题');
    // The outcomes alternate and begin with a right one, so the even places are right: 0, 2 and 4,
    // which makes 3 of 5.
    expect(answersIn(app).map(({ queId, right }) => [queId, right])).toEqual(
      ids.slice(0, 5).map((id, place) => [id, place % 2 === 0]),
    );
    expect(answersIn(app)[0]?.seconds).toBe(7);
    // A right answer marks the entry as corrected and leaves its count of errors at 1. A wrong one
    // raises the count to 2.
    expect(entriesIn(app).slice(0, 2)).toMatchObject([
      { isCorrect: 1, errorNum: 1 },
      { isCorrect: 0, errorNum: 2 },
    ]);

    await app.tap('继续答题');
    expect(shownId()).toBe(ids[5]);
    expect(app.screen.getByText(/ 1\/5$/)).toBeTruthy();
    expect(answersIn(app)).toHaveLength(5);
  });

  it('is not handed in with a gap, and asks before its answers are left', async () => {
    const app = await open(2);
    await app.tap('练习模式');
    await answer(app, 'right');
    await app.tap('答题卡');
    await app.tap('交卷并查看结果');
    expect(app.screen.getByRole('alert').textContent).toBe('请先完成所有题目后再交卷');
    await app.tap('返回列表');
    expect(app.screen.getByText('本组尚未交卷，返回后不会保留本次答案，确定返回吗？')).toBeTruthy();
    await app.tap('确定');
    // The confirmed return discards the one answer, as nothing is sent before the hand-in.
    expect(answersIn(app)).toEqual([]);
  });

  it('stays open without a network, and records a recited answer once the network is back', async () => {
    const app = await open(3);
    await app.tap(/^练习模式/);
    for (const outcome of ['right', 'wrong', 'wrong'] as const) await answer(app, outcome);
    setDevice({ network: 'none' });
    await app.tap('交卷并查看结果');
    expect(app.screen.getAllByText('网络未连接，答案还在，请联网后再交卷')).not.toEqual([]);
    setDevice({ network: 'wifi' });
    await app.tap('交卷并查看结果');
    expect(answersIn(app)).toHaveLength(3);

    await app.shell.relaunch(at);
    await app.settle();
    await app.tap(/^背题模式/);
    // Unlike a practice, which refuses the hand-in and waits for another tap, reciting sends each
    // answer by itself. An answer given offline is kept and sent later without any tap.
    setDevice({ network: 'none' });
    await answer(app, 'right');
    expect(app.screen.getByText('网络未连接，作答尚未记录，联网后自动补记')).toBeTruthy();
    expect(answersIn(app)).toHaveLength(3);
    setDevice({ network: 'wifi' });
    await app.pass(5000);
    expect(app.screen.queryByText(/尚未记录/)).toBeNull();
    expect(answersIn(app)).toHaveLength(4);
  });

  it.each<[string, (app: App) => Promise<unknown>]>([
    ['a reload', ({ reload }) => reload()],
    [
      'a tapped notification',
      async ({ shell, tap, settle }) => {
        await shell.switchTab('/pages/messageList/messageList');
        await shell.push(at);
        await settle();
        await tap('练习模式');
      },
    ],
  ])('keeps its answers over %s, until the student starts over', async (_, interrupt) => {
    const app = await open(2);
    await app.tap('练习模式');
    await answer(app, 'wrong');
    await interrupt(app);
    expect(app.screen.getByText(/重新开始将删除03\/09 08:05保存的答案。$/)).toBeTruthy();
    await app.tap('继续练习');
    await answer(app, 'right');
    // One answer stems from before the interruption and one from after it.
    expect(app.screen.getAllByRole('button', { name: /已作答/ })).toHaveLength(2);
    await app.userBack();
    await interrupt(app);
    await app.tap('重新开始');
    await app.tap('答题卡');
    expect(app.screen.queryByRole('button', { name: /已作答/ })).toBeNull();
  });

  it('counts a hand-in once that was cut off before its reply', async () => {
    let isCutOff = true;
    // The type is written out because the callback uses `app` within its own initializer, where
    // TypeScript can't infer it.
    const app: App = await open(1, {
      answer: (request) =>
        isCutOff && /updateById|updateErrorQueList/.test(request.url)
          ? Promise.resolve(app.service.fetch(request)).then(() => new Promise(() => {}))
          : undefined,
    });
    await app.tap('练习模式');
    await handIn(app, ['wrong']);
    // Waits for the service's record, since the screen can't tell when the request has been
    // handled.
    await expect.poll(() => entriesIn(app)).toMatchObject([{ errorNum: 2 }]);
    isCutOff = false;
    await app.reload();
    expect(app.screen.getByText(/答对\s+题/)).toBeTruthy();
    // `errorNum` was 1 and the wrong answer made it 2. A second count after the reload would make
    // it 3.
    expect([entriesIn(app)[0]?.errorNum, answersIn(app).length]).toEqual([2, 1]);
  });

  it('shows its report when a reply is lost, and sends nothing twice', async () => {
    const { heard, answer } = listen('updateErrorQueList', () => Promise.reject(new TypeError('offline')));
    const app = await open(1, { answer });
    await app.tap('练习模式');
    await handIn(app, ['wrong']);
    expect(app.screen.getByText('部分作答记录同步未确认，请稍后检查错题列表')).toBeTruthy();
    await app.shell.push(at);
    await app.userBack();
    await app.tap('继续答题');
    // The wrongly answered question is still in the book, but it was shown already, and a report
    // doesn't start again from the beginning.
    expect(app.screen.getByText('暂时没有更多题目了')).toBeTruthy();
    expect([heard.length, answersIn(app).length]).toEqual([1, 1]);
  });

  it('records its answers after the sign-in when the login had ended', async () => {
    const app = await open(1);
    await app.tap('练习模式');
    await answer(app, 'right');
    // Spoils the login after the answer was given, so that the hand-in is the step that fails.
    storage.set('token', 'ended');
    await app.tap('交卷并查看结果');
    await app.userBack();
    expect(app.screen.getByText(/1道题的作答尚未记录/)).toBeTruthy();
    await app.tap('取消');
    await app.shell.push(at);
    // Signs in as the same student. The waiting answer is sent when the practice is shown again.
    await app.switchAccount(newcomer.phone);
    await app.userBack();
    expect(answersIn(app)).toHaveLength(1);
    expect(entriesIn(app)).toMatchObject([{ isCorrect: 1 }]);
  });

  it('keeps a removed question in its report, but drops one that was not handed in', async () => {
    const app = await open(2);
    await app.tap('练习模式');
    for (const name of ['移出错题本', '确定']) await app.tap(name);
    expect(shownId()).toBe(ids[1]);
    // One answer is enough, because the removed question no longer belongs to the batch.
    await handIn(app, ['right']);
    for (const name of ['全部解析', '移出错题本', '确定']) await app.tap(name);
    expect(app.screen.getByRole('button', { name: '已移出错题本' })).toHaveProperty('disabled', true);
    expect(entriesIn(app)).toEqual([]);
  });
});

describe('reciting', () => {
  it('shows after a reload what was answered, and counts it once', async () => {
    const app = await open(3);
    await app.tap('背题模式');
    await answer(app, 'right');
    await app.reload();
    expect(app.screen.getByText('正确答案：')).toBeTruthy();
    await app.tap('答题卡');
    expect(app.screen.getAllByRole('button', { name: /，(正确|未作答)$/ })).toHaveLength(3);
    expect(answersIn(app)).toHaveLength(1);
  });

  it('asks once whether anything is left, however long the book is', async () => {
    const { heard, answer: listening } = listen('getAllQueIdsByItems');
    const app = await open(40, { answer: listening });
    await app.tap('背题模式');
    for (const name of ['答题卡', '继续练习', '确定']) await app.tap(name);
    expect(app.screen.getByText('暂时没有更多题目了')).toBeTruthy();
    // One request opens the reciting and one finds that nothing is left, although 40 entries would
    // fill eight practices.
    expect(heard).toHaveLength(2);
  });

  it('takes any letter for an own question, whose options stand in its photo, and only the first', async () => {
    const app = await open(0, { records: (store) => photograph(store, 1) });
    await app.tap('背题模式');
    expect(app.screen.getByRole('button', { name: '查看题目图片1' })).toBeTruthy();
    await chooseLetter(app, 'B');
    await chooseLetter(app, 'D');
    // The right answer is D. The first letter, B, counts as an error, and the D chosen after it
    // changes neither the count nor `myAnswer`.
    expect(entriesIn(app)).toMatchObject([{ errorNum: 2, myAnswer: 'B', isUserInput: 1 }]);
    expect(answersIn(app)).toEqual([]);
  });

  it('works in the older bank, and leaves when its last question is removed', async () => {
    const app = await open(0, { records: (store) => miss(store, economicsBank.questions.slice(0, 1)) });
    for (const name of ['经综数学', '背题模式']) await app.tap(name);
    // The bank's questions are passed along, as this question is not one of the logic questions.
    await answer(app, 'right', economicsBank.questions);
    expect(answersIn(app)).toMatchObject([{ bank: '经综数学', right: true }]);
    for (const name of ['移出错题本', '确定']) await app.tap(name);
    expect(app.screen.getByText('当前目录下暂无错题')).toBeTruthy();
    // The right answer has already taken the entry out of the filtered list, so it is the empty
    // book that proves the removal.
    expect(entriesIn(app)).toEqual([]);
  });

  it('ends for another account, whose own book the list then shows', async () => {
    const app = await open(1);
    await app.tap('背题模式');
    await app.shell.push(at);
    await app.switchAccount(student);
    await app.userBack();
    expect(app.screen.getByRole('alert').textContent).toBe('登录账号已变化，请返回重新进入');
    await app.tap('返回列表');
    // The newcomer has a single entry, so eight rows can't be left over from the previous account.
    expect(listedRows()).toHaveLength(8);
  });
});
