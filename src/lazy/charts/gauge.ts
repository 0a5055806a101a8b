// A gauge: half a dial with coloured ranges, marks at any values, and a needle.
import type { GaugeSeriesOption } from 'echarts/charts';
import type { GaugeSettings } from '../../kit/chartSettings';
import { inLines } from './lines';
import { type Look, numberOf, type Room, shown, TEXT } from './look';

/**
 * What is no number is dropped rather than kept as a gap, so a single bad mark can't turn the
 * whole scale into NaN.
 */
const numbers = (values?: readonly unknown[] | null): number[] => (values ?? []).map(numberOf).filter((value) => value !== undefined);

/** The whole scale, and each coloured range as the part of it at which it ends. */
export function scaleOf({ ticks, intervals, intervalColors = [] }: GaugeSettings, colours: readonly string[], rest: string) {
  // Two or more marks settle the scale by themselves. With fewer, 0 and the intervals' bounds join
  // in: the bounds 20 and 40 alone give a scale from 0 to 40.
  const [marks, bounds] = [numbers(ticks), numbers(intervals)];
  const values = marks.length > 1 ? marks : [0, ...marks, ...bounds];
  const min = Math.min(...values);
  // When all values are equal the scale still gets a length of 100; the divisions by max - min,
  // here and in gaugeOf, rely on it not being 0.
  const max = Math.max(...values) > min ? Math.max(...values) : min + 100;
  // Bounds outside the scale are held to its ends. With marks from 10 to 110, a bound of 60 ends
  // at 0.5.
  const ranges = bounds.map((bound, at): [number, string] => [
    Math.min(1, Math.max(0, (bound - min) / (max - min))),
    intervalColors[at] ?? colours[at % colours.length],
  ]);
  // The closing range carries the colour on to the end of the dial, where the library expects the
  // last stop to be 1.
  return { min, max, marks, ranges: [...ranges, [1, rest] as [number, string]] };
}

const HUB = 10;
/** A label's letters and lines, and what is around it. */
const [SIZE, LINE, AROUND] = [14, 18, 8];

/** The library divides a scale evenly. So each mark is a needle of its own: a short one, at the rim. */
export function gaugeOf(value: unknown, settings: GaugeSettings, { width, height }: Room, look: Look): GaugeSeriesOption[] {
  const { label, labelPosition, labelHeightAdjust = 0, labelColor = look.ink, background, ringColor, tickColor } = settings;
  const { min, max, marks, ranges } = scaleOf(settings, look.colours, look.line);
  const ring = numberOf(settings.ringWidth) ?? 4;
  const isBelow = labelPosition !== 'inside';
  // Below the dial a label may use the full width; inside it has to fit between the sides of the
  // arch.
  const lines = label
    ? inLines(`${label}`, isBelow ? width : 0.6 * Math.min(width, 2 * height), (text) => look.widthOf(text, SIZE, 600))
    : [];
  // Stays 0 without a label. Three lines take 3 * 18 + 8 = 62, and the radius shrinks to make room
  // for them.
  const tall = lines.length && lines.length * LINE + AROUND;
  const below = HUB + (isBelow ? tall : 0);
  // From outside to inside follow the ring, a gap of 4, the coloured band and the marks. In 100 by
  // 200 with three lines of label, outer is min(50, 200 - 72) - 2 = 48.
  const outer = Math.max(0, Math.min(width / 2, height - below) - 2);
  const inner = outer - ring;
  const band = inner * 0.16;
  const rim = inner - 4 - band;
  // All layers share this scale and centre, with every part switched off; each one turns on only
  // what it draws. The centre's height leaves equal space above the arch and below the label.
  const base: GaugeSeriesOption = {
    type: 'gauge',
    min,
    max,
    startAngle: 180,
    endAngle: 0,
    center: [width / 2, (height - below + outer) / 2],
    radius: outer,
    silent: true,
    pointer: { show: false },
    axisTick: { show: false },
    splitLine: { show: false },
    axisLabel: { show: false },
    detail: { show: false },
    title: { show: false },
  };
  const arc = (radius: number, width: number, color: [number, string][]): GaugeSeriesOption => ({
    ...base,
    radius,
    axisLine: { lineStyle: { width, color } },
  });
  // Gives the place of a mark's number, measured from the centre. The lowest mark is at the left
  // and the highest at the right; y is negated because it grows downwards on the screen. Numbers
  // near the two ends are lifted by 6.
  const place = (mark: number): [number, number] => {
    const angle = Math.PI * (1 - (mark - min) / (max - min));
    const at = rim - 24;
    return [Math.cos(angle) * at, -Math.sin(angle) * at - (Math.sin(angle) < 0.2 ? 6 : 0)];
  };
  // A value that is no number hides the needle, but the hub and the label remain.
  const needle = numberOf(value);
  const colour = ringColor || look.soft;
  // The order is the order of painting: background, ring, coloured band, marks, and the needle
  // last, on top. The background is a ring as wide as its radius, which fills the half disc. Only
  // the needle's layer isn't silent.
  return [
    arc(outer, outer, [[1, background || 'transparent']]),
    arc(outer, ring, [[1, ringColor || look.line]]),
    arc(inner - 4, band, ranges),
    {
      ...base,
      axisLine: { show: false },
      animation: false,
      pointer: { icon: 'rect', width: 2, length: 7, offsetCenter: [0, 8 - rim], itemStyle: { color: tickColor || look.soft } },
      title: { color: look.soft, fontSize: TEXT },
      data: marks.map((mark) => ({ value: mark, name: shown(mark), title: { offsetCenter: place(mark) } })),
    },
    {
      ...base,
      silent: false,
      axisLine: { show: false },
      pointer: { show: needle !== undefined, width: 5, length: rim - 8, itemStyle: { color: colour } },
      anchor: { show: true, showAbove: true, size: 2 * HUB, itemStyle: { color: colour } },
      title: {
        show: !!label,
        color: labelColor,
        fontSize: SIZE,
        fontWeight: 600,
        lineHeight: LINE,
        offsetCenter: [0, (isBelow ? HUB + tall / 2 : -outer * 0.35) + labelHeightAdjust],
      },
      data: [{ value: needle, name: lines.join('\n') }],
    },
  ];
}
