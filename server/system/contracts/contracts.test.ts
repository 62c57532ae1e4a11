/*
 * Runs the contract flow against a whole service: listing, the SMS check, signing, the PDFs, and
 * the issuing and voiding that follow an order. `start` makes a service for one test, with a clock
 * that the test can move and helpers that ask as the sample student. A waiting contract can be
 * finished only after an SMS check, so tests that sign pass one first and then send back the
 * fields of a listed contract. `png` builds pictures byte by byte, so that a header can promise
 * more than the data holds.
 */
import { readPage } from '@/api/pages';
import { pngDataPrefix, readContractRecord, type ContractRecord } from '@/features/contracts/contract';
import { DateAddDay } from '@/utils/dateUtils';
import { buyer } from '@tests/buyer';
import { readPdf } from '@tests/readPdf';
import { crc32, deflateSync } from 'node:zlib';
import { expect, it, onTestFinished } from 'vitest';
import { askingAs } from '../../asking';
import { Call } from '../../call';
import { withoutExtras } from '../../files/pictures';
import { LoginTries } from '../../tries';
import { createService } from '../../service';
import { SmsCodes } from '../../smsCodes';
import { orders } from '../../store/orderRecords';
import { notices } from '../notices';
import { issueContract, signedDocuments, withdrawContract } from './contractRecords';

const [student, administrator, smsCode] = ['13800000001', '13800000003', '246810'];
const listPath = 'POST /system/api/contract/userSignRecord/pageByItems/1/50';
const finishPath = 'POST /system/api/contract/userSignRecord/finishSignContract';
const checkPath = 'POST /system/user/code/veryContractCode';

/** A PNG with an alpha channel, made of these unfiltered rows. */
function png(width: number, height: number, rows: number[], profile = Buffer.alloc(0)): string {
  const word = (value: number) => Buffer.from(value.toString(16).padStart(8, '0'), 'hex');
  const chunk = (type: string, data: Buffer) => {
    const content = Buffer.concat([Buffer.from(type), data]);
    return Buffer.concat([word(data.length), content, word(crc32(content))]);
  };
  // Width and height are written as given and not compared with the rows, so a test can announce
  // 50,000 by 50,000 pixels and send one byte. The 8 and 6 mean eight bits a channel, with alpha.
  const header = Buffer.concat([word(width), word(height), Buffer.from([8, 6, 0, 0, 0])]);
  const file = Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', header),
    ...(profile.length > 0 ? [chunk('iCCP', profile)] : []),
    chunk('IDAT', deflateSync(Buffer.from(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
  return pngDataPrefix + file.toString('base64');
}

/**
 * Each row is a filter byte, here 0, and four bytes for its one pixel, so two rows take ten
 * numbers.
 */
const rows = [0, 10, 20, 30, 40, 0, 50, 60, 70, 80];
const signature = png(1, 2, rows);

function start() {
  // The service reads `clock.now` whenever it calls `now`, so assigning a new date moves its time.
  const clock = { now: new Date('2026-03-09T08:00+08:00') };
  const service = createService({ smsCode, now: () => clock.now });
  onTestFinished(service.close);
  const ask = (path: string, sent?: object) => askingAs(service, student)(path, sent);
  const list = async () => readPage((await ask(listPath)).data, readContractRecord).records;
  const check = async (inputCode: string) => (await ask(checkPath, { phone: student, inputCode })).data;
  return {
    service,
    clock,
    ask,
    list,
    check,
    named: async (name: string) =>
      readContractRecord((await list()).find((one) => one.contractName.includes(name))),
    passCheck: async () => {
      await ask(`GET /system/user/code/sendCode/4/${student}`);
      await check(smsCode);
    },
    pages: async (address: string) =>
      readPdf(new Uint8Array(await (await service.request(address)).arrayBuffer())),
  };
}

const filled = ({ id, fields }: ContractRecord, value = signature) => ({
  signId: id,
  fields: fields.map((field) => ({ ...field, value })),
});

it('prints the signatures in its own places, with its own date and name, and signs only once', async () => {
  const { ask, named, passCheck, pages, clock } = start();
  const contract = await named('全年督学计划');
  await passCheck();
  // The request lies about the page and the texts. None of that may reach the PDF, since `signed`
  // takes only the picture and `withAutomaticValues` fills the rest.
  const forged = contract.fields.map((field) => ({
    ...field,
    page: 2,
    value: field.type === 'signature' ? signature : '1999年',
  }));
  expect((await ask(finishPath, { signId: contract.id, fields: forged })).data).toBe(true);

  const signed = await named('全年督学计划');
  const printed = await pages(signed.contractAfterUrl);
  expect(signed.isStatus).toBe(2);
  expect(printed).toHaveLength(30);
  // The last fields stand on page `weeks + 2`, so 30 pages mean 28 weekly timetables. Page 1 has a
  // picture because this contract also confirms the rules.
  expect(printed.flatMap(({ pictureCount }, index) => (pictureCount ? [index + 1] : []))).toEqual([1, 30]);
  expect(printed[29]?.text).toMatch(/不具有法律效力.*Quorvi考研.*2026年03月09日/);
  const texts = contract.fields.filter(({ type }) => type !== 'signature');
  expect(texts.map(({ type }) => type)).toEqual(['date', 'signatureAuto', 'date']);
  // A text must start at the left edge of its box and lie within its height: the last date, with y
  // 0.42 and height 0.09, between 0.42 and 0.51.
  for (const { page, x, y, height } of texts) {
    const inBox = printed[page - 1]?.placed.filter((text) => text.y > y && text.y < y + height);
    expect(inBox?.some((text) => Math.abs(text.x - x) < 0.001)).toBe(true);
  }

  // Forty days is past the 30 days to sign, but only a waiting contract expires. The second finish
  // returns true before it looks at the empty signatures or for an SMS check.
  clock.now = DateAddDay(clock.now, 40);
  expect((await ask(finishPath, filled(contract, ''))).data).toBe(true);
  expect(await named('全年督学计划')).toEqual(signed);
});

it('opens a contract that an earlier build has stored in the database', async () => {
  const { service, named } = start();
  const { contractAfterUrl } = await named('历年真题精讲班');
  const content = Buffer.from('%PDF of an earlier build').toString('base64');
  const name = contractAfterUrl.replace(/.*\//, '');
  service.store.of(signedDocuments).add({ userOpenid: 'qrv100001', name, content });
  const open = async () => (await service.request(contractAfterUrl)).text();
  // The first opening moves the stored Base64 into a file and clears `content`; the second reads
  // that file.
  expect([await open(), await open()]).toEqual(Array(2).fill('%PDF of an earlier build'));
});

it('accepts a right code again until it has allowed one finish', async () => {
  const { ask, named, check } = start();
  const [first, second] = [await named('管综数学基础班'), await named('复试模拟面试')];
  await ask(`GET /system/user/code/sendCode/4/${student}`);
  expect(await check('000000')).toBe(false);
  expect((await ask(finishPath, filled(first))).code).toBe(428);
  // The code itself is spent at the first check. The second passes because its hash matches the
  // stored check, and a wrong code has another hash.
  expect([await check(smsCode), await check(smsCode), await check('000000')]).toEqual([true, true, false]);
  expect((await ask(finishPath, filled(first))).data).toBe(true);
  expect(await check(smsCode)).toBe(false);
  expect((await ask(finishPath, filled(second))).code).toBe(428);
});

// The first three fail before printing, and so does the huge one, whose header gives 2.5 billion
// pixels against a limit of 8 million. The one cut short has a valid header but only 3 of the 45
// bytes that 2 by 5 pixels need, so it fails in the print.
it.each([
  ['missing', ''],
  ['an address', 'https://files.example/signature.png'],
  ['no PNG', `${pngDataPrefix}AAAA`],
  ['cut short', png(2, 5, [0, 0, 0])],
  ['huge', png(50_000, 50_000, [0])],
])('refuses a signature that is %s, and keeps the SMS check for another try', async (_, value) => {
  const { ask, named, passCheck } = start();
  const contract = await named('复试模拟面试');
  await passCheck();
  expect((await ask(finishPath, filled(contract, value))).code).toBe(400);
  // No new code is sent: `sign` removes the check only after the PDF has been made.
  expect((await ask(finishPath, filled(contract))).data).toBe(true);
});

it('prints a signature without its colour profile, which could unpack to any size', () => {
  const fileOf = (picture: string) => Buffer.from(picture.slice(pngDataPrefix.length), 'base64');
  const profiled = fileOf(png(1, 2, rows, Buffer.from('sRGB\0\0 and more')));
  expect(withoutExtras(profiled)).toEqual(fileOf(signature));
});

it('keeps contracts, codes and files from other accounts, staff included', async () => {
  const { service, named, passCheck } = start();
  const contract = await named('管综数学基础班');
  await passCheck();
  const other = askingAs(service, administrator);
  expect((await other(listPath, { userOpenid: 'qrv100001' })).code).toBe(403);
  expect((await other(finishPath, filled(contract))).code).toBe(403);
  expect((await other(checkPath, { phone: student, inputCode: smsCode })).code).toBe(403);
  const elsewhere = contract.contractBeforeUrl.replace(`/${contract.id}/`, '/1/');
  expect((await service.request(elsewhere)).status).toBe(404);
});

it.each([
  ['is refunded', 0, -1, '合同已废弃'],
  ['has waited for 30 days', 30, 0, '合同已过期'],
])('issues one contract for an order, and closes it when it %s', async (_, days, isStatus, msg) => {
  const { service, clock, ask, list, passCheck } = start();
  const { store } = service;
  // The two steps take a `Call`, so the test builds one, afresh each time to carry the clock's
  // current time.
  const around = { store, smsCodes: new SmsCodes(() => {}), passwordFailures: new LoginTries(10, 100) };
  const call = () =>
    new Call({ to: '', path: {}, query: {}, body: {} }, undefined, {
      ...around,
      now: clock.now,
      login: '',
      address: '',
    });
  const order = store.of(orders).find({ userOpenid: 'qrv100001' }) ?? expect.unreachable();

  issueContract(call(), order);
  issueContract(call(), order);
  const issued = await list();
  expect([issued.length, issued[0]?.isStatus]).toEqual([15, 1]);
  expect(store.of(notices).where({ userOpenid: 'qrv100001', type: 9, isRead: 1 })).toHaveLength(1);

  // At exactly 30 days the contract has expired, since `statusOf` compares with `<=`.
  // `withdrawContract` then leaves it alone, so the status is 0 and not -1.
  clock.now = DateAddDay(clock.now, days);
  withdrawContract(call(), order);
  const closed = readContractRecord((await list())[0]);
  await passCheck();
  expect(closed.isStatus).toBe(isStatus);
  expect(await ask(finishPath, filled(closed))).toMatchObject({ code: 410, msg });
});

it('follows a payment and a refund that no other request has made the store notice', async () => {
  const { service, clock, ask, list, passCheck } = start();
  const { buy, askRefund } = buyer(service, student);
  const item = { productId: -3, categoryId: 8, courseId: 156, productPrice: 899, buyCount: 1 };
  const order = await buy({ item, payAmount: 899 });
  const issued = await list();
  expect(issued).toHaveLength(15);

  await askRefund(order);
  clock.now = new Date(clock.now.getTime() + 120_000);
  // The contracts are not listed again, which would take the due refund step. `finish` has to take
  // it itself to find the contract void.
  await passCheck();
  expect(await ask(finishPath, filled(readContractRecord(issued[0])))).toMatchObject({ msg: '合同已废弃' });
});
