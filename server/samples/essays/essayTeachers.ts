// The 22 teachers whom a student can choose. Only the first two have an account.
import type { Teacher } from '../../exam/essays/essayTeachers';

/**
 * Makes the list of teachers by going through the surnames and taking the other details in turn
 * from shorter lists. The order matters: `accountIds` is matched by position, and the sample jobs
 * pick teachers by their place.
 */
const surnames = '周 顾 沈 秦 孟 江 温 程 夏 黎 乔 纪 任 柳 聂 殷 卓 章 童 倪 尹 贺'.split(' ');

const areas = [
  { tchArea: '北京', regionType: '旱区', tchSchool: '京华财经大学', tchMajor: '会计专硕' },
  { tchArea: '云贵', regionType: '水区', tchSchool: '云岭大学', tchMajor: '审计专硕' },
  { tchArea: '英语二', regionType: '', tchSchool: '江城大学', tchMajor: '工商管理' },
  { tchArea: '上海', regionType: '旱区', tchSchool: '申江财经大学', tchMajor: '图书情报' },
  { tchArea: '396水区', regionType: '', tchSchool: '云岭大学', tchMajor: '金融专硕' },
  { tchArea: '396旱区', regionType: '', tchSchool: '京华财经大学', tchMajor: '应用统计' },
];

const introductions = [
  '批改过八百多篇作文。习惯先看立意和结构，再逐句改表达，每处修改都会写明理由。',
  '擅长帮基础薄弱的同学搭框架。总评里会给出下一篇可以马上练的两三件事。',
  '备考时每周写三篇、改三遍。关注论据是否真的支持论点，不喜欢套话。',
];

/**
 * Later teachers get an id made from their place, such as qrv200012 at index 2.
 */
const accountIds = ['qrv100002', 'qrv100006'];

/**
 * Scores come from remainders and so stay in a narrow range: `profIndex` runs from 4.8 down to
 * 4.4. Areas that start with 396 count down from 132 instead of 176.
 */
export const sampleTeachers = (): Teacher[] =>
  surnames.flatMap((surname, index) => {
    const area = areas[index % areas.length];
    if (!area) return [];
    return {
      id: index + 1,
      tchName: `${surname}老师`,
      tchOpenid: accountIds[index] ?? `qrv2000${10 + index}`,
      ...area,
      bachelorMajor: ['财务管理', '汉语言文学', '英语', '经济学'][index % 4] ?? '',
      writingInfo: 'Quorvi写作系统班',
      tchIntro: introductions[index % introductions.length] ?? '',
      profIndex: (48 - (index % 5)) / 10,
      resIndex: (46 - (index % 7)) / 10,
      gzScore: (area.tchArea.startsWith('396') ? 132 : 176) - (index % 9),
      enlScore: 88 - (index % 8),
      avatar: `/static/sample/teacher-${(index % 6) + 1}.svg`,
      ifLimit: 0,
      correctAuth: 1,
      passedNum: 0,
      rejectedNum: 0,
    };
  });
