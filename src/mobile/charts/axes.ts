// Line and bar charts: a series for each field, with a point for each row.
import type { Row } from '../../data/records';
import type { SeriesSettings } from '../../kit/chartSettings';
import { type ChartOptions, createChart, titled } from './chart';

export interface BarField {
  /** The field with the values. */
  fieldName: string;
  /** How the legend names them. It counts only with `captionFieldName:''`. */
  caption?: string;
  /** The field whose value in the first row names them; `''` for the `caption`. */
  captionFieldName?: string;
}

export interface LineField extends BarField {
  /** The width of the line, in pixels. */
  lineWidth?: number;
  /** The look of its points, such as "circle", "diamond" or "filledSquare". */
  markerStyle?: string;
  /** Writes the value beside each point. */
  showPointLabels?: boolean;
}

export interface LineOptions extends ChartOptions {
  /** The fields that are drawn, each as a line: `dataFields:[{fieldName:'AMOUNT',caption:'Sales',captionFieldName:''}]`. */
  dataFields?: readonly LineField[];
}

export interface BarOptions extends ChartOptions {
  /** The fields that are drawn, each as a bar: `dataFields:[{fieldName:'AMOUNT',caption:'Sales',captionFieldName:''}]`. */
  dataFields?: readonly BarField[];
  /** The width of a bar in pixels, where there is room; 20 without it. */
  barWidth?: number;
  /** Puts the bars of a row on each other, and not beside each other. */
  stack?: boolean;
  /** Writes its value on each bar. */
  pointLabels?: boolean;
}

function labelOf({ caption, captionFieldName }: BarField, [first]: readonly Row[]): unknown {
  if (captionFieldName === undefined) return undefined;
  return captionFieldName === '' ? caption : first[captionFieldName];
}

/** `more` is what a kind of chart takes of a field beside its caption. */
const pointsWith =
  (more: (field: LineField) => SeriesSettings) =>
  (rows: readonly Row[], { keyField = '', dataFields }: LineOptions) => {
    const fields = rows.length ? (dataFields ?? []) : [];
    return {
      data: fields.map(({ fieldName }) => rows.map((row) => row[fieldName])),
      ticks: rows.map((row) => row[keyField]),
      series: fields.map((field): SeriesSettings => ({ label: labelOf(field, rows), ...more(field) })),
    };
  };

const defaults: LineOptions = { title: '', legendShow: true };

const lines = createChart('plotlinechart', {
  defaults,
  points: pointsWith(({ lineWidth, markerStyle, showPointLabels: hasLabels }) => ({ lineWidth, markerStyle, hasLabels })),
  settings: (options, { ticks: categories = [], series = [] }) => ({ ...titled(options), renderer: 'lines', categories, series }),
});

const bars = createChart('plotbarchart', {
  defaults: { ...defaults, barWidth: 20, stack: false } as BarOptions,
  points: pointsWith(() => ({})),
  settings: (options, { ticks: categories = [], series = [] }) => ({
    ...titled(options),
    renderer: 'bars',
    categories,
    series,
    barWidth: options.barWidth,
    gap: 10,
    isStacked: options.stack,
    hasLabels: options.pointLabels,
  }),
});

declare module '../control/registry' {
  interface Controls {
    plotlinechart: typeof lines;
    plotbarchart: typeof bars;
  }
}
