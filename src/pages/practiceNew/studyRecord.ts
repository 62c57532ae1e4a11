// Calculates today's figures for the practice tab and how far each ring is filled.
import { finite, number, type Json } from '@/api/read';
import { divPrecision, mulPrecision } from '@/utils/decimalUtils';

export interface StudyRecord {
  /** The study time in minutes. */
  learnTime: number;
  queNum: number;
  /** The share of right answers, from 0 to 1. */
  queRate: number;
  /** How far the rings are filled, from 0 to 1. They are full at 60 minutes and at 60 questions. */
  learnTimePro: number;
  queNumPro: number;
  /** The accuracy in percent. It is undefined if only written questions were answered. */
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
