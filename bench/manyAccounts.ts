// Fills a new service with 2,000 students, their 470,000 answers and 6,000 messages to one tutor. The first sample
// student has studied hard on every day of two years, and has 70,000 answers. All of these records are copies of the
// samples.
import { accounts, isStaff } from '../server/accounts';
import { answerMessages, answerSessions } from '../server/exam/answering/answerChats';
import { papersAround } from '../server/catalogue/exams/papers';
import { paperRecords, type PaperRecord } from '../server/exam/papers/paperRecords';
import { answers, practices } from '../server/exam/study/studyData';
import { dayPlans } from '../server/plan/supervisor/plans';
import { userPlans } from '../server/plan/userPlans';
import type { Kind, RecordStore, Stored } from '../server/records';
import { UNREAD } from '../src/features/chat/conversations';
import { DateAddDay, formatTime1, formatTime2 } from '../src/utils/dateUtils';

interface NewService {
  store: RecordStore;
  now: Date;
}

const hardWorker = 'qrv100001';
const twoYears = 730;
const answersADay = 96;
const answersAPractice = 12;

const students = 2000;
const answersEach = 200;
const openidOf = (index: number) => `student-${index % students}`;
export const phoneOf = (index: number) => String(13_900_000_000 + index);

/**
 * Creates a kind of record with its samples and with changed copies of some of them. All are stored as samples, because
 * SQLite then makes the indexes last, which is ten times as fast. Returns the number of samples, which is the last id
 * before the copies.
 */
function createWithCopies<T extends Stored>(
  { store, now }: NewService,
  which: Kind<T>,
  isCopied: (sample: T) => boolean,
  count: number,
  change: (index: number) => Partial<T>,
): number {
  const samples = which.samples(now, store);
  const copied = samples.filter(isCopied);
  const copies = Array.from({ length: Math.ceil(count / copied.length) }, () => copied)
    .flat()
    .slice(0, count)
    .map((sample, index) => ({ ...sample, ...change(index), id: samples.length + index + 1 }));
  store.of({ ...which, samples: () => [...samples, ...copies] });
  return samples.length;
}

const isHardWorkers = ({ userOpenid }: { userOpenid: string }) => userOpenid === hardWorker;

function createAnswers(service: NewService): void {
  const dayOf = (daysAgo: number) => formatTime2(DateAddDay(service.now, -daysAgo));
  const ofHardWorker = twoYears * answersADay;
  const dayOfHardWorkers = (answer: number) => dayOf(twoYears - Math.floor(answer / answersADay));

  const lastSample = createWithCopies(
    service,
    practices,
    isHardWorkers,
    ofHardWorker / answersAPractice,
    (index) => ({
      sessionId: `practice-${index}`,
      createTime: `${dayOfHardWorkers(index * answersAPractice)} 20:00:00`,
    }),
  );
  createWithCopies(service, answers, isHardWorkers, ofHardWorker + answersEach * students, (index) => {
    if (index < ofHardWorker)
      return {
        practice: lastSample + 1 + Math.floor(index / answersAPractice),
        day: dayOfHardWorkers(index),
        arrivedOn: dayOfHardWorkers(index),
      };
    // The other students answer ten questions on every second day.
    const sitting = Math.floor((index - ofHardWorker) / students / 10);
    const day = dayOf(2 * sitting + (index % 2));
    return { userOpenid: openidOf(index), practice: undefined, day, arrivedOn: day };
  });
}

/** The plans of the hard worker's two years, and those of everybody for the last three days. */
function createPlans(service: NewService): void {
  const { now } = service;
  const isPlanned = ({ stuOpenid }: { stuOpenid: string }) => stuOpenid === hardWorker;
  createWithCopies(service, userPlans, isPlanned, twoYears + 3 * students, (index) => {
    const isOfHardWorker = index < twoYears;
    const daysAgo = isOfHardWorker ? twoYears - index : Math.floor((index - twoYears) / students);
    return {
      stuOpenid: isOfHardWorker ? hardWorker : openidOf(index),
      planDate: formatTime1(DateAddDay(now, -daysAgo)),
    };
  });
  const days = Array.from({ length: twoYears }, (_, index) => formatTime2(DateAddDay(now, index - twoYears)));
  createWithCopies(service, dayPlans, isHardWorkers, twoYears, (index) => ({ day: days[index] }));
}

function createConversations(service: NewService): void {
  const isAsked = ({ fromOpenid, sessionIds }: { fromOpenid: string; sessionIds: string }) =>
    fromOpenid === hardWorker && sessionIds === 'answer-1';
  const sides = (index: number) => ({
    sessionIds: `with-${openidOf(index)}`,
    fromOpenid: openidOf(index),
  });
  createWithCopies(service, answerSessions, isAsked, students, sides);
  createWithCopies(service, answerMessages, isAsked, 3 * students, (index) => ({
    ...sides(index),
    isRead: UNREAD,
  }));
}

/** How many students have sat the mock exam that is running. */
export const sitters = 1000;

function createExam(service: NewService): void {
  const paper = papersAround(service.now, 0).find(
    ({ category, starts }) => category === '模考' && starts <= service.now,
  );
  const isMock = (sat: PaperRecord) => isHardWorkers(sat) && sat.examType === 3;
  createWithCopies(service, paperRecords, isMock, sitters, (index) => ({
    userOpenid: openidOf(index),
    paperId: paper?.id,
    selectScore: index % 136,
  }));
}

export function fillWithManyAccounts(store: RecordStore, now: Date): void {
  const service = { store, now };
  store.transaction(() => {
    createWithCopies(
      service,
      accounts,
      (account) => !isStaff(account),
      students,
      (index) => ({ userOpenid: openidOf(index), phonenumber: phoneOf(index) }),
    );
    createAnswers(service);
    createPlans(service);
    createConversations(service);
    createExam(service);
    // Some samples, such as those of the error books, are made from the records above.
    store.all();
  });
}
