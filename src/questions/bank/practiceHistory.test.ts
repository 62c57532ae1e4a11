/*
 * Checks how a stored practice is read, refused and later joined with its questions from the bank.
 * `read` normalizes a small valid record in which each test changes a few fields, and `merged`
 * passes its first question on to `mergeHistoryQuestion`. No request is made.
 */
import { describe, expect, it } from 'vitest';
import { historySeconds, mergeHistoryQuestion, normalizePracticeHistory } from './practiceHistory';

const answer = { queId: 7, userAnswer: 'A', rightAnswer: 'A', answerTime: 30 };
/**
 * `stored` is spread last, so it can replace any field, even the `answerResult` made from
 * `summary`.
 */
const read = (stored: object = {}, summary: object = {}) =>
  normalizePracticeHistory(
    { id: 5, subject: '数学', userAns: [answer], answerResult: summary, ...stored },
    'u1',
  );

describe('a stored practice', () => {
  it.each([
    ['185', 185],
    ['3:05', 185],
    ['3：05', 185],
    ['3分5秒', 185],
    [-3, 0],
    ['soon', undefined],
    ['', undefined],
  ])('took %j: %s s', (useTime, seconds) => expect(historySeconds(useTime)).toBe(seconds));

  // A number above 1 is a percentage, so 75 becomes 0.75, and 150 becomes 1.5 and is capped at 1.
  // Exactly 1 stays a fraction.
  it.each([
    [0.75, 0.75],
    [75, 0.75],
    ['75%', 0.75],
    [1, 1],
    [150, 1],
    [undefined, 0.5],
  ])('with the rate %j was %d right', (rightRate, shown) => {
    // One of two answers is right, which gives 0.5 when no rate is stored.
    const userAns = [answer, { ...answer, userAnswer: '' }];
    expect(read({ userAns }, { rightRate }).report.rightRate).toBe(shown);
  });

  it('comes as records or as their text, and lacks what can be worked out', () => {
    const { questions, seconds, report } = read({
      userAns: JSON.stringify([answer, answer]),
      answerResult: JSON.stringify({
        sectionList: [
          { section: '数列', allQueNum: 3, rightNum: 2 },
          { section: '排列', rightRate: '50%' },
        ],
      }),
    });
    // The index at the end keeps the keys distinct when a question occurs twice.
    expect(questions.map(({ historyKey }) => historyKey)).toEqual(['数学:7:0', '数学:7:1']);
    expect([seconds, report.useTime, report.rightNum]).toEqual([60, '01:00', 2]);
    // Two of three right gives 66.7. The other section has no counts, so its stored rate is used
    // without the sign.
    expect(report.sectionList.map(({ rightRate }) => rightRate)).toEqual(['66.7', '50']);
  });

  // The text "3" is valid JSON but not an object, and "007" has leading zeros, which an id must
  // not have.
  it.each([
    ['无法查看该练习记录，请返回重新选择', { userOpenid: 'u2' }],
    ['练习记录格式异常，请稍后重试', { userAns: '[{' }],
    ['该练习记录暂无答题数据', { userAns: [] }],
    ['该练习记录暂无答题数据', { answerResult: '3' }],
    ['该练习记录的题库类型暂不支持', { subject: '英语' }],
    ['练习记录缺少题目编号', { userAns: [{ ...answer, queId: '007' }] }],
  ])('is refused: %s', (reason, change) => expect(() => read(change)).toThrow(reason));
});

describe('a question of a stored practice', () => {
  const merged = (entry: object, body: object = { id: 7, rightAnswer: 'B', subject: '管综数学' }) => {
    const [question] = read({ userAns: [{ ...answer, ...entry }] }).questions;
    if (!question) throw new Error('No question was read.');
    return mergeHistoryQuestion(question, body);
  };

  // The stored key is A and the bank's is B. In the last row no key is stored, so the answer A is
  // compared with B and is wrong.
  it.each([
    ['the stored verdict counts', { ifRight: 0 }, { rightAnswer: 'A', recordCorrect: false }],
    ['also as a yes', { ifRight: true, userAnswer: 'C' }, { rightAnswer: 'A', recordCorrect: true }],
    ['without one, the stored key does', {}, { rightAnswer: 'A', recordCorrect: true }],
    ['without that, the key of today', { rightAnswer: null }, { rightAnswer: 'B', recordCorrect: false }],
  ])('%s', (_, entry, verdict) => expect(merged(entry)).toMatchObject(verdict));

  it('keeps the subject of its record beside that of its bank', () =>
    expect(merged({})).toMatchObject({ subject: '数学', sourceSubject: '管综数学', isLoaded: true }));

  it('has left the bank when another one comes', () =>
    expect(() => merged({}, { id: 8 })).toThrow('题目已删除或暂不可用'));
});
