// The controls of a report: made anew, copied, and where they stand.
import { copyOf } from '../copy';
import { type PropertyRow, type PropertyValues, setPropertyValues } from '../properties/rows';
import { storedProperties } from '../properties/stored';
import { BANDS, type Cell, type Report, type ReportControl, type ReportTable, type TableRow } from './types';

/** Free controls stand on a grid of points this far apart. */
export const STEP = 10;
export const NEW_COLUMNS = 6;

/** The nearest place on the grid, the lower one from the middle, and none below 0. */
export function snap(place: number): number {
  const before = Math.trunc(place / STEP) * STEP;
  const isNext = Math.abs(place % STEP) > STEP / 2;
  return Math.max(before + (isNext ? Math.sign(place) * STEP : 0), 0);
}

export const newRow = (columns: number): TableRow => Array.from({ length: columns }, (): Cell => ({}));

export const newTable = (): ReportTable => ({
  header: [newRow(NEW_COLUMNS)],
  body: [newRow(NEW_COLUMNS)],
  footer: [newRow(NEW_COLUMNS)],
  groups: [],
});

/** `rows` are what its kind has; of the values it takes those that have a row. */
export const newControl = (type: string, rows: readonly PropertyRow[], values?: PropertyValues): ReportControl => ({
  type,
  properties: storedProperties(setPropertyValues(rows, values)),
  ...(type === 'table' && { table: newTable() }),
});

/** A control of the same kind with the same properties, which shares nothing with the first. */
export const copyControl = ({ type, properties }: ReportControl): ReportControl => ({
  type,
  properties: storedProperties(properties.rows, copyOf(properties.values())),
});

/** The first name that is free and begins so. */
export function freeId(taken: readonly unknown[], prefix: string): string {
  let number = 1;
  while (taken.includes(`${prefix}${number}`)) number++;
  return `${prefix}${number}`;
}

/** What a new control on a band is called. The details of a report refer to its "Master". */
export function newId({ bands }: Report, type: string): string {
  const taken = BANDS.flatMap((band) => bands[band]).map(({ properties }) => properties.values().id);
  return taken.includes('Master') ? freeId(taken, type) : 'Master';
}
