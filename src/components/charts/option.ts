import type {
  BarSeriesOption,
  EffectScatterSeriesOption,
  LineSeriesOption,
  PieSeriesOption,
  RadarSeriesOption,
  ScatterSeriesOption,
} from 'echarts/charts';
import type {
  AriaComponentOption,
  DataZoomComponentOption,
  GridComponentOption,
  LegendComponentOption,
  RadarComponentOption,
  TitleComponentOption,
  TooltipComponentOption,
} from 'echarts/components';
import type { ComposeOption } from 'echarts/core';

type LibraryOption = ComposeOption<
  | BarSeriesOption
  | EffectScatterSeriesOption
  | LineSeriesOption
  | PieSeriesOption
  | RadarSeriesOption
  | ScatterSeriesOption
  | DataZoomComponentOption
  | GridComponentOption
  | LegendComponentOption
  | RadarComponentOption
  | TitleComponentOption
>;

export type { BarSeriesOption, LineSeriesOption };

/** What a chart shows. Nothing is drawn without `series`. */
export type ChartOption = LibraryOption & {
  aria?: AriaComponentOption;
  tooltip?: TooltipComponentOption & {
    /** Writes the tooltip's HTML; names from the server need escaping here. */
    formatterFunction?: TooltipComponentOption['formatter'];
  };
};

/** The item that was tapped. */
export interface ChartClick {
  value: unknown;
  name: string;
  dataIndex: number;
  seriesName: string;
}
