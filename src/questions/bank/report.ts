// The result of a finished practice, which the report shows.
import { list, number, record, text, type Json } from '@/api/read';

interface SectionResult {
  section: string;
  allQueNum: number;
  rightNum: number;
  /** A percentage with one decimal and without its sign, such as "66.7". */
  rightRate: string;
}

export interface PracticeReportData {
  rightNum: number;
  allQueNum: number;
  /** If present, this is the total that the score line shows. */
  objectiveNum?: number;
  subjectiveNum?: number;
  wrongNum?: number;
  /** A fraction from 0 to 1. */
  rightRate: number;
  /** A formatted duration, such as "3分05秒" or "03:05". */
  useTime: string;
  elapsedSeconds?: number;
  sectionList: SectionResult[];
}

const readSection = (value: unknown): SectionResult => {
  const { section, allQueNum, rightNum, rightRate } = record(value);
  return {
    section: text(section),
    allQueNum: number(allQueNum),
    rightNum: number(rightNum),
    rightRate: text(rightRate),
  };
};

const sometimesThere = ['objectiveNum', 'subjectiveNum', 'wrongNum', 'elapsedSeconds'] as const;

export function readReport(report: Json): PracticeReportData {
  const there = sometimesThere.filter((name) => (report[name] ?? null) !== null);
  return {
    ...Object.fromEntries(there.map((name) => [name, number(report[name])])),
    rightNum: number(report.rightNum),
    allQueNum: number(report.allQueNum),
    rightRate: number(report.rightRate),
    useTime: text(report.useTime),
    sectionList: list(report.sectionList).map(readSection),
  };
}
