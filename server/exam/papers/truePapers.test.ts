/*
 * Checks how past papers are handed in, by sending requests to a service that is created anew for
 * each test and closed after it. A complete and correct set of answers is the starting point, and
 * single fields are replaced to get hand-ins that do not fit. The list of papers is then read
 * back, where a `userScore` shows that a sitting was stored. The last test looks at the catalogue
 * of papers directly.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { truePaperNamed, truePapers } from '../../catalogue/exams/truePapers';
import { createService, type Service } from '../../service';

const paperName = '2025年经综逻辑与写作真题';
/**
 * Every choice is right, but the claimed 50 points for each answer, like the 999 for the paper,
 * are far from the 28 that the report must show. Only a score that the service works out itself
 * passes.
 */
const userAns = (truePaperNamed(paperName)?.questions ?? []).map(({ id, rightAnswer, queType }) => ({
  queId: String(id),
  userAnswer:
    queType === '写作题' ? "<img src='https://x/a.jpg' onerror='steal()' /><script></script>" : rightAnswer,
  score: 50,
  answerTime: 30,
}));

let service: Service;
let student: Ask;
beforeEach(() => {
  service = createService();
  student = askingAs(service, '13800000001');
});
afterEach(() => service.close());

const handIn = (changed = {}) =>
  student('POST /exam/api/exam/userTest/record', {
    paperName,
    subject: 'jzLogicActual',
    paperScore: 999,
    userAns,
    ...changed,
  });

async function listed(ask: Ask) {
  const { data } = await ask('GET /exam/api/essay/correctConfig/getTrueTestByUserOpenidAndSubject', {
    subject: 'jzLogicActual',
  });
  return (data as { paperName: string; userScore?: number }[]).find((one) => one.paperName === paperName);
}

it('scores a sitting itself, keeps it once, and shows it to its student alone', async () => {
  const { data: id } = await handIn();
  // The same id again shows that the second hand-in made no second record.
  expect((await handIn()).data).toBe(id);
  const { data: report } = await student(`GET /exam/api/exam/userTest/getUserTestDetailById/${String(id)}`);
  expect(report).toMatchObject({
    userGetScore: 28,
    totalScore: 28,
    isCorrect: 0,
    answerResult: { useTime: '8分00秒' },
  });
  // The report is searched as one string, so the markup of the written answer is found in
  // whichever field it appears: the photo's address must survive, the handler and the script must
  // not.
  expect(JSON.stringify(report)).toContain('https://x/a.jpg');
  expect(JSON.stringify(report)).not.toMatch(/steal|script/);
  expect((await listed(student))?.userScore).toBe(28);
  expect(await listed(askingAs(service, '13800000002'))).not.toHaveProperty('userScore');
});

it.each([
  [{ paperName: '别的卷' }, { code: 200, data: 0 }],
  [{ userAns: userAns.slice(1) }, { code: 200, data: 0 }],
  [{ userAns: userAns.toReversed() }, { code: 200, data: 0 }],
  [{ userOpenid: 'qrv100002' }, { code: 403 }],
])('stores nothing of what does not fit (%#)', async (changed, reply) => {
  expect(await handIn(changed)).toMatchObject(reply);
  expect(await listed(student)).not.toHaveProperty('userScore');
});

it('asks no question in two years of a subject, and names the paper as the source of each', () => {
  const asked = truePapers.flatMap(({ subject, questions }) => questions.map(({ id }) => `${subject} ${id}`));
  // The subject is part of each entry, so the same id may occur in two subjects. Within one
  // subject a repeat makes the set smaller than the list.
  expect(new Set(asked).size).toBe(asked.length);
  for (const { name, questions } of truePapers) {
    expect(new Set(questions.map(({ timuType }) => timuType))).toEqual(new Set([name]));
  }
});
