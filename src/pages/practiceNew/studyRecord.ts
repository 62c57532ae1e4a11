// What the student has done today, with the fill of each ring.
import { number, type Json } from '@/api/read';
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
  /** In per cent. */
  queRatePro: string;
}

const fillOf = (value: number) => Math.min(1, Math.round(mulPrecision(divPrecision(value, 60), 10)) / 10);

export function studyRecord(day: Json): StudyRecord {
  const [learnTime, queNum, queRate] = [number(day.learnTime), number(day.queNum), number(day.queRate)];
  return {
    learnTime,
    queNum,
    queRate,
    learnTimePro: fillOf(learnTime),
    queNumPro: fillOf(queNum),
    queRatePro: String(Math.round(mulPrecision(queRate, 100))),
  };
}
