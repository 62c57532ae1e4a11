/*
 * Pins down how practice times are rounded, which stored drafts may be resumed and which answers
 * are worth keeping. The functions get plain objects, and the clock gets a variable as its time
 * source, so no case waits for real time. The shared settings and draft are copied by spreading
 * before a change, so the cases don't depend on their order.
 */
import { formatDuration } from '@/utils/durations';
import { describe, expect, it } from 'vitest';
import { draftKey, makeSubmission, validDraft, wholeSeconds } from './practiceKit';
import { hasAnswerContent, normalizeQuestions, readQuestion } from './question';
import { PracticeClock, RequestGate } from './timing';

describe('times of a submission', () => {
  // In the first row the times add up to 4200 ms, so 4 seconds must be handed out, but rounding
  // each time down gives only 3. The missing second goes to a remainder of 500, and the stable
  // sort picks the earlier of the two.
  it.each([
    { case: 'the largest remainder is rounded up', ms: [1500, 1500, 1200], seconds: [2, 1, 1] },
    { case: 'equal remainders favour the earlier question', ms: [999, 999], seconds: [1, 0] },
    { case: 'a broken time counts as none', ms: [-500, NaN, 2500], seconds: [0, 0, 2] },
  ])('$case', ({ ms, seconds }) => expect(wholeSeconds(ms)).toEqual(seconds));

  it('refuses a practice with an unanswered question', () => {
    const questions = [{ id: 1, userAnswer: 'A' }, { id: 2 }].map(readQuestion);
    expect(() => makeSubmission('s', 'new', {}, questions)).toThrow('请先完成所有题目');
  });
});

describe('drafts', () => {
  const queinfo = {
    queTypeId: 3,
    pageSize: 10,
    courseType: '管理类联考',
    subject: '数学',
    chapter: '第一章',
    section: '',
    brushType: '高频考点',
  };
  // `validDraft` doesn't check `index`, `savedAt` or `pendingSubmission`, so a draft without them
  // still passes.
  const draft = {
    version: 1,
    userId: 'u1',
    bank: 'new',
    sessionId: 's',
    questions: [{ id: 1, elapsedMs: 0 }],
  };

  it('finds a draft of an earlier version of the app under the same key', () => {
    const list = '["u1","new",3,10,"管理类联考","数学","第一章","","高频考点"]';
    expect(draftKey('u1', 'new', queinfo)).toBe(`qrv:practice:v1:${encodeURIComponent(list)}`);
    expect(draftKey('u1', 'new', { ...queinfo, section: null })).toBe(draftKey('u1', 'new', queinfo));
    // The key holds the settings as JSON, where 10 and "10" differ. Turning a number into text on
    // the way would lose existing drafts.
    expect(draftKey('u1', 'new', { ...queinfo, pageSize: '10' })).not.toBe(draftKey('u1', 'new', queinfo));
  });

  it.each([
    ['its owner may go on', {}, true],
    ['another account may not', { userId: 'u2' }, false],
    ['another version is not read', { version: '1' }, false],
    ['the other bank has its own', { bank: 'legacy' }, false],
    ['an empty practice is none', { questions: [] }, false],
    ['a time must be a number', { questions: [{ id: 1, elapsedMs: '1200' }] }, false],
    ['a question must have an id', { questions: [{ id: null, elapsedMs: 1 }] }, false],
  ])('%s', (_, change, valid) => expect(validDraft({ ...draft, ...change }, 'u1', 'new')).toBe(valid));

  it.each([
    [[{ userAnswer: ' ' }, { userAnswer: 3 }, { attachments: [{}] }], false],
    [[{ userAnswer: '' }, { attachments: [{ url: 'https://a' }] }], true],
    [[{ userAnswer: 'B' }], true],
    ['no list', false],
  ])('keeps only what holds an answer: %j', (questions, kept) =>
    expect(hasAnswerContent(questions)).toBe(kept),
  );
});

it('starts a batch unanswered, each question once', () => {
  // Questions are told apart by subject and id, so id 1 stays once as `数学:1` and once as `逻辑:1`.
  const batch = normalizeQuestions([
    { id: 1, subject: '数学', userAnswer: 'C', elapsedMs: 9 },
    { id: 1, subject: '数学' },
    { id: 1, subject: '逻辑' },
    { subject: '数学' },
  ]);
  expect(batch.map(({ subject, userAnswer, elapsedMs }) => [subject, userAnswer, elapsedMs])).toEqual([
    ['数学', '', 0],
    ['逻辑', '', 0],
  ]);
});

it('measures only while it runs, and never less than nothing', () => {
  let now = 0;
  let measured = 0;
  const clock = new PracticeClock(
    (ms) => (measured += ms),
    () => now,
  );
  clock.start();
  now = 700;
  clock.start();
  clock.flush();
  // The time source steps back by 500 ms. This flush adds nothing but measures on from 200, so the
  // pause adds 800 to the earlier 700.
  now = 200;
  clock.flush();
  now = 1000;
  clock.pause();
  now = 60000;
  clock.flush();
  expect(measured).toBe(1500);
});

it('tells a late reply from a current one', () => {
  const gate = new RequestGate();
  const comments = gate.next('comments');
  const questions = gate.next('questions');
  gate.next('comments');
  expect([gate.current('comments', comments), gate.current('questions', questions)]).toEqual([false, true]);
  // Every channel moves on by one, so even the newest ticket becomes stale.
  gate.invalidate();
  expect(gate.current('questions', questions)).toBe(false);
});

it.each([
  [-5, '00:00'],
  ['x', '00:00'],
  [61.9, '01:01'],
  [6000, '100:00'],
])('writes %s seconds as %s', (seconds, shown) => expect(formatDuration(seconds)).toBe(shown));
