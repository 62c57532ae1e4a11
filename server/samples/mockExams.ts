// The mock exams that the sample student has sat, one every two weeks, and a past paper.
import { DateAddDay } from '@/utils/dateUtils';
import type { PaperRecord } from '../exam/paperRecords';
import { timeText } from '../time';

const scores = [118, 127, 124, 136, 141, 149];
const participants = 1280;

function sat(daysAgo: number, now: Date, minutes: number, rightNum: number, allQueNum: number) {
  const end = DateAddDay(now, -daysAgo);
  end.setHours(11, 30, 0);
  const answerResult = {
    allQueNum,
    rightNum,
    rightRate: rightNum / allQueNum,
    useTime: `${minutes}分00秒`,
    elapsedSeconds: minutes * 60,
  };
  return { userOpenid: 'qrv100001', createTime: timeText(end), answerResult };
}

export const sampleExams = (now: Date): PaperRecord[] => [
  {
    ...sat(86, now, 58, 21, 30),
    id: 1,
    paperName: '管综逻辑真题自测',
    examType: 1,
    isCorrect: 1,
    paperScore: 42,
    examRank: 0,
    examUserNums: 0,
  },
  ...scores.map((paperScore, index) => ({
    ...sat(6 + 14 * (scores.length - 1 - index), now, 178 - 2 * index, Math.round(paperScore / 3.6), 55),
    id: index + 2,
    paperName: `管综全真模考第${index + 1}场`,
    examType: 3,
    isCorrect: 1,
    paperScore,
    examRank: Math.round(participants * (1.1 - paperScore / 170)),
    examUserNums: participants,
  })),
];
