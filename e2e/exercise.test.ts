// The exercise of a lesson: an answer outlasts the browser's process, and the classroom counts what was handed in.
import { it } from 'vitest';
import { expectAccessible, visit } from './journey';
import { newProfile } from './steps/profile';

/**
 * Both visits open this same address, so the second one finds the exercise that the first one left
 * half done.
 */
const classroom = '/pages/teach/classroomDetail/classroomDetail?id=201';

// Question 3 is answered before the kill and question 2 after it. The final count is right only if
// the first answer has survived.
it('goes on with an exercise after the browser was killed, and hands it in', async () => {
  // The profile is made outside both visits, because it has to carry the sign-in and the
  // unfinished answer from one browser to the next.
  const profile = await newProfile();
  // Only this visit asks to be signed in. The second one has nothing but the profile to go by.
  const before = await visit(classroom, { profile, signedIn: true });
  await before.killAfter(async () => {
    const tap = (name: string | RegExp) => before.page.getByRole('button', { name }).tap();
    await tap('课后练习 已完成1/3');
    await tap('答题卡');
    await tap(/^第3题/);
    // The search stays within question 3, since the options of another question may begin with the
    // same letter.
    const third = before.page.getByRole('region', { name: '第3题' });
    await third.getByRole('button', { name: /^C/ }).tap();
    // The answer sheet's mark shows that the page has taken the answer. Without this wait the
    // browser could be killed while the tap is still being handled.
    await before.page.getByRole('button', { name: '第3题，已作答' }).waitFor();
  });

  const after = await visit(classroom, { profile });
  const { page } = after;
  const tap = (name: string | RegExp) => page.getByRole('button', { name }).tap();
  // The count is still 1/3 after the restart: the answer to question 3 is kept, but it does not
  // count before it is handed in.
  await tap('课后练习 已完成1/3');
  await tap('答题卡');
  // The exact name also checks that question 2 is still open, so that the answer from before the
  // kill has not landed on the wrong question.
  await tap('第2题，未作答');
  await expectAccessible(after);
  await tap(/^B/);
  // Nothing is tapped between the answer and this text, so the page moves on by itself. The wait
  // lets that finish before the answer sheet is opened.
  await page.getByText('单选题 3/3').waitFor();
  await tap('答题卡');
  await tap('交卷并查看结果');
  // Handing in takes two taps, and the report comes only after this confirmation.
  await tap('确定');
  await page.getByRole('heading', { name: '练习报告' }).waitFor();
  await expectAccessible(after);
  await tap('返回');
  // One question was done at the start, question 3 was answered before the kill and question 2
  // after it, which makes 3/3. The classroom has to show the new count after the step back, not
  // the 1/3 from before.
  await page.getByRole('button', { name: '课后练习 已完成3/3' }).waitFor();
  await expectAccessible(after);
});
