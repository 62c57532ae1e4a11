// Tests of the way from the camera to the error book. jsdom draws nothing, so the pictures are stand-ins. A journey
// tests real ones.
import { ownQuestions } from '@server/exam/books/ownQuestionRecords';
import { askingAs } from '@server/asking';
import { fireEvent, within } from '@testing-library/dom';
import { holdCall } from '@tests/holdCall';
import { listen } from '@tests/listen';
import { loseReply } from '@tests/loseReply';
import { openApp, student, type App, type AppOptions } from '@tests/openApp';
import jpeg from 'jpeg-js';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { changeUser, readUser } from '@/api/user';
import * as cameras from '@/platform/capture/camera';
import * as pictures from '@/platform/capture/pictures';
import { sheetSizes } from '@/platform/capture/sampleSheets';
import { addFile } from '@/platform/files';
import { pageUrl } from '@/utils/pageUrl';
import { cutQuestion } from './TopicSegmentation/cutting';

/** Returns a small picture whose header names this size. */
function picture({ width, height } = { width: 8, height: 8 }): string {
  // In a JPEG, the marker FF C0 is followed by two bytes of length and one of precision, so the
  // height stands 5 bytes after its start and the width 7. Only the header is changed; the picture
  // itself stays 8 × 8.
  const bytes = jpeg.encode({ width: 8, height: 8, data: new Uint8Array(256) }).data;
  const start = bytes.indexOf(Buffer.from([0xff, 0xc0]));
  bytes.writeUInt16BE(height, start + 5);
  bytes.writeUInt16BE(width, start + 7);
  // The name ends up in the file's path. Its & and ? would break a page address that passes the
  // path on without encoding it.
  return addFile(new File([new Uint8Array(bytes)], 'a&b?.jpg'));
}

/**
 * The code is a field of the body; the HTTP status stays 200 whatever code is given.
 */
const reply = (data: unknown, code = 200) => Response.json({ code, data });

/**
 * A reply that stays open until arrive is called, so that a test can act while the app waits. The
 * promise runs its callback at once, so resolve is set before arrive can be used.
 */
function lateReply() {
  let resolve: ((reply: Response) => void) | undefined;
  const late = new Promise<Response>((resolves) => (resolve = resolves));
  return { late, arrive: (reply: Response) => resolve?.(reply) };
}

const topRoute = ({ shell }: App) => shell.stack.value.at(-1)?.route.split('/').at(-1);
/**
 * The latest saved question comes first. The two that the store starts with are therefore at -1
 * (id 1) and -2 (id 2) as long as their order holds.
 */
const newest = ({ service }: App) => service.store.of(ownQuestions).where();

beforeEach(() => {
  // Answers 1200 × 1600 for any picture, whatever its header says.
  vi.spyOn(pictures, 'pictureSize').mockResolvedValue({ width: 1200, height: 1600 });
  vi.spyOn(pictures, 'cut').mockImplementation(() => Promise.resolve(picture()));
  vi.spyOn(pictures, 'stack').mockImplementation(() => Promise.resolve(picture()));
});

/**
 * Clicks the row, then finds each step in the dialog opened last, since one dialog may lie over
 * another. Settling after each click lets the next dialog or level appear. A step fails when no
 * dialog is open.
 */
async function pick(app: App, row: HTMLElement, ...path: string[]) {
  fireEvent.click(row);
  await app.settle();
  for (const step of path) {
    fireEvent.click(within(app.screen.getAllByRole('dialog').at(-1) ?? row).getByText(step));
    await app.settle();
  }
}

describe('the camera', () => {
  const at = '/pages/userInputQue/camera/camera';
  const fakeCamera = () => ({
    // jsdom has no media streams, and its <video> accepts any object.
    stream: new EventTarget() as MediaStream,
    shoot: vi.fn(() => Promise.resolve(picture())),
    light: vi.fn(() => Promise.resolve()),
    close: vi.fn(),
  });

  it('is off under the cutting page, and on again with its flash afterwards', async () => {
    // Two cameras, because the page closes the first when the cutting page covers it and opens
    // another on the way back.
    const [first, second] = [fakeCamera(), fakeCamera()];
    vi.spyOn(cameras, 'openCamera').mockResolvedValueOnce(first).mockResolvedValueOnce(second);
    const app = await openApp({ at, signedIn: student });
    await app.tap('闪光灯');
    // Fails one shot. The next tap gets the picture again, which shows that a failed photo leaves
    // the camera usable.
    first.shoot.mockRejectedValueOnce(new Error('no photo'));
    await app.tap('拍照');
    expect(app.screen.getByText('拍照失败，请稍后再试')).toBeTruthy();

    await app.tap('拍照');
    expect(app.screen.getAllByRole('checkbox')).toHaveLength(3);
    expect(first.close).toHaveBeenCalled();
    await app.userBack();
    // The new camera starts with its lamp off, so the page has to switch it on again from the
    // choice made before.
    expect(second.light).toHaveBeenCalledWith(true);
  });

  it('is closed at once when it opens after the student has left', async () => {
    const late = fakeCamera();
    let allow = () => {};
    // The promise is made here, so allow already holds its resolver when the page asks for the
    // camera.
    vi.spyOn(cameras, 'openCamera').mockReturnValue(new Promise((resolve) => (allow = () => resolve(late))));
    const app = await openApp({ at, signedIn: student });
    await app.tap('录题记录');
    // The camera opens after its page has gone. Unless it is closed now, nothing on screen could
    // switch it off.
    allow();
    await app.settle();
    expect(late.close).toHaveBeenCalled();
  });

  it('leaves the album when it does not open', async () => {
    // A failing camera makes openCamera reject, while the album still gives sample pictures.
    const app = await openApp({ at, signedIn: student, device: { camera: 'failing', pictures: 'sample' } });
    expect(app.screen.getByRole('alert').textContent).toContain('相机没有打开');
    await app.tap('相册');
    expect(topRoute(app)).toBe('TopicSegmentation');
  });
});

describe('cutting', () => {
  const cutting = (size = { width: 1200, height: 1600 }) =>
    pageUrl('/pages/userInputQue/TopicSegmentation/TopicSegmentation', {
      photoUrl: JSON.stringify(picture(size)),
    });
  const open = (size?: { width: number; height: number }, options: AppOptions = {}) =>
    openApp({ at: cutting(size), signedIn: student, ...options });

  // A click toggles, so a number given twice, or one still selected from before, ends up
  // deselected.
  async function select(app: App, ...numbers: number[]) {
    for (const number of numbers) fireEvent.click(app.screen.getByLabelText(`第${number}题`));
    await app.settle();
  }

  it('hands the questions on in the order of selection, and cuts a frame again once it was moved', async () => {
    const app = await open();
    await app.tap('录入题目(0)');
    expect(app.screen.getByText('请先选择要录入的题目')).toBeTruthy();
    // Question 2 is selected and deselected again, which leaves 3 and then 1. The cuts follow that
    // order rather than the order on the sheet: question 3 lies about 890 pixels down, question 1
    // about 190.
    await select(app, 2, 3, 1, 2);
    await app.tap('录入题目(2)');
    const cuts = vi.mocked(pictures.cut).mock.calls;
    expect(cuts.map(([, { y }]) => Math.round(y / 10))).toEqual([89, 19]);

    await app.userBack();
    const photo = app.screen.getByAltText('照片');
    // Drags a frame up to the top edge of the photo.
    fireEvent.pointerDown(photo, { clientX: 120, clientY: 100 });
    fireEvent.pointerMove(photo, { clientX: 120, clientY: 0 });
    fireEvent.pointerUp(photo);
    await app.tap('录入题目(2)');
    // Skips the two cuts of the first round. One new cut, at y 0, shows that the moved frame is
    // cut again while the other keeps its picture.
    expect(cuts.slice(2).map(([, { y }]) => y)).toEqual([0]);
  });

  it('adds to the questions that are being edited, and drops only an untouched one that was deselected', async () => {
    const app = await open();
    await select(app, 1, 2);
    await app.tap('录入题目(2)');
    await app.pass(1000);
    fireEvent.input(within(app.screen.getByLabelText('第1题')).getByLabelText('录入解析'), {
      target: { value: '先通分' },
    });
    await app.userBack();
    // The selection has survived the way back, so this deselects 1 and 2 and adds 3. Card 2 was
    // untouched and goes; card 1 stays for its typed analysis, below the new card.
    await select(app, 1, 2, 3);
    await app.tap('录入题目(1)');
    await app.pass(1000);
    const analyses = () =>
      app.screen.getAllByLabelText<HTMLInputElement>('录入解析').map(({ value }) => value);
    expect(analyses()).toEqual(['', '先通分']);

    // A fresh cutting page has nothing selected. The untouched card from the earlier page was not
    // deselected here, so it stays and the new one joins on top.
    await app.shell.relaunch(cutting());
    await app.settle();
    await select(app, 1);
    await app.tap('录入题目(1)');
    await app.pass(1000);
    expect(analyses()).toEqual(['', '', '先通分']);
  });

  it('says which question could not be cut, and goes on without it only at the next tap', async () => {
    const app = await open();
    await select(app, 2, 1);
    // Question 2 was selected first and is cut first, so it is the one that fails. The page then
    // stays with a count of 1 until the next tap.
    vi.mocked(pictures.cut).mockRejectedValueOnce(new Error('no canvas'));
    await app.tap('录入题目(2)');
    expect(app.screen.getByText('第2题裁剪失败，已取消选中')).toBeTruthy();
    await app.tap('录入题目(1)');
    expect(topRoute(app)).toBe('editQue');
  });

  it('tells a blank page from a failure, which can be tried again', async () => {
    // The first call gets a reply that is no result. After that pop gives undefined, which leaves
    // the call to the simulated service.
    const replies = [reply('<html>')];
    // The size in the header is all that marks this picture as the blank sheet.
    const app = await open(sheetSizes.blank, { answer: listen('PaperCut', () => replies.pop()).answer });
    expect(app.screen.queryByText(/未识别到题目/)).toBeNull();
    await app.tap('识别失败，点击重试');
    expect(app.screen.getByText('未识别到题目，请确保图片清晰')).toBeTruthy();
  });
});

describe('editing', () => {
  // The reader's answer is wrapped twice: data is a string of JSON, and the content within it is
  // text that should again hold JSON.
  const read = (content: string) => reply(JSON.stringify({ choices: [{ message: { content } }] }));

  async function open(stems: string[], answer?: AppOptions['answer']) {
    const queList = stems.map((stem) => cutQuestion(stem, picture()));
    const at = pageUrl('/pages/userInputQue/editQue/editQue', { queList });
    const app: App = await openApp({ at, signedIn: student, device: { pictures: 'sample' }, answer });
    // Looks a card up by its number at the time of the call. After a deletion the cards below move
    // up, so the same number can mean another card.
    const card = (number: number) => within(app.screen.getByLabelText(`第${number}题`));
    const bind = (number: number, ...path: string[]) =>
      pick(app, card(number).getByText('绑定题目考点标签'), ...path);
    const choose = (number: number, ...path: string[]) =>
      pick(app, card(number).getByText('选择科目'), ...path);
    await app.pass(1000);
    return { ...app, card, bind, choose };
  }

  const logic = ['形式逻辑', '假言命题', '假言连锁推理'];
  const math = ['代数', '函数', '二次函数'];

  it('counts by time while it waits, and fills the first cards from a short reply', async () => {
    const { late, arrive } = lateReply();
    const app = await open(['甲', '涨价 40% 后 %25', '丙'], listen('recPicture', () => late).answer);
    await app.pass(30_000);
    // No reply has come yet, so this progress rests on elapsed time alone: 2 of 3 cards, shown as
    // 66 percent.
    expect(app.screen.getByText('已处理2道题')).toBeTruthy();
    expect(app.screen.getByLabelText('识别进度')).toHaveProperty('value', 66);

    // The reply is fenced as Markdown, covers one of three cards and gives an option as a number.
    // Card 1 must take it, with 12 shown as text, and the others keep their cut stems.
    arrive(read('```json\n[{"question":"读出的题干","selectA":12}]\n```'));
    await app.settle();
    await app.pass(1000);
    expect(app.screen.queryByLabelText('识别进度')).toBeNull();
    expect(app.card(1).getByText('读出的题干')).toBeTruthy();
    expect(app.card(1).getByText('12')).toBeTruthy();
    // A stem that is decoded once too often would fail at the bare % or lose the 25 after the
    // second one.
    expect(app.card(2).getByText('涨价 40% 后 %25')).toBeTruthy();
  });

  // An empty result, text that is no JSON and a failed request all end alike: a notice, the cut
  // stem kept and the card still ready to be saved.
  it.each([
    ['nothing', () => reply('null')],
    ['prose', () => read('看不清')],
    ['no reply', () => Promise.reject(new Error('offline'))],
  ])('keeps the cut text when the reader gives %s', async (_, answer) => {
    const { screen } = await open(['甲'], listen('recPicture', answer).answer);
    expect(screen.getByText('图片处理失败，请稍后再试！')).toBeTruthy();
    expect(screen.getByText('甲')).toBeTruthy();
    expect(screen.getByText('保存到错题本（1）')).toBeTruthy();
  });

  it('reads a picture again that could not be read, also after a reload', async () => {
    // Taken from the end: first the reply that fails, then the one that is read after the reload.
    // The failure must therefore be kept with the card, or no retry would be offered.
    const replies = [read('[{"question":"读出的题干"}]'), reply('null')];
    const app = await open(['甲'], listen('recPicture', () => replies.pop()).answer);
    await app.reload();
    await app.tap('题目识别失败，点击重试');
    await app.pass(1000);
    expect(app.card(1).getByText('读出的题干')).toBeTruthy();
    expect(app.screen.queryByText(/识别失败/)).toBeNull();
  });

  it("files each card in its own subject's tree, and saves the same cards once", async () => {
    const app = await open(['甲', '乙', '丙']);
    // The answer decides the question type: 是 makes card 1 a 条充题 with its fixed options, 否 makes
    // card 2 a 单选题 of the same subject.
    await app.choose(1, '数学（条充题）', '是');
    await app.choose(2, '数学（条充题）', '否');
    // Card 3 has no subject chosen and is still offered the tree of 逻辑, which is also the subject
    // it is saved under.
    await app.bind(3, ...logic);
    await app.bind(1, ...math);
    // Card 2 has no exam point yet, and one such card holds back the whole batch.
    await app.tap('保存到错题本（3）');
    expect(app.screen.getByText('请先将所有题目考点绑定')).toBeTruthy();

    await app.bind(2, ...math);
    await app.tap('保存到错题本（3）');
    expect(app.screen.getByText('题目已添加至错题本!')).toBeTruthy();
    // The three latest questions come newest first; reversing the slice brings them back into the
    // order of the cards.
    expect(newest(app).slice(0, 3).reverse()).toMatchObject([
      {
        subject: '数学',
        queType: '条充题',
        selectD: '条件（1）充分，条件（2）也充分。',
        examPoints: '二次函数',
      },
      { subject: '数学', queType: '单选题', selectD: '', chapter: '代数', section: '函数' },
      { subject: '逻辑', queType: '单选题', score: 2, chapter: '形式逻辑' },
    ]);
    await app.userBack();
    // The cards are unchanged since the save, so there is nothing to send and the button is
    // disabled.
    expect(app.screen.getByText('保存到错题本（3）')).toHaveProperty('disabled', true);
  });

  it('refuses a card without stem and picture, and shows a saved one in the error book below', async () => {
    const app = await open(['', '新录的题']);
    // Keeps the editor's query, so that the same cards can be opened again on top of an error book
    // that was loaded before they were saved.
    const editor = pageUrl('/pages/userInputQue/editQue/editQue', app.shell.stack.value[0]?.query);
    await app.shell.relaunch('/pages/userErrorQueList/userErrorQueList');
    await app.shell.push(editor);
    await app.pass(1000);
    await app.pass(1000);
    await app.bind(1, ...logic);
    await app.bind(2, ...logic);
    // Card 1 has an empty stem. The picture it was cut from does not count as a picture of the
    // question, so the save is refused.
    await app.tap('保存到错题本（2）');
    expect(app.screen.getByText('请填写题干或补充题目图片')).toBeTruthy();

    await pick(app, app.card(1).getByText('删除'), '是');
    await app.tap('保存到错题本（1）');
    await app.userBack();
    await app.userBack();
    // The first step back leaves the page shown after saving, the second the editor. Finding the
    // stem exactly once shows that the book was reloaded and the question not stored twice.
    expect([topRoute(app), app.screen.getAllByText('新录的题').length]).toEqual(['userErrorQueList', 1]);
  });

  it('stores one question a card that is changed after a lost reply, and again after it was saved', async () => {
    const unread = listen('recPicture', () => reply('null')).answer;
    // Made before the app exists, so it takes a function that reads app later, when a call
    // arrives.
    const lose = loseReply('addBatch', () => app);
    // The type is written out because the initializer refers to app itself through lose, and
    // TypeScript could not infer it. The two cards share a stem, so they cannot be told apart by
    // their text.
    const app: Awaited<ReturnType<typeof open>> = await open(
      ['甲', '甲'],
      (request) => unread(request) ?? lose(request),
    );
    const before = newest(app).length;
    await app.bind(1, ...logic);
    await app.bind(2, ...logic);
    await app.tap('保存到错题本（2）');
    // The service has stored both cards, but the app cannot know that.
    await app.screen.findByText(/操作结果未确认/);
    // The first round follows the lost reply, the second a confirmed save. Both must change the
    // stored question instead of adding one.
    for (const question of ['甲改', '甲再改']) {
      await pick(app, app.card(1).getByText('编辑'));
      await app.type('题干', question);
      await app.tap('确定');
      await app.tap('保存到错题本（2）');
      await app.userBack();
      // Oldest first, without the questions that were there before. The match also compares the
      // length, so a duplicate would fail it.
      const stored = newest(app).reverse().slice(before);
      expect(stored).toMatchObject([{ question }, { question: '甲' }]);
    }
  });

  it('keeps what was typed through a reload, and offers it on the camera page', async () => {
    // The reader gives nothing, so the cards keep their cut stems and what is typed next is the
    // sole change.
    const app = await open(['甲', '乙'], listen('recPicture', () => reply('null')).answer);
    await pick(app, app.card(2).getByText('直接上传解析图片'), '确定');
    await pick(app, app.card(1).getByText('编辑'));
    await app.type('题干', '甲改');
    await app.reload();
    expect(app.card(1).getByText('甲改')).toBeTruthy();
    expect(app.card(2).getByLabelText('查看图片1')).toBeTruthy();

    await pick(app, app.card(2).getByText('删除'), '是');
    await app.shell.relaunch('/pages/userInputQue/camera/camera');
    await app.tap('继续编辑');
    expect(app.card(1).getByText('甲改')).toBeTruthy();
    await app.userBack();
    await app.tap('放弃');
    // The button and the dialog's confirmation have the same word. The first click lands on the
    // dialog itself, and the step then finds the button inside it.
    await pick(app, app.screen.getByRole('dialog'), '放弃');
    expect(app.screen.queryByText(/道题目未保存/)).toBeNull();
  });

  it('no longer offers a card on the camera page once a slow save has arrived', async () => {
    // Holds the save back until release, so that the page can be left while it is under way.
    const held = holdCall('addBatch', () => app);
    const app: Awaited<ReturnType<typeof open>> = await open(['甲'], held.answer);
    await app.bind(1, ...logic);
    await app.tap('保存到错题本（1）');
    await app.shell.relaunch('/pages/userInputQue/camera/camera');
    await app.settle();
    // Until the reply arrives the card counts as unsaved and must still be offered, since the save
    // could yet fail.
    expect(app.screen.getByText('有1道题目未保存')).toBeTruthy();
    held.release();
    await app.settle();
    expect(app.screen.queryByText(/道题目未保存/)).toBeNull();
    // After a reload the page has just what was stored, so this shows that the card is gone from
    // there too and not merely from memory.
    await app.reload();
    expect(app.screen.queryByText(/道题目未保存/)).toBeNull();
  });

  it('leaves no card to a student who signs in from another window', async () => {
    const app = await open(['甲']);
    // The account changes beneath an open page. The cards belong to the student before, so neither
    // they nor the save button may remain.
    changeUser(readUser().userOpenid, { userOpenid: 'qrv100005' });
    await app.settle();
    expect(app.screen.getByText('登录账号已变化，请返回重新进入')).toBeTruthy();
    expect(app.screen.queryByText(/保存到错题本/)).toBeNull();
  });

  it('gives a slow picture to its own card through a deletion and an edit, and waits for it to save', async () => {
    const { late, arrive } = lateReply();
    const app = await open(['甲', '乙'], listen('/uploadImg', () => late).answer);
    await app.bind(2, ...logic);
    // The upload starts for card 2. Deleting card 1 then makes it card 1, and the edit changes its
    // text, so neither number nor content can lead the picture to it.
    await pick(app, app.card(2).getByText('补充题目图片'), '确定');
    await pick(app, app.card(1).getByText('删除'), '是');
    await app.tap('编辑');
    await app.type('题干', '乙改');
    await app.tap('确定');
    await app.tap('保存到错题本（1）');
    expect(app.screen.getByText('图片上传中，请稍后再保存')).toBeTruthy();
    // The store starts with two questions, so nothing has been saved while the picture was under
    // way.
    expect(newest(app)).toHaveLength(2);

    // The upload names its address beside the code instead of under data, so reply() does not fit
    // here.
    arrive(Response.json({ code: 200, name: 'https://files.example/b.jpg' }));
    await app.pass(0);
    await app.tap('保存到错题本（1）');
    expect(newest(app)[0]).toMatchObject({
      question: '乙改',
      annex: { questionImg: 'https://files.example/b.jpg' },
    });
  });

  it('takes five analysis pictures and no sixth', async () => {
    const app = await open(['甲']);
    for (let count = 0; count < 5; count += 1)
      await pick(app, app.screen.getByText('直接上传解析图片'), '确定');
    // A plain tap, because the limit is checked before any dialog opens.
    await app.tap('直接上传解析图片');
    expect(app.screen.getByText('最多上传5张图片')).toBeTruthy();
    expect(app.screen.getAllByLabelText(/删除解析图片/)).toHaveLength(5);
  });
});

describe('a saved question', () => {
  const details = (queId: string) => pageUrl('/pages/userInputQue/queDetails/queDetails', { queId });

  it('is found in the history, and a second try to update it sends the same exam point', async () => {
    // The first update is answered with false, a failure although the code is 200. The second
    // finds the list empty and reaches the simulated service.
    const replies = [reply(false)];
    const { answer, bodies } = listen('updateById', () => replies.pop());
    const app = await openApp({
      at: '/pages/userInputQue/InputHistory/InputHistory',
      signedIn: student,
      answer,
    });
    await app.tap('数列/等差数列与等比数列/等差数列');
    await app.tap('编辑');
    await app.type('题干', '倒序相加');
    await app.tap('确定');
    expect(app.screen.getByText('更新失败')).toBeTruthy();
    await app.tap('确定');

    // Equal bodies show that the failed try left the form as it was, exam point included.
    expect(bodies[1]).toEqual(bodies[0]);
    expect(bodies[1]).toMatchObject({ chapter: '数列', examPoints: '等差数列', userAnswer: null });
    expect(app.screen.getByText('倒序相加')).toBeTruthy();
    // The history below was loaded before the edit and has to show the new stem as well.
    await app.userBack();
    expect(app.screen.getByText('倒序相加')).toBeTruthy();
  });

  it('needs a new exam point under another subject, and keeps its score', async () => {
    const app = await openApp({ at: details('1'), signedIn: student });
    await app.tap('编辑');
    await pick(app, app.screen.getByText('选择科目'), '逻辑');
    await app.tap('确定');
    // The exam point belonged to the old subject's tree, so the change of subject has dropped it.
    expect(app.screen.getByText('请先将所有题目考点绑定')).toBeTruthy();
    await pick(app, app.screen.getByText('绑定题目考点标签'), '形式逻辑', '假言命题', '假言连锁推理');
    await app.tap('确定');
    // A new card of this subject is saved with a score of 2; this stored question keeps its own 3.
    expect(newest(app).at(-1)).toMatchObject({ subject: '逻辑', score: 3, examPoints: '假言连锁推理' });
  });

  it('is changed only where it was edited, beside what another phone has changed meanwhile', async () => {
    const app = await openApp({ at: details('2'), signedIn: student });
    await app.tap('编辑');
    await app.type('题干', '改好了');
    const path = 'POST /exam/api/exam/queSelectUserPhotoInput/updateById';
    // The other phone saves after editing has begun here. Sending the whole form now would put the
    // old analysis back, so the update must be limited to the stem.
    await askingAs(app.service, student)(path, { ...newest(app).at(-2), analysis: '另一部手机' });
    await app.tap('确定');
    expect(newest(app).at(-2)).toMatchObject({ question: '改好了', analysis: '另一部手机' });
  });

  it('shows its own picture beside the one that another phone has added meanwhile', async () => {
    const app = await openApp({ at: details('2'), signedIn: student, device: { pictures: 'sample' } });
    await app.tap('编辑');
    await pick(app, app.screen.getByText('上传解析图片'), '确定');
    await app.pass(1000);
    const path = 'POST /exam/api/exam/queSelectUserPhotoInput/updateById';
    const annex = { questionImg: '', analysisImg: ['https://files.example/b.jpg'] };
    // Both sides have changed the same field, so the two cannot be merged. The student's own
    // picture stays in the question and the other version is shown in a note.
    await askingAs(app.service, student)(path, { ...newest(app).at(-2), annex });
    await app.tap('确定');
    const note = within(app.screen.getByLabelText('另一份内容'));
    await pick(app, note.getByText('查看'));
    expect(note.getByText('解析图片')).toBeTruthy();
    expect(note.getByLabelText('查看图片1')).toBeTruthy();
  });

  it('does not take its own new picture for a change made elsewhere when it is sent again after a lost reply', async () => {
    // The type is needed because the answer option refers to app before its own initializer has
    // finished.
    const app: App = await openApp({
      at: details('2'),
      signedIn: student,
      device: { pictures: 'sample' },
      answer: loseReply('updateById', () => app),
    });
    await app.tap('编辑');
    await pick(app, app.screen.getByText('上传解析图片'), '确定');
    await app.pass(1000);
    // The picture is stored although its reply is lost, so the stored question now differs from
    // the one that was opened. The next save must recognise that difference as its own.
    await app.tap('确定');
    await app.screen.findByText(/操作结果未确认/);
    await app.type('题干', '改好了');
    await app.tap('确定');
    // A length of 1 shows that the picture was not added a second time.
    expect(newest(app).at(-2)).toMatchObject({ question: '改好了', annex: { analysisImg: { length: 1 } } });
  });

  it('asks before the back key drops a change, and is then as it was', async () => {
    const app = await openApp({ at: details('2'), signedIn: student });
    await app.tap('编辑');
    await app.type('题干', '改坏了');
    // The back key opens a question instead of leaving. Giving up returns to the view with the
    // stem as stored.
    await app.userBack();
    await app.tap('放弃');
    expect(app.screen.getByText(/教练说/)).toBeTruthy();
  });

  // A missing question and one of another student get the same words; a failed request gets
  // others, because trying again can help there. Editing is disabled in all three cases.
  it.each([
    ['暂无该题目', () => reply(null)],
    ['暂无该题目', () => reply({ id: 1, recordOpenid: 'somebody else' })],
    ['加载失败，请重试', () => Promise.reject(new Error('offline'))],
  ])('says %s when it is not there, not theirs or out of reach', async (words, answer) => {
    const { screen } = await openApp({
      at: details('1'),
      signedIn: student,
      answer: listen('getById', answer).answer,
    });
    expect(screen.getByText(words)).toBeTruthy();
    expect(screen.getByLabelText('编辑')).toHaveProperty('disabled', true);
  });
});
