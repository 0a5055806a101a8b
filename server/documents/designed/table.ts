// A table of a designed report: a row of cells for each row of its data, in groups, with the details of each below it.
import { columnWidths, showsFoot, showsGroupFoot, showsGroupHead, showsHead, spanOf } from '../../../src/data/report/tables.ts';
import type { Group, ReportControl, ReportTable, TableRow } from '../../../src/data/report/types.ts';
import type { Row } from '../../database.ts';
import { markup } from '../table.ts';
import { contentOf, points, type ReportData, type Source, styleOf, valuesOf } from './control.ts';
import { compare, type TextPlace } from './text.ts';

export const fieldsOf = ({ values }: Group): string[] => `${values.field ?? ''}`.split(',').map((field) => field.trim());

/** Rows that follow each other and have the same values in these fields. */
function partsOf(rows: readonly Row[], fields: readonly string[]): Row[][] {
  const parts: Row[][] = [];
  for (const row of rows) {
    const former = parts.at(-1);
    if (former && fields.every((field) => !compare(former[0][field], row[field]))) former.push(row);
    else parts.push([row]);
  }
  return parts;
}

/** The tables that stand below each row of this one. */
const detailsOf = (control: ReportControl, { sources }: ReportData): ReportControl[] =>
  [...sources].flatMap(([table, { master }]) => (master === control ? table : []));

/** What is left free on both sides of them, in pixels. */
export const AROUND = 24;

/** How wide it gets, with its details. */
export const tableWidth = (control: ReportControl, data: ReportData): number =>
  Math.max(
    columnWidths(control.table as ReportTable).reduce((all, width) => all + width),
    ...detailsOf(control, data).map((table) => tableWidth(table, data) + 2 * AROUND),
  );

/** What stands before the rows of a group, and what behind them, goes onto the same sheet. */
type Kind = 'head' | 'body' | 'total' | 'total first';

class Writer {
  private readonly table: ReportTable;
  private readonly widths: number[];
  private readonly columns: number;

  constructor(
    private readonly control: ReportControl,
    private readonly source: Source,
    private readonly data: ReportData,
  ) {
    this.table = control.table as ReportTable;
    this.widths = columnWidths(this.table);
    this.columns = this.widths.length;
  }

  /** Captions and totals stand as the values of their column do. */
  private alignIn(column: number): unknown {
    return this.table.body.map((cells) => valuesOf(cells[column]?.control).align).find(Boolean);
  }

  private line(cells: TableRow, place: TextPlace, kind: Kind): string {
    if (!cells.some(({ control }) => control)) return '';
    const html: string[] = [];
    for (let i = 0, span: number; i < this.columns; i += span) {
      const { control } = cells[i] ?? {};
      const values = valuesOf(control);
      const align = values.align || (kind === 'head' || /^=\w+\(/.test(`${values.value}`) ? this.alignIn(i) : '');
      span = spanOf(control);
      // the name of a group takes the free cells behind it
      while (kind.startsWith('total') && control && !align && i + span < this.columns && !cells[i + span]?.control) span++;
      const look = styleOf({ ...values, align });
      // a text beside its value
      const isCaption = kind === 'body' && control?.type === 'label' && !`${values.value}`.startsWith('=') && cells[i + span]?.control;
      const marks = [isCaption && ' class="caption"', span > 1 && ` colspan="${span}"`, look && ` style="${look}"`];
      const tag = kind === 'head' ? 'th' : 'td';
      html.push(`<${tag}${marks.filter(Boolean).join('')}>${contentOf(control, place, this.data)}</${tag}>`);
    }
    return `<tr>${html.join('')}</tr>`;
  }

  private part(tag: string, lines: readonly TableRow[], place: TextPlace, kind: Kind, more = ''): string {
    const html = lines.map((cells) => this.line(cells, place, kind)).join('') + more;
    return html && `<${tag}${kind.startsWith('total') ? ` class="${kind}"` : ''}>${html}</${tag}>\n`;
  }

  private across = (name: string, content: string): string => `<tr class="${name}"><td colspan="${this.columns}">${content}</td></tr>`;

  private details(row: Row): string {
    const html = detailsOf(this.control, this.data)
      .map((table) => tableText(table, this.data, row))
      .join('');
    return html && this.across('details', html);
  }

  private rows(rows: readonly Row[], [group, ...inner]: readonly Group[]): string {
    const placeOf = (row: Row, around = rows): TextPlace => ({ row, rows: around, decimals: this.source.decimals });
    if (!group) return rows.map((row) => this.part('tbody', this.table.body, placeOf(row), 'body', this.details(row))).join('');
    const parts = partsOf(rows, fieldsOf(group)).map((own) => [
      showsGroupHead(group) && this.part('tbody', [group.header], placeOf(own[0], own), 'total first'),
      this.rows(own, inner),
      showsGroupFoot(group) && this.part('tbody', [group.footer], placeOf(own[0], own), 'total'),
      group.values.afterGroup === 'addRow' && `<tbody>${this.across('after', '&nbsp;')}</tbody>`,
    ]);
    return parts.flat().filter(Boolean).join('');
  }

  text(rows: Row[]): string {
    const values = valuesOf(this.control);
    const { header, footer, groups } = this.table;
    const place: TextPlace = { row: rows[0], rows, decimals: this.source.decimals };
    const least = this.widths.reduce((all, width) => all + width);
    const columns = this.widths.map((width) => `<col style="width:${points(width)}">`);
    return `<table class="${markup(`${values.border ?? 'cell'}`)}" style="min-width:${points(least)}"><colgroup>${columns.join('')}</colgroup>
${showsHead(values) ? this.part('thead', header, place, 'head') : ''}${this.rows(rows, groups)}${showsFoot(values) ? this.part('tfoot', footer, place, 'total') : ''}</table>`;
  }
}

/** Empty for a master's row without details. */
export function tableText(control: ReportControl, data: ReportData, master?: Row): string {
  const source = data.sources.get(control) as Source;
  const rows = source.rowsOf(master);
  return master && !rows.length ? '' : new Writer(control, source, data).text(rows);
}
