// A pie: one series, whose points are a name and a size each.
import type { PieSeriesOption } from 'echarts/charts';
import type { PieSettings, Series } from '../../kit/chartSettings';
import { inLines } from './lines';
import { type Box, type Look, numberOf, type Room, TEXT } from './look';

/** Slices with a smaller angle have no room for their part of the whole. */
const NARROW = 14;
/** From a slice to a label beside it: two pieces of a line, and what the library leaves free. */
const [LINE, FREE] = [8, 16];

export const namesOf = (points: Series): string[] => points.map((point) => `${(point as unknown[])[0] ?? ''}`);

/** Parts of the whole stand on the slices, other texts beside them. */
function labelsOf(
  { hasLabels = false, labels, fill = true }: PieSettings,
  names: readonly string[],
  diameter: number,
  width: number,
  look: Look,
) {
  const texts = Array.isArray(labels) ? names.map((_, at) => `${labels[at] ?? ''}`) : labels === 'key' ? names : undefined;
  const measure = (text: string): number => look.widthOf(text);
  const room = texts ? Math.min(Math.max(0, ...texts.map(measure)) + 2, width * 0.27) : 0;
  const lines = texts?.map((text) => inLines(text, room, measure).join('\n'));
  const radius = Math.min(diameter, texts && hasLabels ? width - 2 * (room + 2 * LINE + FREE) : diameter) / 2;
  // They stand in two columns beside the slices, and never over them.
  const edgeDistance = Math.max(0, width / 2 - radius - 2 * LINE - FREE / 2 - room);
  const common = { show: hasLabels, fontSize: TEXT };
  const label: PieSeriesOption = lines
    ? {
        label: { ...common, color: look.ink, alignTo: 'edge', edgeDistance, formatter: ({ dataIndex }) => lines[dataIndex] },
        labelLine: { show: hasLabels, length: LINE, length2: LINE },
      }
    : {
        minShowLabelAngle: NARROW,
        label: {
          ...common,
          position: 'inside',
          color: fill ? look.paper : look.ink,
          fontWeight: 600,
          formatter: ({ percent = 0 }) => `${Math.round(percent)}%`,
        },
      };
  return { radius: Math.max(0, radius), label };
}

export function pieOf(points: Series, settings: PieSettings, { width, height }: Room, box: Box, look: Look): PieSeriesOption {
  const { diameter, gap = 0, fill = true, shadow = 0, lineWidth } = settings;
  const across = width - box.left - box.right;
  const room = Math.min(across, height - box.top - box.bottom) - 2 * shadow;
  const { radius, label } = labelsOf(settings, namesOf(points), Math.min(numberOf(diameter) || room, room), across, look);
  // A slice takes its part of the whole: there is none for less than nothing.
  const sizes = points.map((point) => Math.max(0, numberOf((point as unknown[])[1]) ?? 0) || undefined);
  const colourOf = (at: number): string => look.colours[at % look.colours.length];
  const line = fill ? { borderWidth: lineWidth ?? 0, borderColor: look.paper } : { borderWidth: lineWidth ?? 2 };
  return {
    type: 'pie',
    ...box,
    ...label,
    radius,
    padAngle: sizes.filter(Boolean).length > 1 ? gap : 0,
    stillShowZeroSum: false,
    itemStyle: { ...line, shadowBlur: shadow, shadowOffsetY: shadow / 4, shadowColor: 'rgba(28, 39, 51, 0.25)' },
    data: sizes.map((value, at) => ({
      name: `${at}`,
      value,
      itemStyle: fill ? { color: colourOf(at) } : { color: 'rgba(255, 255, 255, 0)', borderColor: colourOf(at) },
    })),
  };
}
