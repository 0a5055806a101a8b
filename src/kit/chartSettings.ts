// What a chart shows, and how.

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
  /** The numbers around the dial: `[0,50,100]`. */
  ticks?: readonly number[];
  /** Where the coloured ranges end: `[60,90,120]`. */
  intervals?: readonly number[];
  /** Their colours, in the same order. */
  intervalColors?: readonly string[];
  /** The words beside the dial. */
  label?: string;
  /** Their colour. */
  labelColor?: string;
  /** "bottom" for below the dial, or "inside". */
  labelPosition?: string;
  /** Moves them down by so many pixels. */
  labelHeightAdjust?: number;
  /** The colour of the dial. */
  background?: string;
  /** The colour of the ring around it, and of the needle. */
  ringColor?: string;
  /** The width of that ring, in pixels. */
  ringWidth?: number;
  /** The colour of the marks around the dial. */
  tickColor?: string;
}

export type ChartSettings = PieSettings | LineSettings | BarSettings | GaugeSettings;
