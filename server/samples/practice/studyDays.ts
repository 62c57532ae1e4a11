// The sums of what the samples have studied on each day, made from their answers and day plans.
import { formatTime2 } from '@/utils/dateUtils';
import { grouped, sum } from '@/utils/lists';
import type { AnswerCount } from '../../exam/study/answerCounts';
import { answers } from '../../exam/study/studyData';
import type { StudyDay } from '../../exam/study/studyTime';
import { dayPlans } from '../../plan/supervisor/plans';
import type { RecordStore } from '../../records';

/**
 * What a record needs to be summed by day. Answers and finished tasks both fit it, so one grouping
 * serves the two exports below.
 */
interface OfDay {
  userOpenid: string;
  day: string;
}

/**
 * Student and day together form the key, so two students on the same day stay apart. The callers
 * read the owner and the day from the first record of a group, which relies on no group being
 * empty.
 */
const byDay = <Studied extends OfDay>(studied: Studied[]) =>
  grouped(studied, ({ userOpenid, day }) => `${userOpenid} ${day}`).map(([, those]) => those);

/** The lessons, notes and reviews. The other tasks of the sample plans were finished with a practice. */
const planned = (now: Date, store: RecordStore) =>
  store
    .of(dayPlans)
    .where()
    .flatMap(({ userOpenid, tasks }) =>
      tasks.flatMap(({ result }) =>
        result && !result.doqueRecordId && result.day < formatTime2(now)
          ? { userOpenid, day: result.day, seconds: Math.round(60 * result.useTime) }
          : [],
      ),
    );

/**
 * Answers bring their own seconds, and tasks add theirs only when no practice record is linked, so
 * no time counts twice. Answers of 600 seconds and a 30-minute lesson give 2400.
 */
export const sampleStudyDays = (now: Date, store: RecordStore): StudyDay[] =>
  byDay<OfDay & { seconds: number }>([...store.of(answers).where(), ...planned(now, store)]).map(
    (those, index) => ({
      id: index + 1,
      userOpenid: those[0].userOpenid,
      day: those[0].day,
      periods: [],
      seconds: sum(those.map(({ seconds }) => seconds)),
    }),
  );

/**
 * Splits each student's day again by bank. Answers of true, false and undefined give queNum 3,
 * judged 2 and right 1.
 */
export const sampleAnswerCounts = (_: Date, store: RecordStore): AnswerCount[] =>
  byDay(store.of(answers).where())
    .flatMap((those) => grouped(those, ({ bank }) => bank))
    .map(([bank, those], index) => ({
      id: index + 1,
      userOpenid: those[0].userOpenid,
      day: those[0].day,
      bank,
      queNum: those.length,
      judged: those.filter(({ right }) => right !== undefined).length,
      right: those.filter(({ right }) => right).length,
    }));
