// Builds the charts of the study data page. Each chart also has a description for screen readers.
import { fadingLine } from '@/components/charts/fadingLine';
import { chartColours, chartTextSize } from '@/components/charts/look';
import type { BarSeriesOption, ChartOption, LineSeriesOption } from '@/components/charts/option';
import { studyDate, studyRateText } from './studyFigures';
import type { StudyDay, StudyExam, StudyOverview, StudyRow } from './studyOverview';
import { allSubjects, type StudyClassify } from './studySubjects';

/** Blue and yellow are the colours of compared values. Grey means "not done yet". */
export const STUDY_COLORS = {
  blue: chartColours.blue,
  yellow: chartColours.yellow,
  gray: chartColours.grid,
  text: chartColours.paleText,
} as const;
const { blue, yellow, gray } = STUDY_COLORS;

/** Returns the subject's own colour and the other one. */
export const subjectColors = (subject: string): readonly [string, string] =>
  subject === '逻辑' ? [yellow, blue] : [blue, yellow];

/** How many chapters or exams fit side by side. */
const mostAtOnce = 6;

/** Splits a long list of chapters into groups of at most six, whose sizes differ as little as possible. */
export function studyChartGroups<Row>(rows: Row[]): Row[][] {
  const count = Math.ceil(rows.length / mostAtOnce);
  const start = (group: number) => Math.floor((group * rows.length) / count);
  return Array.from({ length: count }, (_, group) => rows.slice(start(group), start(group + 1)));
}

/** Shows at most six of the chart's columns, from `first` on. The student can swipe to the others, and scroll the page. */
const sixAtATime = (count: number, first = 0): ChartOption['dataZoom'] =>
  count <= mostAtOnce
    ? []
    : [
        {
          type: 'inside',
          startValue: first,
          endValue: first + mostAtOnce - 1,
          zoomLock: true,
          filterMode: 'none',
          zoomOnMouseWheel: false,
          moveOnMouseWheel: false,
          preventDefaultMouseMove: false,
        },
      ];

/** Breaks a text after the given number of characters, but never before a comma. */
const inLines = (text: string, length: number): string =>
  (text.match(new RegExp(`.{1,${length}}[、，]?`, 'gsu')) ?? []).join('\n');

const spoken = (lines: string[]): ChartOption['aria'] => ({ label: { description: lines.join('；') } });

const label = { color: STUDY_COLORS.text, fontSize: chartTextSize };

const axisChart = {
  animation: false,
  textStyle: label,
  tooltip: { trigger: 'axis', confine: true },
  // The margins include the labels and the names of the axes.
  grid: { left: 0, right: 0, top: 32, bottom: 0, outerBoundsMode: 'same' },
} satisfies ChartOption;

const categories = { type: 'category', axisTick: { show: false }, axisLabel: label } as const;

const amounts = {
  type: 'value',
  min: 0,
  minInterval: 1,
  axisLine: { show: false },
  axisTick: { show: false },
  axisLabel: label,
  splitLine: { lineStyle: { type: 'dashed' } },
} as const;

const rates = {
  ...amounts,
  max: 100,
  axisLabel: { ...label, formatter: '{value}%' },
  splitLine: { show: false },
} as const;

/** Formats a rate in the chart's tooltip as on the rest of the page. */
const asRate = { valueFormatter: studyRateText };

const bar = (name: string, color: string, data: number[]): BarSeriesOption => ({
  type: 'bar',
  name,
  data,
  barMaxWidth: 16,
  itemStyle: { color, borderRadius: [4, 4, 0, 0] },
});

const line = (name: string, color: string, data: (number | null)[]): LineSeriesOption => ({
  type: 'line',
  name,
  data,
  symbol: 'circle',
  symbolSize: 6,
  itemStyle: { color },
  lineStyle: { color },
});

/** Returns the bars of each day: their names, their colours and their values. */
function dailyBars(classify: StudyClassify, subject: string): [string, string, (day: StudyDay) => number][] {
  if (classify === '考研初试' && subject === allSubjects) {
    return [
      ['数学', blue, ({ math }) => math],
      ['逻辑', yellow, ({ logic }) => logic],
    ];
  }
  if (classify === '考研复试') {
    return [
      ['客观题', blue, ({ objective }) => objective],
      ['主观题', yellow, ({ subjective }) => subjective],
    ];
  }
  return [['做题量', subjectColors(subject)[0], ({ count }) => count]];
}

export function studyDailyOption(
  { daily }: Pick<StudyOverview, 'daily'>,
  classify: StudyClassify,
  subject: string,
): ChartOption {
  const bars = dailyBars(classify, subject);
  const days = daily.map(({ date }, index) => (index === daily.length - 1 ? '今日' : studyDate(date)));
  const counts = (day: StudyDay) => bars.map(([name, , count]) => `${name}${count(day)}题`).join('，');
  return {
    ...axisChart,
    aria: spoken(daily.map((day, index) => `${days[index]}：${counts(day)}`)),
    legend: { top: 0, right: 0, textStyle: label },
    xAxis: { ...categories, data: days },
    yAxis: amounts,
    series: bars.map(([name, color, count]) => bar(name, color, daily.map(count))),
  };
}

const glowingLine = (name: string, color: string, data: (number | null)[]): LineSeriesOption => ({
  ...fadingLine(name, color, data),
  lineStyle: { color, width: 2, shadowColor: `${color}66`, shadowBlur: 8, shadowOffsetY: 4 },
});

export function studyExamOption({ trend }: Pick<StudyExam, 'trend'>): ChartOption {
  const exams = trend.map((exam) => ({ ...exam, title: exam.title || '未命名试卷' }));
  // On the smallest phone, the plot is 240 px wide.
  const labelWidth = Math.min(76, Math.floor(240 / Math.min(mostAtOnce, trend.length)));
  return {
    ...axisChart,
    aria: spoken(
      exams.map(
        ({ title, score, percentile }) =>
          `${title}：${score ?? '—'}分，击败${studyRateText(percentile)}的学员`,
      ),
    ),
    legend: { top: 0, left: 0, textStyle: label },
    xAxis: {
      ...categories,
      data: exams.map(({ title }) => title),
      axisLabel: { ...label, interval: 0, width: labelWidth, overflow: 'break', lineHeight: 15 },
    },
    yAxis: [
      { ...amounts, name: '分', alignTicks: true },
      { ...rates, name: '%' },
    ],
    dataZoom: sixAtATime(trend.length, trend.length - mostAtOnce),
    series: [
      glowingLine(
        '我的分数',
        chartColours.blue,
        exams.map(({ score }) => score),
      ),
      {
        ...glowingLine(
          '击败学员百分比',
          chartColours.orange,
          exams.map(({ percentile }) => percentile),
        ),
        yAxisIndex: 1,
        tooltip: asRate,
      },
    ],
  };
}

/** The more names stand side by side, the shorter their lines are. On a narrow phone, each of six names has 36 px. */
function axisName(chapter: string, count: number): string {
  if (count > 5) return inLines(chapter, 2);
  return count === 5 || chapter.length > 4 ? inLines(chapter, 3) : chapter;
}

export function studyModuleOption(rows: StudyRow[], subject: string): ChartOption {
  const [color, other] = subjectColors(subject);
  const left = ({ totalQuestions, practiced }: StudyRow) => Math.max(0, totalQuestions - practiced);
  return {
    ...axisChart,
    aria: spoken(
      rows.map(
        (row) =>
          `${row.chapter}：已做${row.practiced}题，未做${left(row)}题，正确率${studyRateText(row.rightRate)}`,
      ),
    ),
    legend: { top: 0, textStyle: label },
    xAxis: {
      ...categories,
      data: rows.map(({ chapter }) => axisName(chapter, rows.length)),
      axisLabel: {
        ...label,
        interval: 0,
        lineHeight: 14,
      },
      // The heading of the tooltip shows the name without its line breaks.
      axisPointer: { label: { formatter: ({ value }) => String(value).replaceAll('\n', '') } },
    },
    yAxis: [
      { ...amounts, name: '题数', alignTicks: true },
      { ...rates, name: '正确率' },
    ],
    dataZoom: sixAtATime(rows.length),
    series: [
      {
        ...bar(
          '已做题',
          color,
          rows.map(({ practiced }) => practiced),
        ),
        stack: '题数',
      },
      { ...bar('未做题', gray, rows.map(left)), stack: '题数' },
      {
        ...line(
          '正确率',
          other,
          rows.map(({ rightRate }) => rightRate),
        ),
        yAxisIndex: 1,
        connectNulls: true,
        tooltip: asRate,
      },
    ],
  };
}

/**
 * In a radar chart, an unknown rate would look like 0 %. Chapters without a rate are therefore left out, unless no
 * chapter has one.
 */
export function radarRows(rows: StudyRow[]): StudyRow[] {
  const practised = rows.filter(({ rightRate }) => rightRate !== null);
  return practised.length > 0 ? practised : rows;
}

export function studyRadarOption(rows: StudyRow[], subject: string): ChartOption {
  const [color] = subjectColors(subject);
  const own = {
    name: '我的数据',
    value: rows.map(({ rightRate }) => rightRate),
    itemStyle: { color },
    lineStyle: { color },
    areaStyle: { color, opacity: 0.09 },
  };
  const average = {
    name: '考生平均',
    value: rows.map(({ averageRate }) => averageRate),
    itemStyle: { color: chartColours.grey },
    lineStyle: { color: chartColours.grey, type: 'dashed' as const },
  };
  return {
    animation: false,
    aria: spoken(
      rows.map(
        ({ chapter, rightRate, averageRate }) =>
          `${chapter}：我的正确率${studyRateText(rightRate)}，考生平均${studyRateText(averageRate)}`,
      ),
    ),
    legend: { top: 0, right: 0, textStyle: label },
    tooltip: { confine: true, ...asRate },
    radar: {
      center: ['50%', '55%'],
      radius: '55%',
      indicator: rows.map(({ chapter }) => ({ name: chapter, max: 100 })),
      axisName: { formatter: (chapter = '') => inLines(chapter, 5) },
      axisLabel: { show: false },
      splitArea: { show: false },
    },
    series: [
      {
        type: 'radar',
        data: [
          ...(rows.some(({ rightRate }) => rightRate !== null) ? [own] : []),
          ...(rows.every(({ averageRate }) => averageRate !== null) ? [average] : []),
        ],
      },
    ],
  };
}

/** The height in px of one row of pie charts. */
const pieLine = 132;

export const masteryPieHeight = (rows: StudyRow[]): number => pieLine * Math.ceil(rows.length / 3);

export function studyMasteryPieOption(rows: StudyRow[], subject: string): ChartOption {
  const [color, other] = subjectColors(subject);
  const columns = Math.min(3, Math.max(1, rows.length));
  const place = (index: number) => ({
    x: `${(100 * ((index % columns) + 0.5)) / columns}%`,
    y: pieLine * Math.floor(index / columns),
  });
  return {
    animation: false,
    aria: spoken(
      rows.map(
        ({ chapter, mastered, pending, unpracticed }) =>
          `${chapter}：已掌握${mastered}个，待巩固${pending}个，未练习${unpracticed}个`,
      ),
    ),
    tooltip: { confine: true, formatter: '{a}<br/>{b}：{c}个（{d}%）' },
    title: rows.map(({ chapter, mastered, totalPoints }, index) => ({
      text: inLines(chapter, 6),
      subtext: `${mastered} / ${totalPoints} 已掌握`,
      left: place(index).x,
      top: place(index).y + 2,
      textAlign: 'center',
      padding: 0,
      itemGap: 3,
      textStyle: { fontSize: chartTextSize, lineHeight: 14 },
      subtextStyle: { fontSize: chartTextSize },
    })),
    series: rows.map(({ chapter, mastered, pending, unpracticed }, index) => ({
      type: 'pie',
      name: chapter,
      radius: 32,
      center: [place(index).x, place(index).y + 85],
      label: { show: false },
      labelLine: { show: false },
      stillShowZeroSum: false,
      data: [
        { name: '已掌握', value: mastered, itemStyle: { color } },
        { name: '待巩固', value: pending, itemStyle: { color: other } },
        { name: '未练习', value: unpracticed, itemStyle: { color: gray } },
      ],
    })),
  };
}
