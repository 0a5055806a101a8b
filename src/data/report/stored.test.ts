/*
 * Reads stored reports and writes them again unchanged, and expects the very same JSON text.
 * Because texts are compared, the order of members counts as much as their values. A control on a
 * band passes by giving back the item it was read from, as nothing has changed since. The report
 * itself is put together anew from its properties and its bands.
 */
import { expect, test } from 'vitest';
import { readReport, writeReport } from './stored';
import type { StoredItem } from './types';

const box = { type: 'checkbox', options: { on: true, off: false } };
/**
 * There is no entry for `stamp`, so the first case also reads a kind that has no property rows.
 */
const types = {
  report: [{ name: 'layout', value: 'portrait', editor: 'text' }],
  label: [
    { name: 'value', editor: 'reportValue' },
    { name: 'width', value: 80, editor: 'numberbox' },
  ],
  table: [
    { name: 'id', editor: 'text' },
    { name: 'showHeader', value: 'true', editor: box },
    { name: 'groups', editor: 'collection' },
  ],
};

const label = (value: string, row: number, column: number): StoredItem => ({ type: 'label', value, row, column });
/**
 * What `more` overrides keeps its place among the members, and only new ones come last.
 */
const table = (more: object): StoredItem => ({
  ...{ id: 'Master', type: 'table', header: [], body: [], footer: [], groups: [], top: 10, left: 0 },
  ...more,
});
const report = (...body: StoredItem[]): StoredItem => ({ type: 'report', layout: 'landscape', header: [], body, footer: [] });

// In the last case 285 and '14' are held as 280 and 10, yet come back as they were written.
test.each<[string, StoredItem]>([
  ['free controls', { ...report({ type: 'label', value: '', top: 0, left: 20 }), header: [{ type: 'stamp', ink: 0, top: 10, left: 10 }] }],
  ['a hidden head', report(table({ showHeader: false, header: [label('a', 0, 0)], body: [label('=#A', 2, 7)] }))],
  [
    'two groups with labels in both rows',
    report(
      table({
        groups: [
          { field: 'A,B', row: [label('=Sum("C")', 0, 1)], header: [label('=#A', 0, 0)] },
          { field: 'C', showFooter: false, own: [1], row: [label('inner', 0, 8)], header: [] },
        ],
      }),
    ),
  ],
  ['details', report(table({}), table({ id: 'Detail', parentObject: 'Master', top: 100, border: 'row' }))],
  ['members that nobody knows', { ...report(table({ own: { a: null } })), margin: '', pages: [1] }],
  [
    'what others have written',
    {
      ...report({ type: 'table', groups: [{ row: [label('=Sum("A")', 3, 0)], field: 'B' }], body: [label('b', 0, 1), label('a', 0, 0)] }),
      footer: [{ left: 285, top: '14', type: 'label', value: null }],
    },
  ],
])('%s come back to the letter', (_, stored) =>
  expect(JSON.stringify(writeReport(readReport({ controls: [stored], types })).controls)).toBe(JSON.stringify([stored])),
);
