// Which properties a report has, and what can stand on it.
import { column, control, items, number, type PropertyRow, row } from './propertyEditors.ts';

/** A picture that nobody has sized yet. */
export const PICTURE_WIDTH = 100;

/**
 * The editor is given here because these names are not in EDITORS and would fall back to a plain
 * text. The start value is a string, so `shown('showFooter', false)` yields 'false', not the
 * boolean.
 */
const shown = (name: string, isShown: boolean): PropertyRow =>
  row(name, { type: 'checkbox', options: { on: true, off: false } }, `${isShown}`);

/** What the texts and the pictures of a report share. */
const printed = (controlType: string, width?: number): PropertyRow[] => [
  row('value', { type: 'reportValue', options: { controlType } }),
  row('width', number, width),
  row('span', number),
  row('align', items('left center right')),
  row('font', 'font'),
  row('color', 'color'),
  row('background', 'color'),
];

/**
 * `pageSize` must bring its own editor: by its name alone it would get the number box meant for
 * lists. `groups` is written out because `collection` always sets the category 'controls', while
 * this one needs 'report'. The key 'table group' joins the controlType and propertyType given
 * there.
 */
export const reportSheets: Record<string, PropertyRow[]> = {
  report: [
    row('name', 'text'),
    row('layout', items('portrait landscape'), 'portrait'),
    row('pageSize', items('auto A4 A3 A2 A1 A0 2A0 4A0 B5 B4 B3 B2 B1'), 'A4'),
    row('margin', number, 10),
  ],
  label: printed('label'),
  image: printed('image', PICTURE_WIDTH),
  table: [
    row('id', 'text'),
    row('remoteName', { type: 'command' }),
    row('parentObject', control('table')),
    row('groups', { type: 'collection', options: { category: 'report', controlType: 'table', propertyType: 'group' } }),
    row('border', items('none row cell'), 'cell'),
    shown('showHeader', true),
    shown('showFooter', false),
  ],
  'table group': [
    row('field', column({ multiple: true })),
    shown('showHeader', false),
    shown('showFooter', true),
    row('afterGroup', items('none addRow')),
  ],
};

/**
 * 'table group' is left out, as it describes an entry in a table's `groups`, so the keys of
 * `reportSheets` cannot stand in for this list.
 */
export const reportKinds = ['report', 'label', 'image', 'table'];
