import type { ChartOption } from './option';

/** The `aria` option that makes a screen reader say a chart's title and then its values. */
export const spokenAs = (title: string, values: string[]): ChartOption['aria'] => ({
  enabled: true,
  label: { description: `${title}：${values.join('；')}` },
});
