// The public configuration records, by their id.
import type { Json } from '@/api/read';
import { builtInSteps } from '@/features/wishes/interviewSteps';
import { placementTest } from './supervisor/placementTest';

/**
 * `imgUrl` is the bare name of a picture: 'banner-plan' becomes '/static/sample/banner-plan.svg'.
 * Without a `courseId` the field is still there, as an empty text.
 */
const banner = (
  imgUrl: string,
  name: string,
  goType: string,
  path: string,
  courseId: number | string = '',
) => ({
  imgUrl: `/static/sample/${imgUrl}.svg`,
  name,
  goType,
  path,
  ghId: '',
  courseId,
});

/**
 * Each entry fills either `path` or `courseId` and leaves the other empty. `lunbo` is a list, but
 * `advertisingSpace` is a single record.
 */
const home = {
  lunbo: [
    banner('banner-plan', '管综全程系统班', 'coursePackage', '', 155),
    banner('banner-mock', '全真模考', 'appNoToken', '/pages/examList/examList'),
    banner('banner-free', '备考第一课，免费听', 'appCourse', '', 101),
    banner('banner-shop', '备考商城', 'appNoToken', '/pages/shopList/shopList'),
    banner('banner-wish', '考研心愿墙', 'appNoToken', '/pages/interactiveAreaUGC/interactiveAreaUGC'),
    banner('banner-intro', '课程介绍', 'appNoToken', '/pages/courseIntro/courseIntro'),
    banner('banner-math', '数学助手', 'appNoToken', '/pages/mathGpt/mathAiInfro'),
  ],
  advertisingSpace: banner('space-service', '学习顾问', 'kefu', '#'),
};

/**
 * The week ranges follow one another without a gap, so moving the end of one stage also moves the
 * start of the next.
 */
export const annualPlan = {
  courseMulId: 155,
  goalList: [
    {
      stage: 'A',
      timeRange: '第1—4周',
      goal: '打牢基础：数学过完全部考点，逻辑掌握形式推理。\n每天听课、练习，每周一次小测。',
    },
    {
      stage: 'B',
      timeRange: '第5—8周',
      goal: '专题强化：按题型突破薄弱考点，错题当周清零。\n每周一次复盘，写作每周一篇。',
    },
    {
      stage: 'C',
      timeRange: '第9—12周',
      goal: '真题训练：限时完成近十年真题，稳定做题顺序。\n每周一套整卷，当天复盘。',
    },
    {
      stage: 'D',
      timeRange: '第13周起',
      goal: '冲刺模考：查漏补缺，背熟公式与写作框架。\n调整作息，保持手感。',
    },
  ],
};

/**
 * Empty `options` mean that there is nothing to choose from, as with a name.
 */
const questionnaire = [
  { question: '先认识一下，怎么称呼你？', options: [] },
  {
    question: '你希望的学习强度是？',
    options: ['每日学习 3-5 h', '每日学习 5-7 h', '每日学习 7-9 h'],
  },
];

/**
 * These objects are built once, when the module loads, so a change to one would show in later
 * reads. Id 13 gives an empty record, while an id that is not listed gives undefined.
 */
export const publicConfigurations: Record<number, Json | Json[]> = {
  10: home,
  11: annualPlan,
  12: placementTest,
  13: {},
  14: { stepList: builtInSteps },
  15: questionnaire,
};
