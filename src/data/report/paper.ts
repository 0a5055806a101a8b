// The paper that reports are printed on. One point of it is one pixel in the designer.
import type { PropertyValues } from '../properties/rows';

/** Both sides of a sheet in points, the shorter one first. */
const SHEETS: Record<string, [number, number] | undefined> = {
  '4A0': [4767.87, 6740.79],
  '2A0': [3370.39, 4767.87],
  A0: [2383.94, 3370.39],
  A1: [1683.78, 2383.94],
  A2: [1190.55, 1683.78],
  A3: [841.89, 1190.55],
  A4: [595.28, 841.89],
  B1: [2004.09, 2834.65],
  B2: [1417.32, 2004.09],
  B3: [1000.63, 1417.32],
  B4: [708.66, 1000.63],
  B5: [498.9, 708.66],
};

/** The width and the height of the sheet as it lies; nothing for a report that is as wide as it needs to be. */
export function sheetOf({ pageSize, layout }: PropertyValues): [width: number, height: number] | undefined {
  const [short, long] = SHEETS[`${pageSize}`] ?? [];
  if (!short || !long) return undefined;
  return layout === 'portrait' ? [short, long] : [long, short];
}

/** What a line can take, between the margins. */
export function paperWidth(report: PropertyValues): number | undefined {
  const [width] = sheetOf(report) ?? [];
  return width && Math.floor(width - 2 * (Number(report.margin) || 0));
}

/** Of the browser, in a point. */
export const PIXELS = 96 / 72;
/** What is wider than its paper is printed smaller. At this part of their size letters can still be read. */
const READABLE = 0.6;

/** How wide a report may get for its paper. Its points are pixels as soon as it has to get smaller. */
export function widestFor(report: PropertyValues): number {
  return ((paperWidth(report) ?? Number.POSITIVE_INFINITY) * PIXELS) / READABLE;
}
