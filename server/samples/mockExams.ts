// What the sample student has sat: a mock exam every two weeks, mostly better than the last one, and a past paper.
import { isSubjective, optionLetters } from '@/questions/bank/question';
import { DateAddDay } from '@/utils/dateUtils';
import { recordOf, type Given } from '../exam/mockMarking';
import type { PaperRecord } from '../exam/paperRecords';
import { atTime, durationText, timeText } from '../time';
import { chance } from './chance';
import { papersAround, type Paper, type PaperQuestion } from './papers';

const student = { userOpenid: 'qrv100001', nickName: '林知夏' };

/**
 * The draws are seeded with the ids of question and paper. Whether a question is missed depends on
 * both, but the size of the miss on the question alone, so a question missed in two papers gets
 * the same wrong letter.
 */
function answered(question: PaperQuestion, paper: Paper, skill: number): Given {
  const seconds = Math.round(question.averageTime * (0.6 + 0.8 * chance(question.id, paper.id)));
  if (isSubjective(question)) {
    return { question, letter: '', images: ['/static/sample/answer-sheet.svg'], seconds: 1500 };
  }
  // Gives -1 when the right answer is not a single option letter. With no miss the lookup below
  // then finds nothing and falls back to 'A'.
  const right = optionLetters.findIndex((letter) => letter === question.rightAnswer);
  const missedBy = chance(question.id, paper.id + 1) < skill ? 0 : 1 + Math.floor(4 * chance(question.id, 4));
  // The remainder lets a miss wrap from the last letter to the first.
  const letter = optionLetters[(right + missedBy) % optionLetters.length] ?? 'A';
  return { question, letter, images: [], seconds };
}

/**
 * Each turn is a little faster and better. Turn 0 takes 178 minutes at skill 0.52 with written
 * marks 15 and 18; turn 3 takes 172 minutes and 21 seconds at 0.625 with 18 and 21.
 */
function satMock(paper: Paper, turn: number) {
  const elapsedSeconds = 60 * (178 - 2 * turn) + 7 * turn;
  return recordOf({
    student,
    paper,
    given: paper.questions.map((question) => answered(question, paper, 0.52 + 0.035 * turn)),
    elapsedSeconds,
    at: new Date(paper.starts.getTime() + 1000 * elapsedSeconds),
    written: [15 + turn, 18 + turn],
  });
}

/**
 * No questions are marked here: the figures are fixed and must be kept consistent by hand, such as
 * 21 right of 30 for a rate of 0.7.
 */
function satPastPaper(now: Date): PaperRecord {
  const at = atTime(DateAddDay(now, -86), 11, 30);
  return {
    id: 1,
    userOpenid: student.userOpenid,
    userNickName: student.nickName,
    paperId: 0,
    paperName: '管综逻辑真题自测',
    examType: 1,
    examTag: 2,
    isCorrect: 1,
    overallIsUp: 0,
    paperScore: 42,
    examRank: 0,
    examUserNums: 0,
    userAns: [],
    answerResult: {
      allQueNum: 30,
      objectiveNum: 30,
      subjectiveNum: 0,
      answeredNum: 30,
      rightNum: 21,
      rightRate: 0.7,
      useTime: durationText(58 * 60),
      elapsedSeconds: 58 * 60,
    },
    createTime: timeText(at),
  };
}

export function sampleExams(now: Date): PaperRecord[] {
  // Papers that are not over are dropped before every second one is taken, so the index counts
  // finished mock exams only. The reversal comes last and decides which paper gets turn 0, and
  // with it the lowest skill.
  const mocks = papersAround(now, 11)
    .filter(({ ends, category }) => category === '模考' && ends <= now)
    .filter((_, index) => index % 2 === 0)
    .reverse();
  // The past paper holds id 1, so the mock exams start at 2.
  return [satPastPaper(now), ...mocks.map((paper, turn) => ({ id: turn + 2, ...satMock(paper, turn) }))];
}
