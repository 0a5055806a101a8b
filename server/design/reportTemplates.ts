// What new reports begin with: a heading, a table for the rows, and one below each row for its details.
import type { Control, Template } from './definitions.ts';

const GREY = '#5a6b7d';
const label = (value: string, left: number, top: number, more: object): Control => ({ type: 'label', value, left, top, ...more });

/**
 * `more` can replace the border or add a `parentObject`, but not the lists or the position, which
 * are spread after it. Each call makes new arrays, so two tables never share one.
 */
const table = (id: string, top: number, more = {}): Control => ({
  ...{ id, type: 'table', border: 'cell', ...more },
  ...{ header: [], body: [], footer: [], groups: [] },
  ...{ left: 0, top },
});

/**
 * The page settings repeat the start values in `reportSheets`; change both together. Labels on the
 * right end at 470 + 100 = 570.
 */
const report = (...body: Control[]): Control[] => [
  {
    ...{ type: 'report', layout: 'portrait', pageSize: 'A4', margin: 10 },
    header: [
      label('=$company', 0, 0, { width: 300, font: '12px Arial', color: GREY }),
      label('=$reportName', 0, 20, { width: 400, font: 'bold 24px Arial' }),
      label('=$("today","yyyy/MM/dd")', 470, 30, { width: 100, align: 'right', font: '12px Arial', color: GREY }),
    ],
    body,
    footer: [
      label('=$userName', 0, 10, { width: 300, font: '12px Arial', color: GREY }),
      label('=$page+" / "+$pageCount', 470, 10, { width: 100, align: 'right', font: '12px Arial', color: GREY }),
    ],
  },
];

/**
 * `parentObject` has to match the `id` of the first table, so rename both at once. The controls
 * are built once, when the module loads: changing them in place would change the template for
 * every later use.
 */
export const reportTemplates: Record<string, Template> = {
  list: {
    text: ['List', '清單', '列表'],
    desc: ['a table of all rows', '所有資料列的表格', '所有数据行的表格'],
    controls: report(table('Master', 10)),
  },
  details: {
    text: ['List with details', '清單與明細', '列表与明细'],
    desc: ['below each row its details', '每列資料下方為其明細', '每行数据下方为其明细'],
    controls: report(table('Master', 10), table('Detail', 200, { parentObject: 'Master' })),
  },
};
