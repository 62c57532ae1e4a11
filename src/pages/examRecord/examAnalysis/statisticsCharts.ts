// The two bar charts of a paper's statistics.
import { axisTooltip, plotGrid, zoomSlider } from '@/components/charts/axisChart';
import { chartColours, lightFills } from '@/components/charts/look';
import type { BarSeriesOption, ChartOption } from '@/components/charts/option';
import { spokenAs } from '@/components/charts/spokenAs';
import type { PaperStatistics } from '@/features/staff/staffViews';

const bars = {
  type: 'bar',
  colorBy: 'data',
  barMaxWidth: 32,
  showBackground: true,
  backgroundStyle: { color: chartColours.grid, opacity: 0.5 },
} satisfies BarSeriesOption;

/** Draws the rates as fractions with two decimals. The exam must have at least one taker. */
export function rateChart({ selData, testCount }: PaperStatistics): ChartOption {
  const rates = selData.map((right) => Math.round((100 * right) / testCount) / 100);
  return {
    aria: spokenAs(
      '选择题正确率',
      rates.map((rate, index) => `第${index + 1}题 ${rate}`),
    ),
    color: lightFills,
    tooltip: axisTooltip,
    grid: plotGrid(),
    dataZoom: zoomSlider,
    xAxis: { type: 'category', data: rates.map((_, index) => index + 1) },
    yAxis: { type: 'value', max: 1 },
    series: [{ ...bars, name: '正确率', data: rates }],
  };
}

/** A value that is unknown gets no bar. */
export function summaryChart(statistics: PaperStatistics, totalScore: number | undefined): ChartOption {
  const figures = Object.entries({
    考试人数: statistics.testCount,
    试卷总分: totalScore,
    最高分: statistics.maxScore,
    最低分: statistics.minScore,
    平均分: statistics.avgScore,
  });
  return {
    aria: spokenAs(
      '模考情况',
      figures.map(([name, value]) => `${name} ${value ?? '--'}`),
    ),
    color: lightFills,
    tooltip: axisTooltip,
    grid: plotGrid({ top: 24, hasSlider: false }),
    xAxis: { type: 'category', data: figures.map(([name]) => name), axisLabel: { interval: 0 } },
    // Every bar carries its value. Without axis labels, the five names fit a narrow phone.
    yAxis: { type: 'value', axisLabel: { show: false } },
    series: [
      {
        ...bars,
        data: figures.map(([, value]) => value ?? null),
        label: { show: true, position: 'top', color: chartColours.text, fontWeight: 600 },
      },
    ],
  };
}
