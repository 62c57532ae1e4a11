/*
 * Opens the details page of one mock exam and checks which ways into the paper it offers. The
 * service's reply to `adjUserTest` decides whether the student has already sat the paper. A stored
 * draft with a pending hand-in overrides that reply.
 */
import { listen } from '@tests/listen';
import { openApp, student, type AppOptions } from '@tests/openApp';
import { outcome } from '@tests/outcome';
import { expect, it } from 'vitest';
import { pageUrl } from '@/utils/pageUrl';

/**
 * The percent sign, ampersand and quotes in the tips would damage an address that is not encoded
 * properly.
 */
const exam = {
  id: 12,
  name: '管综模考',
  totalScore: 200,
  totalTime: 180,
  tips: '做对40%就能上岸 & "加油"',
  timeStamp: '1773187200000',
};

const openDetails = (isSat?: boolean, stored?: AppOptions['stored']) =>
  openApp({
    at: pageUrl('/pages/examList/examDetails/examDetails', { exam }),
    signedIn: student,
    stored,
    answer: listen('adjUserTest', () => Response.json({ code: 200, data: isSat })).answer,
  });

it.each([
  ['在线考试', 'answerPaper'],
  ['快速涂卡', 'answerSheet'],
])('starts the paper with %s, with all that is known of it', async (way, page) => {
  const app = await openDetails(false);
  expect(app.screen.getByText(exam.tips)).toBeTruthy();
  await app.tap(way);
  const { route, query } = app.shell.stack.value.at(-1) ?? {};
  expect(route).toBe(`pages/examList/${page}/${page}`);
  // The next page may receive more fields than these, but none of these may be lost or changed.
  expect(JSON.parse(query?.exam ?? '')).toMatchObject(exam);
});

it('lets nobody sit a paper twice, and says when there is none to print', async () => {
  const app = await openDetails(true);
  await app.tap('在线考试');
  expect(outcome(app)).toBe('您已考过该试卷！');
  await app.tap('快速涂卡');
  expect(outcome(app)).toBe('您已考过该试卷！');
  await app.tap('PDF试卷');
  expect(outcome(app)).toBe('PDF试卷不存在');
});

// The pending submission in the draft makes the difference: with the same reply and no draft, the
// test above is turned away. The key holds the owner and the paper's id as text.
it('lets an exam be handed in again whose receipt was lost, though the service has it', async () => {
  const draft = { owner: 'qrv100001', paperId: 12, pendingSubmission: { sessionId: 'exam-0123456789' } };
  const app = await openDetails(true, { 'qrv:exam:v1:%5B%22qrv100001%22%2C%2212%22%5D': draft });
  await app.tap('在线考试');
  expect(app.shell.stack.value.at(-1)?.route).toBe('pages/examList/answerPaper/answerPaper');
});
