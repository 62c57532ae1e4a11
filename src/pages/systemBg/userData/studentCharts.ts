// The charts of a student's learning data, with the sentences that go with them.
import { axisTooltip, plotGrid, zoomSlider } from '@/components/charts/axisChart';
import { chartColours, chartTextSize, lightFills } from '@/components/charts/look';
import type { ChartOption, LineSeriesOption } from '@/components/charts/option';
import { spokenAs } from '@/components/charts/spokenAs';
import type { PlanTotals } from '@/features/staff/planTotals';
import type { StudentExamTrend } from '@/features/staff/staffViews';

const minutetohour = (minutes: number) => `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`;

export const totalsText = (minutes: number, days: number): string =>
  `总计${minutetohour(minutes)}  日均${minutetohour(Math.round(minutes / days))}`;

export function changeSentence(subject: string, { scoreChange, rankChange }: StudentExamTrend): string {
  const score = `${scoreChange >= 0 ? '提高' : '降低'}了${Math.abs(scoreChange)}分`;
  const rank = `${rankChange > 0 ? '降低' : '提高'}了${Math.abs(rankChange)}名`;
  return `本次${subject}模考成绩比上次${score}，排名比上次${rank}`;
}

const line = (name: string, color: string, data: number[]): LineSeriesOption => ({
  type: 'line',
  name,
  data,
  color,
  symbol: 'circle',
  symbolSize: 7,
});

/** The names of a series differ only at their ends, so the axis shows just the number. The tooltip has the whole name. */
const shortName = (name: string) => /第\d+场$/.exec(name)?.[0] ?? name;

export function trendChart(title: string, { nameList, scoreList, rankList }: StudentExamTrend): ChartOption {
  return {
    aria: spokenAs(
      title,
      nameList.map((name, index) => `${name} ${scoreList[index]}分 第${rankList[index]}名`),
    ),
    legend: { top: 0, data: ['考试分数', '考试排名'], icon: 'circle' },
    tooltip: axisTooltip,
    grid: plotGrid({ top: 36 }),
    dataZoom: zoomSlider,
    xAxis: {
      type: 'category',
      data: nameList,
      axisLine: { onZero: false },
      axisLabel: { formatter: shortName, width: 64, overflow: 'truncate' },
    },
    // Ranks reach the hundreds and would flatten the scores on a shared axis. On both axes, higher is better.
    yAxis: [
      { type: 'value', axisLabel: { formatter: '{value}分' } },
      {
        type: 'value',
        inverse: true,
        min: 1,
        minInterval: 1,
        splitLine: { show: false },
        axisLabel: { formatter: '{value}名' },
      },
    ],
    series: [
      { ...line('考试排名', chartColours.orange, rankList), yAxisIndex: 1 },
      line('考试分数', chartColours.blue, scoreList),
    ],
  };
}

const legend = {
  orient: 'vertical',
  icon: 'circle',
  top: '65%',
  textStyle: { width: 100, overflow: 'truncate' },
} satisfies ChartOption['legend'];

/** Task names are typed by students. The default tooltip escapes them, so it must not be replaced with a formatter. */
export function minutesPie(entries: PlanTotals['entries']): ChartOption {
  const names = entries.map(({ name }) => name);
  return {
    aria: spokenAs(
      '学情数据',
      entries.map(({ name, minutes }) => `${name} ${minutes}分钟`),
    ),
    color: lightFills,
    tooltip: {
      trigger: 'item',
      confine: true,
      valueFormatter: (minutes) => `${Number(minutes)}分钟`,
      extraCssText: 'max-width: 240px; white-space: normal; overflow-wrap: anywhere',
    },
    legend: [
      { ...legend, left: '12%', data: names.slice(0, 4) },
      { ...legend, left: '52%', height: 100, type: 'scroll', pageIconSize: 18, data: names.slice(4) },
    ],
    series: [
      {
        type: 'pie',
        radius: '50%',
        center: ['50%', '35%'],
        selectedMode: 'single',
        selectedOffset: 4,
        data: entries.map(({ name, minutes }) => ({ name, value: minutes })),
        itemStyle: { borderColor: 'white', borderWidth: 1 },
        // Four colours repeat, so the larger slices are also named where they are.
        label: { color: chartColours.text, fontSize: chartTextSize, alignTo: 'edge', edgeDistance: 4 },
        labelLine: { length: 6, length2: 2 },
        minShowLabelAngle: 14,
        emphasis: { itemStyle: { shadowBlur: 10, shadowColor: chartColours.grey } },
      },
    ],
  };
}
