// Line and bar charts: a series for each field, with a point for each row.
import type { Row } from '../../data/records';
import type { SeriesSettings } from '../../kit/chartSettings';
import { type ChartOptions, createChart, titled } from './chart';

interface ChartDataField {
  fieldName: string;
  caption?: string;
  /** The column whose first value is the series' caption; the empty text for `caption`. */
  captionFieldName?: string;
  lineWidth?: number;
  markerStyle?: string;
  showPointLabels?: boolean;
}

interface SeriesOptions extends ChartOptions {
  dataFields?: readonly ChartDataField[];
}

interface BarOptions extends SeriesOptions {
  barWidth?: number;
  stack?: boolean;
  pointLabels?: boolean;
}

function labelOf({ caption, captionFieldName }: ChartDataField, [first]: readonly Row[]): unknown {
  if (captionFieldName === undefined) return undefined;
  return captionFieldName === '' ? caption : first[captionFieldName];
}

/** `more` is what a kind of chart takes of a field beside its caption. */
const pointsWith =
  (more: (field: ChartDataField) => SeriesSettings) =>
  (rows: readonly Row[], { keyField = '', dataFields }: SeriesOptions) => {
    const fields = rows.length ? (dataFields ?? []) : [];
    return {
      data: fields.map(({ fieldName }) => rows.map((row) => row[fieldName])),
      ticks: rows.map((row) => row[keyField]),
      series: fields.map((field): SeriesSettings => ({ label: labelOf(field, rows), ...more(field) })),
    };
  };

const defaults: SeriesOptions = { title: '', legendShow: true };

createChart('plotlinechart', {
  defaults,
  points: pointsWith(({ lineWidth, markerStyle, showPointLabels: hasLabels }) => ({ lineWidth, markerStyle, hasLabels })),
  settings: (options, { ticks: categories = [], series = [] }) => ({ ...titled(options), renderer: 'lines', categories, series }),
});

createChart('plotbarchart', {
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
