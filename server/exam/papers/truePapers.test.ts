import { afterEach, beforeEach, expect, it } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import { truePaperNamed, truePapers } from '../../samples/truePapers';
import { createService, type Service } from '../../service';

const paperName = '2025年经综逻辑与写作真题';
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
  expect((await handIn()).data).toBe(id);
  const { data: report } = await student(`GET /exam/api/exam/userTest/getUserTestDetailById/${String(id)}`);
  expect(report).toMatchObject({
    userGetScore: 40,
    totalScore: 80,
    isCorrect: 0,
    answerResult: { useTime: '11分00秒' },
  });
  expect(JSON.stringify(report)).toContain('https://x/a.jpg');
  expect(JSON.stringify(report)).not.toMatch(/steal|script/);
  expect((await listed(student))?.userScore).toBe(40);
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

it('has papers of full length that ask no question twice', () => {
  const forms = truePapers.map(
    ({ questions, totalScore }) => `${new Set(questions.map(({ id }) => id)).size} ${totalScore}`,
  );
  expect(new Set(forms)).toEqual(new Set(['30 60', '25 75', '22 80', '20 40']));
});
