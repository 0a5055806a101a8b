// The parameters of a menu entry: pairs of a name and a value in one text.
import type { Row } from '../../../data/records';

/** Those that the dialog writes. */
const OWN = ['NAVIGATOR_MODE', 'XomlName', 'FLNAVIGATOR_MODE', 'REPORT_ID'];

/** A pair has one "="; nothing else can be shown. */
export const readParameters = (text: string): Row => ({
  NAVIGATOR_MODE: '1',
  ...Object.fromEntries(
    text
      .split('&')
      .map((piece) => piece.split('='))
      .filter((pair) => pair.length === 2),
  ),
});

/** A flow or a report takes the place of the former one; parameters of other kinds stay behind it. */
export function writeParameters(text: string, { NAVIGATOR_MODE: mode, XomlName: flow, REPORT_ID: report }: Row): string {
  if (!flow && !report) return text;
  const own = flow ? `NAVIGATOR_MODE=${mode}&XomlName=${flow}&FLNAVIGATOR_MODE=0` : `REPORT_ID=${report}`;
  const others = text.split('&').filter((piece) => piece && !OWN.includes(piece.split('=')[0]));
  return [own, ...others].join('&');
}
