// Tests of the formats in which a mock exam is handed in, confirmed and kept on the phone.
import {
  examGroups,
  examDraftKey,
  formatExamDuration,
  normalizeExamQuestions,
  readPaper,
} from '@/questions/papers/examPaper';
import { describe, expect, it } from 'vitest';
import { examSessionId, examTime, validExamDraft } from './examDraft';
import { applyReceipt, readReceipt, scoreText } from './examReceipt';
import { checkKeys, examSnapshot } from './examSubmission';
import { sectionTitle } from './sectionTitle';

const objective = { id: 5, key: 'exam_que_select_math:5', subject: '数学', queType: '单选题' };
const written = { id: 7, key: 'exam_que_write_logic:7', subject: '写作', queType: '写作题' };

/**
 * A failed photo keeps its path on the phone but has no address.
 */
const photo = (status: 'done' | 'error', url = 'https://files.example/1.jpg') => ({
  id: url,
  path: 'file:/kept/1.jpg',
  url: status === 'done' ? url : '',
  status,
});

describe('a hand-in', () => {
  // Hands in one question per given time and returns the whole seconds sent for each. The paper
  // names no submit format, so the snapshot has the long form with `answers`.
  const times = (milliseconds: number[]) => {
    const questions = normalizeExamQuestions(
      milliseconds.map((_, at) => ({ ...objective, id: at + 1, key: `k${at}` })),
    );
    questions.forEach((question, at) => (question.elapsedMs = milliseconds[at] ?? 0));
    const sent = examSnapshot('exam-1', readPaper({ id: 1 }), questions, 0, false);
    return 'answers' in sent && sent.answers.map(({ answerTime }) => answerTime);
  };

  // In the first case 4.7 seconds make 4 whole ones. Rounding down gives 1, 2 and 0, and the
  // second left over goes to the remainder of 700 ms. In the other case both remainders are 500
  // ms, and the earlier question gets it.
  it.each([
    [
      [1500, 2500, 700],
      [1, 2, 1],
    ],
    [
      [1500, 2500],
      [2, 2],
    ],
  ])('gives the seconds that are left over to the largest remainders: %j ms', (milliseconds, seconds) => {
    expect(times(milliseconds)).toEqual(seconds);
  });

  // The question table and the subject shrink to a letter, so "exam_que_select_math:5" becomes
  // "m:5", and 42,000 ms become 42. The failed photo is dropped from the second question; the
  // third has no other photo and therefore no fourth element.
  it('has a short form, with photos only where some were uploaded', () => {
    const given = [
      { userAnswer: 'B', elapsedMs: 42_000 },
      { attachments: [photo('done'), photo('error')] },
      { attachments: [photo('error')] },
    ];
    const questions = normalizeExamQuestions([
      objective,
      written,
      { ...written, id: 8, key: 'exam_que_write_logic:8' },
    ]).map((question, at) => ({ ...question, ...given[at] }));
    const paper = readPaper({ id: 12, version: 3, submitFormat: 'compact-v1' });
    // Comparing the text rather than the object also fixes the order of the fields.
    expect(JSON.stringify(examSnapshot('exam-1', paper, questions, 60, true))).toBe(
      '{"sessionId":"exam-1","paperId":12,"version":3,"elapsedSeconds":60,"expired":true,"studied":{},"format":"compact-v1",' +
        '"items":[["m:5","B",42],["w:7","",0,["https://files.example/1.jpg"]],["w:8","",0]]}',
    );
  });

  // These keys matter for the short form only: the same questions pass `checkKeys` when the paper
  // does not ask for it.
  it.each(['exam_que_select_math:0123', 'exam_que_select:5', 'exam_que_write_logic:7:1', ''])(
    'is refused before the exam begins, when %j has no short form',
    (key) => {
      const questions = normalizeExamQuestions([{ ...objective, key }]);
      const paper = readPaper({ id: 1, submitFormat: 'compact-v1' });
      expect(() => checkKeys(paper, questions)).toThrow('试卷题目标识无效，请重新加载');
      expect(() => checkKeys(readPaper({ id: 1 }), questions)).not.toThrow();
    },
  );
});

describe('a paper', () => {
  it.each([
    ['a question without an id', [{ ...objective, id: 0 }]],
    ['a key used twice', [objective, { ...written, key: objective.key }]],
  ])('with %s is invalid', (_, questions) => {
    expect(() => normalizeExamQuestions(questions)).toThrow('试卷题目标识无效，请重新加载');
  });

  // Groups are runs of neighbours, so the single-choice question at index 4 does not join those at
  // 0 and 1. An empty `queType` is titled "选择题".
  it('opens a second group for a kind that comes back', () => {
    const logic = { ...objective, subject: '逻辑', queType: '' };
    const kinds = [objective, objective, logic, { ...objective, queType: '条充题' }, objective, written];
    const questions = normalizeExamQuestions(
      kinds.map((kind, at) => ({ ...kind, id: at + 1, key: `k${at}` })),
    );
    const groups = examGroups(questions);
    expect(groups.map(({ title, indexes }) => [title, ...indexes])).toEqual([
      ['数学 · 单选题', 0, 1],
      ['逻辑 · 选择题', 2],
      ['数学 · 条充题', 3],
      ['数学 · 单选题', 4],
      ['写作题', 5],
    ]);
    // The section titles are coarser than the group titles: both runs of single-choice maths
    // questions get the same one.
    expect(groups.map((group) => sectionTitle(group, questions))).toEqual([
      '问题求解',
      '逻辑推理',
      '条件充分性判断',
      '问题求解',
      '写作题',
    ]);
  });
});

describe('a draft', () => {
  const paper = readPaper({ id: 12, version: 2 });
  // The owner's paper id is text here and a number in the paper, which must still match. The
  // session comes from `examSessionId`, so this also shows that generated ids pass the check.
  const draft = {
    version: 1,
    owner: 'u1',
    paperId: '12',
    paperVersion: 2,
    session: examSessionId(),
    startedAt: 1000,
    deadline: 2000,
    questions: [{ ...objective, userAnswer: 'A', elapsedMs: 0, attachments: [photo('done')] }],
  };
  // Returns a change that replaces the draft's questions with its one question, altered in the
  // given fields.
  const question = (change: object) => ({ questions: [{ ...draft.questions[0], ...change }] });

  // The deadline of 2000 ms after the epoch has long passed. Validity does not look at the clock,
  // so an exam whose time is up can still be restored.
  it('is found under its owner and its paper, and stays valid after the deadline', () => {
    expect(examDraftKey('u1', 12)).toBe('qrv:exam:v1:%5B%22u1%22%2C%2212%22%5D');
    expect(validExamDraft(draft, 'u1', paper)).toBe(true);
  });

  // Each case breaks one rule of an otherwise valid draft. The version "2" differs from 2 because
  // both are compared as JSON, and the session has nine characters after "exam-" where ten are
  // needed.
  it.each([
    ['another owner', { owner: 'u2' }],
    ['another paper', { paperId: 13 }],
    ['another version of the paper', { paperVersion: '2' }],
    ['too short a session', { session: 'exam-123456789' }],
    ['a deadline before the start', { deadline: 500 }],
    ['no question', { questions: [] }],
    ['a question twice', { questions: [...draft.questions, ...draft.questions] }],
    ['two letters', question({ userAnswer: 'AB' })],
    ['a time below 0', question({ elapsedMs: -1 })],
    ['ten photos', question({ attachments: Array.from({ length: 10 }, () => photo('error')) })],
    ['an uploaded photo without an address', question({ attachments: [photo('done', '')] })],
  ])('with %s is not taken', (_, change) => {
    expect(validExamDraft({ ...draft, ...change }, 'u1', paper)).toBe(false);
  });
});

describe('a receipt', () => {
  // The first question comes with its right answer and an empty analysis, the second with neither.
  // This decides what a receipt may fill in later.
  const questions = () => normalizeExamQuestions([{ ...objective, rightAnswer: 'C', analysis: '' }, written]);
  const stored = { record: { id: 9, isCorrect: -1 }, report: {} };
  const short = (results: unknown) => ({ ...stored, format: 'compact-v1', results });

  // A wrong number of answers or a missing record counts as incomplete; the right number with
  // wrong contents counts as mismatched. The short key "m:5" is good for a hand-in, but a receipt
  // must repeat the full key. A repeated key fails because it is struck off when first met.
  it.each([
    ['without a record', { report: {}, answers: [] }, '交卷结果不完整，请重试确认'],
    [
      'with an answer missing',
      { ...stored, answers: [{ key: objective.key }] },
      '交卷结果不完整，请重试确认',
    ],
    ['with one answer twice', { ...stored, answers: [objective, objective] }, '交卷题目不匹配，请重试确认'],
    ['with a score missing', short([[objective.key, 3]]), '交卷结果不完整，请重试确认'],
    [
      'with a short key',
      short([
        ['m:5', 3],
        [written.key, 0],
      ]),
      '交卷题目不匹配，请重试确认',
    ],
    [
      'with half a point',
      short([
        [objective.key, 2.5],
        [written.key, 0],
      ]),
      '交卷题目不匹配，请重试确认',
    ],
    [
      'with a score twice',
      short([
        [objective.key, 3],
        [objective.key, 3],
      ]),
      '交卷题目不匹配，请重试确认',
    ],
  ])('%s confirms nothing', (_, reply, reason) => {
    expect(() => readReceipt(reply, questions())).toThrow(reason);
  });

  // The empty analysis of the first question came with the paper, so it stays empty although the
  // receipt has one. Its letter is taken from the receipt, whereas the written question keeps its
  // own text.
  it('adds the solutions that the paper held back, and no others', () => {
    const answers = [objective, written].map(({ key }) => ({
      key,
      score: 3,
      userAnswer: 'B',
      rightAnswer: 'A',
      analysis: '因为',
    }));
    const asked = questions();
    const receipt = readReceipt({ ...stored, answers }, asked);
    applyReceipt(asked, receipt);
    expect(asked.map(({ rightAnswer, analysis, userAnswer }) => [rightAnswer, analysis, userAnswer])).toEqual(
      [
        ['C', '', 'B'],
        ['A', '因为', ''],
      ],
    );
    // The state of the marking affects the written question alone: its 3 points stay hidden at -1
    // and 0 and appear at 1.
    const texts = [-1, 0, 1].map((isCorrect) =>
      scoreText(asked[1], { ...receipt, record: { ...receipt.record, isCorrect } }),
    );
    expect([scoreText(asked[0], receipt), ...texts]).toEqual(['3分', '审核中', '待批改', '3分']);
  });
});

// Fractions are cut off, not rounded, and hours appear only when there are any. Negative or
// unreadable values count as zero.
it.each([
  [0, '00:00'],
  [59.9, '00:59'],
  [65, '01:05'],
  [3725, '01:02:05'],
  [360_000, '100:00:00'],
  [-5, '00:00'],
  ['soon', '00:00'],
])('writes %j seconds as %s', (seconds, written) => {
  expect(formatExamDuration(seconds)).toBe(written);
});

// One millisecond before the deadline the remaining time is rounded up to 1 and the elapsed time
// down to 0. At the deadline itself they are 0 and 1.
it('counts the last second until it has passed', () => {
  expect(examTime(0, 1000, 999)).toEqual({ remaining: 1, elapsed: 0, text: '00:01' });
  expect(examTime(0, 1000, 1000)).toEqual({ remaining: 0, elapsed: 1, text: '00:00' });
});
