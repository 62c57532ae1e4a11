// The chart of how many candidates have each score. It marks the student's own score and the national line.
import { list, number, record } from '@/api/read';
import { chartColours, chartTextSize } from '@/components/charts/look';
import type { ChartOption } from '@/components/charts/option';
import type { PaperUserData } from '../recordsApi';

const lineName = '会计国家A线';
const label = { color: chartColours.text, fontSize: chartTextSize };

/**
 * The spoken text for the chart. With an empty list the range is left out, because `Math.min()` of
 * nothing is Infinity and would be read aloud as a score.
 */
function inWords({ scatterList, userScore, commonPeople, aline }: PaperUserData): string {
  const scores = scatterList.map(([score = 0]) => score);
  const range = scores.length ? `考生成绩从${Math.min(...scores)}分到${Math.max(...scores)}分；` : '';
  return `${range}我的分数${userScore}分，同分${commonPeople}人；${lineName}${aline}分`;
}

/**
 * Draws two series over the same axes: everybody's points in blue, and the student's own point,
 * larger and in orange, above them. The national line belongs to the blue series.
 */
export function scoreChart(scores: PaperUserData): ChartOption {
  const { scatterList, userScore, commonPeople, aline } = scores;
  return {
    animation: false,
    aria: { label: { description: inWords(scores) } },
    grid: { top: 28, left: 4, right: 16, bottom: 4, outerBoundsMode: 'same' },
    tooltip: {
      trigger: 'item',
      confine: true,
      // Serves both the points and the line. A point's value is its pair of score and count, while
      // the line's text takes `aline` from the enclosing call.
      formatterFunction(item) {
        const { componentType, value } = record(item);
        if (componentType === 'markLine') return `${lineName}：${aline}分`;
        const [score, count] = list(value);
        return `管综分数：${number(score)}<br>同分人数：${number(count)}`;
      },
    },
    xAxis: {
      type: 'value',
      scale: true,
      splitNumber: 4,
      // The axis includes the national line, because a line outside of the axis is not drawn.
      min: ({ min }) => Math.max(0, 10 * Math.floor((Math.min(min, aline) - 1) / 10)),
      // Rounds outwards to tens, and the 1 keeps the outermost value off the edge. With scores
      // from 62 to 130 and a line of 50, the axis runs from 40 to 140; without the 1, the point at
      // 130 would sit on the border.
      max: ({ max }) => 10 * Math.ceil((Math.max(max, aline) + 1) / 10),
      axisLabel: { ...label, formatter: '{value}分', hideOverlap: true },
      splitLine: { show: false },
      axisTick: { show: false },
      axisLine: { show: false },
    },
    yAxis: {
      type: 'value',
      scale: true,
      minInterval: 1,
      axisLabel: { ...label, formatter: '{value}人' },
      splitLine: { lineStyle: { color: chartColours.grid } },
      axisLine: { show: true, onZero: false },
    },
    series: [
      {
        type: 'effectScatter',
        symbolSize: 10,
        z: 3,
        color: chartColours.orange,
        data: [[userScore, commonPeople]],
      },
      {
        type: 'scatter',
        symbolSize: 5,
        color: chartColours.blue,
        data: scatterList,
        markLine: {
          symbol: 'none',
          lineStyle: { type: 'dotted', width: 2, color: chartColours.orange },
          label: { ...label, formatter: lineName },
          data: [{ name: lineName, xAxis: aline }],
        },
      },
    ],
  };
}
