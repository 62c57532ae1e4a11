import type { LineSeriesOption } from './option';

/** A line above an area that fades towards the bottom. The colour must have six digits: "#187dff". */
export const fadingLine = (name: string, color: string, data: (number | null)[]): LineSeriesOption => ({
  type: 'line',
  name,
  data,
  symbol: 'circle',
  symbolSize: 6,
  itemStyle: { color },
  lineStyle: { color, width: 2 },
  areaStyle: {
    color: {
      type: 'linear',
      x: 0,
      y: 0,
      x2: 0,
      y2: 1,
      colorStops: [
        { offset: 0, color: `${color}40` },
        { offset: 1, color: `${color}00` },
      ],
    },
  },
});
