// Column formatters that pages name in their markup; they run with the column's options as their context.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { placeFor } from '../../kit/lookedUp';
import { findDisplayRow } from '../files';
import type { ColumnOptions } from './types';

/** The value in the column's display format; a value without one is text. */
export function formatValue(this: ColumnOptions, value: unknown, row?: Row): string {
  const shown = $.getFormatValue(value, row, this.format, this.title ?? this.field);
  return this.format ? `${shown ?? ''}` : escapeText(shown);
}

/**
 * The text that another source has for the value; it arrives in an empty place, as soon as the server has answered. A row that has no such
 * value, as the totals, stays without one.
 */
export function formatDisplay(this: ColumnOptions, value: unknown, row?: Row): string {
  if (row && (row[this.field ?? ''] ?? null) === null) return '';
  const options = this.relation?.options;
  if (!options) return placeFor();
  const { remoteName, valueField, textField = '', whereItems } = options;
  return placeFor([remoteName, valueField, textField, whereItems, value], (found) =>
    findDisplayRow(options, value, (answer) => found(`${answer?.[textField] ?? ''}`)),
  );
}
