// The chart of a subject's level: the score as a bar over the three bands of the levels.
import { chartColours, chartTextSize, levelColours } from '@/components/charts/look';
import type { BarSeriesOption, ChartOption } from '@/components/charts/option';
import { spokenAs } from '@/components/charts/spokenAs';

/**
 * The bands are stacked, so each width is the length of its level: 60, 25 and 15 start at 0, 60
 * and 85 and fill the axis up to 100. Their limits must agree with those in `subjectLevel`. As the
 * bands are silent, the tooltip answers only to the score.
 */
const band = (name: string, width: number, color: string): BarSeriesOption => ({
  name,
  type: 'bar',
  stack: 'levels',
  silent: true,
  barWidth: 40,
  itemStyle: { color },
  data: [width],
});

/** `rate` is a fraction from 0 to 1. */
export function levelChart(title: string, rate: number): ChartOption {
  const score = Math.round(100 * rate);
  const hidden = { show: false };
  // Two axes with the same single category let the score lie over the bands; on one axis it would
  // stand beside the stack. The second axis is hidden, and the score's bar is half as wide, so the
  // bands stay visible around it.
  const level = { type: 'category' as const, data: ['水平'], axisLine: hidden, axisTick: hidden };
  return {
    aria: spokenAs(title, [`${score}分`, '60分起为良好', '85分起为优秀']),
    title: { text: title, left: 'center', top: 0, textStyle: { fontSize: chartTextSize + 2 } },
    tooltip: { formatter: '{a}: {c}分' },
    legend: {
      data: ['不达标', '良好', '优秀', '实际值'],
      left: 'center',
      bottom: 0,
      selectedMode: false,
      itemWidth: 10,
      itemHeight: 10,
      textStyle: { color: chartColours.text, fontSize: chartTextSize },
    },
    grid: { width: '85%', height: '60%', left: '7.5%', top: '20%', outerBoundsMode: 'same' },
    xAxis: { type: 'value', min: 0, max: 100, show: false },
    yAxis: [level, { ...level, show: false }],
    series: [
      band('不达标', 60, levelColours.low),
      band('良好', 25, levelColours.good),
      band('优秀', 15, levelColours.excellent),
      {
        name: '实际值',
        type: 'bar',
        yAxisIndex: 1,
        z: 3,
        barWidth: 20,
        itemStyle: { color: levelColours.score },
        data: [score],
      },
    ],
  };
}
