// The chart of the student's recent mock exams. The left axis shows the scores, and the right one the share of other
// students with a lower rank.
import { fadingLine } from '@/components/charts/fadingLine';
import { chartColours, chartTextSize } from '@/components/charts/look';
import type { ChartOption } from '@/components/charts/option';
import { mulPrecision } from '@/utils/decimalUtils';
import type { SatExam } from './papersApi';

/** Returns the step with which an axis reaches the best score in five steps. */
export const scoreStep = (scores: number[]): number => Math.max(1, Math.ceil(Math.max(0, ...scores) / 5));

/** Turns a fraction into a percentage with one decimal: 0.8567 becomes 85.7. */
export const percentage = (share: number): number => Math.round(mulPrecision(share, 1000)) / 10;

const label = { color: chartColours.text, fontSize: chartTextSize };

const axis = (name: string, interval: number) =>
  ({
    type: 'value',
    name,
    min: 0,
    max: 5 * interval,
    interval,
    nameTextStyle: label,
    axisLabel: label,
    splitLine: { lineStyle: { type: 'dashed' } },
  }) as const;

const scores = '我的分数';
const shares = '击败学员百分百（%）';

export function reportChart(exams: SatExam[]): ChartOption {
  const own = exams.map(({ score }) => score);
  const beaten = exams.map((exam) => percentage(exam.beaten));
  const spoken = exams.map(({ name, score }, index) => `${name}：${score}分，击败${beaten[index]}%的学员`);
  return {
    animation: false,
    aria: { label: { description: spoken.join('；') } },
    tooltip: { trigger: 'axis', confine: true },
    legend: { bottom: '6%', icon: 'circle', data: [scores, shares], textStyle: label },
    grid: { top: '10%', left: '4%', right: '4%', bottom: '20%', outerBoundsMode: 'same' },
    xAxis: {
      type: 'category',
      boundaryGap: false,
      data: exams.map(({ name }) => name),
      axisLabel: { ...label, width: 72, overflow: 'break', hideOverlap: true },
    },
    yAxis: [axis(scores, scoreStep(own)), axis('击败学员百分比', 20)],
    series: [
      fadingLine(scores, chartColours.cyan, own),
      { ...fadingLine(shares, chartColours.green, beaten), yAxisIndex: 1 },
    ],
  };
}
