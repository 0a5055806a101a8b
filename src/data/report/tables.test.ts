// Tables are written as lines: "|" between cells, "." for an empty one, and a letter before each row for its part.
import { expect, it, test } from 'vitest';
import { newControl, newId, snap } from './controls';
import { addField, addFields } from './fields';
import { readReport, writeReport } from './stored';
import { addColumn, addRow, arrangeGroups, placeOf, removeColumn, removeRow, rowsOf, swapCells } from './tables';
import type { Cell, ReportControl, ReportTable, StoredItem, TableRow } from './types';

/**
 * Several tests take the property `groups` by its position, the second row of a table.
 */
const types = {
  table: [
    { name: 'id', editor: 'text' },
    { name: 'groups', editor: 'collection' },
  ],
  label: [
    { name: 'value', editor: 'reportValue' },
    { name: 'width', editor: 'numberbox' },
  ],
};

const label = (value: string, row: number, column: number): StoredItem => ({ type: 'label', value, row, column });
type Parts = Partial<Record<'header' | 'body' | 'footer', StoredItem[]>> & { groups?: object[]; showHeader?: boolean };

/**
 * Goes through readReport, so parts that are not given still have one empty row of six cells.
 */
function makeTable(parts: Parts = {}): ReportControl & { table: ReportTable } {
  const stored = { type: 'report', body: [{ type: 'table', ...parts }] };
  return readReport({ controls: [stored], types }).bands.body[0] as unknown as ReportControl & { table: ReportTable };
}

const labelIn = ({ control }: Cell): unknown => control?.properties.values().value;
const line = (cells: TableRow): string => cells.map((cell) => labelIn(cell) ?? '.').join('|');
function drawn({ table }: { table: ReportTable }): string[] {
  // Rows are told apart by identity, not by content. One that is in none of the three parts gives
  // index -1, which has no letter, and so belongs to a group.
  const mark = (row: TableRow): string => 'hbf'[[table.header, table.body, table.footer].findIndex((part) => part.includes(row))] ?? 'g';
  return rowsOf(table).map((row) => `${mark(row)} ${line(row)}`);
}

// The middle goes down: 15 stays at 10, while 15.5 goes on to 20. Below zero everything ends at 0.
test.each([
  [0, 0],
  [14, 10],
  [15, 10],
  [15.5, 20],
  [16, 20],
  [25, 20],
  [26, 30],
  [-7, 0],
  [-17, 0],
])('%d stands at %d', (given, place) => expect(snap(given)).toBe(place));

it('the first table is the master, the others take the first free number', () => {
  const report = readReport({ controls: [] });
  const add = (): string => {
    const id = newId(report, 'table');
    // The control has to be on the band before the next name is sought, since newId reads the
    // names that are taken from there.
    report.bands.body.push({ ...newControl('table', types.table, { id }), left: 0, top: 0 });
    return id;
  };
  expect([add(), add(), add()]).toEqual(['Master', 'table1', 'table2']);
  // Takes away `table1`, whose number is free again although `table2` is still there.
  report.bands.body.splice(1, 1);
  expect(add()).toBe('table1');
});

it('rows and columns come and go through all parts, and no part loses its last row', () => {
  const control = makeTable({ header: [label('a', 0, 1)], body: [label('b', 0, 1)], groups: [{ field: 'X', row: [label('sum', 0, 1)] }] });
  const { table } = control;
  // Six columns become three. The new one at 1 then moves the labels from column 1 to 2, and
  // another at the end makes five.
  for (let i = 0; i < 3; i++) removeColumn(table, 3);
  addColumn(table, 1);
  addColumn(table);
  addRow(table, 'body', 0);
  // Changes nothing, as this is the only row of the foot.
  removeRow(table, 'footer', 0);
  expect(drawn(control)).toEqual(['h .|.|a|.|.', 'g .|.|.|.|.', 'b .|.|.|.|.', 'b .|.|b|.|.', 'g .|.|sum|.|.', 'f .|.|.|.|.']);
  removeRow(table, 'body', 0);
  swapCells(table.body[0][2], table.header[0][0]);
  expect(drawn(control).slice(0, 3)).toEqual(['h b|.|a|.|.', 'g .|.|.|.|.', 'b .|.|.|.|.']);
  // Rows of groups answer row 0 and no part, wherever they stand in the table.
  expect(placeOf(table, table.groups[0].footer[2])).toEqual({ row: 0, column: 2, part: undefined });
  // The fifth removal takes the last column, and an empty one comes in its place.
  for (let i = 0; i < 5; i++) removeColumn(table, 0);
  expect(drawn(control)).toEqual(['h .', 'g .', 'b .', 'g .', 'f .']);
});

/**
 * The dash shows the side: `A-` stands in the group's header row and `-A` in its footer row, so a
 * line of first cells shows how the groups are nested.
 */
const group = (field: string): object => ({ field, header: [label(`${field}-`, 0, 0)], row: [label(`-${field}`, 0, 0)] });
const firstCells = (control: { table: ReportTable }): string =>
  rowsOf(control.table)
    .map(([cell]) => labelIn(cell) ?? '.')
    .join(' ');

// D has no key in `row`, so it gets empty rows of its own and does not inherit those of B, whose
// place it takes.
test.each<[string, (records: Record<string, unknown>[]) => unknown[], string]>([
  ['the outermost goes', ([, ...others]) => others, '. B- C- . -C -B .'],
  ['one moves in', ([a, b, c]) => [b, a, c], '. B- A- C- . -C -A -B .'],
  ['one takes the place of another', ([a, , c]) => [a, { field: 'D' }, c], '. A- . C- . -C . -A .'],
  ['all go', () => [], '. . .'],
])('groups take their rows along: %s', (_, edit, cells) => {
  const control = makeTable({ groups: ['A', 'B', 'C'].map(group) });
  const [, groups] = control.properties.rows;
  // The records are cloned before the edit, so that only the key in `row` can lead back to a
  // group.
  groups.value = edit(structuredClone(groups.value) as Record<string, unknown>[]);
  arrangeGroups(control);
  expect(firstCells(control)).toBe(cells);
});

// Keys are counted across all tables, so the second table knows none of the first one's. Its group
// C is matched by place and keeps its labels under the record of A; the record of B finds no group
// there and gets empty rows.
it('one list of groups for two tables leaves each its own labels', () => {
  const [one, other] = [makeTable({ groups: [group('A'), group('B')] }), makeTable({ groups: [group('C')] })];
  for (const control of [one, other]) {
    control.properties.rows[1].value = structuredClone(one.properties.rows[1].value);
    arrangeGroups(control);
  }
  expect([one, other].map(firstCells)).toEqual(['. A- B- . -B -A .', '. C- . . . -C .']);
  // Shows that the tables share values at most, but no cells.
  one.table.groups[0].header[0].control = undefined;
  expect(firstCells(other)).toBe('. C- . . . -C .');
});

const fields = ['A', 'B', 'C'].map((field) => ({ field, text: field.toLowerCase() }));
const grouped = { groups: [{ field: 'X' }] };
const HIDDEN = { showHeader: false };
/**
 * A function, because the table is made only within each test.
 */
const atBody = (row: number, column: number) => (table: ReportTable) => table.body[row][column];

// With a head the caption goes there, but only from the first body row. Without one, caption and
// value stand side by side if the next cell is free or the two are such a pair already; otherwise
// the value alone takes the cell.
test.each<[string, Parts, (table: ReportTable) => Cell, string[]]>([
  ['the first row of a grouped table', grouped, atBody(0, 1), ['h .|a|.|.|.|.', 'b .|=#A|.|.|.|.']],
  ['a lower row', { body: [label('x', 1, 0)] }, atBody(1, 0), ['b =#A|.|.|.|.|.']],
  ['the row of a group', grouped, ({ groups }) => groups[0].header[2], ['g .|.|=#A|.|.|.']],
  ['the head', {}, ({ header }) => header[0][2], ['h .|.|=#A|.|.|.']],
  ['a body without a head', HIDDEN, atBody(0, 2), ['b .|.|a|=#A|.|.']],
  ['a free cell before another label', { ...HIDDEN, body: [label('x', 0, 1), label('=#X', 0, 2)] }, atBody(0, 0), ['b =#A|x|=#X|.|.|.']],
  ['a caption', { ...HIDDEN, body: [label('x', 0, 1), label('=#X', 0, 2)] }, atBody(0, 1), ['b .|a|=#A|.|.|.']],
  ['a value', { ...HIDDEN, body: [label('x', 0, 1), label('=#X', 0, 2), label('y', 0, 3)] }, atBody(0, 2), ['b .|x|=#A|y|.|.']],
  ['the last cell without a head', HIDDEN, atBody(0, 5), ['b .|.|.|.|.|a']],
  ['the foot without a head', HIDDEN, ({ footer }) => footer[0][0], ['f =#A|.|.|.|.|.']],
])('a field dropped into %s', (_, parts, cellIn, rows) => {
  const control = makeTable(parts);
  const filled = addField(control, cellIn(control.table), fields[0], types.label);
  // Rows with nothing but empty cells are left out of the comparison.
  expect(drawn(control).filter((row) => /[^hbgf .|]|a/.test(row))).toEqual(rows);
  // A value is 150 wide where the head is hidden, even if it got no caption. Captions, and values
  // under a head, have 100.
  expect(filled.map(({ control: one }) => one?.properties.values().width)).toEqual(
    filled.map((cell) => (labelIn(cell) === '=#A' && parts.showHeader === false ? 150 : 100)),
  );
});

// Fields that the body shows already are passed over, with a format too, as B in the first case.
// In the third case x spans columns 2 and 3 of the head, so after A in column 1 the next field
// goes to column 4. Below the first body row a filled head does not push a field on: A stays under
// x and goes without its caption.
test.each<[string, Parts, (table: ReportTable) => Cell, string[]]>([
  [
    'right of what stands',
    { ...grouped, body: [label('=#("B","N2")', 0, 0)] },
    atBody(0, 5),
    ['h .|.|.|.|.|a|c', 'b =#("B","N2")|.|.|.|.|=#A|=#C'],
  ],
  [
    'below another row',
    { header: [label('x', 0, 0)], body: [label('=#C', 1, 4)] },
    atBody(1, 0),
    ['h x|b|.|.|.|.', 'b .|.|.|.|.|.', 'b =#A|=#B|.|.|=#C|.'],
  ],
  [
    'on a filled cell',
    { header: [{ ...label('x', 0, 2), span: 2 }], body: [label('=#X', 0, 0), label('=#Y', 0, 2)] },
    atBody(0, 0),
    ['h .|a|x|.|b|c', 'b =#X|=#A|=#Y|.|=#B|=#C'],
  ],
  [
    'on a filled cell without a head',
    { ...HIDDEN, body: [label('x', 0, 0), label('=#X', 0, 1), label('=#Y', 2, 1)] },
    atBody(0, 0),
    ['b x|=#X|.|.|.|.', 'b a|=#A|.|.|.|.', 'b .|=#Y|.|.|.|.', 'b b|=#B|.|.|.|.', 'b c|=#C|.|.|.|.'],
  ],
  ['without a head', { ...HIDDEN, ...grouped }, atBody(0, 5), ['b .|.|.|.|.|a|=#A', 'b .|.|.|.|.|b|=#B', 'b .|.|.|.|.|c|=#C']],
  ['into the foot', {}, ({ footer }) => footer[0][0], ['h .|.|.|.|.|.', 'b .|.|.|.|.|.']],
])('all fields dropped %s', (_, parts, cellIn, rows) => {
  const control = makeTable(parts);
  addFields(control, cellIn(control.table), fields, types.label);
  // Empty body rows stay in the comparison, as they show which rows were skipped. A hidden head is
  // left out.
  const shown = drawn(control).filter((row) => row[0] === 'b' || (row[0] === 'h' && parts.showHeader !== false));
  expect(shown).toEqual(rows);
});

// Parts can grow by rows, but a group has just one row at each end, so there the second label
// moves from column 1 to 2.
it('labels that would share a cell stand below each other, those of a group side by side', () => {
  const same = [label('=Sum("A")', 0, 1), label('=Sum("B")', 0, 1)];
  const control = makeTable({ footer: same, groups: [{ field: 'X', row: same }] });
  expect(drawn(control).slice(3)).toEqual(['g .|=Sum("A")|=Sum("B")|.|.|.', 'f .|=Sum("A")|.|.|.|.', 'f .|=Sum("B")|.|.|.|.']);
  // A report that has not been designed is written with its type and three empty bands.
  expect(writeReport(readReport({ controls: [] })).controls).toEqual([{ type: 'report', header: [], body: [], footer: [] }]);
});
