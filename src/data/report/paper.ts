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

/** What a line can take, between the margins; nothing for a report that is as wide as it needs to be. */
export function paperWidth({ pageSize, layout, margin }: PropertyValues): number | undefined {
  const sides = SHEETS[`${pageSize}`];
  return sides && Math.floor(sides[layout === 'portrait' ? 0 : 1] - 2 * (Number(margin) || 0));
}
