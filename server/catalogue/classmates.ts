// The invented students who fill the rankings. They have no accounts, and their figures are calculated from the date.
import { chance } from '../chance';

export const classmateNames = [
  '早起背书的小鹿',
  '上岸选手阿泽',
  '北区图书馆常客',
  '周三不摸鱼',
  '沈嘉禾',
  '逻辑满分预定',
  '小满',
  '会计人阿宁',
  '顾屿',
  '一杯冰美式',
  '十二月见',
  '江晚舟',
  '数学别再爱我',
  '考研搭子小葵',
  '程予安',
  '南风过境',
  '每天进步一点点',
  '阿树',
  '夏至未至',
  '错题本第三册',
  '纪星河',
  '今天也要加油鸭',
];

export interface Studied {
  userOpenid: string;
  nickName: string;
  /** The study time in minutes. */
  learnTime: number;
  queNum: number;
}

function questionsOn(day: string, student: number): number {
  const date = Number(day.replaceAll('-', ''));
  const zeal = 3 + 45 * chance(student) ** 3;
  const rests = chance(date, student) < 0.15;
  return rests ? 0 : Math.round(zeal * (0.5 + chance(date + 1, student)));
}

export const classmatesOn = (days: string[]): Studied[] =>
  classmateNames.map((nickName, student) => {
    const queNum = days.reduce((total, day) => total + questionsOn(day, student), 0);
    const learnTime = Math.round(queNum * (1 + chance(student, 1)));
    return { userOpenid: `classmate-${student + 1}`, nickName, learnTime, queNum };
  });
