// What a row's cells show, in tables and in lists.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { equipRows } from '../control/equipment';
import { kit } from '../control/kit';
import { call, controlNamed, readMarkup, start } from '../control/registry';
import { page } from '../pages/helpers';
import type { Sought } from '../server/lookups';
import { givesMarkup, soughtBy } from '../values/formatter';
import { conditionOf, type WhereValueItem } from '../values/named';
import { type Column, optionsOfGrid } from './model';

/** Fields and the values that they must have; those without a value are left out. */
export function getWhereValue(set: JQuery, given: { whereItems?: WhereValueItem[]; rowData?: Row } = {}): string | undefined {
  // The set only tells whether there is a grid at all; the condition itself comes from the items
  // and the row.
  if (!set.length) return undefined;
  const { whereItems = [], rowData: row } = given;
  return conditionOf(whereItems, { row });
}

/**
 * Items go before `formatParameters`, and an empty list counts as none. The word "fullRow" hands
 * over the whole row, anything else goes to the format as it stands.
 */
function parameterFor(grid: HTMLElement, { whereItems, formatParameters }: Column, row: Row): unknown {
  if (whereItems?.length) return call('datagrid', grid, 'getWhereValue', { whereItems, rowData: row });
  return formatParameters === 'fullRow' ? row : formatParameters;
}

/**
 * Only null and undefined become empty text: an amount of 0 is shown as "0", and `false` as
 * "false".
 */
const valueIn = (row: Row, { field = '' }: Column): unknown => row[field] ?? '';

/** All that the rows' cells have to look up. */
export function soughtFor(grid: HTMLElement, rows: readonly Row[]): Sought[] {
  const { columns = [] } = optionsOfGrid(grid);
  // Asked with an empty value, `soughtBy` tells by the format alone whether a column looks
  // anything up. With 10 rows and 2 such columns the values of 20 cells are gone through, however
  // many columns the grid has.
  const lookups = columns.filter(({ format }) => soughtBy('', format));
  return rows.flatMap((row) =>
    lookups.flatMap((column) => soughtBy(valueIn(row, column), column.format, parameterFor(grid, column, row)) ?? []),
  );
}

/** Only what a format or the page's own function makes is markup. */
export function fillCell(cell: HTMLElement, grid: HTMLElement, column: Column, row: Row): void {
  const { format, formatter, field } = column;
  const value = valueIn(row, column);
  const shown = format ? page.getFormatedValue(value, format, parameterFor(grid, column, row)) : value;
  // The page's function gets the formatted value, not the raw one. Null as its answer counts as
  // none, so the cell falls back to `shown`; an empty string is an answer and leaves the cell
  // empty.
  const own = guard(`formatter of ${field} in datagrid`, grid, () => formatter?.call(grid, shown, row), undefined) ?? undefined;
  if (own !== undefined) $(cell).html(typeof own === 'object' ? (own as JQuery.Node) : `${own}`);
  else if (givesMarkup(format)) $(cell).html(`${shown}`);
  else cell.textContent = `${shown}`;
}

/** Pictures open, and codes, maps and signatures are drawn where their places stand. */
export function bringToLife(drawn: HTMLElement): void {
  // Each call binds the links again, so it belongs to rows that have just been drawn. The popup
  // has to be the element right after its link.
  $(drawn)
    .find('a.imgpop')
    .on('click', (event) => {
      event.preventDefault();
      const popup = $(event.currentTarget).next<HTMLElement>('[data-role="popup"]')[0];
      if (popup) kit().openPopup(popup);
    });
  const parts = equipRows(drawn);
  // Where `equipRows` returns nothing to wait for, the places are filled at once, within the same
  // call.
  if (parts) void parts.then(() => fillPlaces(drawn));
  else fillPlaces(drawn);
}

function fillPlaces(drawn: HTMLElement): void {
  const places = (name: string): HTMLElement[] => $(drawn).find<HTMLElement>(`.${name}`).get();
  const textAt = (place: HTMLElement): string => place.getAttribute('value') ?? '';
  for (const place of places('grid-qrcode')) call('tarnqrcode', place, 'setValue', textAt(place));
  for (const place of controlNamed('geomap') ? places('grid-geomap') : []) {
    // The control has to be started on its place before it can take a value. Where no "geomap" is
    // registered, the places stay as they are.
    start('geomap', place, readMarkup(place));
    call('geomap', place, 'setValue', textAt(place));
  }
  for (const place of places('grid-signature')) call('signature', place, 'viewStatus', textAt(place));
}
