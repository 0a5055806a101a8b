// Column formatters that pages name in their markup; they run with the column's options as their context.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import type { ColumnOptions, LookupOptions } from './types';

/** The value in the column's display format; a value without one is text. */
export function formatValue(this: ColumnOptions, value: unknown, row?: Row): string {
  const shown = $.getFormatValue(value, row, this.format, this.title ?? this.field);
  return this.format ? `${shown ?? ''}` : escapeText(shown);
}

interface Lookup {
  /** Undefined while the answer is on its way. */
  text?: string;
  waiting: string[];
}

/** Equal lookups share one request, until a grid shows new rows. */
let lookups = new Map<string, Lookup>();
export const forgetLookups = (): void => {
  lookups = new Map();
};

function lookUp(options: LookupOptions, value: unknown): Lookup {
  const { remoteName, valueField, textField = '', whereItems } = options;
  const key = JSON.stringify([remoteName, valueField, textField, whereItems, value]);
  const known = lookups.get(key);
  if (known) return known;
  const lookup: Lookup = { waiting: [] };
  lookups.set(key, lookup);
  $.getDisplayRow(options, value, (row) => {
    lookup.text = `${row?.[textField] ?? ''}`;
    for (const id of lookup.waiting) {
      const place = document.getElementById(id);
      if (place) place.textContent = lookup.text;
    }
  });
  return lookup;
}

/**
 * The text that another source has for the value; it arrives in an empty place, as soon as the server has answered. A row that has no such
 * value, as the totals, stays without one.
 */
export function formatDisplay(this: ColumnOptions, value: unknown, row?: Row): string {
  if (row && (row[this.field ?? ''] ?? null) === null) return '';
  const id = $.getRandomId();
  const options = this.relation?.options;
  if (!options) return `<span id="${id}"></span>`;
  const lookup = lookUp(options, value);
  if (lookup.text === undefined) lookup.waiting.push(id);
  return `<span id="${id}">${escapeText(lookup.text)}</span>`;
}
