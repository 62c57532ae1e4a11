import { axisTooltip, plotGrid, zoomSlider } from '@/components/charts/axisChart';
import { fadingLine } from '@/components/charts/fadingLine';
import type { ChartOption } from '@/components/charts/option';
import { spokenAs } from '@/components/charts/spokenAs';
import type { DailyCounts } from '@/features/staff/staffViews';

/** The line chart of a count for each day. The axis leaves out the year, which the tooltip shows. */
export const countsChart = (title: string, colour: string, { dates, counts }: DailyCounts): ChartOption => ({
  aria: spokenAs(
    title,
    dates.map((date, index) => `${date} ${counts[index]}`),
  ),
  tooltip: axisTooltip,
  grid: plotGrid(),
  dataZoom: zoomSlider,
  xAxis: { type: 'category', data: dates, axisLabel: { formatter: (date) => date.replace(/^\d{4}-/, '') } },
  yAxis: { type: 'value', minInterval: 1, splitLine: { lineStyle: { type: 'dashed' } } },
  // A monotone curve never swings below 0 between two days.
  series: [{ ...fadingLine('数量', colour, counts), smooth: true, smoothMonotone: 'x' }],
});
