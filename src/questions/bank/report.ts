// The result of a finished practice, as the report panel shows it.
import { list, number, record, text, type Json } from '@/api/read';

interface SectionResult {
  section: string;
  allQueNum: number;
  rightNum: number;
  /** A percentage with one decimal, without its sign: "66.7". */
  rightRate: string;
}

export interface PracticeReportData {
  rightNum: number;
  allQueNum: number;
  /** When present, the total of the score line. */
  objectiveNum?: number;
  subjectiveNum?: number;
  wrongNum?: number;
  /** From 0 to 1. */
  rightRate: number;
  /** "3分05秒" or "03:05", shown as it is. */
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
