// Lines and bars: several series over the same categories.
import type { BarSeriesOption, LineSeriesOption } from 'echarts/charts';
import type { GridComponentOption } from 'echarts/components';
import type { BarSettings, LineSettings, Series } from '../../kit/chartSettings';
import { cut, inLines, wordsIn } from './lines';
import { type Box, type Look, numberOf, type Room, shown, TEXT } from './look';

const MARKERS: Record<string, string> = {
  circle: 'circle',
  square: 'rect',
  diamond: 'diamond',
  x: 'path://M0 0L10 10M10 0L0 10',
  plus: 'path://M5 0V10M0 5H10',
  dash: 'path://M0 5H10',
};
const USUAL = 'filledcircle';

/** "filledSquare" is the square, filled; strokes alone can't be filled. */
export function markerOf(style: unknown): { symbol: string; isFilled: boolean } {
  const word = `${style ?? USUAL}`.toLowerCase();
  const name = word.replace(/^filled/, '');
  return name in MARKERS ? { symbol: MARKERS[name], isFilled: name !== word } : markerOf(USUAL);
}

export const captionsOf = ({ series }: LineSettings | BarSettings): string[] =>
  series.map(({ label }, at) => (label === undefined ? `Series ${at + 1}` : `${label ?? ''}`));

const valuesOf = (points: Series): (number | '-')[] => points.map((value) => numberOf(value) ?? '-');

/** The first and the last point stand at the edges of the drawing: their labels lean inwards. */
const withinEdges = (values: (number | '-')[]): LineSeriesOption['data'] =>
  values.map((value, at) => {
    const align = at === 0 ? 'left' : at === values.length - 1 ? 'right' : undefined;
    return align && values.length > 1 ? { value, label: { align } } : value;
  });

const labelIn = (look: Look, show = false): BarSeriesOption['label'] & LineSeriesOption['label'] => ({
  show,
  position: 'top',
  color: look.ink,
  fontSize: TEXT - 1,
  textBorderColor: look.paper,
  textBorderWidth: 3,
  formatter: ({ value }) => shown(value),
});

export function linesOf(series: readonly Series[], settings: LineSettings, look: Look): LineSeriesOption[] {
  return series.map((points, at) => {
    const { lineWidth = 2.5, markerStyle, hasLabels } = settings.series[at] ?? {};
    const { symbol, isFilled } = markerOf(markerStyle);
    const color = look.colours[at % look.colours.length];
    return {
      type: 'line',
      name: `${at}`,
      data: withinEdges(valuesOf(points)),
      color,
      symbol,
      symbolSize: 8,
      showAllSymbol: true,
      itemStyle: { color: isFilled ? color : look.paper, borderColor: color, borderWidth: isFilled ? 0 : 2 },
      lineStyle: { color, width: lineWidth },
      label: labelIn(look, hasLabels),
      labelLayout: { hideOverlap: true },
    };
  });
}

/** What the values at the other axis take of the width, about. */
const VALUES = 50;
export const widthIn = ({ width }: Room, { left, right }: Box): number => width - left - right - VALUES;

/** Bars, and what is between their groups, get narrower before they overlap. */
export function barsOf(series: readonly Series[], settings: BarSettings, width: number, look: Look): BarSeriesOption[] {
  const { barWidth, gap = 0, isStacked, hasLabels, categories } = settings;
  return series.map((points, at) => ({
    type: 'bar',
    name: `${at}`,
    data: valuesOf(points),
    color: look.colours[at % look.colours.length],
    barMaxWidth: barWidth,
    barCategoryGap: Math.min(gap, (0.3 * width) / categories.length),
    barGap: '10%',
    labelLayout: { hideOverlap: true },
    ...(isStacked ? { stack: 'all' } : {}),
    label: { ...labelIn(look, hasLabels), ...(isStacked ? { position: 'inside' } : {}) },
  }));
}

interface Axes {
  grid: GridComponentOption;
  xAxis: object;
  yAxis: object;
}

/** Half a marker at the end of a line. */
const EDGE = 6;
/** The least that a slanting name takes of the axis. */
const SLANTING = 16;
const LONGEST = 110;

/** Names of categories stand in one line, else in several, else they slant; when there are too many for that, only some are written. */
export function labelsOf(names: readonly string[], width: number, look: Look): object {
  const own = width / Math.max(1, names.length) - 6;
  const measure = (text: string): number => look.widthOf(text);
  const written = (texts: readonly string[]): object => ({ interval: 0, formatter: (_name: string, at: number) => texts[at] });
  if (names.flatMap(wordsIn).every((word) => measure(word.trimEnd()) <= own))
    return written(names.map((name) => inLines(name, own, measure).join('\n')));
  return own >= SLANTING ? { ...written(names.map((name) => cut(name, LONGEST, measure))), rotate: 40 } : {};
}

export function axesOf({ categories, renderer }: LineSettings | BarSettings, room: Room, box: Box, look: Look): Axes {
  const names = categories.map((name) => `${name ?? ''}`);
  const text = { color: look.soft, fontSize: TEXT };
  const labels = labelsOf(names, widthIn(room, box), look);
  // Where only some names are written, half of the last one may stand out.
  const out = 'interval' in labels ? EDGE : Math.max(...names.map((name) => look.widthOf(name))) / 2;
  return {
    grid: { ...box, top: box.top + 16, right: box.right + out, outerBoundsMode: 'same', outerBoundsContain: 'axisLabel' },
    xAxis: {
      type: 'category',
      data: names,
      boundaryGap: renderer === 'bars',
      axisTick: { show: false },
      axisLine: { lineStyle: { color: look.line } },
      axisLabel: { ...text, ...labels },
    },
    yAxis: {
      type: 'value',
      axisLabel: { ...text, formatter: shown },
      splitLine: { lineStyle: { color: look.line } },
      ...(renderer === 'bars' ? { min: ({ min }: { min: number }) => Math.min(0, min) } : {}),
    },
  };
}
