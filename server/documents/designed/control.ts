// How a control of a designed report looks, and what it says.
import type { PropertyValues } from '../../../src/data/properties/rows.ts';
import { lookOf } from '../../../src/data/report/look.ts';
import type { ReportControl } from '../../../src/data/report/types.ts';
import type { Row } from '../../database.ts';
import { PICTURE_WIDTH } from '../../design/reportSheets.ts';
import { type Decimals, markup } from '../table.ts';
import { type TextPlace, textOf, type Variables } from './text.ts';

/** The rows of a table. */
export interface Source {
  /** Each of its rows has its own of these below it. */
  master?: ReportControl;
  /** All, or those of a master's row. */
  rowsOf(master?: Row): Row[];
  decimals: Decimals;
}

export interface ReportData {
  sources: Map<ReportControl, Source>;
  variables: Variables;
  /** A picture as an address that holds it; empty when there is none. */
  picture(path: string): string;
}

export const valuesOf = (control?: ReportControl): PropertyValues => control?.properties.values() ?? {};

/** A length in points, as designers give it: on the screen that many pixels, in print what the paper has room for. */
export const points = (count: number): string => `calc(${count}*var(--point))`;

export function styleOf(values: PropertyValues): string {
  const rules = Object.entries(lookOf(values)).filter(([, value]) => value);
  return markup(rules.map(([name, value]) => `${name}:${value.replace(/;/g, '')};`).join(''));
}

export function contentOf(control: ReportControl | undefined, place: TextPlace, { variables, picture }: ReportData): string {
  const { value, width } = valuesOf(control);
  const text = textOf(`${value ?? ''}`, place, variables);
  if (control?.type !== 'image') return markup(text);
  const address = text && picture(text);
  return address && `<img src="${address}" alt="" style="width:${points(Number(width) || PICTURE_WIDTH)}">`;
}
