// The pie chart: a slice for each row.
import { type ChartOptions, createChart, titled } from './chart';

interface PieOptions extends ChartOptions {
  valueField?: string;
  /** "percent", "key", or "labelshowfield" for the texts of a column. */
  labelStyle?: string;
  labelShowField?: string;
  labelShow?: boolean;
  /** The diameter, in pixels. */
  radius?: number;
  sliceMargin?: number;
  fill?: boolean;
  shadowDepth?: number;
  lineWidth?: number;
}

const OWN_TEXTS = 'labelshowfield';

createChart('plotpiechart', {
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
