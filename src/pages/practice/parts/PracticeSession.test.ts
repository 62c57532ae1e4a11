/*
 * Plays the practice in the opened app, through the buttons and headings that a student sees. The
 * first test follows one batch from its first question to the next batch, the second leaves
 * halfway and comes back, and the third opens the analyses of answers that were given earlier.
 * They share the page address in `practice`, whose settings ask for three questions.
 */
import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import { openApp, student, type App } from '@tests/openApp';
import { fireEvent } from '@testing-library/dom';
import { expect, it } from 'vitest';

const practice = pageUrl('/pages/practice/answerQue/answerQue', {
  queinfo: {
    courseType: '管理类联考',
    subject: '数学',
    chapter: '数列',
    section: '',
    queTypeId: 41,
    pageSize: 3,
  },
});

/** Chooses the same option for every question until the answer card opens. */
async function answerAll({ screen, tap, pass }: App, option = /^A/) {
  // The pause lets the page move on by itself after each answer. The loop ends when the last
  // answer has opened the answer card.
  while (!screen.queryByRole('dialog', { name: '答题卡' })) {
    await tap(option);
    await pass(500);
  }
}

it('leads from the first question over the report and the analyses to the next questions', async () => {
  const app = await openApp({ at: practice, signedIn: student });
  const { screen, tap } = app;
  await answerAll(app);
  await tap('交卷并查看结果');
  expect(screen.getByRole('heading', { name: '练习报告' })).toBeTruthy();
  await tap('全部解析');
  expect(screen.getByText('正确答案：')).toBeTruthy();
  expect(screen.getByRole('heading', { name: '交流评论' })).toBeTruthy();
  await tap('返回');
  await tap('继续答题');
  await tap('继续练习');
  expect(screen.getByRole('button', { name: /^A/, pressed: false })).toBeTruthy();
});

it('asks before the back key leaves, and goes on later with what was answered', async () => {
  const { screen, tap, userBack, settle } = await openApp({
    at: '/pages/practice/searchQue/searchQue',
    signedIn: student,
  });
  const openPractice = async () => {
    await push(practice);
    await settle();
  };
  await openPractice();
  await tap(/^B/);
  await userBack();
  expect(screen.getByRole('dialog', { name: '返回练习列表' })).toBeTruthy();
  await tap('确定');
  expect(screen.getByRole('heading', { name: '题目查询' })).toBeTruthy();
  // Opening the same address again finds the draft of the first visit, so a dialog offers to go
  // on, and B is still pressed.
  await openPractice();
  await tap('继续练习');
  expect(screen.getByRole('button', { name: /^B/, pressed: true })).toBeTruthy();
});

it('opens a stored practice question by question, also when one has left the bank', async () => {
  // The second id stands for the deleted question, and `queIndex` 1 opens the page on it. Both
  // answers took 5 seconds, hence the 00:10 at the end.
  const answers = [310001, 999999].map((queId) => ({
    queId,
    userAnswer: 'A',
    rightAnswer: 'B',
    answerTime: 5,
  }));
  const { screen, pass } = await openApp({
    at: pageUrl('/pages/practice/practiceReport/queAnalysis/queAnalysis', {
      subject: '数学',
      userAns: answers,
      queIndex: 1,
    }),
    signedIn: student,
  });
  expect(screen.getByText('题目已删除或暂不可用')).toBeTruthy();
  expect(screen.queryByText('正确答案：')).toBeNull();
  fireEvent.keyDown(document.body, { key: 'ArrowLeft' });
  await pass(250);
  expect(screen.getByText('正确答案：').textContent).toContain('B');
  expect(screen.getByText('00:10')).toBeTruthy();
});
