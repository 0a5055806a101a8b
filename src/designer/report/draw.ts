// What stands for the controls of a report, and for the cells of its tables. Each has one element, which goes wherever it goes.
import $ from 'jquery';
import { getPropertyValues, type PropertyValues } from '../../data/properties/rows';
import { lookOf } from '../../data/report/look';
import { showsFoot, showsGroupFoot, showsGroupHead, showsHead } from '../../data/report/tables';
import type { Cell, Group, ReportControl, TableRow } from '../../data/report/types';
import { textPicture } from './picture';

export const ITEM = '.report-item';
export const CELL = '.report-table th, .report-table td';

/**
 * The maps go both ways: from element to control and back, from cell element to cell and back. All
 * are weak, so a control or cell that nothing else holds can go together with its element.
 */
const controls = new WeakMap<Element, ReportControl>();
const items = new WeakMap<ReportControl, HTMLElement>();
const cells = new WeakMap<Element, Cell>();
const elements = new WeakMap<Cell, HTMLElement>();

export const itemAt = (part: Element | JQuery): JQuery => $(part as HTMLElement).closest(ITEM);
/** The table that a cell or a control belongs to, or that the control is. */
export const tableAt = (part: Element | JQuery): JQuery => $(part as HTMLElement).closest(`${ITEM}:has(> .report-table)`);
/**
 * The cast hides that an empty set, or an element that is no control, gives undefined.
 */
export const controlOf = (item: JQuery): ReportControl => controls.get(item[0]) as ReportControl;
export const cellOf = (cell: JQuery): Cell => cells.get(cell[0]) as Cell;
export const elementOf = (cell: Cell): JQuery => $(elements.get(cell) ?? []) as JQuery;
/** The cell that a control stands in; none around a free one. */
export const cellAround = (item: JQuery): JQuery => item.parent(CELL);

function drawField(item: JQuery, { type, properties }: ReportControl): void {
  const values: PropertyValues = { ...properties.values(), ...getPropertyValues(properties.rows) }; // also defaults are seen
  const text = (name: string): string => `${values[name] ?? ''}`;
  // Each run of white space becomes one no-break space; a control with no value shows its type
  // instead, as in [label].
  const shown = text('value').replace(/\s+/g, '\u00a0') || `[${type}]`;
  // An empty width stays an empty string, which takes the inline width away; '100' becomes the
  // number 100, which jQuery sets in pixels.
  const field = item.css('width', text('width') && Number(text('width'))).children('.report-field');
  field
    .css(lookOf(values))
    .children('p')
    .text(type === 'label' || type === 'image' ? shown : '');
  item.attr('aria-label', `${type}: ${shown}`);
}

/** Controls get their elements here; `prepare` runs for each new one. */
export class Painter {
  constructor(private prepare: (item: JQuery, isInCell: boolean) => void) {}

  itemFor(control: ReportControl, isInCell = false): JQuery {
    // A known control keeps its element and the handlers on it; isInCell counts only when the
    // element is made.
    const known = items.get(control);
    if (known) return $(known);
    const { type, properties, table } = control;
    const item = $('<div class="report-item" tabindex="0"></div>') as unknown as JQuery;
    item.attr('role', table ? 'group' : 'button').toggleClass('table-item', isInCell);
    item.append(table ? '<table class="report-table" role="presentation"></table>' : '<div class="report-field"><p></p></div>');
    if (table) item.append('<span class="item-drag" aria-hidden="true"></span>');
    // letHold reads the type from this data, so it has to be there before prepare runs.
    item.data({ type, properties: properties.rows });
    // Both maps are filled before draw, which calls itemFor again: without the entry it would make
    // elements without end.
    controls.set(item[0], control);
    items.set(control, item[0]);
    this.prepare(item, isInCell);
    this.draw(control);
    return item;
  }

  draw(control: ReportControl): void {
    const item = this.itemFor(control);
    if (control.table) this.drawTable(item, control);
    else drawField(item, control);
  }

  private row(row: TableRow, mark: string, tag = 'td'): JQuery {
    const drawn = row.map((cell) => {
      const element = elements.get(cell) ?? document.createElement(tag);
      cells.set(element, cell);
      elements.set(cell, element);
      // Takes off a group's picture from an earlier drawing; groupRow sets it again afterwards
      // where the cell is still first and empty.
      element.removeAttribute('style');
      // replaceChildren leaves handlers and data on a control that goes out, which jQuery's
      // empty() would clear; in a swap the same element then goes into the other cell.
      element.replaceChildren(...(cell.control ? [this.itemFor(cell.control, true)[0]] : []));
      return element;
    });
    return $('<tr></tr>').addClass(mark).append(drawn) as unknown as JQuery;
  }

  private groupRow(group: Group, place: number, row: TableRow, mark: 'header' | 'footer'): JQuery {
    const isShown = (mark === 'header' ? showsGroupHead : showsGroupFoot)(group);
    const drawn = this.row(row, `group ${mark}`).prop('hidden', !isShown);
    // Each further group writes its field 5 more to the right: the third, at place 2, starts at x
    // 10.
    const picture = textPicture(`(${group.values.field ?? ''})`, { x: 5 * place, y: 18, size: 12, fill: 'blue' });
    if (!row[0].control) drawn.children().first().css('background-image', picture);
    return drawn;
  }

  private drawTable(item: JQuery, { type, properties, table }: ReportControl): void {
    if (!table) return;
    const values: PropertyValues = properties.values();
    const { header, body, footer, groups } = table;
    // Taken before the rows are built, as moving cells out of the page already takes the focus
    // from what stands in them.
    const focused = document.activeElement as HTMLElement | null;
    const head = $('<thead></thead>').append(header.map((row) => this.row(row, 'data', 'th')));
    // Headers run in the order of the groups, footers the other way: groups 0, 1, 2 end with
    // footers 2, 1, 0, so each pair encloses the groups after it.
    const middle = $('<tbody></tbody>').append(
      groups.map((group, i) => this.groupRow(group, i, group.header, 'header')),
      body.map((row) => this.row(row, 'data')),
      groups.map((group, i) => this.groupRow(group, i, group.footer, 'footer')).reverse(),
    );
    const foot = $('<tfoot></tfoot>').append(footer.map((row) => this.row(row, 'data')));
    head.prop('hidden', !showsHead(values));
    foot.prop('hidden', !showsFoot(values));
    item.children('.report-table')[0].replaceChildren(head[0], middle[0], foot[0]);
    item.attr('aria-label', `${type}: ${values.id ?? ''}`);
    if (focused !== document.activeElement && focused?.isConnected) focused.focus(); // it has moved
  }
}
