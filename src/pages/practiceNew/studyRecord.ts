// What the student has done today, with the fill of each ring.
import { finite, number, type Json } from '@/api/read';
import { divPrecision, mulPrecision } from '@/utils/decimalUtils';

export interface StudyRecord {
  /** In minutes. */
  learnTime: number;
  queNum: number;
  /** 0 to 1. */
  queRate: number;
  /** The rings are full at an hour and at 60 questions. */
  learnTimePro: number;
  queNumPro: number;
  /** In per cent; unknown on a day of written answers only. */
  queRatePro: string | undefined;
}

const fillOf = (value: number) => Math.min(1, Math.round(mulPrecision(divPrecision(value, 60), 10)) / 10);

export function studyRecord(day: Json): StudyRecord {
  const [learnTime, queNum, queRate] = [number(day.learnTime), number(day.queNum), number(day.queRate)];
  const isUnjudged = queNum > 0 && finite(day.queRate) === undefined;
  return {
    learnTime,
    queNum,
    queRate,
    learnTimePro: fillOf(learnTime),
    queNumPro: fillOf(queNum),
    queRatePro: isUnjudged ? undefined : String(Math.round(mulPrecision(queRate, 100))),
  };
}
