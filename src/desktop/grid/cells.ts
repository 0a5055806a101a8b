// What cells show beside plain values.

import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import type { GridColumn } from '../../kit/desktop/grid';
import { placeFor } from '../../kit/lookedUp';
import { findDisplayText, type LookupOptions } from '../lookups';
import { page } from '../page';
import type { DataColumn } from './types';

interface LookupColumn extends DataColumn {
  /** The element whose row the conditions of the look-up read. */
  target?: JQuery;
}

/** Formatters; the column is their receiver. */
export function formatValue(this: GridColumn, value: unknown, row: Row): string {
  const shown = page.getFormatValue.call(this, value, this.format, row);
  return this.format ? `${shown ?? ''}` : escapeText(shown);
}

/** Where the texts come from that a column shows for its values. */
export function lookupOf({ relation, editor }: LookupColumn): LookupOptions | undefined {
  const own = typeof editor === 'object' ? (editor.options as LookupOptions | undefined) : undefined;
  return relation?.options?.remoteName ? relation.options : own;
}

/** The text that a look-up has for the value; equal look-ups share one request. */
export function formatDisplay(this: LookupColumn, shown: unknown, row?: Row): string {
  const { target, field } = this;
  const value = row ? row[field] : shown; // the grid shows nothing as an empty text
  const options = lookupOf(this);
  if (!options || value === null || value === undefined) return placeFor();
  const { remoteName, valueField, idField, textField = 'text', whereItems, separator = ',', items } = options;
  const textOf = (found?: Row | Row[] | null): string =>
    [found ?? []]
      .flat()
      .map((one) => one[remoteName ? textField : 'text'] ?? '')
      .join(separator);
  return placeFor([remoteName, valueField ?? idField, textField, whereItems, items, value], (show) =>
    findDisplayText(target, value, options, (found) => show(textOf(found))),
  );
}
