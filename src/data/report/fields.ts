// Fields that are dropped into a table: each gets a label with its value, and one with its caption where there is room for that.
import type { PropertyRow } from '../properties/rows';
import { readValue } from '../reportValue';
import { newControl } from './controls';
import { cellAt, placeOf, showsHead } from './tables';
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
  if (value) value.control = newControl('label', rows, { value: `=#${field}`, width: valueWidth(hasHead) });
  return [caption, value].filter((cell) => cell !== undefined);
}

/** Answers the cells that have new labels, the caption's first. */
export function addField({ table, properties }: ReportControl, cell: Cell, field: DroppedField, rows: readonly PropertyRow[]): Cell[] {
  const place = table && placeOf(table, cell);
  if (!place) return [];
  const hasHead = showsHead(properties.values());
  const { part, row, column } = place;
  if (!hasHead && (part === 'header' || part === 'body')) return fill(rows, field, hasHead, table[part][row][column + 1], cell);
  return fill(rows, field, hasHead, cell, hasHead && part === 'body' && row === 0 ? table.header[0][column] : undefined);
}

/** Lays out those that the table does not show yet, from a cell on: below their captions to the right, else beside them downwards. */
export function addFields(
  { table, properties }: ReportControl,
  cell: Cell,
  fields: readonly DroppedField[],
  rows: readonly PropertyRow[],
): Cell[] {
  const place = table && placeOf(table, cell);
  if (!table || place?.part !== 'body') return [];
  const { row, column } = place;
  const terms = table.body.flat().flatMap(({ control }) => readValue(`${control?.properties.values().value ?? ''}`));
  const isShown = (name: string): boolean => terms.some((term) => 'method' in term && term.method === '#' && term.name === name);
  const hasHead = showsHead(properties.values());
  const missing = fields.filter(({ field }) => !isShown(field));
  return missing.flatMap((field, i) => {
    if (!hasHead) return fill(rows, field, hasHead, cellAt(table, 'body', row + i, column + 1), cellAt(table, 'body', row + i, column));
    const caption = cellAt(table, 'header', 0, column + i);
    return fill(rows, field, hasHead, cellAt(table, 'body', row, column + i), row && caption.control ? undefined : caption);
  });
}
