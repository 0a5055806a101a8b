// The row under the header in which users type conditions.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { family } from '../family';
import { leaveRows } from './clicks';
import { columnClasses, columnOptions } from './columns';
import { call, gridsOf } from './grid';
import type { Grid } from './model';
import type { ColumnOptions } from './types';

/**
 * The row is found again by this class, which autoQueryRow writes into its markup; the two must
 * stay the same.
 */
const ROW = '.autoquerytr';
/** Captions are two signs wide, so that buttons and inputs stay in line. */
const OPERATORS = ['% ', '%%', '= ', '>=', '<=', '!='];
/** A column this narrow has no room for a button. */
const NARROW = 62;

/**
 * A width of 100 leaves the input 60 px beside the button, a width of 60 leaves it 56 px without
 * one. Width 0 writes no style and no button.
 */
function queryCell({ field, title, width = 0, ...column }: ColumnOptions): string {
  const classes = columnClasses(column).join(' ');
  const room = width > NARROW ? width - 40 : width - 4;
  const name = escapeText(title?.trim() || field);
  const button = family().skin.grid.textButton('autoquery-op', OPERATORS[0], title?.trim() || field);
  const style = width ? ` style="width:${width}px"` : '';
  const size = width ? ` style="width:${room}px"` : '';
  // The value attribute carries the field name to itemsOf, which looks for cells by it. The lead
  // cells have none and so never become conditions.
  return `<td value="${escapeText(field)}"${classes && ` class="${classes}"`}${style}><div class="autoquery-field">${
    width > NARROW ? button : ''
  }<input type="text" class="autoqueryinput" aria-label="${name}" placeholder="${name}"${size}></div></td>`;
}

function autoQueryRow(_body: JQuery, header: JQuery, columns: ColumnOptions[]): JQuery {
  const table = header.closest('table');
  const { rownumbers, showCheckbox } = table.datagrid('options');
  const { commands, signButton } = family().skin.grid;
  const apply = signButton('autoquery-btn', 'refresh', text('query').trim(), 'autoQuery');
  const lead = `${rownumbers ? '<td></td>' : ''}${showCheckbox ? '<td></td>' : ''}<td class="${commands.cell}">${apply}</td>`;
  const row = $(`<tr class="autoquerytr">${lead}${columns.map(queryCell).join('')}</tr>`).appendTo(header);
  // Looked up in the methods at each click, so a method that a page script puts in place later is
  // used.
  row.on('click', '.autoquery-op', (event) => $.fn.datagrid.methods.changeAutoQueryOp($(event.currentTarget)));
  row.on('keydown', '.autoqueryinput', (event) => {
    if (event.key !== 'Enter') return;
    // Enter in a text input would otherwise submit a form around the grid.
    event.preventDefault();
    table.datagrid('autoQuery');
  });
  return row;
}

function reloadAutoQuery(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const header = $(grid.element.tHead ?? []);
    let row = header.find(ROW);
    // The row is built once and then only shown or hidden, so typed values and chosen operators
    // last.
    if (row.length) row.toggle();
    else {
      row = $.fn.datagrid.methods.autoQueryRow($(grid.element.tBodies[0]), header, columnOptions(grid));
    }
    // Once the row has been toggled away no input is visible, and the focus stays where it is.
    row.find('input:visible').first().trigger('focus');
  }
}

function changeAutoQueryOp(button: JQuery): void {
  // The text must match with its trailing blank. From the last sign, (5 + 1) % 6 leads back to the
  // first; an unknown text gives -1 and also leads there.
  const at = OPERATORS.indexOf(button.text());
  button.text(OPERATORS[(at + 1) % OPERATORS.length]);
}

const itemsOf = ({ element }: Grid): WhereItem[] =>
  $(element.tHead ?? [])
    .find(`${ROW} > td[value]`)
    .get()
    .flatMap((cell) => {
      const field = cell.getAttribute('value') ?? '';
      const value = $(cell).find('.autoqueryinput').val() as string;
      // Narrow columns have no button, so their operator is the first one, trimmed.
      const operator = $(cell).find('.autoquery-op').text().trim() || '%';
      return value ? [{ title: field, field, operator, value, or: false }] : [];
    });

function autoQuery(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    leaveRows(grid, () => {
      // An empty list is passed on too: setWhere then replaces the former conditions by none and
      // reads from page 1.
      call(grid, 'setWhere', itemsOf(grid));
      $(grid.element.tHead ?? [])
        .find(ROW)
        .hide();
    });
  }
}

export const queryRowOperations = { reloadAutoQuery, autoQueryRow, changeAutoQueryOp, autoQuery };
