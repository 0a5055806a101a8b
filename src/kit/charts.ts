// Charts: drawn into an element, as large as it is, by a library that comes with the first of them.
import $ from 'jquery';
import type { Picture } from '../lazy/charts';

/** What a chart shows: a slice is its name and its size, any other point its value. What is no number leaves a gap. */
export type Series = readonly unknown[];

interface Titled {
  title?: unknown;
  /** Compass points such as "ne", and whether it stands "inside..." or "outside..." of the drawing. Without it there is none. */
  legend?: { location?: unknown; placement?: unknown };
}

export interface PieSettings extends Titled {
  renderer: 'pie';
  /** In pixels; as large as there is room without it. */
  diameter?: number;
  /** Between the slices, in degrees. */
  gap?: number;
  fill?: boolean;
  shadow?: number;
  lineWidth?: number;
  /** Whether the slices have labels, and what these show: "percent", "key", or a text for each. */
  hasLabels?: boolean;
  labels?: unknown;
}

export interface SeriesSettings {
  label?: unknown;
  lineWidth?: number;
  /** Such as "circle" or "filledSquare". */
  markerStyle?: unknown;
  hasLabels?: boolean;
}

interface AxisSettings extends Titled {
  series: readonly SeriesSettings[];
  categories: readonly unknown[];
}

export interface LineSettings extends AxisSettings {
  renderer: 'lines';
}

export interface BarSettings extends AxisSettings {
  renderer: 'bars';
  /** In pixels, where there is room. */
  barWidth?: number;
  /** Between the bars of neighbouring categories. */
  gap?: number;
  isStacked?: boolean;
  hasLabels?: boolean;
}

export interface GaugeSettings {
  renderer: 'gauge';
  ticks?: readonly number[];
  /** Upper bounds of the coloured ranges. */
  intervals?: readonly number[];
  intervalColors?: readonly string[];
  label?: unknown;
  labelColor?: string;
  /** "bottom" for below the dial, or "inside". */
  labelPosition?: string;
  /** In pixels, downwards. */
  labelHeightAdjust?: number;
  background?: string;
  ringColor?: string;
  ringWidth?: number;
  tickColor?: string;
}

export type ChartSettings = PieSettings | LineSettings | BarSettings | GaugeSettings;

export interface Drawing {
  destroy(): void;
}

/** Comes to the chart's element when a point of it is pressed; handlers get the numbers of its series and of the point, and the point. */
export const POINT_CLICKED = 'pointclicked';

const load = (): Promise<typeof import('../lazy/charts')> => import('../lazy/charts');

/** Pages with charts fetch the library while their rows are on the way. */
export const prepareCharts = (): void => void load().catch(() => undefined);

/**
 * Draws as soon as the element has a size, which one of a page that is not shown lacks, and anew when that changes. `missing` tells the user
 * that the library can't be had.
 */
export function drawChart(element: HTMLElement, series: readonly Series[], settings: ChartSettings, missing: () => void): Drawing {
  const [canvas] = $('<div class="chart-canvas"></div>').appendTo(element);
  let picture: Picture | undefined;
  let sizes: ResizeObserver | undefined;
  const end = (): void => {
    picture?.end();
    picture = undefined;
  };
  const pressed = (at: number, point: number): void => void $(element).trigger(POINT_CLICKED, [at, point, series[at]?.[point]]);
  const start = ({ paint }: Awaited<ReturnType<typeof load>>): void => {
    if (!canvas.parentElement) return;
    sizes = new ResizeObserver(() => {
      if (!canvas.isConnected) end();
      else if (!canvas.clientWidth || !canvas.clientHeight) return;
      else if (picture) picture.fit();
      else picture = paint(canvas, series, settings, pressed);
    });
    sizes.observe(canvas);
  };
  load().then(start, (error) => {
    canvas.remove();
    console.error(error);
    missing();
  });
  return {
    destroy() {
      sizes?.disconnect();
      end();
      canvas.remove();
    },
  };
}
