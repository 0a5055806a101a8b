// Fields that are dropped into a table: each gets a label with its value, and one with its caption where there is room for that.
import type { PropertyRow } from '../properties/rows';
import { fieldValue, readValue } from '../reportValue';
import { newControl } from './controls';
import { cellAt, isFree, placeOf, showsHead } from './tables';
import type { Cell, ReportControl } from './types';

export interface DroppedField {
  field: string;
  text: string;
}

const CAPTION_WIDTH = 100;
/** Beside its caption a value has more room than below it. */
const valueWidth = (hasHead: boolean): number => (hasHead ? 100 : 150);

/** `rows` are the properties that labels have; what stood in the cells makes way. */
function fill(rows: readonly PropertyRow[], { field, text }: DroppedField, hasHead: boolean, value?: Cell, caption?: Cell): Cell[] {
  if (caption) caption.control = newControl('label', rows, { value: text, width: CAPTION_WIDTH });
  if (value) value.control = newControl('label', rows, { value: fieldValue(field), width: valueWidth(hasHead) });
  return [caption, value].filter((cell) => cell !== undefined);
}

const textIn = ({ control }: Cell): string => `${control?.properties.values().value ?? ''}`;

/** Whether two cells beside each other have room for a caption and its value: free, or such a pair already. */
const isPair = (cell: Cell, next?: Cell): boolean =>
  !next?.control || (!!cell.control && !textIn(cell).startsWith('=') && textIn(next).startsWith('='));

/** Answers the cells that have new labels, the caption's first. */
export function addField({ table, properties }: ReportControl, cell: Cell, field: DroppedField, rows: readonly PropertyRow[]): Cell[] {
  const place = table && placeOf(table, cell);
  if (!place) return [];
  const hasHead = showsHead(properties.values());
  const { part, row, column } = place;
  const next = part && table[part][row][column + 1];
  const takesTwo = !hasHead && (part === 'header' || part === 'body') && isPair(cell, next);
  if (takesTwo) return fill(rows, field, hasHead, next, cell);
  return fill(rows, field, hasHead, cell, hasHead && part === 'body' && row === 0 ? table.header[0][column] : undefined);
}

/**
 * Lays out those that the table does not show yet, from a cell on: below their captions to the right, else beside them downwards. What stands
 * there stays: they take the next free columns, or rows.
 */
export function addFields(
  { table, properties }: ReportControl,
  cell: Cell,
  fields: readonly DroppedField[],
  rows: readonly PropertyRow[],
): Cell[] {
  const place = table && placeOf(table, cell);
  if (!table || place?.part !== 'body') return [];
  const terms = table.body.flat().flatMap((one) => readValue(textIn(one)));
  const isShown = (name: string): boolean => terms.some((term) => 'method' in term && term.method === '#' && term.name === name);
  const hasHead = showsHead(properties.values());
  const missing = fields.filter(({ field }) => !isShown(field));
  const { body, header } = table;
  let { row, column } = place;
  return missing.flatMap((field) => {
    if (!hasHead) {
      while (!isFree(body[row], column) || !isFree(body[row], column + 1)) row++;
      return fill(rows, field, hasHead, cellAt(table, 'body', row, column + 1), cellAt(table, 'body', row, column));
    }
    while (!isFree(body[row], column) || (!row && !isFree(header[0], column))) column++;
    const value = cellAt(table, 'body', row, column);
    return fill(rows, field, hasHead, value, isFree(header[0], column) ? header[0][column] : undefined);
  });
}
