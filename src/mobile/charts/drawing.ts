// What all charts of phone pages have in common once their points are there: the drawing, its presses and its width.
import $ from 'jquery';
import type { ChartSettings, Series } from '../../kit/chartSettings';
import { type Drawing, drawChart, POINT_CLICKED } from '../../kit/charts';
import { guard } from '../../kit/control/faults';
import { type ControlName, call, controlNamed, optionsOf } from '../control/registry';
import { showFailure } from '../texts/messages';
import { pageFunction } from '../values/validation';

type ClickHandler = (this: HTMLElement, event: unknown, series: number, point: number, data: unknown) => unknown;

export interface DrawnOptions {
  /** A width of more than 700 pixels, of which phones show half. Any other chart is as wide as its place. */
  width?: number;
  /** The user has pressed a point of the chart: `function choose(event, series, point, data) {…}`, where `data` is what the point shows. */
  onClick?: ClickHandler | string | null;
}

/** In the order in which they start. */
export const CHARTS = ['plotbarchart', 'plotpiechart', 'plotlinechart', 'plotDashBoard'] as const satisfies ControlName[];
export type ChartName = (typeof CHARTS)[number];
/** The gauge has no rows. */
export type RowChart = Exclude<ChartName, 'plotDashBoard'>;

/** A copy: what a page changes of a chart's options is its own. */
export const defaultsOf = <O>(name: ChartName): Partial<O> => $.extend(true, {}, controlNamed(name)?.defaults) as Partial<O>;

function erase(chart: HTMLElement): void {
  ($.data(chart, 'plot') as Drawing | undefined)?.destroy();
  $.removeData(chart, 'plot');
}

/** Draws what the element keeps: its points and settings. */
function redraw(chart: HTMLElement): void {
  erase(chart);
  const { plotdata, plotOptions } = $.data(chart) as { plotdata: Series[]; plotOptions: ChartSettings };
  // One series is kept as its points, but for the gauge's.
  const series = plotOptions.renderer === 'pie' ? [plotdata] : plotdata;
  const missing = (): void => showFailure({ responseText: '' });
  if (plotdata.length) $.data(chart, 'plot', drawChart(chart, series, plotOptions, missing));
}

/** Shows these points and no others; without any the element is empty. */
export function draw(chart: HTMLElement, plotdata: readonly unknown[], plotOptions: unknown): void {
  $(chart).data({ plotdata, plotOptions });
  redraw(chart);
  fitWidths();
}

/** However often it is drawn, a press reaches the page's function once. */
export function bindClick(chart: HTMLElement): void {
  const { onClick } = optionsOf<DrawnOptions>($(chart));
  const handler = typeof onClick === 'string' ? pageFunction(onClick) : onClick;
  $(chart).off(`${POINT_CLICKED}.chart`);
  if (!handler) return;
  $(chart).on(`${POINT_CLICKED}.chart`, (...given: unknown[]) =>
    guard('onClick of chart', chart, () => (handler as (...given: unknown[]) => unknown).apply(chart, given), undefined),
  );
}

export function resize(set: JQuery, isHalf?: boolean): void {
  const [chart] = set.get();
  if (!chart || !$.data(chart, 'plot')) return;
  const width = Number(optionsOf<DrawnOptions>(set).width);
  if (width) set.first().width(isHalf ? width / 2 : width);
  redraw(chart);
}

/** The width that an element was given, also where its page is too narrow for that. */
function givenWidth(chart: HTMLElement): number {
  const { maxWidth } = chart.style;
  chart.style.maxWidth = 'none';
  const width = $(chart).width() ?? 0;
  chart.style.maxWidth = maxWidth;
  return width;
}

const [WIDE, PHONE] = [700, 560];

/** Wide charts take half their width on a phone, and get it back at a desk. Those of pages that are not shown wait until they are. */
export function fitWidths(): void {
  const room = window.innerWidth;
  for (const name of CHARTS) {
    const { marker } = controlNamed(name) ?? {};
    for (const chart of marker ? $(`.${marker}`).get() : []) {
      if (!chart.getClientRects().length || !(Number(optionsOf<DrawnOptions>($(chart)).width) > WIDE)) continue;
      const width = givenWidth(chart);
      if (width > WIDE && room < PHONE) call(name, chart, 'resize', true);
      if (width < WIDE && room > PHONE) call(name, chart, 'resize', false);
    }
  }
}
