// An update of the catalogue withdraws questions while students are sitting papers that ask them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { list, number, record, text, type Json } from '@/api/read';
import { afterEach, expect, it, vi } from 'vitest';
import { askingAs, type Ask } from '../../asking';
import type { Service } from '../../service';

/**
 * Both starts of the service get this same moment, so the same papers are running before and after
 * the restart.
 */
const now = () => new Date('2026-03-09T13:00:00+08:00');
const exam = '/exam/api/exam';
/**
 * The database file lies outside the service, so what the first run stored is still there for the
 * second one.
 */
const folder = mkdtempSync(join(tmpdir(), 'papers-'));
let service: Service;
let student: Ask;

/** Starts the service on the same data, with another catalogue. */
async function start(withdrawn: number[]): Promise<void> {
  // The catalogue is imported here and not at the top of the file, because each start needs the
  // fresh modules that follow `vi.resetModules()`. The questions are marked before the service is
  // imported below, and it then shares these same module instances.
  const written = [
    { tree: 31, bank: (await import('../../catalogue/questions/math')).math },
    { tree: 32, bank: (await import('../../catalogue/questions/logic')).logic },
    ...Object.values((await import('../../catalogue/questions/interview')).interviewBanks).map((bank) => ({
      tree: bank.treeId,
      bank,
    })),
  ];
  // A question's id joins its tree and its number in the bank: tree 31 and number 7 give 310007.
  for (const { tree, bank } of written)
    for (const question of bank.questions)
      if (withdrawn.includes(10_000 * tree + question.no)) question.withdrawn = true;
  const { createService } = await import('../../service');
  service = createService({ database: join(folder, 'service.db'), now });
  student = askingAs(service, '13800000005');
}

// This closes the service of the second start, since the test itself closes the first.
afterEach(() => {
  service.close();
  rmSync(folder, { recursive: true });
  vi.resetModules();
});

const dataOf = async (call: string, sent?: object) => (await student(call, sent)).data;
const ids = (questions: unknown) => list(questions).map((question) => number(record(question).id));

it('keeps the questions of a paper that somebody has begun or printed when some of them are withdrawn', async () => {
  await start([]);
  const { alreadyPapers } = record(
    await dataOf(`GET ${exam}/paper/wechat/getRecPaperByMajor`, { soonNum: 1, alreadyNum: 2 }),
  );
  // Running papers come with the earliest start first. The two are kept by different routes:
  // `full` because its questions are opened, `test` because only its PDF is printed.
  const [test, full] = list(alreadyPapers).map(record);
  const paperId = number(full?.id);
  const opened = record(await dataOf(`GET ${exam}/paperAnswer/questions`, { paperId }));
  const print = async () => (await service.request(`/exam/papers/${String(test?.id)}/paper.pdf`)).text();
  const printed = await print();
  const paperName = '2026年管综逻辑真题';
  const pastPaper = () =>
    dataOf(`GET ${exam}/queSelectLogic/getByTimuTypePage/1/50`, { timuType: paperName });
  const past = list(record(await pastPaper()).records).map(record);
  const school = { school: '江澜财经大学', year: 2025, classify: '考研复试' };
  const interview = () => dataOf(`GET ${exam}/paperExaminationSchoolQue/queryAllQuesByItems`, school);
  const asked = ids(await interview());

  // The first service must let go of the database file before the second opens it, and the reset
  // drops the catalogue modules that it had loaded.
  service.close();
  vi.resetModules();
  const examined = ids(opened.questions);
  await start([
    ...examined.slice(0, 1),
    ...examined.slice(30, 40),
    ...ids(past).slice(0, 3),
    ...asked.slice(0, 1),
  ]);

  expect(record(await dataOf(`GET ${exam}/paperAnswer/questions`, { paperId })).questions).toEqual(
    opened.questions,
  );
  expect(await print()).toBe(printed);
  // Imported only now, so that this is the bank of the running service. Looking up the answers
  // also needs withdrawn questions to be found by their id.
  const { questionById } = await import('../banks/banks');
  const answers = list(opened.questions)
    .map(record)
    .map(({ id, key, queType }) =>
      queType === '写作题' ? { key } : { key, userAnswer: questionById(number(id))?.rightAnswer },
    );
  // The written questions come without photos, so nothing waits for a teacher, and 135 is the full
  // score of the choice questions alone.
  const handIn: Json = { sessionId: 'exam-0123456789', paperId, version: 1, elapsedSeconds: 60, answers };
  expect(await student(`POST ${exam}/paperAnswer/submit`, handIn)).toMatchObject({
    code: 200,
    data: { record: { paperScore: 135 } },
  });

  const userAns = past.map(({ id, rightAnswer }) => ({
    queId: id,
    userAnswer: text(rightAnswer),
    answerTime: 9,
  }));
  const sent = { sessionId: 'past', paperName, subject: 'gzLogicActual', userAns };
  expect(await dataOf(`POST ${exam}/userTest/record`, sent)).toBeGreaterThan(0);
  // The first question of the past paper is one of the three withdrawn above, yet its analysis can
  // still be read.
  const [withdrawn] = past;
  expect(await dataOf(`GET ${exam}/queSelectLogic/getQueById`, { queId: withdrawn?.id })).toMatchObject({
    analysis: withdrawn?.analysis,
  });
  expect(ids(await interview())).toEqual(asked);
});
