// The pieces that the staff's bar and line charts have in common.
import { chartColours, chartTextSize } from './look';
import type { ChartOption } from './option';

/** The default tooltip escapes names, so they may come from users. */
export const axisTooltip = {
  trigger: 'axis',
  axisPointer: { type: 'shadow' },
  confine: true,
} satisfies ChartOption['tooltip'];

/** A slider below the x axis, which narrows the categories. */
export const zoomSlider = {
  type: 'slider',
  show: true,
  xAxisIndex: 0,
  start: 0,
  end: 100,
  height: 14,
  bottom: 10,
  left: 16,
  right: 20,
  // The handles are larger than the track, so that a finger can hold them.
  handleSize: 26,
  // eslint-disable-next-line @typescript-eslint/no-deprecated -- The suggested `handleStyle` cannot set a shape.
  handleIcon: 'circle',
  handleStyle: { borderColor: chartColours.grey },
  borderColor: chartColours.grid,
  brushSelect: false,
  showDataShadow: false,
  showDetail: false,
  textStyle: { fontSize: chartTextSize },
} satisfies ChartOption['dataZoom'];

/** The plot with its axis labels. A chart with a slider keeps room for it. */
export const plotGrid = ({ top = 16, hasSlider = true } = {}) =>
  ({
    top,
    left: 4,
    right: 8,
    bottom: hasSlider ? 40 : 4,
    outerBoundsMode: 'same',
    outerBoundsContain: 'axisLabel',
  }) satisfies ChartOption['grid'];
