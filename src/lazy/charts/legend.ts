// A chart's title and legend, and what they leave for the drawing.
import type { LegendComponentOption, TitleComponentOption } from 'echarts/components';
import { cut, inLines } from './lines';
import type { Box, Look, Room } from './look';

/** A title's letters, and its lines with what is below them. */
const [TITLE, TITLE_LINE, BELOW, BOLD] = [15, 20, 10, 600];
const [SIGN, GAP, LETTERS] = [19, 10, 16];
/** What turns its pages takes of its one line. */
const PAGER = 70;
const LINE = LETTERS + GAP;
/** A legend beside the drawing may take this part of the width. */
const SIDE = 0.3;
/** A legend above or below may take this part of the height; else it stands in one line, and turns pages. */
const MOST = 0.4;
/** A narrower drawing needs all its room for itself. */
const WIDE = 480;

export interface Surroundings {
  title: TitleComponentOption;
  legend: LegendComponentOption;
  box: Box;
}

/** How many lines the names take when they stand beside each other. */
function linesOf(widths: readonly number[], width: number): number {
  let [lines, at] = [1, 0];
  for (const own of widths) {
    if (at && at + own > width) [lines, at] = [lines + 1, 0];
    at += own + GAP;
  }
  return lines;
}

/** Where a legend has no room beside the drawing, or is told no place that is known, it stands below; one for a corner above stays above. */
export function surround(
  { title, legend }: { title?: unknown; legend?: { location?: unknown; placement?: unknown } },
  names: readonly string[],
  { width, height }: Room,
  look: Look,
): Surroundings {
  const heading = `${title ?? ''}`;
  const lines = heading ? inLines(heading, width, (text) => look.widthOf(text, TITLE, BOLD)) : [];
  const top = lines.length && lines.length * TITLE_LINE + BELOW;
  const box = { top, right: 0, bottom: 0, left: 0 };
  const place = /^([ns]?)([ew]?)$/.exec(`${legend?.location ?? ''}`.trim().toLowerCase()) ?? [];
  const [, vertical = '', horizontal = ''] = place;
  const widths = names.map((name) => SIGN + look.widthOf(name));
  const widest = Math.min(Math.max(0, ...widths), width);
  const isInside = width >= WIDE && /^inside/i.test(`${legend?.placement ?? ''}`);
  const isSide = !!horizontal && widest <= width * SIDE && names.length * LINE <= height - top;
  const isAbove = vertical === 'n';
  const rows = isSide ? names.length : linesOf(widths, width);
  const turns = !isSide && rows * LINE > height * MOST;
  const needed = (turns ? 1 : rows) * LINE - GAP;
  if (legend && names.length && !isInside) {
    if (isSide) box[horizontal === 'e' ? 'right' : 'left'] = widest + GAP;
    else if (isAbove) box.top += needed + GAP;
    else box.bottom = needed + GAP;
  }
  const middle = top + Math.max(0, (height - top - needed) / 2);
  return {
    box,
    title: {
      show: !!heading,
      text: lines.join('\n'),
      left: 0,
      top: 0,
      padding: 0,
      textStyle: { color: look.ink, fontSize: TITLE, fontWeight: BOLD, lineHeight: TITLE_LINE },
    },
    legend: {
      show: !!legend,
      type: turns ? 'scroll' : 'plain',
      data: names.map((_, i) => `${i}`),
      formatter: (name) => cut(names[Number(name)], width - SIGN - (turns ? PAGER : 0), (text) => look.widthOf(text)),
      align: 'left',
      orient: isSide ? 'vertical' : 'horizontal',
      left: isSide ? (horizontal === 'e' ? 'right' : 'left') : 'center',
      top: isSide && !vertical ? middle : isAbove ? top : height - needed,
      padding: 0,
      itemGap: GAP,
      itemWidth: 14,
      itemHeight: 10,
      textStyle: {
        color: look.soft,
        lineHeight: LETTERS,
      },
      ...(isInside ? { backgroundColor: look.paper } : {}),
    },
  };
}
