/*
 * Checks the chart options as plain objects, without drawing anything. The rows come from two
 * small factories, and each test overrides only the figures that it is about. `toMatchObject`
 * ignores the fields that a test doesn't list, but a listed array must have the same length, so a
 * series too many fails as well.
 */
import { describe, expect, it } from 'vitest';
import {
  masteryPieHeight,
  radarRows,
  studyChartGroups,
  studyDailyOption,
  studyExamOption,
  studyMasteryPieOption,
  studyModuleOption,
  studyRadarOption,
} from './studyCharts';
import type { StudyRow } from './studyOverview';

/**
 * The defaults describe a chapter that the student never practised: the own rate is unknown, while
 * the average of 60 is known. The radar tests depend on this difference.
 */
const row = (chapter: string, figures: Partial<StudyRow> = {}): StudyRow => ({
  key: chapter,
  subject: '数学',
  chapter,
  practiced: 0,
  totalQuestions: 0,
  mastered: 0,
  pending: 0,
  unpracticed: 0,
  totalPoints: 0,
  rightRate: null,
  averageRate: 60,
  ...figures,
});
const rows = (count: number) => Array.from({ length: count }, (_, index) => row(`第${index + 1}章`));

// With 13 chapters there are ceil(13 / 6) = 3 groups, which start at floor(0), floor(13 / 3) = 4
// and floor(26 / 3) = 8, hence the sizes 4, 4 and 5.
it.each([
  [0, []],
  [6, [6]],
  [7, [3, 4]],
  [13, [4, 4, 5]],
  [32, [5, 5, 6, 5, 5, 6]],
])('%d chapters make groups of %j', (count, sizes) =>
  expect(studyChartGroups(rows(count)).map(({ length }) => length)).toEqual(sizes),
);

describe('the recent days', () => {
  // The five amounts all differ, so a bar that reads the wrong field is noticed. The last day is
  // called "今日" because of its position, whatever its date is.
  const day = { date: '2024-05-07', math: 1, logic: 2, objective: 3, subjective: 4, count: 5 };
  const report = { daily: [day, { ...day, date: '2024-05-08' }] };

  it.each([
    [
      '考研初试',
      '全科',
      [
        ['数学', '#187DFF', [1, 1]],
        ['逻辑', '#FFBB00', [2, 2]],
      ],
    ],
    ['考研初试', '逻辑', [['做题量', '#FFBB00', [5, 5]]]],
    [
      '考研复试',
      '审计',
      [
        ['客观题', '#187DFF', [3, 3]],
        ['主观题', '#FFBB00', [4, 4]],
      ],
    ],
    ['税务师', '全科', [['做题量', '#187DFF', [5, 5]]]],
  ] as const)('of %s, %s', (classify, subject, bars) =>
    expect(studyDailyOption(report, classify, subject)).toMatchObject({
      xAxis: { data: ['05.07', '今日'] },
      series: bars.map(([name, color, data]) => ({ name, data, itemStyle: { color } })),
    }),
  );

  it('can be heard', () =>
    expect(studyDailyOption(report, '考研初试', '全科').aria?.label?.description).toBe(
      '05.07：数学1题，逻辑2题；今日：数学1题，逻辑2题',
    ));
});

describe('the chapters', () => {
  // The name has four characters. Up to four columns leave it whole, five allow three characters
  // in a line, and six or more allow two. From seven columns on, a window shows the columns 0 to
  // 5.
  it.each([
    [4, '数据分析', false],
    [5, '数据分\n析', false],
    [6, '数据\n分析', false],
    [7, '数据\n分析', true],
  ])('%d of them have labels like %j, and more than fits: %s', (count, name, isWide) => {
    const option = studyModuleOption(
      rows(count).map(() => row('数据分析')),
      '数学',
    );
    expect(option).toMatchObject({
      xAxis: { data: rows(count).map(() => name) },
      dataZoom: isWide ? [{ startValue: 0, endValue: 5, preventDefaultMouseMove: false }] : [],
    });
  });

  // Three questions done out of two would leave -1, which is raised to 0. The second name has
  // seven characters, so it is broken after every three even though there are only two columns.
  it('break long names, and show what is left to do', () =>
    expect(
      studyModuleOption(
        [row('数据分析', { practiced: 3, totalQuestions: 2 }), row('假设解释与评价')],
        '数学',
      ),
    ).toMatchObject({
      xAxis: { data: ['数据分析', '假设解\n释与评\n价'] },
      series: [{ data: [3, 0] }, { data: [0, 0] }, { data: [null, null], connectNulls: true }],
    }));
});

// One known rate is enough to draw the student's own shape, but the average needs a rate in every
// chapter.
it.each([
  ['both', [row('数列', { rightRate: 50 }), row('几何')], ['我的数据', '考生平均']],
  ['nothing of the student before the first answer', rows(3), ['考生平均']],
  [
    'no average that is not whole',
    [row('数列', { rightRate: 50 }), row('几何', { averageRate: null })],
    ['我的数据'],
  ],
])('the radar shows %s', (_, chapters, names) =>
  expect(studyRadarOption(chapters, '数学')).toMatchObject({
    series: [{ data: names.map((name) => ({ name })) }],
  }),
);

// The fourth pie starts the second line: its centre is at 132 + 85 = 217 px, and at 100 × 0.5 / 3
// = 16.66…% of the width, which is why only the first digits are compared.
it.each([
  [1, 132, [['50%', 85]]],
  [
    2,
    132,
    [
      ['25%', 85],
      ['75%', 85],
    ],
  ],
  [4, 264, [{}, ['50%', 85], {}, [expect.stringMatching(/^16\.6/), 217]]],
])('%d pies are %d px high, three in a line', (count, height, centres) => {
  expect(masteryPieHeight(rows(count))).toBe(height);
  expect(studyMasteryPieOption(rows(count), '数学')).toMatchObject({
    series: centres.map((center) => ({ center })),
  });
});

it('the radar leaves out what was never practised, but not a rate of 0', () => {
  const rated = (rightRate: number | null) => ({ ...row(`${rightRate}`), rightRate });
  expect(radarRows([80, null, 0].map(rated))).toEqual([80, 0].map(rated));
});

it('pies have room for long names', () =>
  expect(studyMasteryPieOption([row('一二三四五六七八九十甲乙丙')], '数学')).toMatchObject({
    title: [{ text: '一二三四五六\n七八九十甲乙\n丙' }],
  }));

it('an exam without a name or a result still has its place', () =>
  expect(studyExamOption({ trend: [{ title: '', score: null, percentile: 40 }] })).toMatchObject({
    xAxis: { data: ['未命名试卷'] },
    series: [{ data: [null] }, { data: [40] }],
    aria: { label: { description: '未命名试卷：—分，击败40%的学员' } },
  }));

// The window starts at 16 - 6 = 10, so the exams must come in order, the oldest first.
it('the trend shows the six latest exams first', () => {
  const trend = Array.from({ length: 16 }, (_, exam) => ({
    title: `第${exam}场`,
    score: 150,
    percentile: 40,
  }));
  expect(studyExamOption({ trend })).toMatchObject({ dataZoom: [{ startValue: 10, endValue: 15 }] });
});
