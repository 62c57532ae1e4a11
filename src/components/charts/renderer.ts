// The chart library with the parts that the app's charts use, and the app's theme. Loaded on demand, see `loadCharts`.
import { BarChart, EffectScatterChart, LineChart, PieChart, RadarChart, ScatterChart } from 'echarts/charts';
import {
  AriaComponent,
  DataZoomInsideComponent,
  DataZoomSliderComponent,
  GridComponent,
  LegendPlainComponent,
  LegendScrollComponent,
  MarkLineComponent,
  RadarComponent,
  TitleComponent,
  TooltipComponent,
} from 'echarts/components';
import { init, registerTheme, use } from 'echarts/core';
import { CanvasRenderer } from 'echarts/renderers';
import { chartColours, chartTextSize } from './look';

use([
  AriaComponent,
  BarChart,
  CanvasRenderer,
  DataZoomInsideComponent,
  DataZoomSliderComponent,
  EffectScatterChart,
  GridComponent,
  LegendPlainComponent,
  LegendScrollComponent,
  LineChart,
  MarkLineComponent,
  PieChart,
  RadarChart,
  RadarComponent,
  ScatterChart,
  TitleComponent,
  TooltipComponent,
]);

const ink = '#1f2329';
const { text: ink2, grid } = chartColours;
const axis = {
  axisLine: { lineStyle: { color: grid } },
  axisLabel: { color: ink2 },
  splitLine: { lineStyle: { color: grid } },
};

registerTheme('quorvi', {
  color: ['#4a8cf7', '#fec206', '#8b7cf0', '#35b5c4', '#ff9d5c', '#9aa3b2'],
  textStyle: { fontFamily: "'PingFang SC', 'HarmonyOS Sans SC', 'Noto Sans CJK SC', sans-serif" },
  title: { textStyle: { color: ink, fontSize: 14 }, subtextStyle: { color: ink2 } },
  legend: { itemWidth: 10, itemHeight: 10, textStyle: { color: ink2 } },
  categoryAxis: axis,
  valueAxis: axis,
  radar: { axisName: { color: ink2 }, splitLine: axis.splitLine, axisLine: axis.axisLine },
  tooltip: {
    borderWidth: 0,
    textStyle: { color: ink, fontSize: chartTextSize },
    extraCssText: 'box-shadow: 0 4px 20px rgb(31 35 41 / 12%); border-radius: 8px',
  },
  // Screen readers read a chart as a list of its values.
  aria: { enabled: true },
});

export const createChart = (element: HTMLElement) => init(element, 'quorvi', { locale: 'ZH' });
export type Chart = ReturnType<typeof createChart>;
