// The pie chart: a slice for each row.
import { type ChartOptions, createChart, titled } from './chart';

export interface PieOptions extends ChartOptions {
  /** The field with the size of each slice. */
  valueField?: string;
  /** What the labels say: "percent", "key" for the `keyField`, or "labelshowfield" for the `labelShowField`. */
  labelStyle?: 'percent' | 'key' | 'labelshowfield' | (string & {});
  /** The field with the labels. */
  labelShowField?: string;
  /** Gives each slice its label. */
  labelShow?: boolean;
  /** The diameter in pixels; as large as there is room without it. */
  radius?: number;
  /** The gap between the slices, in degrees; 2 without it. */
  sliceMargin?: number;
  /** `false` draws the outlines alone. */
  fill?: boolean;
  /** How deep the shadow is, in pixels; 5 without it. */
  shadowDepth?: number;
  /** The width of the outlines, in pixels. */
  lineWidth?: number;
}

const OWN_TEXTS = 'labelshowfield';

const control = createChart('plotpiechart', {
  defaults: {
    title: '',
    legendShow: true,
    labelStyle: 'percent',
    labelShow: false,
    sliceMargin: 2,
    fill: true,
    shadowDepth: 5,
  } as PieOptions,
  points: (rows, { keyField = '', valueField = '', labelStyle, labelShowField = '' }) => ({
    data: rows.map((row) => [row[keyField], row[valueField]]),
    showFields: labelStyle === OWN_TEXTS ? rows.map((row) => row[labelShowField]) : [],
  }),
  settings: (options, { showFields = [] }) => ({
    ...titled(options),
    renderer: 'pie',
    diameter: options.radius,
    gap: options.sliceMargin,
    hasLabels: options.labelShow,
    fill: options.fill,
    labels: options.labelStyle === OWN_TEXTS ? showFields : options.labelStyle,
    shadow: options.shadowDepth,
    lineWidth: options.lineWidth,
  }),
});

declare module '../control/registry' {
  interface Controls {
    plotpiechart: typeof control;
  }
}
