// A school's paper outlasts the browser's process and the end of a visit; errors are redone from their book.
import { expect, it } from 'vitest';
import type { Phone } from './browser';
import { expectAccessible, openPage, tap, visit } from './journey';
import { newProfile } from './steps/profile';

/**
 * The query picks the exam whose papers are listed.
 */
const papers = '/pages/practiceReexamine/schoolQueList/schoolQueList?selType=税务师';

// The same answer has to come back twice: after the process was killed, and after the paper was
// left by its own button.
it('goes on with a paper after the browser was killed, and after it was left', async () => {
  const profile = await newProfile();
  const before = await visit(papers, { profile, signedIn: true });
  await before.page.getByRole('button', { name: /练习.*税法二/ }).tap();
  // Tapping C leads on to 2/5, which shows that the answer was taken in before the kill.
  await before.killAfter(async () => {
    await before.page.getByRole('button', { name: /^C/ }).tap();
    await before.page.getByText('2/5').waitFor();
  });

  const after = await visit(papers, { profile });
  const { page } = after;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  // A paper that was begun has a button that starts with 继续练习, so waiting for it also checks that
  // the list knows of the progress.
  const goOn = page.getByRole('button', { name: /^继续练习.*税法二/ });
  await goOn.waitFor();
  await expectAccessible(after);
  await goOn.tap();
  // The paper reopens at the second question, so the answer C is one step back.
  await tap('上一题');
  await page.getByRole('button', { name: /^C/, pressed: true }).waitFor();
  await tap('返回');
  // The wait for the list's reply starts before the tap, or a quick reply could be missed. The
  // paper is then reopened from the fresh list.
  await Promise.all([page.waitForResponse(/pageByUserOpenid/), tap('确定')]);
  await goOn.tap();
  await tap('上一题');
  await page.getByRole('button', { name: /^C/, pressed: true }).waitFor();
});

// One phone is killed with an unfinished essay, and the other saves the full text. The first then
// reopens with the full text and its own words set aside. Later both hand in, and the second
// hand-in must not replace the first.
it('never undoes on one phone what the other has written or handed in, and keeps what it could not take', async () => {
  const paper = '/pages/practiceReexamine/schoolQueList/schoolQueList?selType=中级会计';
  const essay = ['答题卡', '计算分析题第1.1题'];
  /** From the first question on; only the third one takes several letters. */
  async function handIn({ page }: Phone, letter: RegExp) {
    // After a letter, questions 1, 2 and 4 lead on by themselves, while question 3 needs the
    // button for the next one. The fifth place is the essay, which the loop leaves as it is.
    await tap(page, '答题卡', '单选题第1题');
    for (const place of [1, 2, 3, 4]) {
      await page.getByText(`${place}/5`).waitFor();
      await tap(page, letter);
      if (place === 3) await tap(page, '下一题');
    }
    await tap(page, '答题卡', '交卷并查看结果');
    await page.getByRole('heading', { name: '练习报告' }).waitFor();
  }
  // The same profile gives the killed phone again, and no profile gives the other one. The pattern
  // fits both a new paper and one to be continued.
  const open = async (profile?: string) => {
    const phone = await visit(paper, { profile, signedIn: true });
    await tap(phone.page, /练习.*中级财务管理/);
    return phone;
  };
  const profile = await newProfile();
  const killed = await open(profile);
  await tap(killed.page, ...essay);
  // The answer sheet marks the essay as answered, which shows that the text was taken in before
  // the kill.
  await killed.killAfter(async () => {
    await killed.page.getByRole('textbox').fill('只写了开头');
    await tap(killed.page, '答题卡');
    await killed.page.getByRole('button', { name: '计算分析题第1.1题，已作答' }).waitFor();
  });

  const other = await open();
  await tap(other.page, ...essay);
  await other.page.getByRole('textbox').fill('写完的全文');
  await tap(other.page, '返回');
  // The full text must have reached the server before the first phone opens the paper again, or
  // there would be no conflict to settle.
  await Promise.all([other.page.waitForResponse(/addSchoolExamRecord/), tap(other.page, '确定')]);

  const phone = await open(profile);
  const { page } = phone;
  const aside = page.getByRole('dialog', { name: '本机未采用的答案' });
  await aside.getByText('只写了开头').waitFor();
  await expectAccessible(phone);
  await tap(page, '关闭本机未采用的答案', ...essay);
  // The text saved by the other phone wins in the field, and the shorter one is kept in the
  // dialog.
  expect(await page.getByRole('textbox').inputValue()).toBe('写完的全文');

  await tap(other.page, /继续练习.*中级财务管理/);
  // The order decides: the answers A are handed in first, so the answers B come too late. The
  // second phone still gets a report, and its own answer to question 1 is shown in the dialog.
  await handIn(other, /^A/);
  await handIn(phone, /^B/);
  await aside.getByRole('heading', { name: '第1题' }).waitFor();
  await expectAccessible(phone);
  // The words set aside must still be there when the handed-in paper is opened from the list.
  await openPage(page, paper);
  await tap(page, /中级财务管理.*已提交/);
  await aside.getByText('只写了开头').waitFor();
});

// The small screen leaves little room, so the failed photos are out of sight when the paper is
// handed in from its first question.
it('scrolls to the photo that keeps a paper from being handed in', async () => {
  const { page } = await visit('/pages/practiceReexamine/schoolQueList/schoolQueList?selType=中级会计', {
    signedIn: true,
    screen: { width: 360, height: 640 },
  });
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  // The page is loaded again so that it starts with the stored choice of sample pictures.
  await page.evaluate(() => localStorage.setItem('device', '{"profile":{"pictures":"sample"}}'));
  await page.reload();
  // The upload fails by the code in the reply's body; the HTTP status itself stays 200.
  await page.route('**/upload*', (route) => route.fulfill({ json: { code: 500 } }));
  for (const name of [/练习.*中级实务/, '答题卡', '计算分析题第1.2题', '上传照片']) await tap(name);
  const failed = page.getByRole('button', { name: '上传失败，点此重试' });
  // The sample supplies nine pictures, and each must offer its own retry.
  await expect.poll(() => failed.count()).toBe(9);
  // Going to the first question moves away from the photos, so the hand-in has to scroll back to
  // them.
  for (const name of ['答题卡', '单选题第1题', /^答题卡/, '交卷并查看结果']) await tap(name);
  await page.getByText('请先重试或删除上传失败的图片').waitFor();
  // The screen is 640 px high, so a top edge above 520 means that the photo is not hidden at the
  // bottom. It is polled because scrolling takes time.
  await expect.poll(async () => (await failed.first().boundingBox())?.y).toBeLessThan(520);
});

// The practice must hold just the filtered questions, and it is handed in after two answers.
it('redoes what a filter of the error book lists', async () => {
  const book = await visit('/pages/practiceReexamine/errorQueList/errorQueList?selType=中级会计', {
    signedIn: true,
  });
  const { page } = book;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  await tap(/^题型/);
  await page.getByRole('radio', { name: '判断题' }).tap();
  // The end of the list shows that the filter has been applied and its questions loaded.
  await page.getByText('没有更多题目了').waitFor();
  await expectAccessible(book);
  await tap('练习题目');
  await tap(/^A/);
  // The second question is addressed by its region, so that the tap cannot land on the first one's
  // option A.
  await page.getByRole('region', { name: '第2题' }).getByRole('button', { name: /^A/ }).tap();
  await tap('交卷并查看结果');
  await page.getByText('客观题正确率').waitFor();
});
